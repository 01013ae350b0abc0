#pragma once

#include "editor/menus/MenuCommand.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/ToolBarObject.h"

#include <array>
#include <utility>
#include <vector>

namespace ambrel {

class Actor;
class Editor;
class VisionChapter;

/// Buttons for the commonest commands, the zoom, and the lists of scenes and actors. A list opens what is
/// chosen in it, and what is typed renames it.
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

    /// Null before Init.
    GObject* Button(Tool tool) const { return tools_[tool].get(); }
    /// As the entries of the menu that do the same.
    void ShowWhatCanBeChosen();

    /// One row for each scene, in their order.
    ComboObject& SceneList() { return static_cast<ComboObject&>(*tools_[GotoScene]); }
    /// One row for each actor of the edited scene, with the actor's address as its id.
    ComboObject& ActorList() { return static_cast<ComboObject&>(*tools_[GotoActor]); }
    /// Fills the lists anew once they are out of date; that of actors is there while the scene has any.
    void ListNames();
    void OpenSceneList();
    void OpenActorList();
    /// In percent.
    void ShowZoom(double zoom);
    void ShowMagnify(bool on);

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    ControlActions ActionsOf(Tool tool);
    void CentreTheView();
    void ZoomTo(double percent);
    void GoToScene(int index);
    void GoToActor();
    void SelectActor(Actor* actor);
    void RenameScene();
    void RenameActor();

    Editor& editor_;
    const VisionChapter* listedScene_ = nullptr; ///< the one that was edited then
    uint64_t listedChanges_ = 0;                 ///< of names, until then
    std::vector<WString> listedScenes_;
    std::vector<std::pair<const Actor*, WString>> listedActors_;
    std::array<GuiPtr<>, GotoActor + 1> tools_;
    Controls controls_{*this};
};

} // namespace ambrel
