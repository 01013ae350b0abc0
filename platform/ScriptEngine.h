#pragma once

#include <chrono>
#include <cstddef>
#include <string>
#include <string_view>
#include <variant>

struct duk_hthread;

namespace ambrel::platform {

struct ScriptResult {
    enum class Kind { Empty, Integer, Double, Text, Boolean, Other, Error };

    Kind kind = Kind::Empty;
    double number = 0;     // of the three kinds that have one
    std::u16string text;   // the text, or what went wrong
    std::u16string script; // errors: the name given with the source that failed
    int line = -1;         // errors: counted from 0; -1 when nobody knows
    bool endless = false;  // errors: it was stopped, since it did not come to an end
};

/// A JavaScript engine that behaves as web pages and skins of the early 2000s expect. What one evaluation
/// defines, later ones see; a failure ends that evaluation and nothing else.
class ScriptEngine {
public:
    ScriptEngine();
    ~ScriptEngine();
    ScriptEngine(const ScriptEngine&) = delete;
    ScriptEngine& operator=(const ScriptEngine&) = delete;

    /// The value of the last statement. `script` and `firstLine` say where the source stands, also for errors
    /// that happen later inside a function that it defines.
    ScriptResult Evaluate(std::u16string_view source, std::u16string_view script = u"JScript",
                          int firstLine = 0);

    /// Gives all scripts a variable with a number or a text.
    void Define(std::string_view name, const std::variant<double, std::u16string>& value);

    /// Between these, which may be nested, all evaluations together have the time of one.
    void BeginRun();
    void EndRun() { --runs_; }
    /// Between these, which may be nested, that time also passes outside of evaluations: somebody repeats
    /// them.
    void BeginLoop();
    void EndLoop() { --loops_; }

    /// An evaluation that works for longer, or would take all scripts together beyond this memory, is an
    /// error.
    std::chrono::milliseconds timeLimit{4500};
    size_t memoryLimit = size_t{128} << 20;

    struct Watch {
        /// Also true when the whole program has to end.
        bool IsOver();

        duk_hthread* context = nullptr;
        std::chrono::nanoseconds end = std::chrono::nanoseconds::max();
        long lastLook = 0;
        bool over = false;
        size_t memory = 0;
        size_t memoryLimit = 0;
        bool refused = false;
    };

private:
    void BeginWatch(std::chrono::nanoseconds limit);
    void EndWatch();
    ScriptResult FailedResult();

    Watch watch_;
    int runs_ = 0;
    std::chrono::nanoseconds timeOfRun_{};
    int loops_ = 0;
    std::chrono::nanoseconds loopBegan_{};
    duk_hthread* context_ = nullptr;
};

} // namespace ambrel::platform
