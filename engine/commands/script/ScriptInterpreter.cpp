#include "engine/commands/script/ScriptInterpreter.h"

#include "engine/commands/script/ScriptCache.h"
#include "engine/commands/script/ScriptConsole.h"
#include "engine/commands/script/ScriptScanner.h"
#include "engine/commands/script/ScriptWorld.h"
#include "engine/commands/script/modules/ScriptModule.h"
#include "engine/host/CallTrace.h"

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

/// A call in the script's text, from its opening bracket on.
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
    bool HasFailed() const override { return script_.failed_; }

private:
    ScriptInterpreter& script_;
    size_t position_;
    const size_t end_;
};

ScriptInterpreter::ScriptInterpreter(ScriptWorld* world, const WString& name, const WString& text,
                                     int hiddenLines)
    : world_(world), name_(name), text_(text), script_(text_.View()), line_(1 - hiddenLines),
      firstLine_(line_) {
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
    while (ParseStatement(value)) {
    }
    return true;
}

// The header line, such as: ABFunction "MyScene"."MyActor"."Birth"
void ScriptInterpreter::BeginScript() {
    const size_t end =
        FindStatementEnd(script_, std::min(script_.find_first_of(ScriptMarker), script_.size()));
    position_ = std::min(end + 1, script_.size());
    if (!world_) return;
    WString names[2];
    size_t at = 0;
    for (WString& name : names) {
        at = std::min(script_.find(u'"', at), end);
        if (at == end || !ReadQuoted(at, name)) break;
    }
    if (names[0].IsEmpty() || names[0] == u"Presentation" || names[0] == u"Global") return;
    sceneName_ = names[0];
    scene_ = world_->FindScene(sceneName_);
    if (scene_) actor_ = world_->FindSceneActor(sceneName_, names[1]);
}

bool ScriptInterpreter::ParseStatement(WString& value) {
    position_ = FindStatement(script_, position_);
    if (stopped_ || position_ == script_.size()) return false;
    failed_ = false;

    if (script_.substr(position_).starts_with(BlockStart)) {
        const size_t from = position_ + BlockStart.size();
        const size_t to = std::min(script_.find(BlockEnd, from), script_.size());
        Evaluate(from, to, value);
        position_ = std::min(script_.find(u'\n', to), script_.size());
        return !stopped_;
    }
    const size_t end = FindStatementEnd(script_, position_);
    if (!RunStatement(end, value) && !failed_) Evaluate(position_, end, value);
    position_ = std::min(end + 1, script_.size());
    return !stopped_;
}

// False for what JScript has to deal with.
bool ScriptInterpreter::RunStatement(size_t end, WString& value) {
    if (script_[position_] == u'"') return CallObject(end, value);
    const Start start = ReadName(position_);
    if (start.name.IsEmpty() || start.after >= end) return false;
    if (start.name == u"if") return RunIf(script_.find_first_not_of(Blanks, start.after), end, value);
    if (script_[start.after] == u'.') return CallModule(start, end, value);
    if (script_[start.after] != u'(') return false;
    if (start.name == u"help") {
        ShowScriptHelp();
        return true;
    }
    return TalkTo(actor_, start, end, value) || (!failed_ && TalkTo(scene_, start, end, value));
}

bool ScriptInterpreter::RunIf(size_t condition, size_t end, WString& value) {
    if (condition >= end || script_[condition] != u'(') return false;
    const size_t close = FindBracketEnd(script_, condition);
    const size_t body = FindStatement(script_, close), bodyEnd = FindBodyEnd(script_, body);
    if (body >= end) return false;
    WString holds;
    const WString question = u"!!" + WString(script_.substr(condition, close - condition));
    if (!Evaluate(question, condition, holds)) return true;
    constexpr std::u16string_view otherwise = u"else";
    const size_t next = FindStatement(script_, bodyEnd);
    if (holds == u"true")
        RunBody(body, bodyEnd, value);
    else if (next < end && ReadName(next).name == otherwise)
        RunBody(FindStatement(script_, next + otherwise.size()), end, value);
    return true;
}

void ScriptInterpreter::RunBody(size_t from, size_t end, WString& value) {
    if (from < end && script_[from] == u'{') {
        end = FindBracketEnd(script_, from) - 1;
        ++from;
    }
    const std::u16string_view whole = std::exchange(script_, script_.substr(0, end));
    position_ = from;
    while (ParseStatement(value)) {
    }
    script_ = whole;
}

bool ScriptInterpreter::CallObject(size_t end, WString& value) {
    const CallTrace trace("ScriptInterpreter::CallObject()", this);
    ScriptConsole& console = ScriptConsole::Current();
    WString names[2];
    size_t at = position_;
    if (!ReadQuoted(at, names[0]) || at >= end || script_[at] != u'.') {
        console.Print(u"invalid Class name");
        return false;
    }
    const bool named = ++at < end && script_[at] == u'"';
    if (named && (!ReadQuoted(at, names[1]) || at >= end || script_[at++] != u'.')) {
        console.Print(u"invalid Actor name");
        return false;
    }
    const Start method = ReadName(at);
    if (method.name.IsEmpty() || method.after >= end || script_[method.after] != u'(') return false;

    if (world_ && named) {
        if (TalkTo(world_->FindSceneActor(names[0], names[1]), method, end, value)) return true;
    } else if (world_) {
        if (TalkTo(world_->FindScene(names[0]), method, end, value)) return true;
        if (failed_) return false;
        if (scene_ && TalkTo(world_->FindSceneActor(sceneName_, names[0]), method, end, value)) return true;
    }
    if (!failed_) console.Print(u"::syntax error, the scene or actor passed are invalid");
    return false;
}

bool ScriptInterpreter::CallModule(const Start& module, size_t end, WString& value) {
    const Start method = ReadName(module.after + 1);
    if (method.after >= end || script_[method.after] != u'(') return false;
    if (module.name == u"pres" && world_) return TalkTo(world_->WholePresentation(), method, end, value);
    const ScriptModule* found = FindScriptModule(module.name);
    if (!found) return false;
    Call call(*this, method.name, method.after + 1, end);
    InvokeScriptModule(*found, call, value, staysInside);
    return true;
}

bool ScriptInterpreter::TalkTo(ScriptReceiver* receiver, const Start& method, size_t end, WString& value) {
    if (!receiver) return false;
    Call call(*this, method.name, method.after + 1, end);
    return receiver->Talk(call, value);
}

ScriptInterpreter::Start ScriptInterpreter::ReadName(size_t at) const {
    const auto from = script_.begin() + static_cast<std::ptrdiff_t>(std::min(at, script_.size()));
    const auto to = std::find_if_not(from, script_.end(), IsNameUnit);
    return {WString(std::u16string_view(from, to)), static_cast<size_t>(to - script_.begin())};
}

// From an opening quote to behind the closing one, which must stand in the same line.
bool ScriptInterpreter::ReadQuoted(size_t& at, WString& name) const {
    const size_t close = script_.find_first_of(u"\"\n", at + 1);
    if (close == script_.npos || script_[close] != u'"') return false;
    name = WString(script_.substr(at + 1, close - at - 1));
    at = close + 1;
    return true;
}

bool ScriptInterpreter::Evaluate(size_t from, size_t end, WString& value) {
    return Evaluate(script_.substr(from, end - from), from, value);
}

bool ScriptInterpreter::Evaluate(const WString& source, size_t position, WString& value) {
    ScriptHost& host = ScriptHost::Get();
    const bool done = host.Evaluate(source, value, PlaceOf(position));
    failed_ |= !done;
    stopped_ |= host.WasStopped();
    return done;
}

ScriptPlace ScriptInterpreter::PlaceOf(size_t position) {
    const auto at = [&](size_t index) { return script_.begin() + static_cast<std::ptrdiff_t>(index); };
    if (position < countedTo_) countedTo_ = 0, line_ = firstLine_;
    line_ += static_cast<int>(std::count(at(countedTo_), at(position), u'\n'));
    countedTo_ = position;
    return {name_, line_};
}

} // namespace ambrel
