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
    BackgroundFile = 3 ///< of a given file, asking and telling nothing; the caller makes the step to undo
};

/// Adds and opens scenes, and switches between the storyboard and one scene.
class Scenes {
public:
    explicit Scenes(Editor& editor) : editor_(editor) {}

    void EnterEditChapterView();
    void EnterEditActorView();
    void ExitCurrentView();
    void EditChapter(VisionChapter* scene);
    void EditPreviousChapter();
    void EditNextChapter();

    /// Adds a scene with the next free name and opens it.
    void AddChapterButton(NewScene kind);
    /// Adds an empty scene with the author's standards and opens it, asking nothing.
    void AddUsualScene();
    /// Adds a scene behind the others; its name counts on when there is one of that name. Null when the user
    /// gives up, or when a file cannot be used; he knows why.
    VisionChapter* AddChapter(const WString& name, NewScene kind, const WString& fileName = {},
                              bool keepAspect = false, Colour colour = {});
    /// What the author has typed. An empty name changes nothing, nor does that of another scene: he is told.
    void Rename(VisionChapter& scene, const WString& name);
    /// Null stands for the edited scene.
    void ChangeChapterName(const WString& name, VisionChapter* scene = nullptr);
    void AddSlideShow();

    /// Shows all actors, or only the selected ones.
    void ShowAllActors();
    /// They stand and look again as the author edits them, whatever has moved them.
    void PutActorsBack();
    /// Null stands for the scene list of the tool buttons, which shows the current scene then.
    void MakeChapterList(ComboObject* list = nullptr);
    void SelectInChapterList();

private:
    void EditNeighbour(int step);
    void ShowSceneOnStage(VisionChapter& scene);
    void ShowSceneTools(bool show);
    VisionChapter* AddEmptyScene(const WString& name);
    VisionChapter* AddSceneWithBackground(const WString& name, const WString& fileName, bool keepAspect);
    VisionChapter* AddScenesOfTemplate(WString fileName);

    Editor& editor_;
};

} // namespace ambrel
