#pragma once

#include "engine/gui/base/GuiRef.h"

#include <cstdint>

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
class SoundBar;
class StateBar;
class TagList;
class TimeLineBar;

/// The pages of properties; also the ids of the buttons that open them.
enum class Page : uint32_t {
    Path = 0x200,
    Actions = 0x800,
    Size = 0x1000,
    Embellish = 0x2000,
    Animation = 0x4000,
    Font = 0x8000,
    Media = 0x10000,
    States = 0x20000,
    Sound = 0x40000,
    Image = 0x80000,
    TimeLine = 0x100000,
};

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
    /// Fills all bars from the current actor.
    void SetupAllBars();
    void HideActorBars();
    /// Opens the page, or closes it when it is open.
    void TogglePage(Page page);
    void OpenPage(Page page);
    bool IsPageOpen(Page page) const;

private:
    template <class Bar>
    bool Make(GuiPtr<Bar>& bar, const TagList& tags);
    bool MakeMiniBar();

    Editor& editor_;
};

} // namespace ambrel
