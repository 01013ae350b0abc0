#include "engine/commands/script/ScriptNames.h"

#include "engine/commands/script/ScriptLanguage.h"
#include "engine/commands/script/ScriptScanner.h"
#include "engine/host/RecordContext.h"

#include <algorithm>

namespace ambrel {

namespace {

using Of = NameInScript::Of;
using IsScene = std::function<bool(const WString& name)>;

constexpr std::u16string_view Blanks = u" \t\r\n";

class NameWalk {
public:
    NameWalk(std::u16string_view script, const IsScene& isScene, const ScriptNameVisitor& visit)
        : script_(script), isScene_(isScene), visit_(visit), texts_(FindQuotedTexts(script)) {}

    WString Visit() {
        FindTargets();
        for (size_t i = 0; i < texts_.size(); ++i) {
            if (VisitReceiver(i)) continue;
            if (std::ranges::any_of(targets_, [&](const QuotedText& call) {
                    return call.begin < texts_[i].begin && texts_[i].end <= call.end;
                }))
                VisitTarget(texts_[i]);
        }
        KeepUpTo(script_.size());
        return changed_;
    }

private:
    WString NewName(Of what, const WString& name) const {
        NameInScript present{what, name};
        visit_(present);
        return present.name;
    }
    char16_t At(size_t index) const { return index < script_.size() ? script_[index] : u'\0'; }
    std::u16string_view NameIn(const QuotedText& text) const {
        return script_.substr(text.begin + 1, text.end - text.begin - 2);
    }
    bool IsClosed(const QuotedText& text) const {
        return text.end - text.begin > 1 && script_[text.end - 1] == script_[text.begin];
    }

    /// If the script calls a function of the object with this name, returns the name of the function, e.g.
    /// hide for "Actor".hide(). Otherwise, returns an empty text.
    WString CallBehind(const QuotedText& text) const {
        if (At(text.end) != u'.') return {};
        size_t end = text.end + 1;
        while (IsNameUnit(At(end))) ++end;
        return At(BehindBlanks(end)) == u'(' ? WString(script_.substr(text.end + 1, end - text.end - 1))
                                             : WString();
    }
    size_t BehindBlanks(size_t at) const {
        return std::min(script_.find_first_not_of(u" \t", at), script_.size());
    }
    static bool IsNameUnit(char16_t unit) {
        return (unit >= u'a' && unit <= u'z') || (unit >= u'A' && unit <= u'Z') || unit == u'_';
    }

    /// If a call such as "Actor".hide() or "Scene"."Actor".hide() begins with this text, visits the names
    /// before the function and returns true. `index` is then the index of the last one.
    bool VisitReceiver(size_t& index) {
        const QuotedText first = texts_[index];
        if (At(first.begin) != u'"' || !IsClosed(first)) return false;
        const WString name(NameIn(first));
        if (At(first.end) == u'.' && index + 1 < texts_.size() && texts_[index + 1].begin == first.end + 1) {
            const QuotedText second = texts_[index + 1];
            if (!IsClosed(second) || CallBehind(second).IsEmpty()) return false;
            NameInScript actor{Of::Actor, WString(NameIn(second)), name};
            visit_(actor);
            Replace(first, actor.scene);
            Replace(second, actor.name);
            ++index;
            return true;
        }
        const WString call = CallBehind(first);
        const bool suitsActor = IsActorCall(call);
        const bool isScene = IsSceneCall(call) && (!suitsActor || isScene_(name));
        if (!isScene && !suitsActor) return false;
        Replace(first, NewName(isScene ? Of::Scene : Of::Actor, name));
        return true;
    }

    /// Finds the brackets after jumpTo and goSub. They contain names of scenes.
    void FindTargets() {
        for (const std::u16string_view call : {u"jumpTo", u"goSub"}) {
            for (size_t at = 0; (at = script_.find(call, at)) != script_.npos; at += call.size()) {
                const size_t bracket = BehindBlanks(at + call.size());
                if (At(bracket) == u'(') targets_.push_back({bracket, FindBracketEnd(script_, bracket)});
            }
        }
    }

    /// Visits the name of a scene in brackets. If the text is joined with other texts, it is ignored, because
    /// it may only be a part of the name.
    void VisitTarget(const QuotedText& text) {
        constexpr std::u16string_view Joints = u"+=<>.";
        const size_t before = script_.find_last_not_of(Blanks, text.begin - 1);
        const size_t after = script_.find_first_not_of(Blanks, text.end);
        if (!IsClosed(text) || Joints.find(At(before)) != Joints.npos ||
            Joints.find(At(after)) != Joints.npos)
            return;
        std::u16string name;
        const std::u16string_view written = NameIn(text);
        for (size_t i = 0; i < written.size(); ++i) {
            if (written[i] == u'\\' && i + 1 < written.size()) ++i;
            name += written[i];
        }
        const WString renamed = NewName(Of::Scene, name);
        if (renamed == WString(name)) return Replace(text, WString(written));
        std::u16string literal;
        for (const char16_t unit : renamed.View()) {
            if (unit == u'\\' || unit == script_[text.begin]) literal += u'\\';
            literal += unit;
        }
        Replace(text, literal);
    }

    /// Replaces the text between two quotes.
    void Replace(const QuotedText& text, const WString& name) {
        KeepUpTo(text.begin);
        changed_ += WString(script_.substr(text.begin, 1)) + name + WString(script_.substr(text.end - 1, 1));
        kept_ = text.end;
    }
    void KeepUpTo(size_t end) {
        changed_ += ReplaceFileNamesInText(WString(script_.substr(kept_, end - kept_)),
                                           [this](const WString& name) { return NewName(Of::File, name); });
        kept_ = end;
    }

    const std::u16string_view script_;
    const IsScene& isScene_;
    const ScriptNameVisitor& visit_;
    const std::vector<QuotedText> texts_;
    std::vector<QuotedText> targets_;
    WString changed_;
    size_t kept_ = 0;
};

} // namespace

WString VisitScriptNames(const WString& script, const IsScene& isScene, const ScriptNameVisitor& visit) {
    return NameWalk(script.View(), isScene, visit).Visit();
}

} // namespace ambrel
