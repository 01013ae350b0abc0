#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <memory>
#include <optional>
#include <string>

namespace ambrel {

namespace platform {
class ScriptEngine;
struct ScriptResult;
} // namespace platform

/// Says where in a script a piece of JScript code is. Used in error messages.
struct ScriptPlace {
    WString script = u"JScript";
    // Line of the script at which the code begins. The first line is 0.
    int line = 0;
};

/// The program's JScript engine. Variables and functions defined by one evaluation are available to all later
/// ones. Errors do not affect other evaluations.
class ScriptHost {
public:
    ScriptHost();
    ~ScriptHost();
    static ScriptHost& Get();

    /// Evaluates statements or an expression. `value` receives the last result as text. It stays unchanged if
    /// the result has no text, e.g. because it is an object. Returns false if there was an error, which has
    /// already been reported.
    bool Evaluate(const WString& source, WString& value, const ScriptPlace& place = {});
    /// Runs a complete script, e.g. a style script.
    bool Run(const WString& source, const ScriptPlace& place = {});

    /// Defines a variable for the following scripts. If `value` looks like a number, it becomes a number.
    void DefineScriptVariable(std::string_view name, const WString& value);

    // The functions EvaluateScriptAsInt, EvaluateScriptAsText and GetColour read entries of script tables,
    // e.g. "AB2FX[WINDOW][STATE_NORMAL][FONTSIZE]".
    /// Returns an entry of a script table as a number. Uses only the low 16 bits, with sign. Returns 0 if the
    /// entry is not a number.
    int EvaluateScriptAsInt(const WString& source);
    /// Returns an entry of a script table as a text. Returns an empty text if the entry is not a text.
    WString EvaluateScriptAsText(const WString& source);
    /// Returns the colour stored in an entry of a script table, in the form "255,128,0". Returns opaque black
    /// if the entry has another form.
    Colour GetColour(const WString& source);

    /// While an object of this class exists, the time limit for scripts applies to all evaluations together,
    /// instead of each single evaluation.
    class WholeScript {
    public:
        WholeScript();
        ~WholeScript();
        WholeScript(const WholeScript&) = delete;
        WholeScript& operator=(const WholeScript&) = delete;
    };

    /// Used while a loop of a script is not executed by the JScript engine, but by ScriptInterpreter. The
    /// time limit for scripts then applies to the whole loop, including the time between evaluations.
    class Loop {
    public:
        Loop();
        ~Loop();
        Loop(const Loop&) = delete;
        Loop& operator=(const Loop&) = delete;
    };

    /// Reports an error with the line that caused it.
    void Report(const WString& text, const WString& code, const ScriptPlace& place);
    /// Returns the number of errors so far.
    int ErrorCount() const { return errorCount_; }
    /// True if the last result is a number, not a text that looks like one.
    bool IsLastResultNumber() const { return gaveNumber_; }
    /// True if the last evaluation was stopped because it took too long.
    bool WasStopped() const { return wasStopped_; }
    /// Returns the last error message, or an empty text if the last evaluation succeeded.
    const WString& LastError() const { return lastError_; }

private:
    platform::ScriptResult Ask(const WString& source, const ScriptPlace& place);

    std::unique_ptr<platform::ScriptEngine> engine_;
    WString lastError_;
    int errorCount_ = 0;
    bool gaveNumber_ = false;
    bool wasStopped_ = false;
};

/// Reads a text file and converts its line ends to line feeds. The name may be in double quotes.
std::optional<WString> ReadTextFileToString(const WString& path);

} // namespace ambrel
