#pragma once

#include "engine/host/SourcePlace.h"
#include "engine/host/WString.h"

#include <functional>
#include <stdexcept>

namespace ambrel {

/// Thrown where the GUI cannot go on.
namespace VeltroGUI {
class VeltroGUIException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};
} // namespace VeltroGUI

/// Ends the program for a reason that it cannot work around: log, message to the user, non-zero exit code.
[[noreturn]] void CriticalAbort(const char* message, SourcePlace where = SourcePlace::Here());

/// Catches what nothing else caught. An exception is logged with the open calls, then `saveWork` may save
/// what is open, the user is told, and the program ends with a non-zero code. On another thread than the one
/// that calls this, nothing is saved: the main one may be changing it. A fatal signal only writes to the log
/// and leaves a box behind, since nothing can be trusted then.
void InstallCriticalErrorHandler();
/// Null for none. `copy` is the file in which the work is found afterwards.
void SetSaveWorkHook(std::function<void()> saveWork, const WString& copy = {});
/// Runs the hook, for the first time only: whatever failed may fail again while it saves.
void SaveOpenWork();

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
