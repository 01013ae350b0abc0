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
    /// One scene is being edited.
    Actors,
    /// All scenes are shown as thumbnails.
    Storyboard
};

/// The editor: the edited presentation, and all objects for editing and displaying it.
///
/// Each member has its own header. The members access each other through this class.
class Editor {
public:
    Editor();
    ~Editor();
    Editor(const Editor&) = delete;
    Editor& operator=(const Editor&) = delete;

    /// Creates the editor's controls on the screen. The display must already be open.
    bool Init();
    /// Closes the windows that stay open, and deletes the presentation, the undo history and the clipboard.
    /// The controls are deleted later, by the destructor. May be called twice.
    void Finit();
    /// Asks the author whether to save unsaved changes. Returns true if the editor may close.
    bool ConfirmExit();

    EditorPrefs prefs;
    /// Changes the preferences and saves them immediately. Then updates everything that depends on them.
    void UsePreferences(const EditorPrefs& wanted);
    Requests requests;

    // --- The edited presentation ---

    const std::unique_ptr<Vision> presentation;
    /// Changes the properties of the presentation. If they contain a new size, also resizes the canvas.
    void SetProperties(const PresentationProperties& properties);
    VisionChapter* currentChapter = nullptr;
    ViewMode viewMode = ViewMode::None;
    /// True if the open presentation was published as a single file or a program. It can be viewed and
    /// played, but not changed or saved.
    bool presentationLocked = false;
    bool IsModified() const { return modified_; }
    void SetPresentationModified(bool modified) { modified_ = modified; }
    /// Must be called after changing a scene. Marks the presentation as changed, and updates how far the
    /// scene can be scrolled.
    void SetSceneModified();

    // --- Objects for editing scenes, see the folder scene/ ---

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

    // --- The canvas on which the scene is displayed ---

    GuiPtr<ViewObject> view;
    GuiPtr<PathViewObject> pathView;
    GuiPtr<OnScreenKBObject> keyboard;

    // --- Menus and tool bars, see the folders menus/ and bars/ ---

    GuiPtr<TitleBar> titleBar;
    GuiPtr<ToolButtonsBar> toolButtonsBar;
    GuiPtr<ObjectBar> objectBar;
    const std::unique_ptr<PropertyBars> bars;
    const std::unique_ptr<FileCommands> files;
    /// Windows that stay open while the author edits. See windows/OpenWindows.h.
    std::vector<GuiPtr<>> windows;

    // --- Main loop, mouse input and playing, see the folder shell/ ---

    const std::unique_ptr<Desk> desk;
    const std::unique_ptr<ActorMouse> actorMouse;
    const std::unique_ptr<Playing> playing;
    const std::unique_ptr<CrashFile> crashFile;

    /// True while a message box asks the author how to begin a new presentation.
    bool asksHowToBegin = false;

    // --- Options of the View menu that are reset when the editor is closed ---

    bool showScrollBars = true;
    bool showMediaTime = true;

private:
    bool InitGui();
    void ApplyPreferences();

    bool modified_ = false;
};

} // namespace ambrel
