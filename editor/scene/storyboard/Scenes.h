#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

namespace ambrel {

class ComboObject;
class Editor;
class VisionChapter;

enum class NewScene {
    Ask = -1,
    Blank = 0,
    Background = 1,
    Template = 2,
    /// A scene with a picture as background. The picture is given by the caller, so the author is not asked
    /// anything. The caller must add the undo step.
    BackgroundFile = 3
};

/// How long a photograph is shown if the author has not chosen another time, in seconds.
constexpr double SlideSeconds = 5;

/// Adds and opens scenes, and switches between storyboard and scene view.
class Scenes {
public:
    explicit Scenes(Editor& editor) : editor_(editor) {}

    void EnterEditChapterView();
    void EnterEditActorView();
    void ExitCurrentView();
    void EditChapter(VisionChapter* scene);
    void EditPreviousChapter();
    void EditNextChapter();

    /// Adds a scene and opens it. `kind` is e.g. an empty scene or a template.
    void AddChapterButton(NewScene kind);
    /// Adds an empty scene with the author's default settings, and makes it the current one without opening
    /// it. No other scene may be open. If `name` is empty, the scene gets a name with a number, e.g. "Scene
    /// 02". The caller must add the undo step.
    VisionChapter& AddDefaultScene(const WString& name = {});
    /// Adds a scene at the end. If `name` is already in use, a number is added to it. Returns null if the
    /// author cancels or the file cannot be used.
    VisionChapter* AddChapter(const WString& name, NewScene kind, const WString& fileName = {},
                              bool keepAspect = false, Colour colour = {});
    /// Renames a scene. If another scene already has this name, only shows a message.
    void Rename(VisionChapter& scene, const WString& typed);
    /// Renames a scene. If `scene` is null, the edited scene is meant.
    void ChangeChapterName(const WString& name, VisionChapter* scene = nullptr);
    void AddSlideShow();

    /// Shows the actors of the edited scene. If the author has chosen this in the View menu, only the
    /// selected ones are visible.
    void ShowAllActors();
    /// Restores the position and appearance of all actors, e.g. after the scene was played.
    void RestoreActors();
    /// Fills a list with the names of all scenes. If `list` is null, fills the list in the tool bar and
    /// selects the current scene in it.
    void MakeChapterList(ComboObject* list = nullptr);
    void SelectEditedSceneInList();

private:
    void EditNeighbourScene(int step);
    void ShowSceneOnCanvas(VisionChapter& scene);
    void ShowZoomTools(bool show);
    VisionChapter* AddEmptyScene(const WString& name);
    VisionChapter* AddSceneWithBackground(const WString& name, const WString& fileName, bool keepAspect);
    VisionChapter* AddScenesOfTemplate(WString fileName);

    Editor& editor_;
};

} // namespace ambrel
