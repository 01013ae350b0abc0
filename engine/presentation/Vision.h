#pragma once

#include "engine/commands/data/ProgramMap.h"
#include "engine/commands/data/Variables.h"
#include "engine/commands/script/ScriptCache.h"
#include "engine/presentation/PlaybackHost.h"
#include "engine/presentation/PresentationProperties.h"
#include "engine/presentation/VisionChapter.h"

#include <array>

namespace ambrel {

class PlaySession;

/// One presentation: its scenes in the order in which they play, its own programs, scripts and variables, and
/// its properties.
class Vision : public SceneHost, public ScriptWorld {
public:
    Vision();
    ~Vision() override;
    Vision(const Vision&) = delete;
    Vision& operator=(const Vision&) = delete;

    /// An empty presentation with default properties.
    void Reset();

    WString fileName;
    PresentationProperties properties;
    ProgramMap programs;
    ScriptCache scripts;
    Variables variables;

    // Scenes, counted from 0

    const std::vector<std::unique_ptr<VisionChapter>>& Scenes() const { return scenes_; }
    int GetChapterCount() const { return static_cast<int>(scenes_.size()); }
    int AddChapter(const WString& name);
    VisionChapter& AttachChapter(std::unique_ptr<VisionChapter> scene, int index);
    /// Null for a scene of another presentation.
    std::unique_ptr<VisionChapter> DetachChapter(VisionChapter* scene);
    /// `to` counts after the scene was taken out.
    void MoveChapter(int from, int to);
    void DeleteChapter(int index);
    VisionChapter* FindChapterByName(const WString& name) override;
    int FindChapterIndexByName(const WString& name) const;
    /// Changes references to the scene or variable; the thing itself keeps its name.
    void RenameScene(const WString& oldName, const WString& newName);
    void RenameVariable(const WString& oldName, const WString& newName);
    /// Makes the variables that commands name and nobody made.
    void GenerateVariableList();

    /// In seconds.
    double CalcLength() const;
    /// `step` runs after each actor; false from it ends the report.
    WString CreateReport(int detail, const std::function<bool()>& step) const;

    // Files. Everything here throws veltroFileException, whose text tells the user the reason.

    /// Loads a presentation file, a packed presentation, or a program that carries one. After a failure this
    /// presentation is as it was.
    void Load(const WString& name);
    /// Adds the scenes of another file behind a scene, or at the end. The index of the first one.
    int Merge(const WString& name, const VisionChapter* insertAfter = nullptr);
    /// Replaces the file only when the new one is complete.
    void Save(const WString& name, bool withThumbnails = false);
    /// A presentation of that scene alone.
    void SaveScene(const WString& name, int index);
    /// The folder of the presentation file.
    const WString& GetFolder() const { return folder_; }
    /// It came out of a packed file and can be played, not changed.
    bool IsFromPackage() const { return !packedFile_.IsEmpty(); }
    const WString& GetPackedFile() const { return packedFile_; }

    // Playing

    /// Plays scenes from the first to the last given, -1 for the ends. False when it is playing already.
    bool Play(int first = -1, int last = -1);
    /// Null while the presentation does not play.
    PlaySession* Session() const { return session_; }

    // SceneHost and ScriptWorld

    GObject* View() override;
    double CanvasWidth() const override { return properties.canvasWidth; }
    double CanvasHeight() const override { return properties.canvasHeight; }
    PlayState& State() override;
    PlayMode Mode() const override;
    bool IsScenePlaying() const override;
    bool IsPresentationPlaying() const override;
    double SceneChangeTime() const override;
    void RunScript(const WString& function) override;
    void WatchMouse(GObject& object, Actor& actor) override;
    std::unique_ptr<Bitmap>& LastScenePicture() override { return lastScenePicture_; }
    ScriptReceiver* FindScene(const WString& sceneName) override { return FindChapterByName(sceneName); }
    ScriptReceiver* FindSceneActor(const WString& sceneName, const WString& actorName) override;

private:
    friend class PlaySession;

    std::vector<std::unique_ptr<VisionChapter>> scenes_;
    WString folder_;
    WString packedFile_;
    PlaySession* session_ = nullptr;
    std::unique_ptr<Bitmap> lastScenePicture_;
};

} // namespace ambrel
