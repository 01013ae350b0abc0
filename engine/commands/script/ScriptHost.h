#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace ambrel {

namespace platform {
class ScriptEngine;
struct ScriptResult;
} // namespace platform

/// The place of a piece of code in a script, for error messages.
struct ScriptPlace {
    WString script = u"JScript";
    // Number of the line in which the code begins. The first line that the author sees in a script is 1.
    int line = 0;
};

/// Runs JScript code. Code that runs later can use all variables and functions that were defined before.
class ScriptHost {
public:
    ScriptHost();
    ~ScriptHost();
    static ScriptHost& Get();

    /// Runs JScript code. `value` receives the last result as text. If the result cannot be converted to
    /// text, `value` stays unchanged. Returns false after an error. The error was already reported.
    bool Evaluate(const WString& source, WString& value, const ScriptPlace& place = {});
    /// Runs the JScript code in `source` as a complete script.
    bool Run(const WString& source, const ScriptPlace& place = {});

    /// Defines a variable that scripts can use from now on. If `value` looks like a number, the variable is a
    /// number.
    void DefineScriptVariable(std::string_view name, const WString& value);

    // The next three functions read values from tables that scripts have defined, e.g.
    // AB2FX[WINDOW][STATE_NORMAL][FONTSIZE]. Such tables describe the appearance of controls.
    /// Returns a value as a number, or 0 if it is not a number. Only its lowest 16 bits are used.
    int EvaluateScriptAsInt(const WString& source);
    /// Returns a value as a text, or an empty text if it is not a text.
    WString EvaluateScriptAsText(const WString& source);
    /// Returns a value as a colour. It must have the form "255,128,0". Otherwise, returns black.
    Colour GetColour(const WString& source);

    /// There is a time limit for scripts. Normally, it applies to each call of Evaluate(). While an object of
    /// this class exists, it applies to all calls together.
    class WholeScript {
    public:
        WholeScript();
        ~WholeScript();
        WholeScript(const WholeScript&) = delete;
        WholeScript& operator=(const WholeScript&) = delete;
    };

    /// Must exist while ScriptInterpreter executes a loop. The time between two calls of Evaluate() then also
    /// counts towards the time limit.
    class Loop {
    public:
        Loop();
        ~Loop();
        Loop(const Loop&) = delete;
        Loop& operator=(const Loop&) = delete;
    };

    /// Set while the author previews a single scene. It may use variables that the scripts of earlier scenes
    /// define, so there can be many errors about undefined variables and functions. This function is called
    /// for each of them, unless the message already contains an explanation. It returns advice for the
    /// author, which is added to the message. If it returns an empty text, the error is only written to the
    /// log.
    std::function<WString(const WString& error)> adviceOnUndefined;

    /// Reports an error. The message contains `code`, the line with the error.
    void Report(const WString& text, const WString& code, const ScriptPlace& place);
    /// Returns the number of errors so far.
    int ErrorCount() const { return errorCount_; }
    /// True if the last result is a number. False if it is a text, even if the text looks like a number.
    bool IsLastResultNumber() const { return gaveNumber_; }
    /// True if the last code was stopped because it took too long.
    bool WasStopped() const { return wasStopped_; }
    /// Returns the last error message. Returns an empty text if there was no error in the last code.
    const WString& LastError() const { return lastError_; }

private:
    platform::ScriptResult Ask(const WString& source, const ScriptPlace& place);

    std::unique_ptr<platform::ScriptEngine> engine_;
    WString lastError_;
    int errorCount_ = 0;
    bool gaveNumber_ = false;
    bool wasStopped_ = false;
};

/// Reads a text file and converts its line ends to line feeds. Returns nothing if this fails. `path` may be
/// in double quotes.
std::optional<WString> ReadTextFileToString(const WString& path);

} // namespace ambrel
