#pragma once

#include "engine/host/CallTrace.h"
#include "engine/host/Format.h"

namespace ambrel {

extern bool LoggingEnabled;

/// Appends to the log, which is complete on disk after each call.
void WriteLog(const WString& text);

template <typename... Values>
void LogPrintf(std::string_view format, const Values&... values) {
    WriteLog(Format(format, values...));
}
template <typename... Values>
void LogPrintfLn(std::string_view format, const Values&... values) {
    WriteLog(Format(format, values...) += u'\n');
}

/// Names the log; what was written so far moves there. A relative name lies in the user's data folder.
bool SetLogFile(const WString& path);
const WString& LogFile();
/// The log's name on this machine, which a signal handler may read.
const char* NativeLogFile();

/// Writes the open calls, oldest first.
void LogTraceBack(bool withHeader);

// Blocks, written only while tracing is on. They name the function whose trace frame is open.
void LogError(const WString& message, SourcePlace where = SourcePlace::Here());
void LogNote(const WString& message, SourcePlace where = SourcePlace::Here());

/// Writes the name of a display result and what it means.
void LogDirectDrawError(uint32_t result);
/// Writes the system's text for an error number.
void LogWindowsError(int code);

/// The part of a source path after its last separator.
const char* SourceFileName(const char* path);

} // namespace ambrel
