#pragma once

#include "engine/commands/script/ABFunction.h"
#include "engine/commands/script/ScriptHost.h"

#include <functional>
#include <map>
#include <set>

namespace ambrel {

class ScriptReceiver;
class ScriptWorld;

/// Runs one script, statement by statement:
///
///     "Scene"."Actor".move(10, 20, 0)   a call on an actor; "Actor" alone means the script's own scene
///     "Scene".next()                    a call on a scene
///     dbg.log(x)                        a call on a module
///     pause()                           a call on the actor or the scene that the script belongs to, unless
///                                       it defines a function of that name
///     if (x > 3) "Actor".hide()         any of these under a condition, also in braces and with else
///     for (i = 0; i < 3; i++) "Actor".change(i)    also while; without such calls, loops are JScript
///     #jscript ... #endJscript          a block for JScript
///
/// All other statements and all arguments are JScript code. The result of the script is the last calculated
/// value.
class ScriptInterpreter {
public:
    /// If `world` is null, the script cannot call functions of scenes and actors. `hiddenLines` is the number
    /// of lines at the start of `text` that the author does not see. Error messages do not count them.
    ScriptInterpreter(ScriptWorld* world, const WString& name, const WString& text, int hiddenLines = 1);
    ScriptInterpreter(const ScriptInterpreter&) = delete;
    ScriptInterpreter& operator=(const ScriptInterpreter&) = delete;

    /// True if calls with effects outside of the presentation do nothing, e.g. sending mail.
    bool skipsOutsideEffects = false;

    /// Runs a complete script with its header. After an error in a statement, continues with the next one.
    bool Run(WString& value);
    /// Runs the next statement, e.g. of a line that was typed into a console. Returns false if there is none,
    /// or if the last one was stopped because it took too long.
    bool ParseStatement(WString& value);
    /// True if the last result is a number. False if it is a text, even if the text looks like a number.
    bool IsLastValueNumber() const { return hasNumber_; }

private:
    class Call;
    /// The first word of a statement, e.g. "if" or the name of a function.
    struct Start {
        WString name;
        /// Position of the first character after the word that is not a blank.
        size_t after = 0;
    };

    void BeginScript();
    void DefineScriptFunctions();
    size_t FindBlockEnd(size_t block) const;
    bool RunStatement(size_t end, WString& value);
    bool RunIf(size_t condition, size_t end, WString& value);
    bool RunLoop(const Start& word, size_t end, WString& value);
    std::function<bool()> HeadOfLoop(const Start& word, size_t bracket, size_t close);
    std::function<bool()> HeadOfForIn(size_t from, size_t end);
    bool HasCalls(size_t from, size_t end) const;
    bool IsCall(size_t at, size_t end) const;
    bool IsDefinedByScript(const Start& call) const;
    bool ReportStatementError(const WString& reason);
    void RunStatementsInRange(size_t from, size_t end, WString& value);
    bool CallObject(size_t end, WString& value);
    bool CallModule(const Start& module, size_t end, WString& value);
    bool CallReceiverMethod(ScriptReceiver* receiver, const Start& method, size_t end, WString& value,
                            WString* error = nullptr);

    Start ReadNameAtPosition(size_t at) const;
    bool ReadQuotedName(size_t& at, WString& name) const;
    void Compute(size_t from, size_t end, WString& value);
    bool Evaluate(size_t from, size_t end, WString& value);
    bool Evaluate(const WString& source, size_t position, WString& value);
    const ScriptPlace& ScriptLineAt(size_t position);

    ScriptWorld* world_;
    const WString text_;
    // The text of the script, up to the end of the block that is running now.
    std::u16string_view script_;
    // Names of the functions that are defined in the script.
    std::set<std::u16string_view> ownFunctions_;
    // Ends of statements, and of the parts between the condition of an if and its else, by the positions
    // where they begin. They are stored because loops need them in each pass.
    std::map<size_t, size_t> statementEnds_, ifBodyEnds_;
    // Positions of the function definitions that have already run.
    std::set<size_t> defined_;
    size_t position_ = 0;
    // Position up to which the lines of the script were counted. `place_` is the line there.
    size_t countedTo_ = 0;
    ScriptPlace place_;
    bool hasNumber_ = false;
    // True if the current statement has failed.
    bool failed_ = false;
    // True if the whole script must stop.
    bool stopped_ = false;
    int loops_ = 0;
    enum class Leave { Nothing, Pass, Loop } leaves_ = Leave::Nothing;

    // Name of the scene to which the script belongs. If it belongs to no scene, the current scene is used.
    WString sceneName_;
    ScriptReceiver* scene_ = nullptr;
    ScriptReceiver* actor_ = nullptr;
};

} // namespace ambrel
