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
    /// Returns the pixels in rows from the top, with three bytes for each pixel: red, green, blue. Empty if
    /// there is no picture.
    virtual std::vector<uint8_t> GetPixels() = 0;
};

/// Says what ends a scene when all its actors have finished.
enum class EndRule : int32_t { AtOnce = 0, Never = 1, MouseReleased = 2, KeyPressed = 3 };

/// Settings that apply to a whole scene.
struct SceneProperties {
    WString comment;
    /// Name of the effect that runs behind the scene, with its parameters in parentheses. Empty or "none" if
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

    // Scroll position and zoom of the scene in the editor

    double viewOffsetX = 0;
    double viewOffsetY = 0;
    double viewScaleX = 1;
    double viewScaleY = 1;

private:
    friend class VisionChapter;
    explicit SceneContents(Vision& presentation) : presentation_(&presentation) {}

    Vision* presentation_;
};

/// One scene of a presentation: its actors, and its lists of actions for events of the whole scene.
///
/// An actor may stay visible in later scenes. These scenes list it as a guest, but it still belongs to its
/// home scene.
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

    // Actors in the order in which they were added. Guests from earlier scenes stand at the end.

    const std::vector<Actor*>& Actors() const { return actors_; }
    int GetActorCount() const { return static_cast<int>(actors_.size()); }
    Actor* GetActor(int index) const { return actors_.at(index); }
    Actor* GetFirstActor() const { return actors_.empty() ? nullptr : actors_.front(); }
    /// Returns -1 if the actor is not in this scene.
    int IndexOfActor(const Actor* actor) const;
    Actor* FindActorByName(const WString& name) const;
    Actor* FindActorFromGObject(const GObject* object) const;
    /// Adds the actor at `index`, or after the scene's other actors if `index` is -1.
    Actor& AttachActor(std::unique_ptr<Actor> actor, int index = -1);
    /// Removes the actor from the scene and returns it. Returns null if it does not belong to the scene.
    std::unique_ptr<Actor> DetachActor(Actor* actor);
    void AddContinuingActor(Actor& actor) { actors_.push_back(&actor); }
    void RemoveContinuingActor(Actor& actor) { std::erase(actors_, &actor); }
    /// Creates an actor in front of all others. Returns null if this fails.
    Actor* AddActor(ActorTypeCode type, const WString& content, bool fitToCanvas = false,
                    bool keepAspect = false);
    void MakeActorNameUnique(Actor& actor, bool isNew = false);
    /// Returns `name` if no actor has it, otherwise the same name with the next free number. Skips names of
    /// deleted actors in the same way as Vision::UnusedSceneName().
    WString UnusedActorName(const WString& name, bool isNew = false) const;
    /// Returns the Z coordinate of the frontmost actor, at the second control point of its path. Returns 0 if
    /// the scene is empty.
    double FindHighestZ() const;
    double FindLowestZ() const;

    // Showing the scene. Actors that stay visible from an earlier scene are not changed.

    void ShowOrHideActorObjects(bool show);
    /// Shows every actor as it is at the control point that the author edited last.
    void ResetActorLooks();
    /// Shows every actor as it is at the control point that is used for the storyboard and for prints.
    void ResetAllActorObjectPositions();
    void ResetActorDepths(bool clearFlag);
    /// Unloads pictures, films and sounds if `purge` is true, otherwise loads them.
    void SetPurgeState(bool purge);
    bool IsPurged() const { return purged_; }
    /// Fits the paths of text actors to the sizes of their texts, and updates texts that show pictures of
    /// actors.
    void UpdateActorTextures();
    /// Updates texts that show pictures of actors.
    void UpdateTextsWithActorPictures();
    /// Texts can contain pictures of actors. After this call, texts show the pictures of actors in this
    /// scene.
    void ProvideActorPicturesForTexts();

    /// The transparent picture above the actors on which scripts draw, in canvas coordinates. Changes are
    /// visible with the next frame. Null if there is no view.
    Bitmap* ScriptDrawingCanvas();
    GObject* Drawing() const { return drawing_.get(); }
    void ClearScriptDrawing() { drawing_.reset(); }

    /// Calls `visit` for every list of actions: those of actors, control points and the scene itself.
    void ForEachProgram(const std::function<void(const Program&)>& visit) const;
    void ChangePrograms(const std::function<void(Program&)>& change);
    void ResetPrograms();

    void VisitReferencedNames(const NameVisitor& visit);
    void GetVariableList(std::set<WString>& names) const;
    size_t CalcMemUsage(bool withObjects) const;
    /// Returns the duration of the longest path in the scene, in seconds.
    double CalcLength() const;
    /// Appends a text that describes the scene. `step` is called after each actor, and cancels the report by
    /// returning false.
    void AppendReport(int detail, WString& out, const std::function<bool()>& step) const;

    /// Runs the script functions restart, next, prev, jumpTo, goSub and return.
    bool Talk(ABFunction& call, WString& value) override;

    /// Writes the scene to the file. Throws veltroFileException.
    void WriteChunk(VeltroFile& file, bool withThumbnail) const;
    /// Reads the scene from the file. Names of media files without a folder get the folder of this file.
    /// Throws veltroFileException.
    void ReadChunk(VeltroFile& file);

private:
    void ReadActors(VeltroFile& file);

    NamedList<Actor> owned_;
    std::vector<Actor*> actors_;
    GuiPtr<> drawing_;
    bool purged_ = false;
};

/// Calls `visit` for every list of actions of the actor: those for its events, and those at the control
/// points of its path.
void ForEachProgramOf(const Actor& actor, const std::function<void(const Program&)>& visit);

} // namespace ambrel
