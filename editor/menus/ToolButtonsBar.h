#pragma once

#include "editor/menus/MenuCommand.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/menus/ToolBarObject.h"

#include <array>
#include <utility>
#include <vector>

namespace ambrel {

class Actor;
class Editor;
class VisionChapter;

/// Tool bar with buttons for the most common commands, the zoom, and lists of scenes and actors. Choosing an
/// entry of a list opens that scene or selects that actor. Typing a new name into a list renames the current
/// scene or actor.
class ToolButtonsBar : public ToolBarObject {
public:
    enum Tool {
        Open,
        Save,
        SaveAs,
        Cut,
        Copy,
        Paste,
        Delete,
        Undo,
        Redo,
        SceneView,
        ActorView,
        AddScene,
        Preview,
        Play,
        Magnify,
        CenterView = 17,
        Zoom,
        GotoScene,
        GotoActor
    };

    explicit ToolButtonsBar(Editor& editor) : editor_(editor) {}
    bool Init();

    /// Returns the button for a tool. Returns null before Init() was called.
    GObject* Button(Tool tool) const { return tools_[tool].get(); }
    /// Enables each tool button if the menu entry for the same command is available. Disables the others.
    void UpdateAvailableCommands();

    /// Returns the list of scenes. It has one row for each scene, in the order of the scenes.
    ComboObject& SceneList() { return static_cast<ComboObject&>(*tools_[GotoScene]); }
    /// Returns the list of actors. It has one row for each actor of the edited scene. The id of a row is the
    /// actor's address.
    ComboObject& ActorList() { return static_cast<ComboObject&>(*tools_[GotoActor]); }
    /// Updates the lists of scenes and actors if names have changed. The list of actors is visible only if
    /// the scene has any.
    void UpdateSceneAndActorLists();
    void OpenSceneList();
    void OpenActorList();
    /// Shows the zoom factor, in percent.
    void ShowZoom(double zoom);
    void ShowMagnifierState(bool on);

private:
    ControlActions ActionsOf(Tool tool);
    void GoToScene(int index);
    void GoToActor();
    void SelectActor(Actor& actor);
    void RenameScene();
    void RenameActor();

    Editor& editor_;
    const VisionChapter* listedScene_ = nullptr; ///< scene that was edited when the lists were filled
    uint64_t listedChanges_ = 0;                 ///< NameChangeCount() when the lists were filled
    std::vector<WString> listedScenes_;
    std::vector<std::pair<const Actor*, WString>> listedActors_;
    std::array<GuiPtr<>, GotoActor + 1> tools_;
    Controls controls_{*this};
};

} // namespace ambrel
