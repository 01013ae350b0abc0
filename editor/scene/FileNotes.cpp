#include "editor/scene/FileNotes.h"

#include "engine/actors/ImageActor.h"
#include "engine/display/files/PngFile.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/NameList.h"
#include "engine/presentation/Vision.h"

#include <set>

namespace ambrel {

namespace {

void TellOfMissing(const std::set<WString>& models) {
    std::set<WString> pictures;
    for (const WString& model : models)
        for (const WString& picture : FindModelTextures(model).missing) pictures.insert(picture);
    if (pictures.empty()) return;
    PostNotification({ListNames("These textures of 3D models cannot be found or read:",
                                {pictures.begin(), pictures.end()}, FileNameAsMarkup),
                      "Ok", "3D"});
}

void TellOfSound(const MediaObject& film) {
    const std::string unknown = film.GetUnsupportedSoundCodec();
    if (!unknown.empty())
        PostNotification({"This film plays without its sound.\nThere is no decoder for it: " +
                              PlainTextToMarkup(WString::FromUtf8(unknown)) + ".",
                          "Ok", "Media"});
}

/// Shows the message that the film is damaged at its beginning, so that no picture can be displayed.
void TellOfNoPicture(const WString& film) {
    PostNotification(
        {"The pictures of this film cannot be shown:\n" + FileNameAsMarkup(film), "Ok", "Media"});
}

/// Shows a message if some pictures of an animation cannot be displayed.
void TellOfPictures(const ImageActor& animation) {
    const uint32_t count = CountPngPictures(animation.GetFileName()), shown = animation.GetLastFrame() + 1;
    if (shown < count)
        PostNotification({"Only " + WString(shown) + " of its " + WString(count) +
                              " pictures can be shown.\nSave it with 8 bits a color, or as GIF.",
                          "Ok", "Image"});
}

} // namespace

void ShowFileProblems(const Actor& actor) {
    if (actor.TypeCode() == ActorTypeCode::Image)
        return TellOfPictures(static_cast<const ImageActor&>(actor));
    if (const auto* film = dynamic_cast<const MediaObject*>(actor.FirstObject())) {
        if (film->HasPicture() && !film->GetFrame()) TellOfNoPicture(actor.GetFileName());
        return TellOfSound(*film);
    }
    const auto* model = dynamic_cast<const ThreeDeeObject*>(actor.FirstObject());
    if (!model) return;
    if (model->GetMesh()) TellOfMissing({actor.GetFileName()});
    // If the file exists, show why the model could not be loaded. If it is missing, the author was already
    // asked where it is.
    else if (FileExists(actor.GetFileName()))
        PostNotification({PlainTextToMarkup(model->GetModelLoadError()), "Ok", "3D"});
}

WString ListFiles(const WString& heading, const std::vector<WString>& files) {
    return ListNames(heading, files,
                     [](const WString& file) { return PlainTextToMarkup(GetPathFileName(file)); });
}

WString UnusedPicturesMessage(const std::vector<WString>& pictures) {
    const WString list = ListFiles("These pictures cannot be read and are skipped:", pictures);
    return list.IsEmpty() ? list : list + "\n\nSave pictures in other formats as JPEG.";
}

void ShowMissingTextures(const Vision& presentation, int firstScene, int sceneCount) {
    std::set<WString> models;
    for (int index = firstScene; index < firstScene + sceneCount; ++index)
        for (const Actor* actor : presentation.Scenes()[static_cast<size_t>(index)]->Actors())
            if (actor->TypeCode() == ActorTypeCode::Threed) models.insert(actor->GetFileName());
    TellOfMissing(models);
}

} // namespace ambrel
