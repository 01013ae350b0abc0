#include "engine/commands/script/ScriptHost.h"

#include "engine/commands/script/ScriptConsole.h"
#include "engine/commands/script/ScriptLanguage.h"
#include "engine/commands/script/modules/ScriptModule.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/WholeFile.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/ShowMessageOnce.h"
#include "platform/ScriptEngine.h"

#include <algorithm>

namespace ambrel {

using platform::ScriptResult;

namespace {

WString LineIndexOfPosition(const WString& source, int line) {
    size_t from = 0;
    for (; line > 0 && from != WString::npos; line--) {
        from = source.Find(u'\n', from);
        if (from != WString::npos) from++;
    }
    if (line < 0 || from == WString::npos) return u"<No Source>";
    const size_t end = source.Find(u'\n', from);
    return source.Substring(from, end == WString::npos ? end : end - from);
}

/// True if the text is a number in the usual form, e.g. "7" or "0.5". Texts such as "007" and "1e5" do not
/// count, because they may have another meaning.
bool ReadsAsNumber(std::u16string_view text) {
    constexpr std::u16string_view digits = u"0123456789";
    constexpr size_t exactDigits = 15;
    if (text.starts_with(u'-')) text.remove_prefix(1);
    const size_t whole = std::min(text.find_first_not_of(digits), text.size());
    if (whole == 0 || (whole > 1 && text[0] == u'0') || text.size() > exactDigits) return false;
    if (whole == text.size()) return true;
    return text[whole] == u'.' && whole + 1 < text.size() &&
           text.find_first_not_of(digits, whole + 1) == text.npos;
}

/// If the error is a call that JScript code cannot contain, e.g. draw.line() or hide() of an actor, adds an
/// explanation of how to call it.
WString Explained(WString error, const WString& code) {
    constexpr auto where = u" can be called in if, for and while, but not in functions or switch.";
    for (const ScriptModule* module : ScriptModules()) {
        const WString name = module->name;
        const bool isCall = code == u"<No Source>" || code.Find((name + u".").View()) != WString::npos;
        if (isCall && error.EndsWith((u"'" + name + u"' undefined").View()))
            return error << u"\n" << name << where;
    }
    constexpr std::u16string_view property = u"(property '", ofText = u"' of '";
    const size_t from = error.Find(property), end = error.Find(ofText, from);
    if (from == WString::npos || end == WString::npos) return error;
    const WString call = error.Substring(from + property.size(), end - from - property.size());
    if (!IsSceneCall(call) && !IsActorCall(call)) return error;
    return error << u"\nDoes a scene or actor with this name exist? Write the name in quotes, as in "
                    u"\"Title\".hide().\nScenes and actors"
                 << where;
}

} // namespace

ScriptHost::ScriptHost() : engine_(std::make_unique<platform::ScriptEngine>()) {}
ScriptHost::~ScriptHost() = default;

ScriptHost& ScriptHost::Get() {
    static ScriptHost host;
    return host;
}

ScriptHost::WholeScript::WholeScript() {
    Get().engine_->BeginSharedTimeLimit();
}
ScriptHost::WholeScript::~WholeScript() {
    Get().engine_->EndSharedTimeLimit();
}

ScriptHost::Loop::Loop() {
    Get().engine_->BeginTimedLoop();
}
ScriptHost::Loop::~Loop() {
    Get().engine_->EndTimedLoop();
}

ScriptResult ScriptHost::Ask(const WString& source, const ScriptPlace& place) {
    lastError_.Clear();
    ScriptResult result = engine_->Evaluate(source.View(), place.script.View(), place.line);
    wasStopped_ = result.endless;
    gaveNumber_ = result.kind == ScriptResult::Kind::Integer || result.kind == ScriptResult::Kind::Double;
    if (result.kind != ScriptResult::Kind::Error) return result;
    const bool here = place.script == result.script;
    const WString code =
        here ? LineIndexOfPosition(source, result.line - place.line) : WString(u"<No Source>");
    Report(Explained(WString(result.text), code), code,
           {result.script.empty() ? place.script : WString(result.script), result.line});
    return result;
}

void ScriptHost::Report(const WString& text, const WString& code, const ScriptPlace& place) {
    ++errorCount_;
    lastError_ = Format("ScriptError:\nsource=%s\n description=%s\nline=%d\ncode=%s\n", place.script, text,
                        place.line, code);
    LogPrintfLn("%s", lastError_);
    if (ScriptConsole::Current().PrintError(place.script, place.line, text)) return;
    WString message = lastError_;
    // If the error has several lines, it already contains an explanation.
    if (adviceOnUndefined && text.Find(u"undefined") != WString::npos && text.Find(u'\n') == WString::npos) {
        const WString advice = adviceOnUndefined(text);
        if (advice.IsEmpty()) return;
        message << u"\n" << advice;
    }
    ShowMessageOnce(u"ScriptSite Error", message);
}

bool ScriptHost::Evaluate(const WString& source, WString& value, const ScriptPlace& place) {
    const ScriptResult result = Ask(source, place);
    switch (result.kind) {
    case ScriptResult::Kind::Empty: value.Clear(); break;
    case ScriptResult::Kind::Integer: value = WString(static_cast<int64_t>(result.number)); break;
    case ScriptResult::Kind::Double: value = WString(result.number); break;
    case ScriptResult::Kind::Text: value = result.text; break;
    case ScriptResult::Kind::Boolean: value = result.number != 0 ? u"true" : u"false"; break;
    case ScriptResult::Kind::Other: break;
    case ScriptResult::Kind::Error: return false;
    }
    return true;
}

bool ScriptHost::Run(const WString& source, const ScriptPlace& place) {
    return Ask(source, place).kind != ScriptResult::Kind::Error;
}

void ScriptHost::DefineScriptVariable(std::string_view name, const WString& value) {
    if (ReadsAsNumber(value.View()))
        engine_->DefineScriptVariable(name, value.ToDouble());
    else
        engine_->DefineScriptVariable(name, std::u16string(value.View()));
}

int ScriptHost::EvaluateScriptAsInt(const WString& source) {
    const ScriptResult result = Ask(source, {});
    if (!gaveNumber_ || !(std::fabs(result.number) < 9e18)) return 0;
    return static_cast<int16_t>(static_cast<int64_t>(result.number));
}

WString ScriptHost::EvaluateScriptAsText(const WString& source) {
    const ScriptResult result = Ask(source, {});
    return result.kind == ScriptResult::Kind::Text ? WString(result.text) : WString();
}

Colour ScriptHost::GetColour(const WString& source) {
    const WString text = EvaluateScriptAsText(source);
    if (text.IsEmpty()) return {};
    int channels[3] = {};
    size_t from = 0;
    for (int& channel : channels) {
        channel = text.Substring(from).ToInt();
        from = text.Find(u',', from);
        if (from == WString::npos) break;
        from++;
    }
    return {channels[0], channels[1], channels[2]};
}

std::optional<WString> ReadTextFileToString(const WString& path) {
    const auto bytes = ReadWholeFile(WithoutQuotes(path));
    if (!bytes) return std::nullopt;
    WString text = DecodeText({reinterpret_cast<const char*>(bytes->data()), bytes->size()});
    text.ReplaceAll(u"\r", u"");
    if (!text.IsEmpty() && !text.EndsWith(u"\n")) text += u'\n';
    return text;
}

} // namespace ambrel
