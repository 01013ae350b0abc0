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

/// The editor's small picture of a scene.
class SceneThumbnail {
public:
    static constexpr int Width = 120;
    static constexpr int Height = 90;

    virtual ~SceneThumbnail() = default;
    virtual std::unique_ptr<SceneThumbnail> CopyFor(VisionChapter& scene) const = 0;
    virtual void SetTitle(const WString& markup) = 0;
    /// Rows from the top, three bytes a pixel: red, green, blue. Empty when there is no picture.
    virtual std::vector<uint8_t> GetPixels() = 0;
};

/// What ends a scene once every actor has finished.
enum class EndRule : int32_t { AtOnce = 0, Never = 1, MouseReleased = 2, KeyPressed = 3 };

/// What the author sets for a scene as a whole.
struct SceneProperties {
    WString comment;
    /// Names the effect that runs behind the scene, parameters in parentheses; empty or "none" for none.
    WString backgroundEffect;
    Colour backgroundColour;
    EndRule endRule = EndRule::MouseReleased;

    bool operator==(const SceneProperties&) const = default;
};

/// All that copies of a scene take over, beside its actors.
class SceneContents : public Named, public SceneProperties {
public:
    ProgramMap programs;

    // How the editor last showed the scene.

    double viewOffsetX = 0;
    double viewOffsetY = 0;
    double viewScaleX = 1;
    double viewScaleY = 1;

private:
    friend class VisionChapter;
    explicit SceneContents(Vision& presentation) : presentation_(&presentation) {}

    Vision* presentation_;
};

/// One scene of a presentation: its actors, and the programs that run for events of the scene as a whole.
///
/// An actor may run on into later scenes. It then stands in their lists too, as a guest that still belongs to
/// its home scene.
class VisionChapter : public ScriptReceiver, public SceneContents {
public:
    explicit VisionChapter(Vision& presentation);
    /// Copies actors and programs; nothing of the copy is loaded.
    VisionChapter(const VisionChapter& other);
    VisionChapter& operator=(const VisionChapter&) = delete;
    ~VisionChapter();

    const SerialNumber serial;
    Vision& Presentation() const { return *presentation_; }
    void SetPresentation(Vision& presentation);
    const WString& GetName() const { return Name(); }
    void SetName(const WString& name);

    // For the editor

    Actor* currentActor = nullptr;
    std::unique_ptr<SceneThumbnail> thumbnail;

    // Actors, in the order in which they came; guests stand at the end.

    const std::vector<Actor*>& Actors() const { return actors_; }
    int GetActorCount() const { return static_cast<int>(actors_.size()); }
    Actor* GetActor(int index) const { return actors_.at(index); }
    Actor* GetFirstActor() const { return actors_.empty() ? nullptr : actors_.front(); }
    /// -1 for an actor of another scene.
    int IndexOfActor(const Actor* actor) const;
    Actor* FindActorByName(const WString& name) const;
    Actor* FindActorFromGObject(const GObject* object) const;
    /// Behind the others, or at the index that it had before.
    Actor& AttachActor(std::unique_ptr<Actor> actor, int index = -1);
    /// Null for an actor that does not belong to the scene.
    std::unique_ptr<Actor> DetachActor(Actor* actor);
    void AddGuest(Actor& actor) { actors_.push_back(&actor); }
    void RemoveGuest(Actor& actor) { std::erase(actors_, &actor); }
    /// A new actor in front of all others; null when its object cannot be built.
    Actor* AddActor(ActorTypeCode type, const WString& content, bool fitToCanvas = false,
                    bool keepAspect = false);
    void MakeActorNameUnique(Actor& actor, bool isNew = false);
    /// Returns `name` if no actor has it, otherwise its next numbered form. Skips names of deleted actors in
    /// the same way as Vision::FreeSceneName().
    WString FreeActorName(const WString& name, bool isNew = false) const;
    /// Of the second control point of each actor's path; 0 in an empty scene.
    double FindHighestZ() const;
    double FindLowestZ() const;

    // Showing. Persistent actors that came over from an earlier scene are left alone.

    void ShowOrHideActorObjects(bool show);
    /// Every actor at the point at which its author has edited it last.
    void ResetActorLooks();
    /// Every actor at its snapshot point.
    void ResetAllActorObjectPositions();
    void ResetActorDepths(bool clearFlag);
    /// Unloads (true) or loads pictures, films and sounds.
    void SetPurgeState(bool purge);
    bool IsPurged() const { return purged_; }
    /// Fits paths to the texts that walk them, and gives texts the pictures of the actors they show.
    void UpdateActorTextures();
    /// The latter alone.
    void RefreshTexts();
    /// From now on texts that are filled with an actor's picture find it in this scene.
    void ShowActorsInTexts();

    /// The transparent picture above the actors that scripts draw on, in canvas coordinates; it is on the
    /// screen with the next frame. Null without a view.
    Bitmap* DrawingCanvas();
    GObject* Drawing() const { return drawing_.get(); }
    void ClearDrawing() { drawing_.reset(); }

    /// Those of actors, of points of their paths, and of the scene itself.
    void ForEachProgram(const std::function<void(const Program&)>& visit) const;
    void ChangePrograms(const std::function<void(Program&)>& change);
    void ResetPrograms();

    void VisitNames(const NameVisitor& visit);
    void GetVariableList(std::set<WString>& names) const;
    size_t CalcMemUsage(bool withObjects) const;
    /// The longest path, in seconds.
    double CalcLength() const;
    /// `step` runs after each actor; false from it ends the report.
    void AppendReport(int detail, WString& out, const std::function<bool()>& step) const;

    /// restart, next, prev, jumpTo, goSub and return.
    bool Talk(ABFunction& call, WString& value) override;

    /// Both throw veltroFileException.
    void WriteChunk(VeltroFile& file, bool withThumbnail) const;
    /// Media names without a folder are completed with that of the file.
    void ReadChunk(VeltroFile& file);

private:
    void ReadActors(VeltroFile& file);

    NamedList<Actor> owned_;
    std::vector<Actor*> actors_;
    GuiPtr<> drawing_;
    bool purged_ = false;
};

/// Those of its events and of the points of its path.
void ForEachProgramOf(const Actor& actor, const std::function<void(const Program&)>& visit);

} // namespace ambrel
