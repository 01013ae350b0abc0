#pragma once

#include "editor/Requests.h"
#include "engine/gui/base/GuiRef.h"
#include "engine/presentation/EditorPrefs.h"

#include <memory>
#include <vector>

namespace ambrel {

class Actor;
class ActorConversions;
class ActorLayout;
class ActorMouse;
class ActorValues;
class Clipboard;
class ControlPoints;
class CrashFile;
class Desk;
class FileCommands;
class ObjectBar;
class OnScreenKBObject;
class PathViewObject;
class Playing;
class PropertyBars;
struct PresentationProperties;
class SceneActors;
class Scenes;
class Selection;
class Storyboard;
class TitleBar;
class ToolButtonsBar;
class UndoHistory;
class ViewObject;
class Vision;
class VisionChapter;

enum class ViewMode {
    None,
    Actors,    ///< one scene is edited
    Storyboard ///< all scenes as thumbnails
};

/// The editor: the presentation that is being edited, and everything that edits or shows it.
///
/// Each member below is one subject with a header of its own. They know each other only through this class.
class Editor {
public:
    Editor();
    ~Editor();
    Editor(const Editor&) = delete;
    Editor& operator=(const Editor&) = delete;

    /// Builds the screen. The display is open and the controls are started.
    bool Init();
    /// Takes everything down again; a second call finds nothing to do.
    void Finit();
    /// Asks about unsaved work. True when the editor may close.
    bool ConfirmExit();

    EditorPrefs prefs;
    /// Takes them over, saves them at once for the next start, and has everything that shows them follow.
    void UsePreferences(const EditorPrefs& wanted);
    Requests requests;

    // What is edited

    const std::unique_ptr<Vision> presentation;
    /// The presentation's, and with them the canvas on the screen.
    void SetProperties(const PresentationProperties& properties);
    VisionChapter* currentChapter = nullptr;
    ViewMode viewMode = ViewMode::None;
    /// A published single file is open: it can be looked at and played, not changed or saved.
    bool presentationLocked = false;
    bool IsModified() const { return modified_; }
    void SetPresentationModified(bool modified) { modified_ = modified; }
    /// Also the presentation, when it is true.
    void SetSceneModified(bool modified);

    // scene/: editing the presentation

    const std::unique_ptr<Selection> selection;
    const std::unique_ptr<UndoHistory> undo;
    const std::unique_ptr<Clipboard> clipboard;
    const std::unique_ptr<SceneActors> actors;
    const std::unique_ptr<ActorValues> values;
    const std::unique_ptr<ActorLayout> layout;
    const std::unique_ptr<ActorConversions> conversions;
    const std::unique_ptr<ControlPoints> points;
    const std::unique_ptr<Scenes> scenes;
    const std::unique_ptr<Storyboard> storyboard;

    // The stage

    GuiPtr<ViewObject> view;
    GuiPtr<PathViewObject> pathView;
    GuiPtr<OnScreenKBObject> keyboard;

    // menus/ and bars/: what stands around it

    GuiPtr<TitleBar> titleBar;
    GuiPtr<ToolButtonsBar> toolButtonsBar;
    GuiPtr<ObjectBar> objectBar;
    const std::unique_ptr<PropertyBars> bars;
    const std::unique_ptr<FileCommands> files;
    /// Those that stay open beside the work; see windows/OpenWindows.h.
    std::vector<GuiPtr<>> windows;

    // shell/

    const std::unique_ptr<Desk> desk;
    const std::unique_ptr<ActorMouse> actorMouse;
    const std::unique_ptr<Playing> playing;
    const std::unique_ptr<CrashFile> crashFile;

    // Switches of the View menu that no preference keeps

    bool showScrollBars = true;
    bool showMediaTime = true;

private:
    bool InitGui();
    void ApplyPreferences();

    bool modified_ = false;
};

} // namespace ambrel
