#include "engine/host/log/CriticalError.h"

#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/host/settings/Registry.h"

#include "platform/Processes.h"
#include "platform/desktop/BoxProcess.h"
#include "platform/files/Paths.h"

#include <array>
#include <atomic>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <fcntl.h>
#include <memory>
#include <new>
#include <thread>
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
std::string copyOfWork;
std::thread::id mainThread;
bool isSomebodyThere = false;

/// Reserved memory. It is released after a critical error, because saving the work and showing the message
/// need memory, and there may be none left.
std::unique_ptr<char[]> reserve;
constexpr size_t ReserveSize = 16 << 20;

/// Returns the message shown after a crash. Uses only system calls, because it runs in a signal handler.
const char* TextOfCrash() {
    static std::array<char, 16384> text;
    size_t size = 0;
    const auto add = [&](const char* part) {
        for (; *part && size + 1 < text.size(); ++part) text[size++] = *part;
    };
    for (const char* part : {"A critical error has occurred\nplease contact technical support\n(email ",
                             SupportAddress, ")\nThe log file is ", NativeLogFile()})
        add(part);
    if (!copyOfWork.empty() && access(copyOfWork.c_str(), F_OK) == 0)
        for (const char* part : {"\n\nA copy of your unsaved work was saved in ", copyOfWork.c_str(),
                                 "\nYou can open it when you start the program again."})
            add(part);
    text[size] = 0;
    return text.data();
}

struct LastWords {
    std::string title;
    /// Text of the message box. If it is empty, the box shows TextOfCrash().
    std::string text;
    /// True if the program still ends in a controlled way. It then writes the status "Finished" to the
    /// settings.
    bool isOrderly = false;
};

LastWords DescribeException(std::string& what) {
    const std::string program = Host().IsEditor() ? "Ambrel Media" : "Ambrel Player";
    try {
        if (std::current_exception()) std::rethrow_exception(std::current_exception());
        what = "no exception";
    } catch (const std::bad_alloc&) {
        what = "Fatal Error: Out of memory. " + program + " cannot continue.";
        return {"Resource error", "Fatal Error: Out of memory, " + program + " cannot continue to run", true};
    } catch (const VeltroGUI::VeltroGUIException& error) {
        what = std::string("VeltroGUI::VeltroGUIException ") + error.what();
        const WString log = Host().IsEditor() ? WString("ablog.log") : WString(Host().logFile);
        return {"Fatal Error",
                "There has been an unexpected " + program +
                    " Exception. Please contact Tech Support with the contents of your " + log.ToUtf8() +
                    " file.\n" + NativeLogFile(),
                true};
    } catch (const std::exception& error) {
        what = error.what();
    } catch (...) {
        what = "an exception of an unknown kind";
    }
    return {"Critical Error", {}};
}

void Say(const LastWords& words) {
    try {
        if (std::this_thread::get_id() == mainThread) Notifier::Current().LeaveFullScreenForMessage();
    } catch (...) {
        // The program could not leave full-screen mode. Show the message anyway, although the full-screen
        // window may hide it.
    }
    platform::ShowLastMessage(words.title, words.text.empty() ? TextOfCrash() : words.text);
}

[[noreturn]] void HandleUnhandledException() {
    static std::atomic<int> depth = 0;
    static LastWords words;
    const int level = ++depth;
    reserve.reset();
    // Catch all exceptions, because another one would end the program before the message is shown.
    try {
        if (level == 1) {
            std::string what;
            words = DescribeException(what);
            LogPrintfLn("Critical Error Handler Called");
            LogPrintfLn("   %hs", what);
            LogTraceBack(true);
            if (std::this_thread::get_id() == mainThread) SaveOpenWork();
            if (words.isOrderly && Host().keepsStatus) SetRegistryValue("Status", "Finished");
        } else if (level == 2) {
            LogPrintfLn("Critical Error Handler Called Recursive!");
            LogTraceBack(true);
        }
    } catch (...) {
    }
    try {
        if (level <= 2) Say(words);
    } catch (...) {
    }
    std::_Exit(EXIT_FAILURE);
}

/// Writes to the log and to standard error. Uses only system calls, because it runs in a signal handler.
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
    // Maximum number of function calls that are logged. After an endless recursion, there would be thousands.
    constexpr int mostFrames = 100;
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
    if (isSomebodyThere) platform::ShowBoxAfterCrash("Critical Error", TextOfCrash());
}

} // namespace

void CriticalAbort(const char* message, SourcePlace where) {
    static bool aborting = false;
    if (std::exchange(aborting, true)) std::_Exit(EXIT_FAILURE);
    LogPrintfLn("#error");
    LogPrintf("Abort: \"%hs\"\nFile : \"%hs\"\nLine : %d\n", message, where.file, where.line);
    LogTraceBack(true);
    LogPrintfLn("#enderror");
    const bool isMainThread = mainThread == std::thread::id() || std::this_thread::get_id() == mainThread;
    if (isMainThread) SaveOpenWork();
    Say({"Abort error!", Format("%hs\n\"%hs\"\nLine %d", message, where.file, where.line).ToUtf8()});
    if (isMainThread) std::exit(EXIT_FAILURE);
    // Do not call exit() here, because it would destroy objects that the main thread still uses.
    std::_Exit(EXIT_FAILURE);
}

void InstallCriticalErrorHandler() {
    mainThread = std::this_thread::get_id();
    isSomebodyThere = platform::IsUserPresent();
    reserve = std::make_unique_for_overwrite<char[]>(ReserveSize);
    std::set_terminate(HandleUnhandledException);
    platform::SetFatalSignalHandler(HandleFatalSignal);
}

void SetSaveWorkHook(std::function<void()> hook, const WString& copy) {
    saveWork = std::move(hook);
    copyOfWork = copy.IsEmpty() ? std::string() : platform::NativePath(copy.View());
}

void SaveOpenWork() {
    const std::function<void()> save = std::exchange(saveWork, nullptr);
    if (!save) return;
    try {
        save();
    } catch (...) {
        LogPrintfLn("the open work could not be saved");
    }
}

} // namespace ambrel
