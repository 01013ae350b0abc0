#include "editor/Editor.h"
#include "editor/scene/CanvasChange.h"
#include "editor/scene/FileFilters.h"
#include "editor/scene/SceneUndoItems.h"
#include "editor/scene/Scenes.h"
#include "editor/windows/FormWindow.h"
#include "editor/windows/Windows.h"
#include "engine/display/CutOffPicture.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/LongWork.h"
#include "engine/gui/controls/Notifications.h"
#include "engine/host/Files.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

void OpenSlideShowWindow(Editor& editor) {
    std::vector<WString> pictures = AskForImageFiles("Select the pictures of the slide show", "SlideShow");
    if (pictures.empty()) return;
    std::vector<WString> names;
    std::vector<int> selected;
    for (const WString& picture : pictures) {
        selected.push_back(static_cast<int>(names.size()));
        names.push_back(GetPathFileName(picture));
    }
    double seconds = 5;
    bool waits = false, keepsAspect = true;
    Colour ground(0, 0, 0);
    PresentationProperties properties = editor.presentation->properties;
    const bool mayHaveOtherCanvas = editor.presentation->GetChapterCount() == 0;

    FormWindow form("Create Slide Show", "Create", 380);
    form.AddList(names, selected, true);
    form.AddNumber("Seconds for each picture", seconds, 1, 3600);
    form.AddSwitch("Then wait for a click", waits);
    form.AddSwitch("Keep the shape of the pictures", keepsAspect);
    form.AddColour("Color around them", ground);
    form.AddNumber("Canvas Width", properties.canvasWidth, SmallestCanvas, LargestCanvas);
    form.AddNumber("Canvas Height", properties.canvasHeight, SmallestCanvas, LargestCanvas);
    form.Follow([&] {
        form.Enable(properties.canvasWidth, mayHaveOtherCanvas);
        form.Enable(properties.canvasHeight, mayHaveOtherCanvas);
    });
    if (!form.Run([&selected] { return !selected.empty(); })) return;

    const UndoHistory::OneStep whole(*editor.undo);
    ScenesUndoItem::Order before = ScenesUndoItem::OrderIn(*editor.presentation);
    editor.scenes->EnterEditChapterView();
    ChangeProperties(editor, properties);
    WString unreadable, cutOff;
    const auto list = [](WString& names, const WString& picture) {
        names << (names.IsEmpty() ? "" : ", ") << MarkupOfPlainText(GetPathFileName(picture));
    };
    LongWork progress("Creating Slide Show...", selected.size());
    for (const int index : selected) {
        const WString name = GetPathFileName(GetPathWithoutExtension(pictures[index]));
        VisionChapter* scene =
            editor.scenes->AddChapter(name, NewScene::BackgroundFile, pictures[index], keepsAspect, ground);
        if (!scene) {
            list(unreadable, pictures[index]);
            continue;
        }
        if (IsCutOff(pictures[index])) list(cutOff, pictures[index]);
        scene->endRule = waits ? EndRule::MouseReleased : EndRule::AtOnce;
        for (Actor* actor : scene->Actors())
            if (StepPath* path = actor->FirstPath()) path->SetPathTime(seconds);
        if (!progress.Step()) break;
    }
    if (before != ScenesUndoItem::OrderIn(*editor.presentation))
        editor.undo->AddUndoItem(
            std::make_unique<ScenesUndoItem>("Undo Add Slide Show", editor, std::move(before)));
    editor.scenes->EnterEditChapterView();
    WString problems;
    if (!unreadable.IsEmpty()) problems << "These pictures cannot be read, and are left out:\n" << unreadable;
    if (!cutOff.IsEmpty())
        problems << (problems.IsEmpty() ? "" : "\n\n") << "Of these, the file holds only a part:\n" << cutOff;
    if (!problems.IsEmpty()) PostNotification({.message = problems, .title = "File Error", .width = 500});
}

} // namespace ambrel
