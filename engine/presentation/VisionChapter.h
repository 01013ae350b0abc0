#pragma once

#include "engine/actors/Actor.h"
#include "engine/commands/data/ProgramMap.h"
#include "engine/commands/script/ScriptWorld.h"
#include "engine/gui/base/GuiRef.h"
#include "engine/host/Geometry.h"
#include "engine/host/SerialNumber.h"

#include <functional>
#include <memory>
#include <vector>

namespace ambrel {

class Vision;

/// The small preview picture of a scene in the editor.
class SceneThumbnail {
public:
    static constexpr int Width = 120;
    static constexpr int Height = 90;

    virtual ~SceneThumbnail() = default;
    virtual std::unique_ptr<SceneThumbnail> CopyThumbnailFor(VisionChapter& scene) const = 0;
    virtual void SetTitle(const WString& markup) = 0;
    /// Returns three bytes for each pixel: red, green and blue. The first row is the top one. The result is
    /// empty if there is no picture.
    virtual std::vector<uint8_t> GetPixels() = 0;
};

/// Says what ends a scene after all its actors have finished.
enum class EndRule : int32_t { AtOnce = 0, Never = 1, MouseReleased = 2, KeyPressed = 3 };

/// Settings that apply to a whole scene.
struct SceneProperties {
    WString comment;
    /// Name of the moving background of the scene, with its parameters in parentheses. Empty or "none" if
    /// there is none.
    WString backgroundEffect;
    Colour backgroundColour;
    EndRule endRule = EndRule::MouseReleased;

    bool operator==(const SceneProperties&) const = default;
};

/// Everything that is copied with a scene, except its actors.
class SceneContents : public Named, public SceneProperties {
public:
    ProgramMap programs;

    // Scroll position and zoom of the scene in the editor. If the zoom is 0, the author has not zoomed yet,
    // and the whole canvas is shown.

    double viewOffsetX = 0;
    double viewOffsetY = 0;
    double viewScaleX = 0;
    double viewScaleY = 0;

private:
    friend class VisionChapter;
    explicit SceneContents(Vision& presentation) : presentation_(&presentation) {}

    Vision* presentation_;
};

/// A scene of a presentation: its actors, and its lists of actions for events of the whole scene.
///
/// An actor may stay visible in later scenes. It is then also in their lists of actors, but still belongs to
/// its original scene.
class VisionChapter : public ScriptReceiver, public SceneContents {
public:
    explicit VisionChapter(Vision& presentation);
    /// Copies the actors and actions. The media files of the copy are not loaded yet.
    VisionChapter(const VisionChapter& other);
    VisionChapter& operator=(const VisionChapter&) = delete;
    ~VisionChapter();

    const SerialNumber serial;
    Vision& Presentation() const { return *presentation_; }
    void SetPresentation(Vision& presentation);
    const WString& GetName() const { return Name(); }
    void SetName(const WString& name);

    // Members that only the editor uses

    Actor* currentActor = nullptr;
    std::unique_ptr<SceneThumbnail> thumbnail;

    // The list contains the actors in the order in which they were added. Actors that continue from earlier
    // scenes are at its end.

    const std::vector<Actor*>& Actors() const { return actors_; }
    int GetActorCount() const { return static_cast<int>(actors_.size()); }
    Actor* GetActor(int index) const { return actors_.at(index); }
    Actor* GetFirstActor() const { return actors_.empty() ? nullptr : actors_.front(); }
    /// Returns the position of the actor in the list of actors. Returns -1 if the actor is not in this scene.
    int IndexOfActor(const Actor* actor) const;
    Actor* FindActorByName(const WString& name) const;
    Actor* FindActorFromGObject(const GObject* object) const;
    /// Adds the actor at the position `index` in the list. If `index` is -1, adds it after all actors that
    /// belong to this scene.
    Actor& AttachActor(std::unique_ptr<Actor> actor, int index = -1);
    /// Removes the actor from the scene and returns it. Returns null if it does not belong to the scene.
    std::unique_ptr<Actor> DetachActor(Actor* actor);
    void AddContinuingActor(Actor& actor) { actors_.push_back(&actor); }
    void RemoveContinuingActor(Actor& actor) { std::erase(actors_, &actor); }
    /// Creates an actor in front of all others. If its file cannot be read, the actor shows a message
    /// instead. Returns null if no object can be created for it.
    Actor* AddActor(ActorTypeCode type, const WString& content, bool fitToCanvas = false,
                    bool keepAspect = false);
    void MakeActorNameUnique(Actor& actor, bool isNew = false);
    /// Returns an unused name for an actor: `name` itself, or `name` with a number. Names of deleted actors
    /// are not used if actions still contain them, because these actions would change the new actor.
    /// Exception: If `isNew` is false, `name` itself may be the name of a deleted actor.
    WString UnusedActorName(const WString& name, bool isNew = false) const;
    /// Returns the Z coordinate of the frontmost actor. If an actor moves, the start of its path counts.
    /// Returns 0 if the scene is empty.
    double FindHighestZ() const;
    double FindLowestZ() const;

    // Showing the scene

    /// Shows or hides all actors, except playing ones that may continue in the next scene.
    void ShowOrHideActorObjects(bool show);
    /// Shows every actor as it looks at the control point that the author edited last.
    void ResetActorLooks();
    /// Shows every actor as it looks in the storyboard and in prints.
    void ResetAllActorObjectPositions();
    void ResetActorDepths(bool clearFlag);
    /// Unloads pictures, films and sounds if `purge` is true, otherwise loads them. Does not unload those of
    /// playing actors that may continue in the next scene.
    void SetPurgeState(bool purge);
    bool IsPurged() const { return purged_; }
    /// Adapts the sizes in the paths of text actors to the sizes of their texts. Also redraws texts whose
    /// letters are filled with pictures of actors.
    void UpdateActorTextures();
    /// Redraws texts whose letters are filled with pictures of actors.
    void UpdateTextsWithActorPictures();
    /// The letters of texts can be filled with pictures of actors. After this call, texts use the actors of
    /// this scene.
    void ProvideActorPicturesForTexts();

    /// Returns the transparent picture in front of all actors on which scripts draw. Its coordinates are
    /// those of the canvas. Returns null if no window shows the scene.
    Bitmap* ScriptDrawingCanvas();
    GObject* Drawing() const { return drawing_.get(); }
    void ClearScriptDrawing() { drawing_.reset(); }

    /// Calls `visit` for every list of actions in the scene, including those of actors and control points.
    void ForEachProgram(const std::function<void(const Program&)>& visit) const;
    void ChangePrograms(const std::function<void(Program&)>& change);
    void ResetPrograms();

    void VisitReferencedNames(const NameVisitor& visit);
    void GetVariableList(std::set<WString>& names) const;
    size_t CalcMemUsage(bool withObjects) const;
    /// Returns the duration of the longest path of an actor, in seconds. Actors that stay on in later scenes
    /// do not count, because the scene does not wait for them.
    double CalcLength() const;
    /// Appends a text for the author that describes the scene. `step` is called after each actor. If it
    /// returns false, the work is cancelled.
    void AppendReport(int detail, WString& out, const std::function<bool()>& step) const;

    /// Called when a script calls a function of this scene, e.g. restart() or next(). Returns false if there
    /// is no such function, or if an argument cannot be calculated.
    bool Talk(ABFunction& call, WString& value) override;

    /// Writes the scene to the file. Throws veltroFileException.
    void WriteChunk(VeltroFile& file, bool withThumbnail) const;
    /// Reads the scene from the file. Media files whose names contain no folder are expected in the folder of
    /// this file. Throws veltroFileException.
    void ReadChunk(VeltroFile& file);

private:
    void ReadActors(VeltroFile& file);

    NamedList<Actor> owned_;
    std::vector<Actor*> actors_;
    GuiPtr<> drawing_;
    bool purged_ = false;
};

/// Calls `visit` for every list of actions of the actor, including those at the control points of its path.
void ForEachProgramOf(const Actor& actor, const std::function<void(const Program&)>& visit);

} // namespace ambrel
