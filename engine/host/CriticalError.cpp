#include "engine/host/CriticalError.h"

#include "engine/host/Log.h"
#include "engine/host/Notifier.h"

#include "platform/Processes.h"

#include <array>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <fcntl.h>
#include <unistd.h>
#include <utility>

namespace ambrel {

ErrorMessage errorMessage;

void ErrorMessage::Set(const char16_t* newTitle, const char16_t* newText, const char16_t* newButtons,
                       const char16_t* newDetail) {
    if (newTitle) title = newTitle;
    if (newText) text = newText;
    if (newButtons) buttons = newButtons;
    if (newDetail) detail = newDetail;
}

namespace {

std::function<void()> saveWork;

void SaveWork() {
    // Once only: whatever failed may fail again while it saves.
    const std::function<void()> save = std::exchange(saveWork, nullptr);
    if (!save) return;
    try {
        save();
    } catch (...) {
        LogPrintfLn("the open work could not be saved");
    }
}

std::string DescribeException() {
    try {
        if (std::current_exception()) std::rethrow_exception(std::current_exception());
    } catch (const std::exception& error) {
        return error.what();
    } catch (...) {
        return "an exception of an unknown kind";
    }
    return "no exception";
}

[[noreturn]] void HandleUnhandledException() {
    static int depth = 0;
    if (++depth == 1) {
        LogPrintfLn("Critical Error Handler Called");
        LogPrintfLn("   %hs", DescribeException());
        LogTraceBack(true);
        SaveWork();
        Notifier::Current().ShowDesktop();
        Notifier::Current().Tell(
            "Critical Error",
            Format("A critical error has occurred\nplease contact technical support\n(email %hs)",
                   SupportAddress));
    } else if (depth == 2) {
        LogPrintfLn("Critical Error Handler Called Recursive!");
        LogTraceBack(true);
    }
    std::_Exit(EXIT_FAILURE);
}

/// Writes to the log and to standard error with nothing but system calls.
class SignalWriter {
public:
    SignalWriter() : log_(open(NativeLogFile(), O_WRONLY | O_APPEND | O_CLOEXEC)) {}

    void Write(const char* text) const {
        for (const int file : {log_, STDERR_FILENO})
            if (file >= 0) [[maybe_unused]]
                const ssize_t ignored = write(file, text, std::strlen(text));
    }
    void Write(int number) const {
        std::array<char, 16> digits{};
        std::to_chars(digits.data(), digits.data() + digits.size() - 1, number);
        Write(digits.data());
    }

private:
    int log_;
};

void HandleFatalSignal(int signal) {
    constexpr int mostFrames = 100; // an endless recursion has too many
    const SignalWriter out;
    out.Write("\r\nCritical Error Handler Called: signal ");
    out.Write(signal);
    out.Write("\r\n  TraceBack, newest first\r\n");
    int count = 0;
    for (const CallTrace* frame = CallTrace::Newest(); frame && count < mostFrames;
         frame = frame->Previous(), ++count) {
        out.Write("  ");
        out.Write(frame->Name());
        out.Write(" (");
        out.Write(SourceFileName(frame->Where().file));
        out.Write(":");
        out.Write(frame->Where().line);
        out.Write(")\r\n");
    }
}

} // namespace

void CriticalAbort(const char* message, SourcePlace where) {
    static bool aborting = false;
    if (std::exchange(aborting, true)) std::_Exit(EXIT_FAILURE);
    LogPrintfLn("#error");
    LogPrintf("Abort: \"%hs\"\nFile : \"%hs\"\nLine : %d\n", message, where.file, where.line);
    LogTraceBack(true);
    LogPrintfLn("#enderror");
    SaveWork();
    Notifier::Current().ShowDesktop();
    Notifier::Current().Tell("Abort error!",
                             Format("%hs\n\"%hs\"\nLine %d", message, where.file, where.line));
    std::exit(EXIT_FAILURE);
}

void InstallCriticalErrorHandler() {
    std::set_terminate(HandleUnhandledException);
    platform::OnFatalSignal(HandleFatalSignal);
}

void SetSaveWorkHook(std::function<void()> hook) {
    saveWork = std::move(hook);
}

} // namespace ambrel
