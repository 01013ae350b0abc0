#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/SceneUndoItems.h"
#include "editor/windows/Windows.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/Placeholder.h"
#include "engine/display/Bank.h"
#include "engine/display/Bitmap.h"
#include "engine/display/metafile/Metafile.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/files/FileContents.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/CallTrace.h"
#include "engine/host/settings/Registry.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/CanvasFit.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <set>

namespace ambrel {

namespace {

constexpr char NewSceneName[] = "Scene 01";

/// Asks the author what kind of scene to add. Returns NewScene::Ask if he cancels.
NewScene AskForKind() {
    static Bank* const bank = LoadSkinBank("TemplateBank.png");
    const double width = bank->GetItemWidth(0, 0), height = bank->GetItemHeight(0, 0);
    constexpr int windowWidth = 400, windowHeight = 200, margin = 12;
    const double gap = (windowWidth - 3 * width) / 4;
    const auto button = [&](int index, const PictureCell& cell) {
        return std::make_shared<const TagList>(
            tag::PictureOptionsForStates(bank, cell)
                .Add({tag::X(gap + index * (width + gap)), tag::Y(windowHeight - height - margin)}));
    };
    using namespace picture;
    const RequesterOptions options{
        .width = windowWidth,
        .height = windowHeight,
        .help = "|S0101101010|BBlank\n|b|sCreates an empty Scene"
                "|||S0101101010|BBackground\n|b|sCreates a new Scene with an image\nbackground"
                "|||S0101101010|BTemplate\n|b|sCreates a new Scene from an existing\ntemplate",
        .helpPlace = {15, 59, 370, 48},
        .buttonTags = {{0, button(0, TemplateBank::BlankScene)},
                       {1, button(1, TemplateBank::SceneWithBackground)},
                       {2, button(2, TemplateBank::SceneFromTemplate)}},
        .optionButtonSize = {width, height, 0},
    };
    const int answer = RequesterClass().Requester("Select the type of Scene you wish to create", 0, " || || ",
                                                  "Create New Scene", options);
    return answer >= 0 && answer <= 2 ? static_cast<NewScene>(answer) : NewScene::Ask;
}

/// Gives a new scene the author's default properties.
void ApplyDefaults(VisionChapter& scene) {
    scene.backgroundColour = Colour(0, 0, 0);
    if (!OpenRegistryRoot(0, MakerKey)) return;
    WString text;
    const auto readNumber = [&text](const char* name) {
        GetRegistryValue(name, text); // If the value is missing, `text` does not change.
        return text.ToInt();
    };
    const int red = readNumber("DefaultBackColR");
    const int green = readNumber("DefaultBackColG");
    scene.backgroundColour = Colour(red, green, readNumber("DefaultBackColB"));
    WString endRule = "2";
    GetRegistryValue("DefaultSceneForward", endRule);
    scene.endRule = static_cast<EndRule>(endRule.ToInt());
    GetRegistryValue("DefaultBackEffect", scene.backgroundEffect);
}

/// Sets the file of an actor without loading the picture. A new slide show may have hundreds of pictures, and
/// each of them is loaded when its scene is opened.
void TakePictureUnseen(Actor& actor, const WString& fileName, double width, double height) {
    const SceneHost& host = actor.Host();
    const Vector3 canvas{double(host.CanvasWidth()), double(host.CanvasHeight()), 0};
    actor.SetFileName(fileName);
    actor.SetName(actor.GetKindName());
    actor.FirstStep()->SetObject(nullptr);
    StepPath& path = *actor.FirstPath();
    path.ScalePathToSize(1, actor.keepAspect ? FitInside({width, height, 0}, canvas) : canvas);
    // Move the actor exactly to the centre. Until now, its position was rounded to whole pixels.
    path.MovePathToPoint(1, {canvas.x / 2, canvas.y / 2, COORD_UNSET});
}

/// Reads the size of a picture file. Returns false if the size is unknown.
bool FindShape(const WString& picture, int& width, int& height) {
    const auto drawing = IsDrawingExtension(picture) ? LoadMetafile(picture) : nullptr;
    if (!drawing) return Bitmap::GetBitmapSize(picture, width, height);
    width = std::abs(drawing->Width());
    height = std::abs(drawing->Height());
    return width > 0 && height > 0;
}

/// Enlarges a picture until it covers the whole canvas. Some parts of it may then be outside of the canvas.
void CoverCanvas(Actor& actor) {
    const SceneHost& host = actor.Host();
    const Vector3 canvas{double(host.CanvasWidth()), double(host.CanvasHeight()), 0};
    StepPath& path = *actor.FirstPath();
    path.ScalePathToSize(1, SizeToCover(path.GetSize(1), canvas));
    path.MovePathToPoint(1, {canvas.x / 2, canvas.y / 2, COORD_UNSET});
    actor.fitToCanvas = actor.keepAspect = false; // These options would make the picture smaller again.
}

/// Called after scenes were added from a template. If the presentation already uses a file with the same
/// picture, the new scenes use this file instead of the template's copy. If the author later changes the
/// file, the picture changes in all scenes.
void SharePictures(const Vision& presentation, int first, int count) {
    std::set<WString> originals;
    std::vector<Actor*> newcomers;
    const auto& scenes = presentation.Scenes();
    for (int index = 0; index < static_cast<int>(scenes.size()); ++index) {
        const bool isNew = index >= first && index < first + count;
        for (Actor* actor : scenes[index]->Actors()) {
            if (actor->TypeCode() != ActorTypeCode::Image) continue;
            isNew ? newcomers.push_back(actor) : void(originals.insert(actor->GetFileName()));
        }
    }
    for (Actor* actor : newcomers) {
        const WString copy = actor->GetFileName();
        const auto original = std::ranges::find_if(
            originals, [&copy](const WString& file) { return HaveSameContents(copy, file); });
        if (original == originals.end() || *original == copy) continue;
        actor->SetFileName(*original);
        actor->FirstStep()->SetObject(nullptr);
    }
}

} // namespace

void Scenes::AddChapterButton(NewScene kind) {
    VisionChapter* scene = AddChapter(NewSceneName, kind);
    if (!scene) return;
    EditChapter(scene);
}

VisionChapter& Scenes::AddDefaultScene(const WString& name) {
    VisionChapter* scene = AddEmptyScene(name.IsEmpty() ? NewSceneName : name);
    ApplyDefaults(*scene);
    editor_.currentChapter = scene;
    return *scene;
}

VisionChapter* Scenes::AddChapter(const WString& name, NewScene kind, const WString& fileName,
                                  bool keepAspect, Colour colour) {
    const CallTrace trace("Scenes::AddChapter()", this);
    if (kind == NewScene::Ask) kind = AskForKind();
    const UndoHistory::OneStep whole(*editor_.undo);
    ScenesUndoItem::Order order = ScenesUndoItem::SceneOrderOf(*editor_.presentation);
    VisionChapter* scene = nullptr;
    switch (kind) {
    case NewScene::Ask: return nullptr;
    case NewScene::Blank: scene = AddEmptyScene(name); break;
    case NewScene::Template: scene = AddScenesOfTemplate(fileName); break;
    case NewScene::Background: {
        WString picture = fileName;
        if (picture.IsEmpty() && !editor_.actors->SelectBackgroundFile(picture)) return nullptr;
        scene = AddSceneWithBackground(name, picture, true);
        scene ? CoverCanvas(*scene->GetFirstActor()) : SceneActors::ShowLoadFailure();
        break;
    }
    case NewScene::BackgroundFile:
        if (!fileName.IsEmpty()) scene = AddSceneWithBackground(name, fileName, keepAspect);
        break;
    }
    if (!scene) return nullptr;
    VisionChapter* before = editor_.currentChapter;
    const bool wasEditing = editor_.viewMode == ViewMode::Actors;

    // Close the scene that is being edited before the new one becomes the current scene.
    if (wasEditing) ExitCurrentView();
    editor_.currentChapter = scene;
    if (kind == NewScene::BackgroundFile) {
        scene->backgroundColour = colour;
    } else if (kind != NewScene::Template) {
        ApplyDefaults(*scene);
        if (!HandleScenePropertiesWindow(editor_, true)) {
            editor_.presentation->DeleteChapter(editor_.presentation->GetChapterCount() - 1);
            editor_.currentChapter = before;
            wasEditing ? EnterEditActorView() : EnterEditChapterView();
            return nullptr;
        }
        editor_.undo->AddUndoItem(
            std::make_unique<ScenesUndoItem>("Undo Add Chapter", editor_, std::move(order)));
    }
    return scene;
}

VisionChapter* Scenes::AddEmptyScene(const WString& name) {
    Vision& presentation = *editor_.presentation;
    const WString free = presentation.UnusedSceneName(name, name == NewSceneName);
    return presentation.Scenes()[presentation.AddChapter(free)].get();
}

VisionChapter* Scenes::AddSceneWithBackground(const WString& name, const WString& fileName, bool keepAspect) {
    int width, height;
    if (!FindShape(fileName, width, height)) return nullptr;
    VisionChapter* scene = AddEmptyScene(name);
    constexpr bool fitToCanvas = true;
    const bool isStill = !ImageActor::IsAnimationFile(fileName);
    Actor* actor =
        scene->AddActor(ActorTypeCode::Image, isStill ? TemplateName : fileName, fitToCanvas, keepAspect);
    if (!actor) {
        editor_.presentation->DeleteChapter(editor_.presentation->GetChapterCount() - 1);
        return nullptr;
    }
    if (isStill) TakePictureUnseen(*actor, fileName, width, height);
    actor->positionLocked = true;
    scene->SetPurgeState(true);
    return scene;
}

VisionChapter* Scenes::AddScenesOfTemplate(WString fileName) {
    if (fileName.IsEmpty() && !RunTemplateRequester(editor_, fileName)) return nullptr;
    try {
        const Vision& presentation = *editor_.presentation;
        const int before = presentation.GetChapterCount();
        const int first = editor_.files->Merge(fileName, true);
        if (first < 0) return nullptr;
        SharePictures(presentation, first, presentation.GetChapterCount() - before);
        return presentation.Scenes()[first].get();
    } catch (const veltroCancelException&) {
        return nullptr;
    } catch (const veltroFileException&) {
        DoRequester("Error", "Failed to Load the Scene Template");
    }
    return nullptr;
}

} // namespace ambrel
