#include "engine/presentation/ScriptCalls.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/presentation/PlaySession.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Changes how calls begin, in the scripts whose names begin with the owner.
void RenameCalls(Vision& presentation, const WString& owner, const WString& from, const WString& to) {
    const WString before = MarkupOfPlainText(from), after = MarkupOfPlainText(to);
    for (const auto& [name, stored] : presentation.scripts) {
        if (!name.StartsWith(owner.View())) continue;
        WString text = stored;
        for (size_t at = 0; (at = text.Find(before.View(), at)) != WString::npos;) {
            // Behind a full stop it is the second name of another call.
            if (at > 0 && text[at - 1] == u'.') {
                ++at;
                continue;
            }
            text = text.Substring(0, at) + after + text.Substring(at + before.Length());
            at += after.Length();
        }
        if (text != stored) presentation.scripts.Set(name, text);
    }
}

bool HasActor(const Vision& presentation, const WString& name, const VisionChapter* except) {
    return std::ranges::any_of(presentation.Scenes(), [&](const auto& scene) {
        return scene.get() != except && scene->FindActorByName(name);
    });
}

} // namespace

void RenameSceneInScripts(Vision& presentation, const WString& oldName, const WString& newName) {
    // An actor of that name may be meant where no second name follows.
    const WString next = HasActor(presentation, oldName, nullptr) ? u".\"" : u".";
    RenameCalls(presentation, {}, ScriptName({oldName}) + next, ScriptName({newName}) + next);
}

void RenameActorInScripts(Vision& presentation, const VisionChapter& scene, const WString& oldName,
                          const WString& newName) {
    const WString owner = ScriptName({scene.GetName()}) + u".";
    const WString from = ScriptName({oldName}) + u".", to = ScriptName({newName}) + u".";
    RenameCalls(presentation, {}, owner + from, owner + to);
    // Outside of the scene's scripts, the name alone means whichever scene plays.
    RenameCalls(presentation, HasActor(presentation, oldName, &scene) ? owner : WString(), from, to);
}

} // namespace ambrel
