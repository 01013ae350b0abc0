#pragma once

#include "engine/host/SourcePlace.h"
#include "engine/host/WString.h"

#include <functional>

namespace ambrel {

/// Ends the program for a reason that it cannot work around: log, message to the user, non-zero exit code.
[[noreturn]] void CriticalAbort(const char* message, SourcePlace where = SourcePlace::Here());

/// Catches what nothing else caught. An exception is logged with the open calls, then `saveWork` may save
/// what is open, the user is told, and the program ends with a non-zero code. A fatal signal only writes to
/// the log, since nothing can be trusted then.
void InstallCriticalErrorHandler();
/// Null for none.
void SetSaveWorkHook(std::function<void()> saveWork);

constexpr char SupportAddress[] = "support@ambrel.example";

/// What an error requester shows. Code that fails fills it for the code that tells the user.
struct ErrorMessage {
    int code = 0;
    WString title;
    WString text;
    WString buttons;
    WString detail;

    /// A null text keeps the one that is there.
    void Set(const char16_t* title, const char16_t* text, const char16_t* buttons, const char16_t* detail);
};
extern ErrorMessage errorMessage;

} // namespace ambrel
