#include "editor/publish/MissingFiles.h"

#include "editor/Editor.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "engine/host/NameList.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Notifier.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

namespace {

std::vector<WString> FilesOf(const Actor& actor) {
    std::vector<WString> names;
    for (const ActorFile& file : actor.GetFiles()) names.push_back(file.name);
    return names;
}

void FindMovedFiles(Editor& editor, VisionChapter& scene, std::vector<WString>& missing) {
    const auto look = [&missing](const WString& name) {
        WString found = name;
        const bool isKnown = std::ranges::find(missing, name) != missing.end();
        if (!isKnown && !SearchForFile(found, false)) missing.push_back(name);
    };
    for (Actor* actor : scene.Actors()) {
        const std::vector<WString> before = FilesOf(*actor);
        actor->FindMovedFiles();
        const std::vector<WString> now = FilesOf(*actor);
        std::ranges::for_each(now, look);
        if (now == before) continue;
        // If the scene is not loaded, only remove the objects that show the old files. New objects are
        // created when the scene is shown.
        if (scene.IsPurged())
            for (const auto& step : actor->Steps()) step->SetObject(nullptr);
        else
            editor.actors->ReloadActorFile(*actor);
    }
    scene.VisitReferencedNames([&](Names what, WString& name) {
        if (what != Names::File || name.IsEmpty() || name == TemplateName) return;
        WString found = name;
        if (SearchForFile(found, true)) name = found;
        look(name);
    });
}

} // namespace

bool AskForMissingFiles(Editor& editor, const VisionChapter* only) {
    const ScopedValue questions(searchAnswers, SearchAnswers{.cancelThrows = true});
    const auto keepLocated = [&editor] {
        if (!searchAnswers.locatedAny) return;
        editor.SetPresentationModified(true);
        editor.storyboard->RepaintThumbnails();
    };
    std::vector<WString> missing;
    try {
        for (const auto& scene : editor.presentation->Scenes())
            if (!only || scene.get() == only) FindMovedFiles(editor, *scene, missing);
    } catch (const veltroCancelException&) {
        keepLocated();
        return false;
    }
    keepLocated();
    if (missing.empty()) return true;
    constexpr int GoOn = 0;
    const WString text = ListNames("These files are missing:", missing);
    return Notifier::Current().Ask("Missing Files", text, {"Go On", "Cancel"}) == GoOn;
}

} // namespace ambrel
