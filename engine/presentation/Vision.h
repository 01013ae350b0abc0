#pragma once

#include "engine/commands/data/ProgramMap.h"
#include "engine/commands/data/Variables.h"
#include "engine/commands/script/ScriptCache.h"
#include "engine/presentation/PresentationFiles.h"
#include "engine/presentation/PresentationProperties.h"
#include "engine/presentation/VisionChapter.h"
#include "engine/presentation/playing/PlaybackHost.h"

#include <map>
#include <unordered_map>

namespace ambrel {

class PlaySession;
class BackgroundUnpacking;
class TemporaryFolder;
struct PresentationPart;
struct PublishSettings;
struct RecordContext;

/// Members of a presentation that are simply copied when another presentation replaces it, e.g. after loading
/// a file.
class VisionContents {
public:
    PresentationFiles files;
    PresentationProperties properties;
    ProgramMap programs;
    Variables variables;
    PresentationPassword password;

protected:
    /// Values in presentation files that have no effect. They are stored here so that they can be saved
    /// unchanged.
    struct CarriedFields {
        uint64_t block = 0;
        int32_t number = 0;
        uint8_t bytes[2] = {};
        uint8_t options[2] = {};
    };

    WString watermark_;
    CarriedFields carried_;
    bool isLocked_ = false; ///< true if the user must still be asked for the password
};

/// A presentation: its scenes in playing order, its lists of actions, its scripts and variables, and its
/// properties.
class Vision : public SceneHost, public ScriptWorld, public ScriptReceiver, public VisionContents {
public:
    Vision();
    ~Vision() override;
    Vision(const Vision&) = delete;
    Vision& operator=(const Vision&) = delete;

    /// Turns this object into a new, empty presentation with default properties.
    void Reset();

    ScriptCache scripts;

    // Scenes. The first one has the index 0.

    const std::vector<std::unique_ptr<VisionChapter>>& Scenes() const { return scenes_.All(); }
    int GetChapterCount() const { return scenes_.Count(); }
    int AddChapter(const WString& name);
    VisionChapter& AttachChapter(std::unique_ptr<VisionChapter> scene, int index);
    /// Removes the scene from the presentation and returns it. Returns null if the scene belongs to another
    /// presentation.
    std::unique_ptr<VisionChapter> DetachChapter(VisionChapter* scene);
    /// Moves a scene so that it has the index `to` afterwards.
    void MoveChapter(int from, int to);
    void DeleteChapter(int index);
    VisionChapter* FindChapterByName(const WString& name) const { return scenes_.Find(name); }
    int FindChapterIndexByName(const WString& name) const { return scenes_.IndexOf(scenes_.Find(name)); }
    /// Returns an unused name for a scene: `name` itself, or `name` with a number. Names of deleted scenes
    /// are not used if actions still contain them, because these actions would jump to the new scene.
    /// Exception: If `isNew` is false, `name` itself may be the name of a deleted scene.
    WString UnusedSceneName(const WString& name, bool isNew = false) const;
    // These functions do not rename the scene, variable or actor itself. They update its name in actions.
    // Names of scenes and actors are also updated in scripts.
    void RenameScene(const WString& oldName, const WString& newName);
    void RenameVariable(const WString& oldName, const WString& newName);
    /// Updates the name of an actor in actions and scripts. `home` is the actor's scene. Must be called
    /// before the actor itself is renamed. Returns the scripts that were not changed, because they may mean
    /// an actor with the same name in another scene.
    std::vector<WString> RenameActor(const VisionChapter& home, const WString& oldName,
                                     const WString& newName);
    bool HasActor(const WString& name, const VisionChapter* except = nullptr) const;
    /// "Stays on" covers a fixed run of scenes, which begins with the actor's own scene. Returns how many
    /// scenes of this run follow `scene`. Returns a negative number if `scene` does not belong to the run.
    int64_t ScenesToCome(const Actor& actor, const VisionChapter& scene) const;
    /// Renames a script, and updates the commands that run it. If the name is like "Scene"."Actor", renames
    /// all scripts of this scene or actor.
    void RenameScripts(const WString& oldName, const WString& newName);
    /// The same for pairs of old and new names, which may exchange names.
    void RenameScripts(const std::map<WString, WString>& names);
    /// Calls `visit` for every list of actions in the presentation, including those of scenes, actors and
    /// control points.
    void ForEachProgram(const std::function<void(const Program&)>& visit) const;
    /// Calls Variables::AddMissingVariables() for every list of actions in the presentation.
    void GenerateVariableList();

    // Copying scenes to other presentations, with their scripts and variables

    /// Returns a new presentation that contains only the scene `copy`, with the scripts and variables that it
    /// uses. With `withEvents`, actions for events of the whole presentation are copied, too.
    std::unique_ptr<Vision> MakePresentationFromScene(std::unique_ptr<VisionChapter> copy,
                                                      bool withEvents = true) const;
    /// Gives every scene a unique name, and updates the name in actions and scripts. `target` is null or a
    /// presentation to which the scenes will be added. Names of its scenes are avoided, too. Returns pairs of
    /// old and new names.
    std::vector<std::pair<WString, WString>> RenameDuplicateScenes(const Vision* target);
    /// Where the scenes come from that are added to a presentation.
    enum class Origin { ThisWork, AnotherWork, Template };
    /// Moves all scenes of `other` into this presentation, after the scene `insertAfter` or at the end.
    /// Returns the index of the first added scene, or -1 if there is none.
    ///
    /// The added scenes are adapted to the canvas size of this presentation. With Origin::ThisWork, this is
    /// only done if their canvas was larger. If this presentation is empty and its canvas still has the
    /// default size of 800 x 600, it gets the canvas size of `other` instead. Any other size was chosen by
    /// the author.
    int JoinPresentation(Vision& other, const VisionChapter* insertAfter, Origin origin = Origin::ThisWork);
    /// Copies the scripts and variables of `other`. If this presentation has a different script with the same
    /// name, the copy gets a new name. If both have a variable with the same name, they share it. With
    /// Origin::AnotherWork, the author can choose separate variables instead.
    void AddScriptsAndVariables(Vision& other, Origin origin = Origin::AnotherWork);

    // Scenes, scripts and actors that actions name, but that do not exist

    /// A scene, script or actor that a command names, but that does not exist. `kind` says what it is, and is
    /// null if nothing is missing.
    struct MissingReference {
        const char* kind = nullptr;
        WString name{};
    };
    /// Returns the scene, script or actor that the command names but that does not exist. `home` is the scene
    /// of the command. If it is null, the actor may be in any scene.
    MissingReference FindMissingReference(const Command& command, const VisionChapter* home = nullptr) const;
    /// True if an action names a scene called `name` that does not exist. With `scene`, true if an action of
    /// this scene names an actor called `name` that does not exist.
    bool IsMissingReference(const WString& name, const VisionChapter* scene = nullptr) const;
    /// Returns a description of the command for the user. If the command names a scene, script or actor that
    /// does not exist, the description says so.
    WString Describe(const Command& command, const VisionChapter* home = nullptr) const;
    /// Returns one line for each scene, script or actor that a command names but that does not exist. The
    /// line also says where the command is.
    std::vector<WString> DescribeMissingReferences() const;
    /// Returns the number of commands that run the script.
    int CountCommandsRunning(const WString& script) const;
    /// Returns a sentence that tells the user why the presentation jumps from the scene `from` to the scene
    /// `target`. It names the actor, scene or script that causes the jump.
    WString DescribeJumpSource(const WString& target, const VisionChapter& from) const;

    /// Returns the length of all scenes together, in seconds.
    double CalcLength() const;
    /// Returns a text for the author that describes the whole presentation. `step` is called after each
    /// actor. If it returns false, the work is cancelled.
    WString CreateReport(int detail, const std::function<bool()>& step) const;

    // Loading and saving. If one of these functions fails, it throws a veltroFileException, which contains a
    // message for the user.

    /// Loads a presentation file, a packed presentation, or a program that contains one. If this fails, the
    /// current presentation is unchanged.
    void Load(const WString& name, bool showProgress = true);
    /// Adds the scenes of another presentation file, and returns the index of the first added scene. Throws
    /// veltroCancelException if the file has a password that the user does not know.
    int Merge(const WString& name, const VisionChapter* insertAfter = nullptr,
              Origin origin = Origin::AnotherWork);
    /// Saves the presentation. An existing file is only replaced when the new one is complete. `renamed` maps
    /// names of media files to the names that the saved file will contain instead.
    void Save(const WString& name, bool withThumbnails = false,
              const std::unordered_map<WString, WString>& renamed = {}) const;
    /// Saves a copy from which the presentation can be restored after a crash. Normally returns an empty
    /// text. If a text was too long for the file format and had to be cut, returns the name of the part that
    /// contains it.
    WString SaveRescueCopy(const WString& name) const;
    /// Saves one scene as a separate presentation.
    void SaveScene(const WString& name, int index) const;
    /// Saves the presentation file of a published package. `storedNames` maps the names of media files to
    /// their names in the package. `settings` contains e.g. the password.
    void SaveForPublish(const WString& name, const PublishSettings& settings,
                        const std::unordered_map<WString, WString>& storedNames,
                        const OriginalNames& originalNames) const;

    // Names of files in actions, scripts and variables

    /// Tells the search for missing files which files the presentation needs. If several files have the same
    /// name, the search prefers a folder that also contains other needed files.
    void RegisterFilesForSearch();
    /// Makes the names of files in texts relative if the files are in the presentation's folder. The
    /// presentation can then be copied together with these files.
    void MakeFileNamesRelative();
    /// Replaces names of files in actions, scripts and variables. `names` maps old names to new ones.
    void RenameFiles(const std::unordered_map<WString, WString>& names);

    // Playing the presentation

    /// Plays the scenes from index `first` to `last`; -1 means the first or the last scene. Returns false if
    /// the presentation is already playing or the user does not know its password.
    bool Play(const PlayRules& rules = {}, int first = -1, int last = -1);
    /// Null if the presentation is not playing.
    PlaySession* Session() const { return session_; }

    // Functions of the interfaces SceneHost and ScriptWorld

    GObject* View() override;
    double CanvasWidth() const override { return properties.canvasWidth; }
    double CanvasHeight() const override { return properties.canvasHeight; }
    PlayState& State() override;
    PlayMode Mode() const override;
    bool IsScenePlaying() const override;
    bool IsPresentationPlaying() const override;
    void RunScript(const WString& function) override;
    bool HasScript(const WString& function) const override { return scripts.Find(function) != nullptr; }
    /// Runs a script. `result` receives its result. Returns true if the result is a number.
    bool RunScript(const WString& name, WString& result);
    void WatchMouse(GObject& object, Actor& actor) override;
    std::unique_ptr<Bitmap>& LastScenePicture() override { return lastScenePicture_; }
    bool Talk(ABFunction& call, WString& value) override;
    ScriptReceiver* PresentationReceiver() override { return this; }
    ScriptReceiver* FindScene(const WString& sceneName) override { return FindChapterByName(sceneName); }
    ScriptReceiver* FindSceneActor(const WString& sceneName, const WString& actorName) override;
    WString CurrentSceneName() override;

private:
    friend class PlaySession;

    void VisitReferencedNames(const NameVisitor& visit);
    /// Like RenameScene(), but renames several scenes at once. `names` maps old names to new ones.
    void RenameScenes(const std::map<WString, WString>& names);

    struct SaveChoices {
        const PresentationPart* part = nullptr; ///< the part to save; null for the whole presentation
        WString title{};                        ///< title to save; if empty, the present title is saved
        bool withThumbnails = false;
        bool isRescueCopy = false;
        bool isAnother = false; ///< true if the file becomes a separate presentation with a new identifier
        PresentationPassword password{};
        /// The picture that a published presentation shows in its corner: its file name in the package.
        WString watermark{};
        std::unordered_map<WString, WString> storedNames{};
        const OriginalNames* originalNames = nullptr; ///< saved instead of `files.originalNames`
    };

    /// Saves the presentation. If a text was too long and had to be cut, returns the name of the part that
    /// contains it. Otherwise, returns an empty text.
    WString Save(const WString& name, const SaveChoices& choices) const;
    void WriteToFile(VeltroFile& file, const SaveChoices& choices) const;
    void WriteProperties(VeltroFile& file) const;
    void ReadFromFile(VeltroFile& file, bool showProgress);
    void ReadContents(VeltroFile& file, bool showProgress);
    void ReadProperties(VeltroFile& file);
    void ReadScenes(VeltroFile& file, bool showProgress);
    void ReadVariables(VeltroFile& file);
    void ReadOriginalFileNames(VeltroFile& file);
    /// Searches for media files that are no longer in their original folder. Must be called after all scenes
    /// are loaded, because the search prefers folders that contain several of the needed files.
    void FindMovedFiles(const RecordContext& context);
    void RegisterFilesForSearch(const RecordContext& context);
    /// Makes relative names of files in texts absolute, so that they are still valid if the scenes are copied
    /// to another folder. Names of files that the presentation writes stay relative.
    void MakeFileNamesAbsolute();
    /// Calls `change` for every text that may contain file names, and replaces the text with the result.
    void ChangeTextsWithFileNames(const std::function<WString(const WString&)>& change);
    void LoadFile(const WString& name, uint64_t start, bool showProgress);
    static void ShowRenamedScenes(const std::vector<std::pair<WString, WString>>& renamed);
    /// Adds the names of all scripts that the list of actions runs.
    void CollectScriptNames(const Program& program, std::set<WString>& names) const;
    /// True if actions of this scene may find an actor with this name, either in the scene itself or among
    /// actors that stay visible from other scenes. If `scene` is null, any actor of the presentation counts.
    bool CanFindActor(const VisionChapter* scene, const WString& actor) const;
    /// A command can run a script whose name is in a variable. Returns this variable if its initial value is
    /// the name of a script. Otherwise, returns null.
    Variable* FindScriptChoiceVariable(const Command& command) const;
    /// Some variables contain the name of a script to run. If `target` has a variable with the same name but
    /// another initial value, renames the variable of this presentation.
    void RenameScriptChoiceVariables(const Vision& target);
    /// Used before the scenes of this presentation are added to `target`. If both have variables with the
    /// same names, asks the author whether they share them. Otherwise, the variables of this presentation are
    /// renamed.
    void AskToShareVariables(const Vision& target);
    /// Returns a new name for a variable, so that this presentation does not share it with `target`. The name
    /// is always the same for scenes of this presentation, so scenes that are added later use the same
    /// variable.
    WString UnsharedVariableName(const Variable& variable, const Vision& target) const;
    /// Returns the folder of the presentation from which the scenes were copied. If they were not copied,
    /// returns the folder of this presentation.
    WString SceneSourceFolder() const { return copiedFrom_.IsEmpty() ? files.OpenedFolder() : copiedFrom_; }
    void RenameSharedVariables(const std::set<WString>& names, const Vision& target);
    /// Copies from `other` the actions for events of the whole presentation. If this presentation already has
    /// scenes, these actions are added to the scenes of `other` instead. Otherwise, they would also run in
    /// the author's own scenes.
    void CopyEventActions(Vision& other);
    /// Returns the names of all scripts that the scene needs: its event scripts, the scripts that its
    /// commands run, and all scripts that are called by these.
    std::set<WString> ScriptsOf(const VisionChapter& scene) const;
    /// Returns the scene with all scripts and variables that it needs. `events` are actions for events of the
    /// whole presentation. The scripts and variables for these actions are included.
    PresentationPart SceneWithDependencies(const VisionChapter& scene, const ProgramMap& events) const;
    static bool AskForPassword(const PresentationPassword& password);
    /// If the presentation is locked, asks the user for the password, but only once. Returns false if he does
    /// not know it.
    bool CheckPassword();
    /// Moves the whole contents of the other presentation into this one.
    void MoveContentsFrom(Vision& other);

    /// The temporary folder into which a package was unpacked. It contains the media files of the scenes, so
    /// it must be destroyed after the scenes.
    std::unique_ptr<TemporaryFolder> unpacked_;
    std::unique_ptr<BackgroundUnpacking> arriving_; ///< unpacks the rest of a package in the background
    NamedList<VisionChapter> scenes_;
    PlaySession* session_ = nullptr;
    WString copiedFrom_; ///< if the scenes were copied: the folder of their original presentation
    std::unique_ptr<Bitmap> lastScenePicture_;
    /// Deferred calls keep a weak pointer to this value. If the value no longer exists, the presentation was
    /// deleted, and they do nothing.
    std::shared_ptr<int> alive_ = std::make_shared<int>();
};

} // namespace ambrel
