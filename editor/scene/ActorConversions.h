#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

class Editor;
class MediaActor;

/// Converts actors to picture files, to picture actors and to animations. If a file name is empty, the user
/// is asked for it.
class ActorConversions {
public:
    explicit ActorConversions(Editor& editor) : editor_(editor) {}

    /// Updates the Tools menu for the selected actor, which may be null.
    void UpdateActorToolsItems(Actor* actor);
    bool SaveActorAsImage(const WString& fileName = {});
    bool SaveMediaFrames(const WString& fileName = {});
    bool ConvertMediaToAnim(const WString& fileName = {});
    /// Replaces the selected actor with a picture of it. If `clone` is true, the original actor is kept.
    bool ConvertActorToImageActor(const WString& fileName, bool clone);
    /// Converts the actor's file to another format: "bmp", "jpg", "png", "tif" or "wbmp".
    bool ConvertActorImageFormat(const WString& extension);
    /// True if the picture of the selected actor can be converted to this format. Animations need a format
    /// that stores exact colours.
    bool CanConvertFormat(const WString& extension) const;

private:
    /// Returns the current actor if it is a film, otherwise null.
    MediaActor* CurrentFilm() const;

    Editor& editor_;
    /// Kind of the actor that was selected when the Tools menu was last updated.
    ActorTypeCode offeredFor_ = ActorTypeCode::None;
};

} // namespace ambrel
