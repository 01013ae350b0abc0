#include "engine/host/log/Log.h"

#include "engine/host/log/LogSize.h"
#include "platform/files/Paths.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>
#include <vector>

namespace ambrel {

bool TracingEnabled = false;
bool TraceEcho = false;
bool LoggingEnabled = true;

namespace {

namespace fs = std::filesystem;

const WString rule = WString(std::u16string(64, u'-')) + "\n";

struct {
    WString name;
    std::string nativePath;
    bool opened = false;

    void Use(const WString& path) {
        name = path;
        nativePath = platform::NativePath(path.View());
    }
} logFile;

WString TraceLine(const CallTrace& frame, int indent) {
    const SourcePlace& where = frame.Where();
    WString line =
        Format("%*hs>%hs(%hs:%d)", indent, "", frame.Name(), SourceFileName(where.file), where.line);
    if (frame.IsMethod()) {
        line += Format(" (0x%X)", frame.Object());
        if (!frame.Object()) line += " <<< ILLEGAL CALL TO UNINITIALISED CLASS METHOD";
    }
    return line += u'\n';
}

WString TraceBack() {
    std::vector<const CallTrace*> frames;
    for (const CallTrace* frame = CallTrace::Newest(); frame; frame = frame->Previous())
        frames.push_back(frame);
    WString text;
    for (size_t i = frames.size(); i-- > 0;)
        text += TraceLine(*frames[i], static_cast<int>(frames.size() - 1 - i));
    return text;
}

const char* OpenFunction() {
    return CallTrace::Newest() ? CallTrace::Newest()->Name() : "";
}

} // namespace

void CallTrace::WriteToLog() const {
    int depth = 0;
    for (const CallTrace* frame = this; frame; frame = frame->Previous()) ++depth;
    WriteLog(TraceLine(*this, depth));
}

void WriteLog(const WString& text) {
    if (!LoggingEnabled) return;
    if (logFile.name.IsEmpty()) logFile.Use("c:\\ablog.log");
    WString lines = text;
    lines.ReplaceAll(u"\n", u"\r\n");
    const std::string bytes = lines.ToUtf8();
    if (logFile.opened) RotateLog(logFile.nativePath);
    // The log file is opened for each write, so that it is complete if the program crashes.
    const int file = open(logFile.nativePath.c_str(),
                          O_WRONLY | O_CREAT | O_CLOEXEC | (logFile.opened ? O_APPEND : O_TRUNC), 0666);
    if (file < 0) return;
    logFile.opened = true;
    for (size_t done = 0; done < bytes.size();) {
        const ssize_t count = write(file, bytes.data() + done, bytes.size() - done);
        if (count <= 0) break;
        done += count;
    }
    close(file);
}

const WString& LogFile() {
    return logFile.name;
}

const char* NativeLogFile() {
    return logFile.nativePath.c_str();
}

void SetLogFile(const WString& path) {
    const std::string old = logFile.nativePath;
    logFile.Use(platform::JoinPath(u"c:\\", path.View()));
    if (!logFile.opened || old == logFile.nativePath) return;
    std::error_code error;
    fs::rename(old, logFile.nativePath, error);
    if (!error) return;
    fs::copy_file(old, logFile.nativePath, fs::copy_options::overwrite_existing, error);
    if (error) {
        LogPrintf("there was an error renaming the old file to the current name file: ");
        LogWindowsError(error.value());
        return;
    }
    fs::remove(old, error);
    if (error) {
        LogPrintf("there was an error removing the old named file: ");
        LogWindowsError(error.value());
    }
}

void LogTraceBack(bool withHeader) {
    WriteLog((withHeader ? "\n  TraceBack\n  -----------\n\n" : "") + TraceBack());
}

void LogError(const WString& message, SourcePlace where) {
    if (!TracingEnabled) return;
    WriteLog("#error\n" + rule + Format(">>> Error: %s\n", message) + rule + TraceBack() + rule +
             Format("%hs : file %hs, line %d\n", OpenFunction(), SourceFileName(where.file), where.line) +
             rule + "#enderror\n");
}

void LogNote(const WString& message, SourcePlace where) {
    if (!TracingEnabled) return;
    WriteLog(
        "\n" + rule +
        Format(">>Note:%hs (%hs:%d) %s\n", OpenFunction(), SourceFileName(where.file), where.line, message) +
        rule);
}

void LogWindowsError(int code) {
    LogPrintf("WINERROR: \"%hs\"\n", std::strerror(code));
}

const char* SourceFileName(const char* path) {
    const char* name = path;
    for (; *path; ++path)
        if (*path == '/' || *path == '\\' || *path == ':') name = path + 1;
    return name;
}

} // namespace ambrel
