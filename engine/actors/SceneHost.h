#pragma once

#include "engine/host/WString.h"

#include <memory>

namespace ambrel {

class Actor;
class Bitmap;
class GObject;
class VisionChapter;
struct PlayState;

/// Determines how the scene's time advances. By default, it follows the clock.
struct PlayMode {
    /// The author moves the slider of the editor's time line.
    bool scrubbing = false;
    /// The time line advances the actors to the chosen time in small steps, which are not displayed.
    bool stepping = false;
    /// The presentation is saved as a movie file. Films and sounds follow the scene's time exactly, and are
    /// silent.
    bool recording = false;

    /// True if pictures and films must show the frame for the scene's time, because this time does not follow
    /// the clock.
    bool SetsFramesBySceneTime() const { return scrubbing || recording; }
};

/// Interface between actors and their presentation. The presentation implements it and passes itself to all
/// its actors.
class SceneHost {
public:
    virtual ~SceneHost() = default;

    /// Returns the object that contains the objects of all actors.
    virtual GObject* View() = 0;
    virtual double CanvasWidth() const = 0;
    virtual double CanvasHeight() const = 0;

    /// Returns the state of the playing presentation: events, tasks that wait for execution, and errors.
    virtual PlayState& State() = 0;
    virtual PlayMode Mode() const = 0;
    /// True while a scene or a presentation plays, and while the author moves the slider of the time line.
    virtual bool IsScenePlaying() const = 0;
    /// True while a whole presentation plays.
    virtual bool IsPresentationPlaying() const = 0;

    /// Runs a script of the presentation. Does nothing if there is no script with this name.
    virtual void RunScript(const WString& function) = 0;
    /// From now on, records all mouse events on the object in the actor's `pendingEvents`. Calling this
    /// function again for the same object has no further effect.
    virtual void WatchMouse(GObject& object, Actor& actor) = 0;

    /// Returns a picture of the screen at the end of the previous scene. Null if no scene has ended yet.
    virtual std::unique_ptr<Bitmap>& LastScenePicture() = 0;
};

/// Moves an object to the centre of the canvas. Its depth stays unchanged.
void CentreObjectOnCanvas(GObject& object, const SceneHost& host);

} // namespace ambrel
