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
    BackgroundFile = 3 ///< of a given file, asking nothing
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
    /// Null when the user gives up.
    VisionChapter* AddChapter(const WString& name, NewScene kind, const WString& fileName = {},
                              bool fitToCanvas = false, Colour colour = {});
    /// Null stands for the edited scene. False when there is no such scene.
    bool ChangeChapterName(const WString& name, VisionChapter* scene = nullptr, bool storeUndo = true);
    void AddSlideShow();

    /// Shows all actors, or only the selected ones.
    void ShowAllActors();
    /// Null stands for the scene list of the tool buttons.
    void MakeChapterList(ComboObject* list = nullptr);
    void UnpurgeCurrentChapter();

private:
    Editor& editor_;
};

} // namespace ambrel
