#include "engine/presentation/ScriptCalls.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

namespace {

using Of = NameInScript::Of;

/// Returns the part of a name that a script must contain if it uses the name. This part ends before the first
/// quote or backslash, because scripts can write these characters in different ways.
WString SurePartOf(const WString& name) {
    return PlainTextToMarkup(name.Substring(0, name.View().find_first_of(u"\"'\\")));
}

using IsScene = std::function<bool(const WString& name)>;

WString VisitText(const WString& name, const WString& stored, const IsScene& isScene,
                  const ScriptNameVisitor& visit) {
    const WString body = ScriptText::Read(stored).body;
    const WString changed = VisitScriptNames(body, isScene, visit);
    return changed == body ? stored : ScriptText::Store(name, changed);
}

IsScene SceneOf(const Vision& presentation) {
    return [&presentation](const WString& name) { return presentation.FindChapterByName(name) != nullptr; };
}

/// Calls visit(script, name) for each name in the presentation's scripts. Scripts that contain none of
/// `oldNames` may be skipped.
template <class Visit>
void VisitReferencedNames(Vision& presentation, std::vector<WString> oldNames, const IsScene& isScene,
                          Visit&& visit) {
    // Largest number of names for which searching the text of a script is faster than parsing the script.
    constexpr size_t Few = 9;
    const bool areFew = oldNames.size() <= Few;
    for (WString& name : oldNames) name = SurePartOf(name);
    for (const auto& [script, stored] : presentation.scripts) {
        const auto isThere = [&text = stored](const WString& part) {
            return text.Find(part.View()) != WString::npos;
        };
        if (areFew && std::ranges::none_of(oldNames, isThere)) continue;
        const WString changed = VisitText(
            script, stored, isScene, [&visit, &script = script](NameInScript& name) { visit(script, name); });
        if (changed != stored) presentation.scripts.Set(script, changed);
    }
}

} // namespace

const VisionChapter* FindSceneOfScript(const Vision& presentation, const WString& script) {
    if (!script.StartsWith(u"\"")) return nullptr;
    // The text that follows the scene's name in the name of a script. The scene's name may contain this text,
    // too, so try all positions where it occurs.
    constexpr std::u16string_view End = u"\".";
    for (size_t end = 1; (end = script.View().find(End, end)) != WString::npos; ++end)
        if (const VisionChapter* scene = presentation.FindChapterByName(script.Substring(1, end - 1)))
            return scene;
    return nullptr;
}

WString VisitStoredScriptNames(const Vision& presentation, const WString& name, const WString& stored,
                               const ScriptNameVisitor& visit) {
    return VisitText(name, stored, SceneOf(presentation), visit);
}

void RenameScenesInScripts(Vision& presentation, const std::map<WString, WString>& newNames) {
    std::vector<WString> oldNames;
    for (const auto& [from, to] : newNames) oldNames.push_back(from);
    // True if a scene has this name or had it before. The scenes may already have their new names.
    const auto isScene = [&, isThere = SceneOf(presentation)](const WString& name) {
        return newNames.contains(name) || isThere(name);
    };
    const auto rename = [&newNames](WString& name) {
        if (const auto found = newNames.find(name); found != newNames.end()) name = found->second;
    };
    VisitReferencedNames(presentation, std::move(oldNames), isScene, [&](const WString&, NameInScript& name) {
        if (name.what == Of::Scene) rename(name.name);
        rename(name.scene);
    });
}

std::vector<WString> RenameActorInScripts(Vision& presentation, const VisionChapter& scene,
                                          const WString& oldName, const WString& newName) {
    std::vector<WString> unclear;
    // True if a script means the renamed actor when it uses the name without a scene. Such a name refers to
    // an actor of the playing scene, or to an actor that continues from an earlier scene.
    const auto isMeantBy = [&](const WString& script) {
        const VisionChapter* owner = FindSceneOfScript(presentation, script);
        return owner == &scene ||
               !(owner ? owner->FindActorByName(oldName) != nullptr : presentation.HasActor(oldName, &scene));
    };
    VisitReferencedNames(presentation, {oldName}, SceneOf(presentation),
                         [&](const WString& script, NameInScript& name) {
                             if (name.what != Of::Actor || name.name != oldName) return;
                             if (name.scene.IsEmpty() ? isMeantBy(script) : name.scene == scene.GetName())
                                 name.name = newName;
                             else if (name.scene.IsEmpty() && !FindSceneOfScript(presentation, script) &&
                                      (unclear.empty() || unclear.back() != script))
                                 unclear.push_back(script);
                         });
    return unclear;
}

} // namespace ambrel
