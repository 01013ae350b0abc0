#include "editor/Editor.h"
#include "editor/scene/FileFilters.h"
#include "editor/scene/FileNotes.h"
#include "editor/scene/storyboard/CanvasChange.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/undo/SceneUndoItems.h"
#include "editor/windows/FormWindow.h"
#include "editor/windows/Windows.h"
#include "engine/display/files/CutOffPicture.h"
#include "engine/gui/controls/requesters/LongWork.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/host/files/Files.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

namespace {

struct SlideShow {
    std::vector<WString> pictures;
    /// Duration of each picture in seconds.
    double seconds = SlideSeconds;
    bool waits = false;
    bool keepsAspect = true;
    Colour ground{0, 0, 0};
};

/// Asks for the settings of a slide show. Returns false if the author cancels. The canvas size can only be
/// changed if the presentation has no scenes.
bool AskForSlideShow(SlideShow& show, PresentationProperties& properties, bool mayHaveOtherCanvas) {
    const std::vector<WString> pictures =
        AskForImageFiles("Select the pictures of the slide show", "SlideShow");
    if (pictures.empty()) return false;
    std::vector<WString> names;
    std::vector<int> selected;
    for (const WString& picture : pictures) {
        selected.push_back(static_cast<int>(names.size()));
        names.push_back(GetPathFileName(picture));
    }
    FormWindow form("Create Slide Show", "Create", 380);
    form.AddList(names, selected, true);
    form.AddNumber("Seconds for each picture", show.seconds, 1, 3600);
    form.AddSwitch("Then wait for a click", show.waits);
    form.AddSwitch("Keep the shape of the pictures", show.keepsAspect);
    form.AddColour("Color around them", show.ground);
    form.AddNumber("Canvas Width", properties.canvasWidth, SmallestCanvas, LargestCanvas);
    form.AddNumber("Canvas Height", properties.canvasHeight, SmallestCanvas, LargestCanvas);
    form.SetUpdateFunction([&] {
        form.Enable(properties.canvasWidth, mayHaveOtherCanvas);
        form.Enable(properties.canvasHeight, mayHaveOtherCanvas);
    });
    if (!form.Run([&selected] { return !selected.empty(); })) return false;
    for (const int index : selected) show.pictures.push_back(pictures[index]);
    return true;
}

/// Adds a scene for each picture until the author cancels. Returns a message about files that could not be
/// used.
WString AddScenes(Editor& editor, const SlideShow& show) {
    std::vector<WString> unreadable, incomplete;
    LongWork progress("Creating Slide Show...", show.pictures.size());
    for (const WString& picture : show.pictures) {
        const WString name = GetPathFileName(GetPathWithoutExtension(picture));
        VisionChapter* scene =
            editor.scenes->AddChapter(name, NewScene::BackgroundFile, picture, show.keepsAspect, show.ground);
        if (!scene) {
            unreadable.push_back(picture);
            continue;
        }
        if (IsPictureFileIncomplete(picture)) incomplete.push_back(picture);
        scene->endRule = show.waits ? EndRule::MouseReleased : EndRule::AtOnce;
        for (Actor* actor : scene->Actors())
            if (StepPath* path = actor->FirstPath()) path->SetPathTime(show.seconds);
        if (!progress.Step()) break;
    }
    WString problems = UnusedPicturesMessage(unreadable);
    if (!problems.IsEmpty() && !incomplete.empty()) problems << "\n\n";
    return problems << ListFiles("These files are incomplete:", incomplete);
}

} // namespace

void OpenSlideShowWindow(Editor& editor) {
    SlideShow show;
    PresentationProperties properties = editor.presentation->properties;
    if (!AskForSlideShow(show, properties, editor.presentation->GetChapterCount() == 0)) return;

    const UndoHistory::OneStep whole(*editor.undo);
    ScenesUndoItem::Order before = ScenesUndoItem::SceneOrderOf(*editor.presentation);
    editor.scenes->EnterEditChapterView();
    ChangeProperties(editor, properties);
    const WString problems = AddScenes(editor, show);
    if (before != ScenesUndoItem::SceneOrderOf(*editor.presentation))
        editor.undo->AddUndoItem(
            std::make_unique<ScenesUndoItem>("Undo Add Slide Show", editor, std::move(before)));
    editor.scenes->EnterEditChapterView();
    if (!problems.IsEmpty()) PostNotification({.message = problems, .title = "File Error", .width = 500});
}

} // namespace ambrel
