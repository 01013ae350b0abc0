#pragma once

#include "engine/host/WString.h"
#include "engine/host/log/SourcePlace.h"

#include <functional>
#include <stdexcept>

namespace ambrel {

/// Contains the exception that is thrown if the user interface cannot continue.
namespace VeltroGUI {
class VeltroGUIException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};
} // namespace VeltroGUI

/// Ends the program after an error that it cannot recover from. Writes to the log, shows a message, and exits
/// with a non-zero code.
[[noreturn]] void CriticalAbort(const char* message, SourcePlace where = SourcePlace::Here());

/// Handles uncaught exceptions and fatal signals. Both are written to the log, a message is shown, and the
/// program ends.
///
/// After an exception, open work is saved first. This is only possible if the exception was thrown on the
/// thread that has called this function. After a fatal signal, memory may be damaged, so nothing is saved.
void InstallCriticalErrorHandler();
/// Sets the function that saves open work after a critical error. `copy` is the name of the file in which the
/// function saves it. Null removes the function.
void SetSaveWorkHook(std::function<void()> saveWork, const WString& copy = {});
/// Calls the function set with SetSaveWorkHook. Later calls do nothing, because saving may cause the same
/// error again.
void SaveOpenWork();

constexpr char SupportAddress[] = "support@ambrel.example";

/// Describes the last error of a film, a sound or a 3D model. These texts are not shown to the user.
struct ErrorMessage {
    int code = 0;
    WString title;
    WString text;
    WString buttons;
    WString detail;

    /// Sets the texts of the message. A null pointer leaves the existing text unchanged.
    void Set(const char16_t* title, const char16_t* text, const char16_t* buttons, const char16_t* detail);
};
extern ErrorMessage errorMessage;

} // namespace ambrel
