#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/files/FileContents.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

namespace {

FileRequest SceneRequest(FileRequest::Kind kind, const WString& requester) {
    return {.title = "Select Ambrel Media file",
            .kind = kind,
            .filters = {{"Ambrel Media Files", "*.vzn"}},
            .requester = requester};
}

/// Asks for a file name for saving a scene. Returns an empty name if the author cancels.
WString AskSceneName(const WString& sceneName, const WString& presentation) {
    FileRequest request = SceneRequest(FileRequest::Save, "ABFile");
    // Suggest the scene's name, because a file with the presentation's name already exists.
    request.name = ToValidFileName(sceneName);
    for (;;) {
        const WString name = FileRequester(request);
        if (name.IsEmpty() || IsNameFree(name)) return name;
        if (IsSameFile(name, presentation)) {
            DoRequester("Save Error",
                        "The whole presentation is in this file.\nChoose another name for the scene.");
            continue;
        }
        enum { Cancel, Overwrite, Rename };
        const int answer =
            RequesterClass().Requester("There is already a presentation file by this name\nat this location.",
                                       Cancel, "Cancel||Overwrite||Rename", "Save", {.width = 375});
        if (answer == Overwrite) return name;
        if (answer != Rename) return {};
        request = SceneRequest(FileRequest::Save, "Save");
        request.folder = GetPathFolder(name);
    }
}

} // namespace

void FileCommands::SaveChapterHit() {
    const auto& scenes = editor_.presentation->Scenes();
    const auto scene =
        std::ranges::find(scenes, editor_.currentChapter, &std::unique_ptr<VisionChapter>::get);
    if (scene == scenes.end()) return;
    const int index = static_cast<int>(scene - scenes.begin());
    const WString name = AskSceneName((*scene)->GetName(), currentFileName);
    if (name.IsEmpty() || !Write(name, [&] { editor_.presentation->SaveScene(name, index); })) return;
    AddRecentFile(name);
}

void FileCommands::LoadChapterHit() {
    const WString name = FileRequester(SceneRequest(FileRequest::Open, "ABSceneFile"));
    if (name.IsEmpty()) return;
    try {
        if (Merge(name) < 0) throw veltroFileException("the file contains no scenes");
    } catch (const veltroCancelException&) {
        return;
    } catch (const veltroFileException& error) {
        LogPrintfLn("Exception loading scene - %hs", error.what());
        DoRequester("Can't load Scene.", "Invalid Scene", WString(error.what()));
        return;
    }
    AddRecentFile(name);
    if (editor_.viewMode != ViewMode::Storyboard) editor_.scenes->EnterEditChapterView();
}

} // namespace ambrel
