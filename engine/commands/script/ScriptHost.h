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

/// Where a piece of JScript comes from, for the message when it fails.
struct ScriptPlace {
    WString script = u"JScript";
    int line = 0; // of the first line, counted from 0
};

/// The one JScript engine of the program. Variables and functions that one evaluation makes are there for
/// all later ones; an evaluation that fails leaves the others alone.
class ScriptHost {
public:
    ScriptHost();
    ~ScriptHost();
    static ScriptHost& Get();

    /// Evaluates statements or an expression and puts the last result into `value` as text; results that have
    /// no text, such as objects, leave it as it is. False after an error, which has then been reported.
    bool Evaluate(const WString& source, WString& value, const ScriptPlace& place = {});
    /// Runs a whole text, such as a style script.
    bool Run(const WString& source, const ScriptPlace& place = {});

    /// What the next scripts find under the name: a number, if the text is one as variables write it.
    void Define(std::string_view name, const WString& value);

    // Entries of script tables, such as "AB2FX[WINDOW][STATE_NORMAL][FONTSIZE]".
    /// The low 16 bits of the number, signed; 0 for what is no number.
    int GetInt(const WString& source);
    /// Empty for what is no text.
    WString GetString(const WString& source);
    /// From a text of the form "255,128,0"; opaque black for everything else.
    Colour GetColour(const WString& source);

    /// As long as one lives, all evaluations together have no more time than a single one.
    class WholeScript {
    public:
        WholeScript();
        ~WholeScript();
        WholeScript(const WholeScript&) = delete;
        WholeScript& operator=(const WholeScript&) = delete;
    };

    /// One that is repeated from outside has that time as a whole, with all that it does between evaluations.
    class Loop {
    public:
        Loop();
        ~Loop();
        Loop(const Loop&) = delete;
        Loop& operator=(const Loop&) = delete;
    };

    /// An error of a script, and the line that has it.
    void Report(const WString& text, const WString& code, const ScriptPlace& place);
    /// Grows with each error.
    int ErrorCount() const { return errorCount_; }
    /// What the last evaluation gave is a number, and no text that reads like one.
    bool GaveNumber() const { return gaveNumber_; }
    /// The last evaluation was stopped, since it did not come to an end.
    bool WasStopped() const { return wasStopped_; }
    /// The text of the last error; empty when the last evaluation went well.
    const WString& LastError() const { return lastError_; }

private:
    platform::ScriptResult Ask(const WString& source, const ScriptPlace& place);

    std::unique_ptr<platform::ScriptEngine> engine_;
    WString lastError_;
    int errorCount_ = 0;
    bool gaveNumber_ = false;
    bool wasStopped_ = false;
};

/// The whole of a text file, with single line feeds at the line ends; the name may stand in double quotes.
std::optional<WString> ReadTextFileToString(const WString& path);

} // namespace ambrel
