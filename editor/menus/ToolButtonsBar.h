#pragma once

#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/ToolBarObject.h"

namespace ambrel {

class Editor;

/// Buttons for the commonest commands, the zoom, and the lists of scenes and actors.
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

    GObject* Button(Tool tool) const;
    ComboObject& SceneList();
    ComboObject& ActorList();
    void OpenSceneList();
    void OpenActorList();
    /// In percent.
    void ShowZoom(double zoom);
    void ShowMagnify(bool on);

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    Editor& editor_;
};

} // namespace ambrel
