#pragma once

#include <chrono>
#include <cstddef>
#include <map>
#include <string>
#include <string_view>
#include <tuple>
#include <variant>

struct duk_hthread;

namespace ambrel::platform {

struct ScriptResult {
    enum class Kind { Empty, Integer, Double, Text, Boolean, Other, Error };

    Kind kind = Kind::Empty;
    double number = 0;     // value of an Integer, Double or Boolean
    std::u16string text;   // value of a Text, or the error message
    std::u16string script; // for errors: name of the script, as it was passed to Evaluate
    int line = -1;         // for errors: line number, counted from 0; -1 if unknown
    bool endless = false;  // for errors: true if the script has exceeded its time limit
};

/// A JavaScript engine that behaves as web pages and skins of the early 2000s expect. Variables and functions
/// stay defined for later evaluations. An error ends only the evaluation in which it occurs.
class ScriptEngine {
public:
    ScriptEngine();
    ~ScriptEngine();
    ScriptEngine(const ScriptEngine&) = delete;
    ScriptEngine& operator=(const ScriptEngine&) = delete;

    /// Runs a script and returns the value of its last statement. `script` and `firstLine` are reported in
    /// error messages, also for errors that occur later in a function defined here.
    ScriptResult Evaluate(std::u16string_view source, std::u16string_view script = u"JScript",
                          int firstLine = 0);

    /// Defines a global variable for all scripts.
    void DefineScriptVariable(std::string_view name, const std::variant<double, std::u16string>& value);

    /// After BeginSharedTimeLimit, all evaluations together have only one time limit, until
    /// EndSharedTimeLimit is called. Calls may be nested.
    void BeginSharedTimeLimit();
    void EndSharedTimeLimit() { --runs_; }
    /// After BeginTimedLoop, the time between evaluations also counts towards the time limit, until
    /// EndTimedLoop is called. Used for loops that evaluate scripts repeatedly. Calls may be nested.
    void BeginTimedLoop();
    void EndTimedLoop() { --loops_; }

    /// Limits for scripts: the CPU time of an evaluation, and the memory that all scripts together may use. A
    /// script that exceeds a limit ends with an error.
    std::chrono::milliseconds timeLimit{4500};
    size_t memoryLimit = size_t{128} << 20;

    struct Watch {
        /// True if the running evaluation must stop because of its time limit or the end of the program.
        bool MustStopScript();

        duk_hthread* context = nullptr;
        std::chrono::nanoseconds end = std::chrono::nanoseconds::max();
        bool over = false;
        size_t memory = 0;
        size_t memoryLimit = 0;
        bool refused = false;
    };

private:
    void StartScriptTimeLimit(std::chrono::nanoseconds limit);
    void EndScriptTimeLimit();
    ScriptResult ResultOfFailedScript();
    bool PushCompiled(std::u16string_view source, std::u16string_view script, int firstLine);

    Watch watch_;
    int runs_ = 0;
    std::chrono::nanoseconds timeOfRun_{};
    int loops_ = 0;
    std::chrono::nanoseconds loopBegan_{};
    /// Positions of compiled code on the stack of the script engine, by first line, source and script.
    std::map<std::tuple<int, std::u16string, std::u16string>, int> compiled_;
    duk_hthread* context_ = nullptr;
};

} // namespace ambrel::platform
