#pragma once

#include "engine/host/Format.h"
#include "engine/host/log/CallTrace.h"

namespace ambrel {

extern bool LoggingEnabled;

/// Appends to the log file and closes it, so the text is on disk even if the program crashes. The first call
/// starts a new log.
void WriteLog(const WString& text);

template <typename... Values>
void LogPrintf(std::string_view format, const Values&... values) {
    WriteLog(Format(format, values...));
}
template <typename... Values>
void LogPrintfLn(std::string_view format, const Values&... values) {
    WriteLog(Format(format, values...) += u'\n');
}

/// Changes the log file and moves the existing log there. A relative name is in the user's data folder.
void SetLogFile(const WString& path);
const WString& LogFile();
/// Returns the path of the log file for functions of the system. May be called in a signal handler.
const char* NativeLogFile();

/// Writes a list of the running functions to the log, beginning with the one that was called first. Contains
/// only functions with a CallTrace.
void LogTraceBack(bool withHeader);

// Write a message and the name of the running function to the log. Do nothing if call tracing is disabled.
void LogError(const WString& message, SourcePlace where = SourcePlace::Here());
void LogNote(const WString& message, SourcePlace where = SourcePlace::Here());

/// Writes the name and meaning of a display error to the log.
void LogDirectDrawError(uint32_t result);
/// Writes the system's description of an error number to the log.
void LogWindowsError(int code);

/// Returns the file name without its folders.
const char* SourceFileName(const char* path);

} // namespace ambrel
