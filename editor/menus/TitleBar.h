#pragma once

#include "editor/menus/MenuCommand.h"
#include "engine/gui/controls/ToolBarObject.h"

namespace ambrel {

class MenuObject;

/// The bar with the main menu and the presentation's name.
class TitleBar : public ToolBarObject {
public:
    explicit TitleBar(Editor& editor) : editor_(editor) {}
    bool Init();

    void SetTitle(const WString& name, const WString& path);
    MenuObject& ToolsMenu();
    MenuObject& FileMenu();

    // What can be chosen now. The tool buttons follow; a locked presentation stays locked.

    void EnableFileItems(bool enable);
    void EnableUndoItem(bool enable);
    void EnableRedoItem(bool enable);
    void EnableSelectionItems(bool enable);
    void EnablePasteItem(bool enable);
    void EnableScenePropertiesItem(bool enable);
    void EnableActorPropertiesItem(bool enable);
    void EnableRotateItem(bool enable);
    void SetLockedState(bool locked);
    void UpdateMenusForView();

    void SetTick(MenuCommand entry, bool ticked);
    /// After the display has changed between window and full screen.
    void UpdateWindowButtons();

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    Editor& editor_;
};

} // namespace ambrel
