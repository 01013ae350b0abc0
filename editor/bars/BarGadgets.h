#pragma once

#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/ColourButtonObject.h"
#include "engine/gui/controls/MenuObject.h"
#include "engine/gui/controls/SliderObject.h"
#include "engine/gui/controls/SpinObject.h"

#include <optional>
#include <span>

namespace ambrel {

// Functions that create the gadgets (buttons, sliders, fields) of the property bars, all in one style. A bar
// lists its gadgets in tables of the specs below and creates them in a loop. All gadgets of a row have the
// same y. Pass it to MakeLabel and MakeCaption, too.

constexpr int GadgetHeight = 20;
/// Maximum of the volume sliders. Actors store the volume as 0 to 1.
constexpr double FullVolume = 255;

/// Returns the pictures of the tool bar buttons. They depend on the current skin of the editor.
Bank* ToolbarIcons();
Bank* ArrowPictures();

struct SpinSpec {
    int id = 0;
    double x = 0, y = 0, width = 50;
    double minimum = 0, maximum = 100, step = 1;
    int decimals = 0;
    const char* toolTip = "";
    bool hasMenu = true; ///< menu with Minimum, Middle and Maximum
};
GuiPtr<SpinObject> MakeSpin(GObject* bar, const SpinSpec& spec);

struct SliderSpec {
    int id = 0;
    double x = 0, y = 0, width = 140;
    double minimum = 0, maximum = 255, value = 255;
    const char* toolTip = "";
};
GuiPtr<SliderObject> MakeSlider(GObject* bar, const SliderSpec& spec);

struct CheckBoxSpec {
    int id = 0;
    double x = 0, y = 0;
    const char* text = "";
    const char* toolTip = "";
};
GuiPtr<CheckBoxObject> MakeCheckBox(GObject* bar, const CheckBoxSpec& spec);

struct ButtonSpec {
    int id = 0;
    double x = 0, y = 0;
    PictureCell picture; ///< place in the picture bank, a file with several pictures
    const char* toolTip = "";
};
GuiPtr<ButtonObject> MakePictureButton(GObject* bar, const ButtonSpec& spec, Bank* pictures = ToolbarIcons());

/// Creates a button with a short text instead of a picture.
GuiPtr<ButtonObject> MakeTextButton(GObject* bar, double x, double y, double width, const WString& text,
                                    const char* toolTip = "");
GuiPtr<ColourButtonObject> MakeColourButton(GObject* bar, double x, double y, double width,
                                            const char* toolTip = "");
/// Shows `name` on the button, shortened with dots if it does not fit. `look` is markup for its style.
void SetButtonName(ButtonObject& button, const WString& name, const WString& look = {});
/// Creates a field for typing one line. Its text is markup; convert plain text with PlainTextToMarkup.
GuiPtr<TextObject> MakeTextField(GObject* bar, int id, double x, double y, double width);

struct MenuSpec {
    int id = 0; ///< 0 for a separator line
    const char* text = "";
    std::optional<PictureCell> icon{};
};
/// Creates a menu that sends its messages to `target`. If any entry has an icon, the texts of all entries are
/// aligned.
GuiPtr<MenuObject> MakeMenu(GObject* target, std::span<const MenuSpec> items, const TagList& more = {});

/// Creates a label for the row of gadgets at `y`. A click on the label activates `control`, e.g. ticks a
/// check box.
GuiPtr<TextObject> MakeLabel(GObject* bar, double x, double y, const WString& text,
                             GObject* control = nullptr);
/// Creates a small label above the gadget at `y`. A click on the label activates `control`.
GuiPtr<TextObject> MakeCaption(GObject* bar, double x, double y, const WString& text,
                               GObject* control = nullptr);
/// Changes the text of a label and keeps its style, unlike TextObject::SetText.
void SetLabelText(TextObject& label, const WString& text);

/// Returns a stored file name as users see it, with slashes. A name with a drive letter stays unchanged,
/// because it belongs to the machine where the presentation was made.
WString FileNameForDisplay(const WString& name);

} // namespace ambrel
