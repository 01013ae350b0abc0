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
    /// The background of the scene is a given picture file. No questions or messages are shown. The caller
    /// must create the undo step.
    BackgroundFile = 3
};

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

    /// Adds a scene with an automatic name and opens it.
    void AddChapterButton(NewScene kind);
    /// Adds an empty scene with the author's default settings and opens it.
    void AddDefaultScene();
    /// Adds a scene at the end. If the name is in use, a number is added to it. Returns null if the user
    /// cancels, or after showing a message if the file cannot be used.
    VisionChapter* AddChapter(const WString& name, NewScene kind, const WString& fileName = {},
                              bool keepAspect = false, Colour colour = {});
    /// Renames a scene. If another scene already has the name, shows a message and does not rename it. An
    /// empty name is ignored.
    void Rename(VisionChapter& scene, const WString& name);
    /// Renames a scene. If `scene` is null, renames the edited one.
    void ChangeChapterName(const WString& name, VisionChapter* scene = nullptr);
    void AddSlideShow();

    /// Shows all actors of the edited scene, or only the selected ones, depending on the setting in the View
    /// menu.
    void ShowAllActors();
    /// Restores the position and appearance of all actors in the edited scene, e.g. after it was played.
    void RestoreActors();
    /// Fills a list with the names of the scenes. If `list` is null, fills the list in the tool bar and
    /// selects the current scene there.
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
