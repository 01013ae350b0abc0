#pragma once

#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/ColourButtonObject.h"
#include "engine/gui/controls/SliderObject.h"
#include "engine/gui/controls/SpinObject.h"
#include "engine/gui/controls/menus/MenuObject.h"

#include <optional>
#include <span>

namespace ambrel {

// Functions that create the gadgets (buttons, sliders, fields) of bars and windows, so that all look alike.
// Gadgets in the same row have the same y. Their labels are created with this y, too.

constexpr int GadgetHeight = 20;
/// Value of a volume slider at its right end, where the actor has its full volume (1.0).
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
    PictureCell picture; ///< row and column in the picture bank, a file with several pictures
    const char* toolTip = "";
};
GuiPtr<ButtonObject> MakePictureButton(GObject* bar, const ButtonSpec& spec, Bank* pictures = ToolbarIcons());

/// Creates a button with a short text instead of a picture.
GuiPtr<ButtonObject> MakeTextButton(GObject* bar, double x, double y, double width, const WString& text,
                                    const char* toolTip = "");
GuiPtr<ColourButtonObject> MakeColourButton(GObject* bar, double x, double y, double width,
                                            const char* toolTip = "");
/// Shows `name` on the button. If the name is too long, it is shortened with dots. `look` is markup for the
/// style of the text, e.g. bold.
void SetButtonName(ButtonObject& button, const WString& name, const WString& look = {});
/// Creates a field for typing one line. Its text is markup; convert plain text with PlainTextToMarkup.
GuiPtr<TextObject> MakeTextField(GObject* bar, int id, double x, double y, double width);

struct MenuSpec {
    int id = 0; ///< 0 for a separator line
    const char* text = "";
    std::optional<PictureCell> icon{};
};
/// Creates a menu that sends its messages to `target`. If some entries have an icon, the other entries are
/// indented, so that all texts begin at the same position.
GuiPtr<MenuObject> MakeMenu(GObject* target, std::span<const MenuSpec> items, const TagList& more = {});

/// Creates a label for the row of gadgets at `y`. A click on the label activates `control`, e.g. ticks a
/// check box.
GuiPtr<TextObject> MakeLabel(GObject* bar, double x, double y, const WString& text,
                             GObject* control = nullptr);
/// Creates a small label above the gadget at `y`. A click on the label activates `control`.
GuiPtr<TextObject> MakeCaption(GObject* bar, double x, double y, const WString& text,
                               GObject* control = nullptr);
/// Changes the text of a label, but keeps its shadow. TextObject::SetText would remove it.
void SetLabelText(TextObject& label, const WString& text);

/// Converts the name of a file from the form in the presentation to the form that users see, with slashes. A
/// name with a drive letter stays unchanged, because it refers to the computer on which the presentation was
/// made.
WString FileNameForDisplay(const WString& name);

} // namespace ambrel
