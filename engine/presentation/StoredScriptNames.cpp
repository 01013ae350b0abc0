#include "engine/presentation/StoredScriptNames.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

namespace {

using Of = NameInScript::Of;

/// Returns the part of `name` before the first quote or backslash. Scripts can contain quotes and backslashes
/// in different forms, so only this part can be found by a simple text search.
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

/// Calls visit(script, name) for each name of a scene, actor or file in the presentation's scripts. Only
/// scripts that contain one of `oldNames` are searched, if possible.
template <class Visit>
void VisitReferencedNames(Vision& presentation, std::vector<WString> oldNames, const IsScene& isScene,
                          Visit&& visit) {
    // Up to this number of names, it is faster to search a script's text for the names first, and to parse
    // the script only if it contains one.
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
    // The name of an event script is e.g. "Menu"."Birth", so this text follows the scene's name. The scene's
    // name may contain the same text, so try all places where it occurs.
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
    // True if there is a scene with this name, or if a renamed scene had this name before.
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
    // Scripts can name an actor without its scene. True if such a name in `script` means the renamed actor,
    // and not an actor with the same name in another scene.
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
