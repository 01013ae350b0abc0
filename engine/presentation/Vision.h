#pragma once

#include "engine/commands/data/ProgramMap.h"
#include "engine/commands/data/Variables.h"
#include "engine/commands/script/ScriptCache.h"
#include "engine/presentation/PlaybackHost.h"
#include "engine/presentation/PresentationFiles.h"
#include "engine/presentation/PresentationProperties.h"
#include "engine/presentation/VisionChapter.h"

#include <map>
#include <unordered_map>

namespace ambrel {

class PlaySession;
class BackgroundUnpacking;
class TemporaryFolder;
struct PresentationPart;
struct PublishSettings;
struct RecordContext;

/// The members of a presentation that can simply be copied from another presentation, e.g. after loading a
/// file.
class VisionContents {
public:
    PresentationFiles files;
    PresentationProperties properties;
    ProgramMap programs;
    Variables variables;
    PresentationPassword password;

protected:
    /// Fields of the file format that have no effect. They are saved as they were loaded.
    struct CarriedFields {
        uint64_t block = 0;
        int32_t number = 0;
        uint8_t bytes[2] = {};
        uint8_t options[2] = {};
    };

    WString watermark_;
    CarriedFields carried_;
    bool isLocked_ = false; ///< true until the user has entered the password
};

/// One presentation: its scenes in playing order, its lists of actions, scripts and variables, and its
/// properties.
class Vision : public SceneHost, public ScriptWorld, public ScriptReceiver, public VisionContents {
public:
    Vision();
    ~Vision() override;
    Vision(const Vision&) = delete;
    Vision& operator=(const Vision&) = delete;

    /// Replaces everything with an empty presentation that has default properties.
    void Reset();

    ScriptCache scripts;

    // Scenes. The first one has the index 0.

    const std::vector<std::unique_ptr<VisionChapter>>& Scenes() const { return scenes_.All(); }
    int GetChapterCount() const { return scenes_.Count(); }
    int AddChapter(const WString& name);
    VisionChapter& AttachChapter(std::unique_ptr<VisionChapter> scene, int index);
    /// Removes the scene and returns it. Returns null if it belongs to another presentation.
    std::unique_ptr<VisionChapter> DetachChapter(VisionChapter* scene);
    /// Moves a scene so that it has the index `to` afterwards.
    void MoveChapter(int from, int to);
    void DeleteChapter(int index);
    VisionChapter* FindChapterByName(const WString& name) const { return scenes_.Find(name); }
    int FindChapterIndexByName(const WString& name) const { return scenes_.IndexOf(scenes_.Find(name)); }
    /// Returns `name` if no scene has it, otherwise the same name with the next free number. Actions may
    /// still contain the name of a deleted scene. They would jump to a new scene with this name. Therefore,
    /// such names are skipped if they have a number. With `isNew`, `name` itself is also skipped.
    WString UnusedSceneName(const WString& name, bool isNew = false) const;
    // These functions only update references to a renamed scene, variable or actor. They do not rename the
    // scene, variable or actor itself.
    void RenameScene(const WString& oldName, const WString& newName);
    void RenameVariable(const WString& oldName, const WString& newName);
    /// Updates references to a renamed actor. Returns the scripts that were not changed, because they may
    /// mean an actor with the same name in another scene.
    std::vector<WString> RenameActor(const VisionChapter& home, const WString& oldName,
                                     const WString& newName);
    bool HasActor(const WString& name, const VisionChapter* except = nullptr) const;
    /// Renames one script, or all scripts of a scene or an actor if the name is like "Scene"."Actor". Updates
    /// the commands that run these scripts.
    void RenameScripts(const WString& oldName, const WString& newName);
    /// Calls `visit` for every list of actions: those of actors, control points, scenes and the presentation
    /// itself.
    void ForEachProgram(const std::function<void(const Program&)>& visit) const;
    /// Creates the variables that commands use but that do not exist yet.
    void GenerateVariableList();

    // Copying scenes to other presentations, with their scripts and variables

    /// Returns a new presentation that contains the scene `copy`, the scripts that it runs and the variables
    /// that it uses. With `withEvents`, the actions for events of the whole presentation are copied, too.
    std::unique_ptr<Vision> MakePresentationFromScene(std::unique_ptr<VisionChapter> copy,
                                                      bool withEvents = true) const;
    /// Gives every scene a unique name, and updates its scripts and all references to it. With `target`,
    /// names that the target presentation uses are avoided, too, so that the scenes can be added to it.
    /// Returns pairs of old and new names.
    std::vector<std::pair<WString, WString>> RenameDuplicateScenes(const Vision* target);
    /// Says where scenes come from that are added to a presentation: from the presentation itself, from
    /// another one, or from a template.
    enum class Origin { ThisWork, AnotherWork, Template };
    /// Moves all scenes of `other` into this presentation, after `insertAfter` or at the end. Returns the
    /// index of the first added scene, or -1 if there is none.
    ///
    /// If the canvas of `other` has another size, the scenes are fitted to this canvas. Scenes that come from
    /// this presentation itself are only fitted if their canvas was larger. An empty presentation takes over
    /// the canvas size of `other`.
    int JoinPresentation(Vision& other, const VisionChapter* insertAfter, Origin origin = Origin::ThisWork);
    /// Copies the scripts and variables of `other`. If a different script has the same name here, the copied
    /// script is renamed, and the commands in `other` that run it are updated. Two different presentations
    /// only share variables of the same name if the author agrees.
    void AddScriptsAndVariables(Vision& other, Origin origin = Origin::AnotherWork);

    // References to missing scenes, scripts and actors

    /// A scene, script or actor that a command names but that does not exist. `kind` is null if nothing is
    /// missing.
    struct MissingReference {
        const char* kind = nullptr;
        WString name{};
    };
    /// Returns the missing scene, script or actor that the command names. `home` is the scene of the command.
    /// If it is null, the named actor may be in any scene.
    MissingReference FindMissingReference(const Command& command, const VisionChapter* home = nullptr) const;
    /// True if an action refers to a scene called `name` that does not exist. With `scene`, true if an action
    /// of that scene refers to an actor called `name` that does not exist.
    bool IsMissingReference(const WString& name, const VisionChapter* scene = nullptr) const;
    /// Returns the description of the command for lists. If the command names a missing scene, script or
    /// actor, the description says so.
    WString Describe(const Command& command, const VisionChapter* home = nullptr) const;
    /// Describes every missing scene, script and actor that a command names, with the place of the command.
    std::vector<WString> DescribeMissingReferences() const;
    /// Returns how many commands run the script.
    int CountCommandsRunning(const WString& script) const;
    /// Returns a sentence for the user that names the actor, scene or script that makes the presentation jump
    /// from the scene `from` to the scene `target`.
    WString DescribeJumpSource(const WString& target, const VisionChapter& from) const;

    /// Returns the length of all scenes together, in seconds.
    double CalcLength() const;
    /// Returns a text that describes the whole presentation. `step` is called after each actor, and cancels
    /// the report by returning false.
    WString CreateReport(int detail, const std::function<bool()>& step) const;

    // Loading and saving. All these functions throw veltroFileException, whose text tells the user the
    // reason.

    /// Loads a presentation file, a packed presentation, or a program that contains one. If this fails, the
    /// current presentation is unchanged.
    void Load(const WString& name, bool showProgress = true);
    /// Adds the scenes of another presentation file, and returns the index of the first one. Throws
    /// veltroCancelException if the user does not know the file's password.
    int Merge(const WString& name, const VisionChapter* insertAfter = nullptr,
              Origin origin = Origin::AnotherWork);
    /// Saves the presentation. An existing file is only replaced when the new one is complete. `renamed` maps
    /// names of media files to the names that are saved instead.
    void Save(const WString& name, bool withThumbnails = false,
              const std::unordered_map<WString, WString>& renamed = {}) const;
    /// Saves a copy that can be restored after a crash. It contains the path of the original file as its
    /// title, and absolute paths of all media files. Texts that are too long for the file format are cut.
    /// Returns the place of the first cut text, or an empty text.
    WString SaveRescueCopy(const WString& name) const;
    /// Saves one scene as a presentation of its own.
    void SaveScene(const WString& name, int index) const;
    /// Saves the presentation file of a published package. `storedNames` maps the present names of media
    /// files to their names in the package. The password is taken from `settings`.
    void SaveForPublish(const WString& name, const PublishSettings& settings,
                        const std::unordered_map<WString, WString>& storedNames,
                        const OriginalNames& originalNames) const;

    // Names of files in actions, scripts and variables

    /// Tells the search for missing files which files the presentation needs. If several files have the same
    /// name, the search prefers a folder that also contains other needed files.
    void RegisterFilesForSearch();
    /// Removes the presentation's folder from file names in texts, so that they become relative. Used for
    /// copies of the presentation that have these files in their own folder.
    void MakeFileNamesRelative();
    /// Replaces names of files everywhere in the presentation.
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
    /// Runs a script and returns true if its result is a number. While the editor shows a single moment of a
    /// scene, commands that affect more than the presentation are ignored, e.g. sending mail.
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
    void RenameScripts(const std::map<WString, WString>& names);

    struct SaveChoices {
        const PresentationPart* part = nullptr; ///< saves only this part, or everything if null
        WString title{};                        ///< title to save; if empty, the present title is kept
        bool withThumbnails = false;
        bool isRescueCopy = false;
        bool isAnother = false; ///< true if the file becomes a separate presentation with its own identity
        PresentationPassword password{};
        /// The picture that a published presentation shows in its corner. This is the file's name in the
        /// package.
        WString watermark{};
        std::unordered_map<WString, WString> storedNames{};
        const OriginalNames* originalNames = nullptr; ///< replaces `files.originalNames`
    };

    /// Returns the place of the first text that was too long and had to be cut, or an empty text.
    WString Save(const WString& name, const SaveChoices& choices) const;
    void WriteToFile(VeltroFile& file, const SaveChoices& choices) const;
    void WriteProperties(VeltroFile& file) const;
    void ReadFromFile(VeltroFile& file, bool showProgress);
    void ReadContents(VeltroFile& file, bool showProgress);
    void ReadProperties(VeltroFile& file);
    void ReadScenes(VeltroFile& file, bool showProgress);
    void ReadVariables(VeltroFile& file);
    void ReadOriginalFileNames(VeltroFile& file);
    /// Searches for the media files of all scenes. Called after all scenes are loaded, because the search
    /// looks in folders where several of the files lie.
    void FindMovedFiles(const RecordContext& context);
    void RegisterFilesForSearch(const RecordContext& context);
    /// Makes relative names of files in texts absolute, so that they are still valid in another folder. Names
    /// of files that the presentation writes beside itself stay relative.
    void MakeFileNamesAbsolute();
    /// Replaces every text that may contain a file name with the result of `change`.
    void ChangeTextsWithFileNames(const std::function<WString(const WString&)>& change);
    void LoadFile(const WString& name, uint64_t start, bool showProgress);
    static void ShowRenamedScenes(const std::vector<std::pair<WString, WString>>& renamed);
    /// Adds the names of all scripts that the list of actions runs.
    void CollectScriptNames(const Program& program, std::set<WString>& names) const;
    /// True if actions of this scene may find an actor with this name, either in the scene itself or among
    /// actors that stay visible from other scenes. If `scene` is null, any actor of the presentation counts.
    bool CanFindActor(const VisionChapter* scene, const WString& actor) const;
    /// A command can run the script that a variable names. Returns this variable if its initial value names a
    /// script, otherwise null.
    Variable* FindScriptChoiceVariable(const Command& command) const;
    /// Some variables contain the name of a script to run. Renames such a variable if `target` has a variable
    /// of the same name with another initial value.
    void RenameScriptChoiceVariables(const Vision& target);
    /// If `target` has variables of the same names, asks the author whether to share them or to rename the
    /// variables of this presentation.
    void AskToShareVariables(const Vision& target);
    /// Returns a new name for a variable that must not be shared with `target`. The name contains the title
    /// of this presentation. Therefore, scenes of this presentation that are added later use the same
    /// variable.
    WString UnsharedVariableName(const Variable& variable, const Vision& target) const;
    /// The folder of the presentation file from which the scenes come.
    WString SceneSourceFolder() const { return copiedFrom_.IsEmpty() ? files.OpenedFolder() : copiedFrom_; }
    void RenameSharedVariables(const std::set<WString>& names, const Vision& target);
    /// Copies the actions for events of the whole presentation from `other`. If this presentation is not
    /// empty, the actions are only added to the scenes of `other`. Otherwise, they would also affect the
    /// author's own scenes.
    void CopyEventActions(Vision& other);
    /// Returns the scripts of the scene, the scripts that its commands run, and all scripts that these call.
    std::set<WString> ScriptsOf(const VisionChapter& scene) const;
    /// Returns the scene with the scripts and variables that the scene and `events` need. `events` are
    /// actions for events of the whole presentation.
    PresentationPart SceneWithDependencies(const VisionChapter& scene, const ProgramMap& events) const;
    static bool AskForPassword(const PresentationPassword& password);
    /// Asks for the password of a presentation that was just loaded. Returns false if the user does not know
    /// it.
    bool CheckPassword();
    /// Moves the whole contents of the other presentation into this one.
    void MoveContentsFrom(Vision& other);

    /// Temporary folder with the files of a package. Must be destroyed after the scenes that use the files.
    std::unique_ptr<TemporaryFolder> unpacked_;
    std::unique_ptr<BackgroundUnpacking> arriving_; ///< files that are still being unpacked in the background
    NamedList<VisionChapter> scenes_;
    PlaySession* session_ = nullptr;
    WString copiedFrom_; ///< if the scenes are copies: folder of their original presentation
    std::unique_ptr<Bitmap> lastScenePicture_;
    /// Lets deferred calls check whether this object still exists.
    std::shared_ptr<int> alive_ = std::make_shared<int>();
};

} // namespace ambrel
