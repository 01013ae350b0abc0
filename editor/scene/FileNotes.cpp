#include "editor/scene/FileNotes.h"

#include "engine/actors/Actor.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/Notifications.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/Files.h"
#include "engine/presentation/Vision.h"

#include <set>

namespace ambrel {

namespace {

void TellOfMissing(const std::set<WString>& models) {
    constexpr size_t most = 10;
    std::set<WString> pictures;
    for (const WString& model : models)
        for (const WString& picture : FindModelTextures(model).missing) pictures.insert(picture);
    if (pictures.empty()) return;
    WString text = "These pictures of models are missing:";
    size_t count = 0;
    for (const WString& picture : pictures) {
        text << "\n" << (count < most ? FileNameAsMarkup(picture) : WString("..."));
        if (count++ == most) break;
    }
    PostNotification({text, "Ok", "3D"});
}

void TellOfSound(const MediaObject& film) {
    const std::string unknown = film.GetUnknownSound();
    if (!unknown.empty())
        PostNotification({"This film plays without its sound.\nThere is no decoder for it: " +
                              MarkupOfPlainText(WString::FromUtf8(unknown)) + ".",
                          "Ok", "Media"});
}

} // namespace

void TellOfFile(const Actor& actor) {
    if (const auto* film = dynamic_cast<const MediaObject*>(actor.FirstObject())) return TellOfSound(*film);
    const auto* model = dynamic_cast<const ThreeDeeObject*>(actor.FirstObject());
    if (!model) return;
    if (model->GetMesh())
        TellOfMissing({actor.GetFileName()});
    else if (FileExists(actor.GetFileName())) // or he has just been asked for it
        PostNotification({MarkupOfPlainText(model->GetMissingReason()), "Ok", "3D"});
}

void TellOfMissingTextures(const Vision& presentation, int firstScene, int sceneCount) {
    std::set<WString> models;
    for (int index = firstScene; index < firstScene + sceneCount; ++index)
        for (const Actor* actor : presentation.Scenes()[static_cast<size_t>(index)]->Actors())
            if (actor->TypeCode() == ActorTypeCode::Threed) models.insert(actor->GetFileName());
    TellOfMissing(models);
}

} // namespace ambrel
