#include "engine/commands/script/ScriptInterpreter.h"

#include "engine/commands/script/ScriptCache.h"
#include "engine/commands/script/ScriptConsole.h"
#include "engine/commands/script/ScriptLanguage.h"
#include "engine/commands/script/ScriptScanner.h"
#include "engine/commands/script/ScriptWorld.h"
#include "engine/commands/script/modules/ScriptModule.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/log/CallTrace.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

constexpr std::u16string_view Blanks = u" \t\r\n";
constexpr std::u16string_view BlockStart = u"#jscript", BlockEnd = u"#endJscript";

bool IsNameUnit(char16_t unit) {
    return (unit >= u'a' && unit <= u'z') || (unit >= u'A' && unit <= u'Z') ||
           (unit >= u'0' && unit <= u'9') || unit == u'_';
}

} // namespace

/// A function call in the text of the script. `position_` is where its next argument begins.
class ScriptInterpreter::Call : public ABFunction {
public:
    Call(ScriptInterpreter& script, const WString& method, size_t position, size_t end)
        : ABFunction(method), script_(script), position_(position), end_(end) {}

    bool ParseArgument(WString& value) override {
        const std::u16string_view text = script_.script_.substr(0, end_);
        position_ = std::min(text.find_first_not_of(Blanks, position_), end_);
        if (position_ == end_ || text[position_] == u')') return false;
        const size_t from = position_;
        const size_t to = FindArgumentEnd(text, from);
        position_ = to < end_ && text[to] == u',' ? to + 1 : to;
        return from == to || script_.Evaluate(from, to, value);
    }
    bool HasArgumentError() const override { return script_.failed_; }

private:
    ScriptInterpreter& script_;
    size_t position_;
    const size_t end_;
};

ScriptInterpreter::ScriptInterpreter(ScriptWorld* world, const WString& name, const WString& text,
                                     int hiddenLines)
    : world_(world), text_(text), script_(text_.View()), place_{name, 1 - hiddenLines} {
    if (!world_) return;
    sceneName_ = world_->CurrentSceneName();
    scene_ = world_->FindScene(sceneName_);
}

bool ScriptInterpreter::Run(WString& value) {
    const CallTrace trace("ScriptInterpreter::Run()", this);
    if (!ScriptHasContent(text_)) {
        value.Clear();
        return true;
    }
    const ScriptHost::WholeScript together;
    BeginScript();
    DefineScriptFunctions();
    while (ParseStatement(value)) {
    }
    return true;
}

// Reads the first line of a script, e.g.: ABFunction "MyScene"."MyActor"."Birth". It says to which scene and
// actor the script belongs.
void ScriptInterpreter::BeginScript() {
    const size_t end = FindHeaderEnd(script_, std::min(script_.find_first_of(ScriptMarker), script_.size()));
    position_ = std::min(end + 1, script_.size());
    if (!world_) return;
    WString names[2];
    size_t at = 0;
    for (WString& name : names) {
        at = std::min(script_.find(u'"', at), end);
        if (at == end || !ReadQuotedName(at, name)) break;
    }
    if (names[0].IsEmpty() || names[0] == u"Presentation" || names[0] == u"Global") return;
    sceneName_ = names[0];
    scene_ = world_->FindScene(sceneName_);
    if (scene_) actor_ = world_->FindSceneActor(sceneName_, names[1]);
}

// Defines all functions of the script before its first statement runs, because a function may be called above
// its definition.
void ScriptInterpreter::DefineScriptFunctions() {
    ownFunctions_ = FindFunctionNames(script_.substr(position_));
    if (ownFunctions_.empty()) return;
    for (size_t at = FindStatement(script_, position_), end; at < script_.size();
         at = FindStatement(script_, end)) {
        size_t unclosed = script_.npos;
        const bool isBlock = script_.substr(at).starts_with(BlockStart);
        end = isBlock ? FindBlockEnd(at) : FindStatementEnd(script_, at, &unclosed);
        if (ReadNameAtPosition(at).name != u"function" || unclosed != script_.npos) continue;
        const size_t body = std::min(script_.find(u'{', at), end);
        if (body == end || FindStatement(script_, FindBracketEnd(script_, body)) < end) continue;
        WString ignored;
        Evaluate(at, end, ignored);
        defined_.insert(at);
    }
}

size_t ScriptInterpreter::FindBlockEnd(size_t block) const {
    return std::min(script_.find(BlockEnd, block), script_.size());
}

bool ScriptInterpreter::ParseStatement(WString& value) {
    position_ = FindStatement(script_, position_);
    if (stopped_ || position_ == script_.size()) return false;
    failed_ = false;

    if (script_.substr(position_).starts_with(BlockStart)) {
        const size_t from = position_ + BlockStart.size();
        const size_t to = FindBlockEnd(from);
        Compute(from, to, value);
        position_ = std::min(script_.find(u'\n', to), script_.size());
        return !stopped_;
    }
    size_t& end = statementEnds_[position_];
    size_t unclosed = script_.npos;
    if (end == 0) end = FindStatementEnd(script_, position_, &unclosed);
    if (unclosed != script_.npos) {
        position_ = unclosed;
        ReportStatementError(u"This block has no end: a } is missing.");
    } else if (!defined_.contains(position_) && !RunStatement(end, value) && !failed_) {
        Compute(position_, end, value);
    }
    position_ = end;
    return !stopped_ && leaves_ == Leave::Nothing;
}

// Reports an error in the statement at the current position.
bool ScriptInterpreter::ReportStatementError(const WString& reason) {
    ScriptHost::Get().Report(reason,
                             WString(script_.substr(position_, script_.find(u'\n', position_) - position_)),
                             ScriptLineAt(position_));
    failed_ = true;
    return true;
}

// Runs one statement. Returns false if it only consists of JScript code, which the caller must pass to the
// JScript engine. Also returns false after an error, which was already reported (`failed_`).
bool ScriptInterpreter::RunStatement(size_t end, WString& value) {
    if (script_[position_] == u'"') return CallObject(end, value);
    const Start start = ReadNameAtPosition(position_);
    if (loops_ > 0 && (start.name == u"break" || start.name == u"continue")) {
        leaves_ = start.name == u"break" ? Leave::Loop : Leave::Pass;
        return true;
    }
    if (start.name.IsEmpty() || start.after >= end || IsDefinedByScript(start)) return false;
    if (start.name == u"for" || start.name == u"while") return RunLoop(start, end, value);
    if (start.name == u"foreach") return ReportStatementError(u"foreach() does not exist: use for()");
    if (start.name == u"if") return RunIf(script_.find_first_not_of(Blanks, start.after), end, value);
    if (script_[start.after] == u'.') return CallModule(start, end, value);
    if (script_[start.after] != u'(') return false;
    if (start.name == u"help") {
        ShowScriptHelp();
        return true;
    }
    return CallReceiverMethod(actor_, start, end, value) ||
           (!failed_ && CallReceiverMethod(scene_, start, end, value));
}

// True if the script contains a definition of the called function. It then replaces the built-in function
// with the same name.
bool ScriptInterpreter::IsDefinedByScript(const Start& call) const {
    return script_[call.after] == u'(' && ownFunctions_.contains(call.name.View());
}

bool ScriptInterpreter::RunIf(size_t condition, size_t end, WString& value) {
    if (condition >= end || script_[condition] != u'(') return false;
    const size_t close = FindBracketEnd(script_, condition);
    const size_t body = FindStatement(script_, close);
    if (body >= end) return false;
    size_t& bodyEnd = ifBodyEnds_[body];
    if (bodyEnd == 0) bodyEnd = FindBodyEnd(script_.substr(0, end), body);
    WString holds;
    const WString question = u"!!" + WString(script_.substr(condition, close - condition));
    if (!Evaluate(question, condition, holds)) return true;
    constexpr std::u16string_view otherwise = u"else";
    const size_t next = FindStatement(script_, bodyEnd);
    if (holds == u"true")
        RunStatementsInRange(body, bodyEnd, value);
    else if (next < end && ReadNameAtPosition(next).name == otherwise)
        RunStatementsInRange(FindStatement(script_, next + otherwise.size()), end, value);
    return true;
}

bool ScriptInterpreter::RunLoop(const Start& word, size_t end, WString& value) {
    const size_t bracket = script_.find_first_not_of(Blanks, word.after);
    if (bracket >= end || script_[bracket] != u'(') return false;
    const size_t close = FindBracketEnd(script_, bracket), body = FindStatement(script_, close);
    if (body >= end || !HasCalls(body, end)) return false;
    const ScriptHost::Loop together;
    ++loops_;
    for (const auto goesOn = HeadOfLoop(word, bracket, close); goesOn();) {
        RunStatementsInRange(body, end, value);
        if (std::exchange(leaves_, Leave::Nothing) == Leave::Loop || stopped_) break;
    }
    --loops_;
    return true;
}

/// Returns a function that checks the condition of a loop. It must be called before each pass of the loop,
/// and returns false when the loop must end. `word` is "for" or "while". `bracket` is the position of the
/// opening bracket after it, and `close` the position behind the closing one.
std::function<bool()> ScriptInterpreter::HeadOfLoop(const Start& word, size_t bracket, size_t close) {
    const auto holds = [this](size_t from, size_t end) {
        const WString condition(script_.substr(from, end - from));
        WString answer;
        return condition.View().find_first_not_of(Blanks) == WString::npos ||
               (Evaluate(u"!!(" + condition + u"\n)", from, answer) && answer == u"true");
    };
    const size_t from = bracket + 1, end = close - 1;
    if (word.name == u"while") return [=] { return holds(from, end); };
    const std::u16string_view head = script_.substr(0, end);
    const size_t first = FindSemicolon(head, from);
    if (first == end) return HeadOfForIn(from, end);
    const size_t second = FindSemicolon(head, first + 1);
    WString ignored;
    // If a part in the brackets is missing, e.g. in "for (i = 0; i < 3)", let the JScript engine report the
    // error.
    if (second == end) {
        Evaluate(u"for (" + WString(script_.substr(from, end - from)) + u");", from, ignored);
        return [] { return false; };
    }
    if (!Evaluate(from, first, ignored)) return [] { return false; };
    return [=, this, begins = true]() mutable {
        WString unused;
        const bool steps = !std::exchange(begins, false);
        return (!steps || Evaluate(second + 1, end, unused)) && holds(first + 1, second);
    };
}

std::function<bool()> ScriptInterpreter::HeadOfForIn(size_t from, size_t end) {
    const std::u16string_view head = script_.substr(from, end - from);
    const size_t in = head.find(u" in ");
    if (in == head.npos) return [] { return false; };
    const std::u16string_view declared = head.substr(0, in);
    const size_t lastBlank = declared.find_last_of(Blanks, declared.find_last_not_of(Blanks));
    const WString name(declared.substr(lastBlank + 1)), names = u"$names" + WString(loops_);
    WString ignored;
    Evaluate(names + u" = []; for (" + WString(head) + u") " + names + u".push(" + name + u")", from,
             ignored);
    return [=, this] {
        WString isThere;
        return !failed_ &&
               Evaluate(names + u".length > 0 && (" + name + u" = " + names + u".shift(), true)", from,
                        isThere) &&
               isThere == u"true";
    };
}

// True if this part of the script calls functions that the JScript engine does not know, e.g. those of
// actors.
bool ScriptInterpreter::HasCalls(size_t from, size_t end) const {
    const std::u16string_view part = script_.substr(0, end);
    for (size_t at = FindStatement(part, from); at < end; at = FindStatement(part, at)) {
        if (part[at] == u'{' || part[at] == u'}') {
            ++at;
            continue;
        }
        const Start start = ReadNameAtPosition(at);
        const size_t bracket = part.find_first_not_of(Blanks, start.after);
        if (start.name == u"else") {
            at = start.after;
        } else if (start.name == u"if" || start.name == u"for" || start.name == u"while") {
            at = bracket < end ? FindBracketEnd(part, bracket) : end;
        } else {
            if (IsCall(at, end)) return true;
            at = FindBodyEnd(part, at);
        }
    }
    return false;
}

bool ScriptInterpreter::IsCall(size_t at, size_t end) const {
    const bool isNamed = script_[at] == u'"';
    WString name;
    while (at < end && script_[at] == u'"') {
        if (!ReadQuotedName(at, name) || at >= end || script_[at++] != u'.') return false;
    }
    Start method = ReadNameAtPosition(at);
    if (method.name.IsEmpty() || method.after >= end) return false;
    if (!isNamed && script_[method.after] == u'.')
        return method.name == u"pres" || FindScriptModule(method.name);
    if (!isNamed && IsDefinedByScript(method)) return false;
    return script_[method.after] == u'(' && (IsSceneCall(method.name) || IsActorCall(method.name));
}

void ScriptInterpreter::RunStatementsInRange(size_t from, size_t end, WString& value) {
    if (from < end && script_[from] == u'{') {
        ++from;
        --end;
    }
    const ScopedValue body(script_, script_.substr(0, end));
    position_ = from;
    while (ParseStatement(value)) {
    }
}

bool ScriptInterpreter::CallObject(size_t end, WString& value) {
    const CallTrace trace("ScriptInterpreter::CallObject()", this);
    ScriptConsole& console = ScriptConsole::Current();
    WString names[2];
    size_t at = position_;
    if (!ReadQuotedName(at, names[0]) || at >= end || script_[at] != u'.') {
        console.Print(u"invalid Class name");
        return false;
    }
    const bool named = ++at < end && script_[at] == u'"';
    if (named && (!ReadQuotedName(at, names[1]) || at >= end || script_[at++] != u'.')) {
        console.Print(u"invalid Actor name");
        return false;
    }
    const Start method = ReadNameAtPosition(at);
    if (method.name.IsEmpty() || method.after >= end || script_[method.after] != u'(') return false;

    WString error;
    if (world_ && named) {
        if (CallReceiverMethod(world_->FindSceneActor(names[0], names[1]), method, end, value, &error))
            return true;
    } else if (world_) {
        if (CallReceiverMethod(world_->FindScene(names[0]), method, end, value, &error)) return true;
        if (failed_) return false;
        if (scene_ &&
            CallReceiverMethod(world_->FindSceneActor(sceneName_, names[0]), method, end, value, &error))
            return true;
    }
    if (!error.IsEmpty()) return ReportStatementError(error);
    if (!failed_) console.Print(u"::syntax error, the scene or actor passed are invalid");
    return false;
}

bool ScriptInterpreter::CallModule(const Start& module, size_t end, WString& value) {
    const Start method = ReadNameAtPosition(module.after + 1);
    if (method.after >= end || script_[method.after] != u'(') return false;
    if (module.name == u"pres" && world_)
        return CallReceiverMethod(world_->PresentationReceiver(), method, end, value);
    const ScriptModule* found = FindScriptModule(module.name);
    if (!found) return false;
    Call call(*this, method.name, method.after + 1, end);
    InvokeScriptModule(*found, call, value, skipsOutsideEffects);
    return true;
}

// Returns false if the receiver has no such function, or if the call fails. `error` receives a message if an
// argument is missing.
bool ScriptInterpreter::CallReceiverMethod(ScriptReceiver* receiver, const Start& method, size_t end,
                                           WString& value, WString* error) {
    if (!receiver) return false;
    Call call(*this, method.name, method.after + 1, end);
    const bool isDone = receiver->Talk(call, value);
    if (error) *error = call.Error();
    return isDone;
}

ScriptInterpreter::Start ScriptInterpreter::ReadNameAtPosition(size_t at) const {
    const auto from = script_.begin() + static_cast<std::ptrdiff_t>(std::min(at, script_.size()));
    const auto to = std::find_if_not(from, script_.end(), IsNameUnit);
    const size_t after = script_.find_first_not_of(u" \t", static_cast<size_t>(to - script_.begin()));
    return {WString(std::u16string_view(from, to)), std::min(after, script_.size())};
}

// Reads a name in quotes. `at` is the position of the opening quote, and afterwards the position behind the
// closing quote. Returns false if the line contains no closing quote.
bool ScriptInterpreter::ReadQuotedName(size_t& at, WString& name) const {
    const size_t close = script_.find_first_of(u"\"\n", at + 1);
    if (close == script_.npos || script_[close] != u'"') return false;
    name = WString(script_.substr(at + 1, close - at - 1));
    at = close + 1;
    return true;
}

/// Runs a whole statement with the JScript engine. `value` receives its result.
void ScriptInterpreter::Compute(size_t from, size_t end, WString& value) {
    Evaluate(from, end, value);
    hasNumber_ = ScriptHost::Get().IsLastResultNumber();
}

bool ScriptInterpreter::Evaluate(size_t from, size_t end, WString& value) {
    return Evaluate(script_.substr(from, end - from), from, value);
}

bool ScriptInterpreter::Evaluate(const WString& source, size_t position, WString& value) {
    ScriptHost& host = ScriptHost::Get();
    const bool done = host.Evaluate(source, value, ScriptLineAt(position));
    failed_ |= !done;
    stopped_ |= host.WasStopped();
    return done;
}

const ScriptPlace& ScriptInterpreter::ScriptLineAt(size_t position) {
    const auto [first, last] = std::minmax(position, countedTo_);
    const auto lines = static_cast<int>(std::ranges::count(text_.View().substr(first, last - first), u'\n'));
    place_.line += position < countedTo_ ? -lines : lines;
    countedTo_ = position;
    return place_;
}

} // namespace ambrel
