#pragma once

#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/ColourButtonObject.h"
#include "engine/gui/controls/MenuObject.h"
#include "engine/gui/controls/SliderObject.h"
#include "engine/gui/controls/SpinObject.h"

#include <optional>
#include <span>

namespace ambrel {

// The gadgets of the property bars in their common look. A bar describes its own in tables of these specs and
// makes them in a loop. Gadgets of one row share one y; MakeLabel and MakeCaption take it, too.

constexpr int GadgetHeight = 20;
/// Of the sliders of volumes, which are stored as 0 to 1.
constexpr double FullVolume = 255;

/// The pictures of buttons, in the skin that is used.
Bank* ToolbarIcons();
Bank* ArrowPictures();

struct SpinSpec {
    int id = 0;
    double x = 0, y = 0, width = 50;
    double minimum = 0, maximum = 100, step = 1;
    int decimals = 0;
    const char* toolTip = "";
    bool hasMenu = true; ///< Minimum, Middle, Maximum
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
    PictureCell picture; ///< of ToolbarIcons, unless another bank is given
    const char* toolTip = "";
};
GuiPtr<ButtonObject> MakePictureButton(GObject* bar, const ButtonSpec& spec, Bank* pictures = ToolbarIcons());

/// With a short text in place of a picture.
GuiPtr<ButtonObject> MakeTextButton(GObject* bar, double x, double y, double width, const WString& text,
                                    const char* toolTip = "");
GuiPtr<ColourButtonObject> MakeColourButton(GObject* bar, double x, double y, double width,
                                            const char* toolTip = "");
/// Shows a name on a button, with dots where it has no room for all of it. `look` is markup.
void SetButtonName(ButtonObject& button, const WString& name, const WString& look = {});
/// A line for typing. What it shows is markup; see MarkupOfPlainText for other texts.
GuiPtr<TextObject> MakeTextField(GObject* bar, int id, double x, double y, double width);

struct MenuSpec {
    int id = 0; ///< 0 for a separator
    const char* text = "";
    std::optional<PictureCell> icon{};
};
/// A menu that reports to the target. Texts without an icon leave room for one where others have it.
GuiPtr<MenuObject> MakeMenu(GObject* target, std::span<const MenuSpec> items, const TagList& more = {});

/// Beside the gadgets of the row at y. With a field or check box as `control`, a click on the label means
/// that.
GuiPtr<TextObject> MakeLabel(GObject* bar, double x, double y, const WString& text,
                             GObject* control = nullptr);
/// The same, but small and above a gadget at y.
GuiPtr<TextObject> MakeCaption(GObject* bar, double x, double y, const WString& text,
                               GObject* control = nullptr);
/// Changes a label; unlike its own SetText, in the look of labels.
void SetLabelText(TextObject& label, const WString& text);

/// The stored name of a file as people here write it. One with a drive is a name of the machine where the
/// presentation was made.
WString ShownFile(const WString& name);

} // namespace ambrel
