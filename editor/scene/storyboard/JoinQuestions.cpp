#include "editor/scene/storyboard/JoinQuestions.h"

#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/scene/undo/UndoHistory.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/NameList.h"
#include "engine/host/files/Files.h"
#include "engine/presentation/StoredScriptNames.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/publishing/MentionedFiles.h"

#include <algorithm>
#include <set>
#include <unistd.h>
#include <utility>

namespace ambrel {

void AskAboutPersistentActors(Editor& editor, int first, int count) {
    const Vision& presentation = *editor.presentation;
    // Only ask if the new scenes are the last ones. Otherwise, the actors must stay visible until the older
    // scenes that follow, and they cannot be hidden in the scenes between.
    if (first + count < presentation.GetChapterCount()) return;
    std::vector<Actor*> staying;
    std::set<WString> names;
    for (int index = 0; index < first; ++index) {
        for (Actor* actor : presentation.Scenes()[index]->Actors()) {
            if (actor->persistence != Actor::Persistence::Always) continue;
            staying.push_back(actor);
            names.insert(actor->Name());
        }
    }
    if (staying.empty()) return;
    enum { Yes, No };
    const WString question =
        PlainTextToMarkup(ListNames("These actors stay on in all later scenes:",
                                    std::vector<WString>(names.begin(), names.end()), UnchangedName)) +
        "\n\nShould they stay on in the new scenes, too?";
    if (RequesterClass().Requester(question, Yes, "&Yes||&No", "Stays on", {.width = 400}) != No) return;
    const WString& last = presentation.Scenes()[first - 1]->GetName();
    editor.undo->Change("Undo Change Actor Properties", [&] {
        for (Actor* actor : staying) {
            actor->persistence = Actor::Persistence::UntilScene;
            actor->untilSceneName = last;
        }
    });
}

void ShowRedirectedLinks(const Editor& editor, const Vision& pasted) {
    std::vector<WString> links;
    const auto add = [&](const WString& owner, const WString& target) {
        const bool isNew =
            !pasted.FindChapterByName(target) && editor.presentation->FindChapterByName(target);
        const WString link = owner + u" \u2192 " + target;
        if (isNew && std::ranges::find(links, link) == links.end()) links.push_back(link);
    };
    const auto addJumps = [&](const WString& owner, const Program& program) {
        for (const Command& command : program)
            if (command.Is(command::JumpToScene) || command.Is(command::DivertToScene))
                add(owner, command.Text(CommandField::SceneName));
    };
    for (const auto& scene : pasted.Scenes()) {
        for (const Actor* actor : scene->Actors())
            ForEachProgramOf(*actor, [&](const Program& program) { addJumps(actor->Name(), program); });
        for (const auto& [code, program] : scene->programs) addJumps(scene->GetName(), program);
    }
    for (const auto& [name, text] : pasted.scripts)
        VisitStoredScriptNames(pasted, name, text, [&, &script = name](const NameInScript& named) {
            if (named.what == NameInScript::Of::Scene) add(script, named.name);
        });
    if (links.empty()) return;
    PostNotification({.message = ListNames("These actions now go to scenes of this presentation:", links,
                                           [](const WString& link) { return PlainTextToMarkup(link); }),
                      .title = "Paste",
                      .width = 400});
}

std::set<WString> FilesUsedByActions(const Editor& editor) {
    std::set<WString> names;
    for (MentionedFile& file : FindMentionedFiles(*editor.presentation)) names.insert(std::move(file.name));
    return names;
}

void CopyInsertedSceneDocuments(Editor& editor, const std::set<WString>& his) {
    Vision& presentation = *editor.presentation;
    const WString& file = editor.files->currentFileName;
    const bool canTakeFiles = editor.files->HasFileName() && !presentation.files.IsFromPackage() &&
                              access(NativePath(GetPathFolder(file)).c_str(), W_OK) == 0;
    // The documents cannot be copied if the presentation has no folder yet, or if its folder is read-only.
    // They are copied when the presentation is saved in another folder.
    if (!canTakeFiles) return;
    DocumentCopier& copier = editor.files->documentCopier;
    copier.CopyDocuments(presentation, file, editor.files->fileNames, his);
    copier.ShowCopyProblems();
}

} // namespace ambrel
