#pragma once

#include "engine/host/WString.h"

namespace ambrel {

class Bank;
class FX;

/// What the controls take from the program and its skin. Without a bank, controls draw their gadgets
/// themselves or leave the picture out.
struct GuiSettings {
    Bank* controlBank = nullptr;  ///< small gadgets: check marks, close buttons, drop arrows
    Bank* menuBank = nullptr;     ///< the ground of menus, lists and requesters
    Bank* menuItemBank = nullptr; ///< pictures of menu items
    Bank* figureBank = nullptr;   ///< the figure that speaks in requesters
    Bank* toolBarBank = nullptr;  ///< title strips and textures of bars
    Bank* sliderBank = nullptr;
    Bank* tabBank = nullptr;
    Bank* cropBank = nullptr;

    WString fontName = "Tahoma";
    int fontSize = 9;
    int smallFontSize = 8;

    // 0 is opaque.
    int menuAlpha = 0;
    int requesterAlpha = 0;
    int scrollBarAlpha = 0;

    /// 0 no tips, 1 their first line, 2 all of them.
    int toolTipLevel = 2;
    /// Somebody can answer. Otherwise a requester is a line on standard error, and its answer is Escape.
    bool attended = true;
};
extern GuiSettings guiSettings;

/// Markup that gives captions on a shaded ground a soft shadow.
inline constexpr char16_t CaptionStyle[] = u"|S0101101010";

/// The shadow that windows, menus and tips cast.
void GiveShadow(FX& look);

/// Loads the banks, runs the style scripts and connects the controls with the levels below them: tool tips,
/// resize handles, menus that close with the program's focus, and requesters as the Notifier. Programs call
/// it once, when their display is open.
void StartControls();
/// Before the display closes.
void StopControls();

} // namespace ambrel
