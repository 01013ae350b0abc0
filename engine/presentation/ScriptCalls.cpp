#include "engine/presentation/ScriptCalls.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/presentation/PlaySession.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

namespace {

using Of = NameInScript::Of;

/// The scene to whose events the script belongs; null for any other script.
const VisionChapter* OwnerOf(const Vision& presentation, const WString& script) {
    const auto owner = std::ranges::find_if(presentation.Scenes(), [&script](const auto& scene) {
        return script.StartsWith((ScriptName({scene->GetName()}) + u".").View());
    });
    return owner == presentation.Scenes().end() ? nullptr : owner->get();
}

/// What a script must hold to name the thing: it may write quotes in another way.
WString SurePartOf(const WString& name) {
    return MarkupOfPlainText(name.Substring(0, name.View().find_first_of(u"\"'\\")));
}

/// Calls visit(script, name) for all names in the scripts that may hold `oldName`.
template <class Visit>
void VisitNames(Vision& presentation, const WString& oldName, Visit&& visit) {
    const WString part = SurePartOf(oldName);
    for (const auto& [script, stored] : presentation.scripts) {
        if (stored.Find(part.View()) == WString::npos) continue;
        const WString changed =
            VisitScript(presentation, script, stored,
                        [&visit, &script = script](NameInScript& name) { visit(script, name); });
        if (changed != stored) presentation.scripts.Set(script, changed);
    }
}

} // namespace

WString VisitScript(const Vision& presentation, const WString& name, const WString& stored,
                    const ScriptNameVisitor& visit) {
    const WString body = ScriptText::Read(stored).body;
    const auto isScene = [&](const WString& scene) {
        return presentation.FindChapterByName(scene) != nullptr;
    };
    const WString changed = VisitScriptNames(body, isScene, visit);
    return changed == body ? stored : ScriptText::Store(name, changed);
}

void RenameSceneInScripts(Vision& presentation, const WString& oldName, const WString& newName) {
    VisitNames(presentation, oldName, [&](const WString&, NameInScript& name) {
        if (name.what == Of::Scene && name.name == oldName) name.name = newName;
        if (name.scene == oldName) name.scene = newName;
    });
}

std::vector<WString> RenameActorInScripts(Vision& presentation, const VisionChapter& scene,
                                          const WString& oldName, const WString& newName) {
    std::vector<WString> unclear;
    // Without a scene, the name means an actor of the one that plays, and then one that has stayed on.
    const auto isMeantBy = [&](const WString& script) {
        const VisionChapter* owner = OwnerOf(presentation, script);
        return owner == &scene ||
               !(owner ? owner->FindActorByName(oldName) != nullptr : presentation.HasActor(oldName, &scene));
    };
    VisitNames(presentation, oldName, [&](const WString& script, NameInScript& name) {
        if (name.what != Of::Actor || name.name != oldName) return;
        if (name.scene.IsEmpty() ? isMeantBy(script) : name.scene == scene.GetName())
            name.name = newName;
        else if (name.scene.IsEmpty() && !OwnerOf(presentation, script) &&
                 (unclear.empty() || unclear.back() != script))
            unclear.push_back(script);
    });
    return unclear;
}

} // namespace ambrel
