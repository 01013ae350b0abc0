#pragma once

#include "editor/bars/Pages.h"
#include "engine/gui/base/GuiRef.h"

namespace ambrel {

class Actor;
class AnimationBar;
class ButtonBar;
class CommandsBar;
class Editor;
class FontBar;
class ImageBar;
class MediaBar;
class MiniBar;
class MovementBar;
class PosBar;
class PropertiesBar;
class PropertyBar;
class SoundBar;
class StateBar;
class TagList;
class TimeLineBar;

/// All bars that show properties of the current actor. They exist until the editor closes. At most one page
/// of properties is visible.
class PropertyBars {
public:
    explicit PropertyBars(Editor& editor);
    ~PropertyBars();
    /// Creates the bars. They are hidden.
    bool Init();

    GuiPtr<PropertiesBar> selector;
    GuiPtr<MovementBar> movement;
    GuiPtr<StateBar> state;
    GuiPtr<TimeLineBar> timeLine;
    GuiPtr<PosBar> position;
    GuiPtr<CommandsBar> commands;
    GuiPtr<AnimationBar> animation;
    GuiPtr<FontBar> font;
    GuiPtr<MediaBar> media;
    GuiPtr<ImageBar> image;
    GuiPtr<ButtonBar> button;
    GuiPtr<SoundBar> sound;
    GuiPtr<MiniBar> mini;

    /// Shows the buttons of the property pages that are available for the actor, closes a page that is not,
    /// and updates the visible bars.
    void RefreshPropertiesBar(Actor* actor);
    /// Updates the visible bars.
    void UpdateVisibleBars();
    /// Updates the bars that show an actor's path. Must be called after changing the path, or the appearance
    /// of the actor at one of its control points.
    void UpdatePathBars(const Actor& actor);
    void HideActorBars();
    /// Opens a page of properties, or closes it if it is open.
    void TogglePage(Page page);
    void OpenPage(Page page);
    bool IsPageOpen(Page page) const;
    /// True if the author is editing paths, i.e. the page for paths is open.
    bool IsPathPageOpen() const { return IsPageOpen(Page::Path); }

private:
    template <class Bar>
    bool Make(GuiPtr<Bar>& bar, const TagList& tags);
    bool MakeMiniBar();
    PropertyBar* PropertyBarOfPage(Page page) const;

    Editor& editor_;
};

} // namespace ambrel
