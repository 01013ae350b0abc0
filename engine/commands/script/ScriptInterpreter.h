#pragma once

#include "engine/commands/script/ABFunction.h"
#include "engine/commands/script/ScriptHost.h"

#include <functional>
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
/// Everything else, and every argument, is JScript. The value of the run is whatever was computed last.
class ScriptInterpreter {
public:
    /// Without a world, scripts reach modules and JScript only. The author does not see the first lines of a
    /// stored text, and counts the others from 1.
    ScriptInterpreter(ScriptWorld* world, const WString& name, const WString& text, int hiddenLines = 1);
    ScriptInterpreter(const ScriptInterpreter&) = delete;
    ScriptInterpreter& operator=(const ScriptInterpreter&) = delete;

    /// Nothing that it calls reaches beyond the presentation.
    bool staysInside = false;

    /// Runs a whole script with its header line. A statement that fails is reported, and the next one runs.
    bool Run(WString& value);
    /// Runs the next statement of a text without header, such as a line typed into a console. False when
    /// there is none left, or after one that did not come to an end.
    bool ParseStatement(WString& value);
    /// The value is a number that was computed last, and no text that reads like one.
    bool HasNumber() const { return hasNumber_; }

private:
    class Call;
    /// What a call at the beginning of a statement is made on.
    struct Start {
        WString name;
        size_t after = 0; ///< the position behind the name and the blanks that follow
    };

    void BeginScript();
    void DefineFunctions();
    size_t FindBlockEnd(size_t block) const;
    bool RunStatement(size_t end, WString& value);
    bool RunIf(size_t condition, size_t end, WString& value);
    bool RunLoop(const Start& word, size_t end, WString& value);
    std::function<bool()> HeadOfLoop(const Start& word, size_t bracket, size_t close);
    std::function<bool()> HeadOfForIn(size_t from, size_t end);
    bool HasCalls(size_t from, size_t end) const;
    bool IsCall(size_t at, size_t end) const;
    bool IsOwnFunction(const Start& call) const;
    bool Refuse(const WString& reason);
    void RunBody(size_t from, size_t end, WString& value);
    bool CallObject(size_t end, WString& value);
    bool CallModule(const Start& module, size_t end, WString& value);
    bool TalkTo(ScriptReceiver* receiver, const Start& method, size_t end, WString& value);

    Start ReadName(size_t at) const;
    bool ReadQuoted(size_t& at, WString& name) const;
    void Compute(size_t from, size_t end, WString& value);
    bool Evaluate(size_t from, size_t end, WString& value);
    bool Evaluate(const WString& source, size_t position, WString& value);
    ScriptPlace PlaceOf(size_t position);

    ScriptWorld* world_;
    const WString name_;
    const WString text_;
    std::u16string_view script_;                 // up to the end of the block that runs
    std::set<std::u16string_view> ownFunctions_; // their names
    std::set<size_t> defined_;                   // the statements that define them, which have run
    size_t position_ = 0;
    size_t countedTo_ = 0; // lines before this position are counted
    int line_;
    const int firstLine_;
    bool hasNumber_ = false;
    bool failed_ = false;  // the present statement
    bool stopped_ = false; // the whole script
    int loops_ = 0;
    enum class Leave { Nothing, Pass, Loop } leaves_ = Leave::Nothing;

    WString sceneName_; // of the scene that the script belongs to, or that is there while it runs
    ScriptReceiver* scene_ = nullptr;
    ScriptReceiver* actor_ = nullptr;
};

} // namespace ambrel
