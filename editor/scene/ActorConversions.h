#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

class Editor;
class MediaActor;

/// Turns actors into pictures: files, other actors, animations. An empty name asks the user.
class ActorConversions {
public:
    explicit ActorConversions(Editor& editor) : editor_(editor) {}

    /// The Tools menu offers what suits the actor; null for none.
    void UpdateActorToolsItems(Actor* actor);
    bool SaveActorAsImage(const WString& fileName = {});
    bool SaveMediaFrames(const WString& fileName = {});
    bool ConvertMediaToAnim(const WString& fileName = {});
    /// `clone` keeps the actor beside its picture.
    bool ConvertActorToImageActor(const WString& fileName, bool clone);
    /// To a picture file of another format: "bmp", "jpg", "png", "tif" or "wbmp".
    bool ConvertActorImageFormat(const WString& extension);
    /// Whether the format keeps what the current picture has: of an animation, all frames as they are.
    bool CanConvertFormat(const WString& extension) const;

private:
    /// Null when the current actor is none.
    MediaActor* CurrentFilm() const;

    Editor& editor_;
    ActorTypeCode offeredFor_ = ActorTypeCode::None; ///< what the menu shows
};

} // namespace ambrel
