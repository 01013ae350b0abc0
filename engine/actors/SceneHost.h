#pragma once

#include "engine/host/WString.h"

#include <memory>

namespace ambrel {

class Actor;
class Bitmap;
class GObject;
class VisionChapter;
struct PlayState;

/// Says how the time of a scene advances.
struct PlayMode {
    /// True while the author moves the slider of the editor's time line.
    bool scrubbing = false;
    /// True during a step that is not displayed. Such steps move the actors to the time chosen in the time
    /// line, or make up for a delay while the scene plays.
    bool stepping = false;
    /// True while the presentation is saved as a movie file.
    bool recording = false;

    /// True if the scene does not play in real time. Films must then be told which frame to show.
    bool SetsFramesBySceneTime() const { return scrubbing || recording; }
};

/// Functions that actors need from their presentation. The class of the presentation implements them, and
/// each actor has a reference to it.
class SceneHost {
public:
    virtual ~SceneHost() = default;

    /// Returns the object on which the scene is drawn. It is the parent of the objects of all actors.
    virtual GObject* View() = 0;
    virtual double CanvasWidth() const = 0;
    virtual double CanvasHeight() const = 0;

    /// Returns the state of the playing presentation, e.g. its variables and the events that have just
    /// happened.
    virtual PlayState& State() = 0;
    virtual PlayMode Mode() const = 0;
    /// True while a scene or a presentation plays, and while the author moves the slider of the time line.
    virtual bool IsScenePlaying() const = 0;
    /// True while a whole presentation plays.
    virtual bool IsPresentationPlaying() const = 0;

    /// Runs a script of the presentation. Does nothing if there is no script with this name.
    virtual void RunScript(const WString& function) = 0;
    virtual bool HasScript(const WString& function) const = 0;
    /// Adds an event to the actor's `pendingEvents` whenever the mouse is used on this object. Calling this
    /// function again for the same object has no effect.
    virtual void WatchMouse(GObject& object, Actor& actor) = 0;

    /// Returns the picture of the previous scene as it was at its end. Null if no scene has ended yet.
    virtual std::unique_ptr<Bitmap>& LastScenePicture() = 0;
};

/// Moves an object to the centre of the canvas. Its depth stays unchanged.
void CentreObjectOnCanvas(GObject& object, const SceneHost& host);

} // namespace ambrel
