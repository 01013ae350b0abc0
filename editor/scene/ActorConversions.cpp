#include "editor/scene/ActorConversions.h"

#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/TitleBar.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/CopyNames.h"
#include "editor/scene/ImagesToAnim.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/undo/UndoItems.h"
#include "editor/shell/Desk.h"
#include "engine/actors/ActorKinds.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/display/Bank.h"
#include "engine/display/files/PictureFilters.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/menus/MenuObject.h"
#include "engine/gui/controls/requesters/FileToWrite.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/host/Format.h"
#include "engine/host/UniqueName.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/CallTrace.h"
#include "engine/host/log/Log.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/files/FolderIndex.h"

#include <cmath>
#include <utility>

namespace ambrel {

namespace {

struct ToolEntry {
    MenuCommand command;
    /// Text of the menu entry. "%s" stands for the kind of actor.
    const char* text;
};
constexpr ToolEntry FrameTools[] = {
    {MenuCommand::SaveActorAsImage, "Save %s Actor Frame As Image..."},
    {MenuCommand::ActorToImage, "Convert %s Actor Frame To ImageActor..."},
    {MenuCommand::ActorFrameAsImage, "Clone %s Actor Frame As ImageActor..."},
};
constexpr ToolEntry FilmTools[] = {
    {MenuCommand::ActorToFrames, "Convert %s To Frames..."},
    {MenuCommand::ActorToAnim, "Convert %s To Anim..."},
};

WString AskForFrameNames() {
    return FileRequester({.title = "Select Destination...",
                          .kind = FileRequest::Save,
                          .filters = PictureSaveFilters(),
                          .requester = "SaveMediaFrames"});
}

/// Asks the author for the name of the picture file into which the actor is converted.
WString AskForPictureOf(const Actor& actor) {
    std::vector<FileRequest::Filter> filters = PictureSaveFilters();
    // Do not offer JPEG if a colour of the actor is transparent. JPEG changes colours slightly, so this
    // colour would no longer be recognised.
    if (FindActorKind(actor.TypeCode())->cutOut)
        std::erase_if(filters, [](const auto& kind) { return kind.pattern.Find(u"*.jpg") != WString::npos; });
    return AskForSavePath({.title = "Select Image file", .filters = filters, .requester = "SaveBitmap"});
}

/// Returns the number of frames in the played part of the film.
int CountFrames(const MediaActor& film) {
    const double rate = film.GetMediaObject()->GetFrameRate() / MediaObject::UnitsPerSecond;
    constexpr double rounding = 0.01;
    return static_cast<int>(std::ceil(film.settings.rangeEnd * rate - rounding) -
                            std::floor(film.settings.rangeStart * rate + rounding));
}

/// Returns the existing files that would be overwritten if the frames of the film were saved as pictures.
std::vector<WString> FramesInTheWay(const WString& name, const MediaActor& film) {
    const WString base = GetPathWithoutExtension(name), extension = GetPathExtension(name);
    const int count = CountFrames(film);
    const platform::FolderSnapshot folder;
    std::vector<WString> names;
    for (int number = 0; number < count; ++number) {
        const WString frame = Format("%s%03d%s", base, number, extension);
        if (!IsNameFree(frame)) names.push_back(frame);
    }
    return names;
}

/// Returns the name of a file that does not exist in the folder yet. It begins with the actor's name.
WString FreeFileName(const WString& folder, const WString& actorName, const WString& extension) {
    WString name = ToValidFileName(actorName);
    while (!IsNameFree(folder + name + "." + extension)) MakeUniqueName(name);
    return folder + name + "." + extension;
}

/// Returns a bitmap that contains all frames of an animation. Returns null if the actor is not animated.
const Bitmap* FramesOf(const Actor& actor) {
    const auto* picture = dynamic_cast<const ImageObject*>(actor.FirstObject());
    return picture && picture->GetBank() ? picture->GetBank()->GetBitmap() : nullptr;
}

} // namespace

void ActorConversions::UpdateActorToolsItems(Actor* actor) {
    const ActorTypeCode kind = actor ? actor->TypeCode() : ActorTypeCode::None;
    if (std::exchange(offeredFor_, kind) == kind) return;
    MenuObject& menu = editor_.titleBar->ToolsMenu();
    const auto add = [&menu](MenuCommand command, const WString& text) {
        menu.AddItem({.id = static_cast<int>(command),
                      .text = text,
                      .icon = MenuIcon::EmptyIcon(guiSettings.menuItemBank)});
    };
    for (const ToolEntry& entry : FrameTools) menu.RemoveItem(static_cast<int>(entry.command));
    for (const ToolEntry& entry : FilmTools) menu.RemoveItem(static_cast<int>(entry.command));
    constexpr int line = static_cast<int>(MenuCommand::ActorToolsLine);
    menu.RemoveItem(line);
    const char* name = ToolsFor(actor).name;
    if (name || kind == ActorTypeCode::Image) menu.AddItem({.kind = MenuEntry::Separator, .id = line});
    if (kind == ActorTypeCode::Image) add(MenuCommand::SaveActorAsImage, "Save Image Actor As Image...");
    if (!name) return;
    for (const ToolEntry& entry : FrameTools) add(entry.command, Format(entry.text, name));
    if (kind != ActorTypeCode::Media) return;
    for (const ToolEntry& entry : FilmTools) add(entry.command, Format(entry.text, name));
}

bool ActorConversions::SaveActorAsImage(const WString& fileName) {
    Actor* actor = editor_.selection->CurrentActor();
    if (!actor) return false;
    const WString name = fileName.IsEmpty() ? AskForPictureName() : fileName;
    return !name.IsEmpty() && FileCommands::Write(name, [&] { actor->SaveBitmap(name); });
}

MediaActor* ActorConversions::CurrentFilm() const {
    Actor* actor = editor_.selection->CurrentActor();
    return actor && actor->TypeCode() == ActorTypeCode::Media ? static_cast<MediaActor*>(actor) : nullptr;
}

bool ActorConversions::SaveMediaFrames(const WString& fileName) {
    MediaActor* film = CurrentFilm();
    if (!film) return false;
    const WString name = fileName.IsEmpty() ? AskForFrameNames() : fileName;
    if (name.IsEmpty() || !AskToReplaceFiles(FramesInTheWay(name, *film))) return false;
    bool saved = false;
    return FileCommands::Write(name, [&] { saved = film->SaveFrames(name); }) && saved;
}

bool ActorConversions::ConvertMediaToAnim() {
    MediaActor* film = CurrentFilm();
    try {
        return film && film->SaveFramesAsAnimation(ConvertToAnimImages);
    } catch (const veltroFileException& error) {
        DoRequester("Save Error", "The pictures of the film could not be saved.",
                    PlainTextToMarkup(error.what()));
        return false;
    }
}

bool ActorConversions::ConvertActorToImageActor(const WString& fileName, bool clone) {
    const CallTrace trace("ActorConversions::ConvertActorToImageActor()", this);
    VisionChapter* scene = editor_.currentChapter;
    Actor* actor = editor_.selection->CurrentActor();
    if (!scene || !actor) return false;
    const WString picture = fileName.IsEmpty() ? AskForPictureOf(*actor) : fileName;
    if (picture.IsEmpty()) return false;
    if (!FileCommands::Write(picture, [&] { actor->SaveBitmap(picture); })) return false;
    const WaitCursorGuard wait;
    // If the new file has replaced another one, the old picture may still be in memory. Load the new one
    // instead.
    editor_.actors->ReloadChangedPictures();
    Actor* image = scene->AddActor(ActorTypeCode::Image, picture);
    if (!image) {
        LogPrintfLn("failed to create image actor from conversion");
        return false;
    }
    if (const StepPath* path = actor->FirstPath(); path && image->FirstPath()) {
        *image->FirstPath() = *path;
        image->FirstPath()->SetNumStates(image->GetStateCount());
    }
    image->Programs() = actor->Programs();
    static_cast<ActorProperties&>(*image) = *actor;
    // The size of a text is normally locked, because it depends on the letters. Unlock it, because a picture
    // can have any size.
    if (actor->TypeCode() == ActorTypeCode::Text) image->sizeLocked = false;
    if (const auto* film = CurrentFilm()) {
        static_cast<ImageActor&>(*image).settings.crop = film->settings.crop;
        image->ApplySettings();
    }
    const WString name = actor->Name();
    const int point = editor_.selection->Current().GetEditPointIndex();
    const UndoHistory::OneStep whole(*editor_.undo);
    if (!clone) {
        editor_.undo->PerformAndRecord(
            std::make_unique<DeleteActorUndoItem>(editor_, *scene, std::vector<Actor*>{actor}));
    }
    const ScriptTexts scripts =
        ScriptsOf(editor_.presentation->scripts, ScriptName({scene->GetName(), name}));
    CopyNames names(scene->GetName(), scene->GetName(), scripts);
    if (clone) {
        const WString free = scene->UnusedActorName(name);
        names.AddActor(name, free);
        names.RenameCopiedActor(*image);
        image->SetName(free);
    } else {
        // Give the picture the name of the actor that it replaces. Commands and scripts with this name then
        // use the picture.
        image->SetName(name);
    }
    editor_.actors->RegisterNewActor(*image);
    names.CopyRenamedScripts(editor_);
    editor_.selection->Restore({{.actor = image, .controlPoint = point}}, 0);
    return true;
}

bool ActorConversions::CanConvertFormat(const WString& extension) const {
    const Actor* actor = editor_.selection->CurrentActor();
    if (!actor || actor->TypeCode() != ActorTypeCode::Image || !FileExists(actor->GetFileName()))
        return false;
    const Bitmap* frames = FramesOf(*actor);
    return !frames || extension == u"png" ||
           (StoresExactColours("." + extension) && !frames->HasPixelOpacity());
}

bool ActorConversions::ConvertActorImageFormat(const WString& extension) {
    if (!CanConvertFormat(extension)) return false;
    auto& actor = static_cast<ImageActor&>(*editor_.selection->CurrentActor());
    const Bitmap* frames = FramesOf(actor);
    const WString fileName = FreeFileName(GetPathFolder(actor.GetFileName()), actor.Name(),
                                          frames ? WString("bnk.") + extension : extension);
    if (!FileCommands::Write(fileName,
                             [&] { frames ? frames->Write(fileName) : actor.SavePicture(fileName); }))
        return false;
    const ImageSettings settings = actor.settings;
    editor_.actors->ChangeActorFile(actor, fileName, true);
    // Changing the file has also changed the actor's settings. Restore them, because the picture itself is
    // the same.
    actor.settings = settings;
    actor.ApplySettings();
    return true;
}

} // namespace ambrel
