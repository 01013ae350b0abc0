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

/// All bars that show and change the current actor. They live as long as the editor; at most one page is
/// visible.
class PropertyBars {
public:
    explicit PropertyBars(Editor& editor);
    ~PropertyBars();
    /// Makes all of them, hidden.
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

    /// Offers the pages that the actor has, and fills all bars.
    void RefreshPropertiesBar(Actor* actor);
    /// Fills the visible bars from the current actor.
    void SetupAllBars();
    /// After a change of the actor's path, or of what it looks like on it.
    void ShowPath(const Actor& actor);
    void HideActorBars();
    /// Opens the page, or closes it when it is open.
    void TogglePage(Page page);
    void OpenPage(Page page);
    bool IsPageOpen(Page page) const;
    /// The author works at paths, and not only at actors.
    bool ShowsPaths() const { return IsPageOpen(Page::Path); }

private:
    template <class Bar>
    bool Make(GuiPtr<Bar>& bar, const TagList& tags);
    bool MakeMiniBar();
    PropertyBar* BarOf(Page page) const;

    Editor& editor_;
};

} // namespace ambrel
