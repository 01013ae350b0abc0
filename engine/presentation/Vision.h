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
class ArrivingFiles;
class TemporaryFolder;
struct PresentationPart;
struct PublishSettings;
struct RecordContext;

/// All that a presentation takes over as it is when it becomes another one, as by loading a file.
class VisionContents {
public:
    PresentationFiles files;
    PresentationProperties properties;
    ProgramMap programs;
    Variables variables;
    PresentationPassword password;

protected:
    /// Fields of the file that nothing here uses. They go back into files as they came.
    struct CarriedFields {
        uint64_t block = 0;
        int32_t number = 0;
        uint8_t bytes[2] = {};
        uint8_t options[2] = {};
    };

    WString watermark_;
    CarriedFields carried_;
    bool isLocked_ = false; ///< until the user has given the password
};

/// One presentation: its scenes in the order in which they play, its own programs, scripts and variables, and
/// its properties.
class Vision : public SceneHost, public ScriptWorld, public ScriptReceiver, public VisionContents {
public:
    Vision();
    ~Vision() override;
    Vision(const Vision&) = delete;
    Vision& operator=(const Vision&) = delete;

    /// An empty presentation with default properties.
    void Reset();

    ScriptCache scripts;

    // Scenes, counted from 0

    const std::vector<std::unique_ptr<VisionChapter>>& Scenes() const { return scenes_.All(); }
    int GetChapterCount() const { return scenes_.Count(); }
    int AddChapter(const WString& name);
    VisionChapter& AttachChapter(std::unique_ptr<VisionChapter> scene, int index);
    /// Null for a scene of another presentation.
    std::unique_ptr<VisionChapter> DetachChapter(VisionChapter* scene);
    /// `to` counts after the scene was taken out.
    void MoveChapter(int from, int to);
    void DeleteChapter(int index);
    VisionChapter* FindChapterByName(const WString& name) const { return scenes_.Find(name); }
    int FindChapterIndexByName(const WString& name) const { return scenes_.IndexOf(scenes_.Find(name)); }
    /// Returns `name` if no scene has it, otherwise its next numbered form. Numbered forms that actions still
    /// use for a deleted scene are skipped, otherwise the actions would lead to the new scene. With `isNew`,
    /// `name` itself is also skipped in this case.
    WString FreeSceneName(const WString& name, bool isNew = false) const;
    // Change references; the thing itself keeps its name.
    void RenameScene(const WString& oldName, const WString& newName);
    void RenameVariable(const WString& oldName, const WString& newName);
    /// Answers the scripts for which it cannot know whether they mean this actor or one of another scene:
    /// they keep the name.
    std::vector<WString> RenameActor(const VisionChapter& home, const WString& oldName,
                                     const WString& newName);
    bool HasActor(const WString& name, const VisionChapter* except = nullptr) const;
    /// A script, or all of a scene or an actor, as in "Scene"."Actor"; the commands that run them follow.
    void RenameScripts(const WString& oldName, const WString& newName);
    /// Those of actors, of points of their paths, of scenes and of the presentation itself.
    void ForEachProgram(const std::function<void(const Program&)>& visit) const;
    /// Makes the variables that commands name and nobody made.
    void GenerateVariableList();

    // Scenes move to other presentations with what belongs to them

    /// With the scripts that the copy of a scene runs, and the variables that it uses; also with the events
    /// of the whole presentation, unless only the actors of the scene are meant.
    std::unique_ptr<Vision> MakePresentationOf(std::unique_ptr<VisionChapter> copy,
                                               bool withEvents = true) const;
    /// Gives scenes that share a name different ones, which the presentation that they will join, if any,
    /// does not have either. Their scripts and the references to them follow. Answers old and new names.
    std::vector<std::pair<WString, WString>> RenameEqualScenes(const Vision* target);
    /// Where scenes come from that join a presentation.
    enum class Origin { ThisWork, AnotherWork, Template };
    /// Takes over all scenes of another presentation, behind a scene or at the end. All that the author has
    /// stays. Scenes of another canvas are fitted to this one, those of this work only when theirs was
    /// larger; an empty presentation takes over the canvas. The index of the first one, -1 for none.
    int Join(Vision& other, const VisionChapter* insertAfter, Origin origin = Origin::ThisWork);
    /// Takes over its scripts and variables. Where another script has the name, they get a new one, and the
    /// commands there that run them follow. Of another work's variables, the author decides.
    void TakeBelongings(Vision& other, Origin origin = Origin::AnotherWork);

    // What is not there

    /// Which scene, script or actor a command names in vain; no kind where it finds all.
    struct Lost {
        const char* kind = nullptr;
        WString name{};
    };
    /// Without a scene to which the command belongs, any actor will do.
    Lost FindLost(const Command& command, const VisionChapter* home = nullptr) const;
    /// True if an action uses the name of a scene that does not exist. With `scene`, true if an action of
    /// that scene uses the name of an actor that does not exist.
    bool IsLost(const WString& name, const VisionChapter* scene = nullptr) const;
    /// The command as lists show it, marked where it names what is not there.
    WString Describe(const Command& command, const VisionChapter* home = nullptr) const;
    /// Everything that lists mark so, and where.
    std::vector<WString> LostActions() const;
    /// How many commands run the script.
    int CountRuns(const WString& script) const;
    /// Who leads from a scene to another by that name: an actor, the scene itself, or a script.
    WString WhoLeadsTo(const WString& target, const VisionChapter& from) const;

    /// In seconds.
    double CalcLength() const;
    /// `step` runs after each actor; false from it ends the report.
    WString CreateReport(int detail, const std::function<bool()>& step) const;

    // Files. Everything here throws veltroFileException, whose text tells the user the reason.

    /// Loads a presentation file, a packed presentation, or a program that carries one. After a failure this
    /// presentation is as it was.
    void Load(const WString& name, bool showProgress = true);
    /// Joins with the scenes of another file. Throws veltroCancelException when the user does not know the
    /// file's password.
    int Merge(const WString& name, const VisionChapter* insertAfter = nullptr,
              Origin origin = Origin::AnotherWork);
    /// Replaces the file only when the new one is complete. It calls some files by other names than the
    /// presentation does.
    void Save(const WString& name, bool withThumbnails = false,
              const std::unordered_map<WString, WString>& renamed = {}) const;
    /// For the case of a crash. The copy names its original in place of a title, and all files wholly. Texts
    /// that a file cannot hold are cut, not refused. Answers where the first of them is; empty for none.
    WString SaveRescueCopy(const WString& name) const;
    /// A presentation of that scene alone.
    void SaveScene(const WString& name, int index) const;
    /// The form in which a package holds it: with the published names of its files, which the map gives by
    /// their present ones, and under the chosen password.
    void SaveForPublish(const WString& name, const PublishSettings& settings,
                        const std::unordered_map<WString, WString>& publishedNames,
                        const OriginalNames& originalNames) const;

    // Names of files in actions, scripts and variables

    /// Registers the files that the presentation names, so that the search for missing files finds the
    /// folders where several of them lie.
    void ExpectFiles();
    /// Removes the presentation's folder from names of files in texts, as saving does. Used for copies of the
    /// presentation that have these files beside them.
    void LeaveOutFolder();
    /// Replaces names of files everywhere in the presentation.
    void RenameFiles(const std::unordered_map<WString, WString>& names);

    // Playing

    /// Plays scenes from the first to the last given, -1 for the ends. False when it is playing already or
    /// its password is not known.
    bool Play(const PlayRules& rules = {}, int first = -1, int last = -1);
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
    void RunScript(const WString& function) override;
    /// True when the result is a number. While a moment of a scene is looked at, the script stays inside the
    /// presentation.
    bool RunScript(const WString& name, WString& result);
    void WatchMouse(GObject& object, Actor& actor) override;
    std::unique_ptr<Bitmap>& LastScenePicture() override { return lastScenePicture_; }
    bool Talk(ABFunction& call, WString& value) override;
    ScriptReceiver* WholePresentation() override { return this; }
    ScriptReceiver* FindScene(const WString& sceneName) override { return FindChapterByName(sceneName); }
    ScriptReceiver* FindSceneActor(const WString& sceneName, const WString& actorName) override;
    WString CurrentSceneName() override;

private:
    friend class PlaySession;

    void VisitNames(const NameVisitor& visit);
    /// As for one of them, from old to new names, at once.
    void RenameScenes(const std::map<WString, WString>& names);
    void RenameScripts(const std::map<WString, WString>& names);

    struct SaveChoices {
        const PresentationPart* part = nullptr; ///< in place of all
        WString title{};                        ///< in place of the file name that the presentation has
        bool withThumbnails = false;
        bool isRescueCopy = false;
        bool isAnother = false; ///< which others go on with, and which gets an identity of its own then
        PresentationPassword password{};
        /// The picture that a published presentation shows in its corner, by its published name.
        WString watermark{};
        std::unordered_map<WString, WString> publishedNames{};
        const OriginalNames* originalNames = nullptr; ///< replaces `files.originalNames`
    };

    /// Answers where a text was cut, if any.
    WString Save(const WString& name, const SaveChoices& choices) const;
    void WriteToFile(VeltroFile& file, const SaveChoices& choices) const;
    void WriteProperties(VeltroFile& file) const;
    void ReadFromFile(VeltroFile& file, bool showProgress);
    void ReadContents(VeltroFile& file, bool showProgress);
    void ReadProperties(VeltroFile& file);
    void ReadScenes(VeltroFile& file, bool showProgress);
    void ReadVariables(VeltroFile& file);
    void ReadOriginalNames(VeltroFile& file);
    /// Those of all scenes, once it is known what they want.
    void FindFiles(const RecordContext& context);
    void ExpectFiles(const RecordContext& context);
    /// Gives the files beside the presentation, which texts name without their folder, names that lead there
    /// from everywhere. What the presentation writes itself stays its own.
    void MakeFileNamesWhole();
    /// Hands on every text that may name a file by the name that the author gave.
    void ChangeTexts(const std::function<WString(const WString&)>& change);
    void LoadFile(const WString& name, uint64_t start, bool showProgress);
    static void TellRenamedScenes(const std::vector<std::pair<WString, WString>>& renamed);
    /// Those that the program runs by name.
    void CollectScripts(const Program& program, std::set<WString>& names) const;
    /// Whether a program of the scene, or of the whole presentation, may find an actor of that name beside
    /// it.
    bool MayMeet(const VisionChapter* scene, const WString& actor) const;
    /// The variable whose first value tells the command which script to run, if any.
    Variable* ScriptChooser(const Command& command) const;
    /// Those that choose another script there get names of their own.
    void RenameChoosers(const Vision& target);
    /// Whether variables that begin with other values there are shared with it, or get names of their own.
    void AskWhatToShare(const Vision& target);
    /// What a variable is called there when it is not shared: whatever comes from this work later finds it.
    WString NameBesideOthers(const Variable& variable, const Vision& target) const;
    /// The folder of the presentation file from which these scenes come.
    WString FolderOfWork() const { return copiedFrom_.IsEmpty() ? files.OpenedFolder() : copiedFrom_; }
    void SeparateVariables(const std::set<WString>& names, const Vision& target);
    /// Those of another presentation as a whole. Beside what the author has, they belong to its scenes alone.
    void TakeEvents(Vision& other);
    /// The scene's own, those that its commands run, and those that these need.
    std::set<WString> ScriptsOf(const VisionChapter& scene) const;
    /// What the scene and these events of the whole presentation need.
    PresentationPart PartOf(const VisionChapter& scene, const ProgramMap& events) const;
    static bool AskForPassword(const PresentationPassword& password);
    /// Asks for the password of a presentation that was just loaded. False when the user does not know it.
    bool CheckPassword();
    /// Takes over everything that the other presentation holds.
    void Adopt(Vision& other);

    std::unique_ptr<TemporaryFolder> unpacked_; ///< outlives the scenes, which use the files in it
    std::unique_ptr<ArrivingFiles> arriving_;   ///< in that folder
    NamedList<VisionChapter> scenes_;
    PlaySession* session_ = nullptr;
    WString copiedFrom_; ///< FolderOfWork() of the presentation that MakePresentationOf copied
    std::unique_ptr<Bitmap> lastScenePicture_;
    std::shared_ptr<int> alive_ = std::make_shared<int>(); ///< for calls that are made later
};

} // namespace ambrel
