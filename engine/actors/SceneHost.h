#pragma once

#include "engine/host/WString.h"

#include <memory>

namespace ambrel {

class Actor;
class Bitmap;
class GObject;
class VisionChapter;
struct PlayState;

/// What drives the scene besides its own clock.
struct PlayMode {
    /// The editor's time line shows the scene at a chosen time.
    bool scrubbing = false;
    /// The time line steps the actors towards that time; nothing of it is shown.
    bool stepping = false;
    /// Frames go into a movie file: media follow the scene's time exactly, and silently.
    bool recording = false;

    /// Pictures and films show the frame of the scene's time, not of the clock's.
    bool SetsFrames() const { return scrubbing || recording; }
};

/// What actors need of their scene and of the presentation that plays. The presentation implements it and
/// gives it to every actor it creates or takes in.
class SceneHost {
public:
    virtual ~SceneHost() = default;

    /// The parent of every actor's object.
    virtual GObject* View() = 0;
    virtual double CanvasWidth() const = 0;
    virtual double CanvasHeight() const = 0;

    /// Event word, queues and pending error of the presentation that plays.
    virtual PlayState& State() = 0;
    virtual PlayMode Mode() const = 0;
    /// On while a scene plays, by itself or in its presentation, and while the time line scrubs.
    virtual bool IsScenePlaying() const = 0;
    /// On while a whole presentation plays.
    virtual bool IsPresentationPlaying() const = 0;

    /// Runs a function of the presentation's script table; an unknown name runs nothing.
    virtual void RunScript(const WString& function) = 0;
    /// Notes mouse activity over the object in the actor's pendingEvents, in place of an earlier watch.
    virtual void WatchMouse(GObject& object, Actor& actor) = 0;

    /// The screen as the previous scene left it; null until a scene has ended.
    virtual std::unique_ptr<Bitmap>& LastScenePicture() = 0;
};

/// Places an object in the middle of the canvas; its depth stays.
void CentreObjectOnCanvas(GObject& object, const SceneHost& host);

} // namespace ambrel
