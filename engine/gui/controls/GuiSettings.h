#pragma once

#include "engine/host/WString.h"

namespace ambrel {

class Bank;
class FX;

/// Pictures and fonts that controls use. Most pictures are in picture banks: files with many small pictures
/// in rows. If a bank is null, controls draw these pictures themselves or omit them.
struct GuiSettings {
    /// Small pictures in controls: check marks, close buttons, arrows.
    Bank* controlBank = nullptr;
    /// Background of menus, message boxes and similar windows.
    Bank* menuBank = nullptr;
    /// Pictures next to the texts of menu items.
    Bank* menuItemBank = nullptr;
    /// Picture of a figure that decorates the right edge of message boxes.
    Bank* figureBank = nullptr;
    /// Pictures for title bars, and background textures of tool bars.
    Bank* toolBarBank = nullptr;
    Bank* sliderBank = nullptr;
    Bank* tabBank = nullptr;
    Bank* cropBank = nullptr;

    WString fontName = "Tahoma";
    int fontSize = 9;
    int smallFontSize = 8;

    // Opacity of menus and other objects, from 1 to 255; 0 means opaque
    int menuAlpha = 0;
    int requesterAlpha = 0;
    int scrollBarAlpha = 0;

    /// How much of a tool tip is shown. 0: nothing, 1: only the first line, 2: everything.
    int toolTipLevel = 2;
    /// False if no user is there to answer message boxes. Their texts are then written to standard error, and
    /// they return RequesterClass::Escaped.
    bool attended = true;
};
extern GuiSettings guiSettings;

/// Formatting code for captions on a textured background. It adds a soft shadow to the text.
inline constexpr char16_t CaptionStyle[] = u"|S0101101010";

/// Gives `look` the shadow that menus, tool tips, tool bars and message boxes have.
void AddWindowShadow(FX& look);

/// Initialises the controls: loads their pictures, runs the scripts with colours and fonts, and registers
/// tool tips, resize handles and message boxes. Called once after the display was opened.
void InitialiseControls();
/// Closes tool tips and other open windows, and reverses the registrations of InitialiseControls(). Must be
/// called before the display closes.
void ShutDownControls();

} // namespace ambrel
