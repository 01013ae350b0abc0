#include "engine/actors/ActorKinds.h"

#include "engine/actors/ButtonActor.h"
#include "engine/actors/CheckActor.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/LastSceneActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/SFXActor.h"
#include "engine/actors/TextActor.h"
#include "engine/actors/ThreedActor.h"
#include "engine/actors/WindowActor.h"
#include "engine/host/files/FileTypes.h"
#include "engine/path/ActorState.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr uint32_t OnPath = editpage::Path | editpage::Actions | editpage::TimeLine;
constexpr uint32_t Seen = OnPath | editpage::Size | editpage::Embellish;
constexpr uint32_t Control = Seen | editpage::Spare;
constexpr uint32_t Content = Control | editpage::OtherSpare;

constexpr uint32_t Flat = property::Position | property::Size | property::Embellishments;
constexpr uint32_t Spatial = property::Places | property::Embellishments;
constexpr uint32_t Animated = Flat | property::Speed;

template <class Kind>
std::unique_ptr<Actor> Make(SceneHost& host) {
    return std::make_unique<Kind>(host);
}

double AnimationTime(const Actor& actor) {
    const auto& image = static_cast<const ImageActor&>(actor);
    const double time = image.GetAnimationDuration();
    return image.GetLastFrame() > 1 || time > UsualPathTime ? time : 0;
}
double SoundTime(const Actor& actor) {
    const auto& sound = static_cast<const SFXActor&>(actor);
    return actor.GetFileName().IsEmpty() ? 0 : SFXActor::PathTimeForSound(sound.GetSoundLength());
}
double MediaTime(const Actor& actor) {
    return static_cast<const MediaActor&>(actor).GetPlayedDuration();
}

WString TextOf(const Actor& actor) {
    const auto& text = static_cast<const TextActor&>(actor);
    return text.GetTextObject() ? text.GetTextObject()->GetFormattedString() : text.GetText();
}
WString CaptionOf(const Actor& actor) {
    return static_cast<const ButtonActor&>(actor).GetAppearances().Caption();
}

/// Properties of all kinds of actors. If several kinds can show a file, the first of them in this table is
/// used.
constexpr ActorKind Kinds[] = {
    {.typeCode = ActorTypeCode::Image,
     .make = Make<ImageActor>,
     .editMask = Content | editpage::Image,
     .stateMask = Animated,
     .reportName = "Image",
     .takesFile = ImageActor::IsImageFile,
     .fileType = ImageFileTypeName,
     .contentTime = AnimationTime,
     .showsPictures = true},
    {.typeCode = ActorTypeCode::Text,
     .make = Make<TextActor>,
     .editMask = Content | editpage::Font,
     .stateMask = Spatial,
     .reportName = "Text",
     .shownText = TextOf,
     .cutOut = true},
    {.typeCode = ActorTypeCode::Media,
     .make = Make<MediaActor>,
     .editMask = Content | editpage::Media,
     .stateMask = Animated,
     .reportName = "Media",
     .takesFile = MediaActor::IsMediaFile,
     .fileType = MediaFileTypeName,
     .contentTime = MediaTime},
    {.typeCode = ActorTypeCode::Sound,
     .make = Make<SFXActor>,
     .editMask = OnPath | editpage::Sound,
     .stateMask = property::Rotation | property::Size,
     .reportName = "Sound",
     .takesFile = SFXActor::IsSoundFile,
     .fileType = [](const WString&) { return ""; },
     .contentTime = SoundTime},
    {.typeCode = ActorTypeCode::Threed,
     .make = Make<ThreedActor>,
     .editMask = Content,
     .stateMask = Spatial,
     .reportName = "Three D",
     .takesFile = ThreedActor::IsThreedFile,
     .fileType = ModelFileTypeName,
     .cutOut = true},
    {.typeCode = ActorTypeCode::Button,
     .make = Make<ButtonActor>,
     .editMask = Content | editpage::Font | editpage::States,
     .stateMask = Spatial,
     .stateCount = 3,
     .reportName = "Button",
     .shownText = CaptionOf,
     .showsPictures = true},
    {.typeCode = ActorTypeCode::LastScene,
     .make = Make<LastSceneActor>,
     .editMask = Seen,
     .stateMask = Flat,
     .reportName = "Last Scene"},
    {.typeCode = ActorTypeCode::Window,
     .make = Make<WindowActor>,
     .editMask = Control,
     .stateMask = Flat,
     .stateCount = 3,
     .reportName = "Window",
     .showsPictures = true},
    {.typeCode = ActorTypeCode::Check,
     .make = Make<CheckActor>,
     .editMask = Control,
     .stateMask = Animated,
     .stateCount = 3,
     .reportName = "CheckBox"},
};

} // namespace

std::span<const ActorKind> ActorKinds() {
    return Kinds;
}

const ActorKind* FindActorKind(ActorTypeCode typeCode) {
    const auto* found = std::ranges::find(Kinds, typeCode, &ActorKind::typeCode);
    return found == std::end(Kinds) ? nullptr : found;
}

} // namespace ambrel
