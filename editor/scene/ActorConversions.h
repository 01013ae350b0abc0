#pragma once

#include "engine/actors/Actor.h"

namespace ambrel {

class Editor;
class MediaActor;

/// Converts actors to pictures and animations. If a function is called with an empty file name, it asks the
/// author for the name.
class ActorConversions {
public:
    explicit ActorConversions(Editor& editor) : editor_(editor) {}

    /// Updates which conversions the Tools menu offers. `actor` is the selected actor, or null if there is
    /// none.
    void UpdateActorToolsItems(Actor* actor);
    bool SaveActorAsImage(const WString& fileName = {});
    bool SaveMediaFrames(const WString& fileName = {});
    bool ConvertMediaToAnim();
    /// Saves a picture of the selected actor to a file, and creates an actor that shows it. If `clone` is
    /// false, the original actor is deleted.
    bool ConvertActorToImageActor(const WString& fileName, bool clone);
    /// Converts the actor's file to another format: "bmp", "jpg", "png", "tif" or "wbmp".
    bool ConvertActorImageFormat(const WString& extension);
    /// True if the picture of the selected actor can be converted to this format.
    bool CanConvertFormat(const WString& extension) const;

private:
    /// Returns the current actor if it is a film, otherwise null.
    MediaActor* CurrentFilm() const;

    Editor& editor_;
    /// Kind of the actor that was selected when the Tools menu was last updated.
    ActorTypeCode offeredFor_ = ActorTypeCode::None;
};

} // namespace ambrel
