#include "editor/bars/BarGadgets.h"

#include "editor/scene/storyboard/ShortName.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/LabelObject.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/host/files/Files.h"

#include <algorithm>

namespace ambrel {

namespace {

TagList Place(double x, double y, double width, double height = GadgetHeight) {
    return {tag::X(x), tag::Y(y), tag::Width(width), tag::Height(height)};
}

TagFont SmallFont() {
    return {guiSettings.fontName, guiSettings.smallFontSize};
}

GuiPtr<TextObject> MakeText(GObject* bar, double x, double y, const WString& text, const TagFont& font,
                            GObject* control) {
    return NewObject<LabelObject>(bar, {tag::X(x), tag::Y(y), tag::Text(CaptionStyle + text), tag::Font(font),
                                        tag::Dead(!control), LabelObject::Control(control)});
}

} // namespace

Bank* ToolbarIcons() {
    return LoadSkinBank("ToolbarIconsBank.png");
}

Bank* ArrowPictures() {
    return LoadSkinBank("ArrowBank.png");
}

GuiPtr<SpinObject> MakeSpin(GObject* bar, const SpinSpec& spec) {
    auto spin = NewObject<SpinObject>(
        bar, Place(spec.x, spec.y, spec.width)
                 .Add({tag::Id(spec.id), tag::Font(SmallFont()), tag::ToolTip(spec.toolTip),
                       SpinObject::Minimum(spec.minimum), SpinObject::Maximum(spec.maximum),
                       SpinObject::Step(spec.step), SpinObject::HasMenu(spec.hasMenu)}));
    if (spin) spin->SetPrecision(spec.decimals);
    return spin;
}

GuiPtr<SliderObject> MakeSlider(GObject* bar, const SliderSpec& spec) {
    return NewObject<SliderObject>(
        bar, Place(spec.x, spec.y, spec.width)
                 .Add({tag::Id(spec.id), tag::ToolTip(spec.toolTip), tag::Horizontal(true),
                       SliderObject::Minimum(spec.minimum), SliderObject::Maximum(spec.maximum),
                       SliderObject::Value(spec.value)}));
}

GuiPtr<CheckBoxObject> MakeCheckBox(GObject* bar, const CheckBoxSpec& spec) {
    constexpr double toMiddle = 2;
    return NewObject<CheckBoxObject>(
        bar, SmallCheckBoxTags().Add({tag::X(spec.x), tag::Y(spec.y + toMiddle), tag::Id(spec.id),
                                      tag::Text(spec.text), tag::ToolTip(spec.toolTip)}));
}

GuiPtr<ButtonObject> MakePictureButton(GObject* bar, const ButtonSpec& spec, Bank* pictures) {
    constexpr double size = 19;
    return NewObject<ButtonObject>(bar, Place(spec.x, spec.y, size, size)
                                            .Add({tag::Id(spec.id), tag::ToolTip(spec.toolTip)})
                                            .Add(tag::PictureOptionsForStates(pictures, spec.picture)));
}

GuiPtr<ButtonObject> MakeTextButton(GObject* bar, double x, double y, double width, const WString& text,
                                    const char* toolTip) {
    return NewObject<ButtonObject>(
        bar, Place(x, y, width)
                 .Add({tag::Text(text), tag::Font(SmallFont()), tag::Compact(true), tag::ToolTip(toolTip)}));
}

void SetButtonName(ButtonObject& button, const WString& name, const WString& look) {
    constexpr double edges = 6;
    ShowShortenedName(name, [&](const WString& text) {
        button.SetButtonText(look + PlainTextToMarkup(text));
        return button.FindFX(STATE_NORMAL)->GetTextWidth() + edges <= button.GetWidth();
    });
}

GuiPtr<ColourButtonObject> MakeColourButton(GObject* bar, double x, double y, double width,
                                            const char* toolTip) {
    return NewObject<ColourButtonObject>(bar,
                                         Place(x, y, width).Add({tag::Compact(true), tag::ToolTip(toolTip)}));
}

GuiPtr<TextObject> MakeTextField(GObject* bar, int id, double x, double y, double width) {
    return NewObject<TextObject>(bar,
                                 Place(x, y, width)
                                     .Add({tag::Id(id), tag::Font(SmallFont()), TextObject::Editable(true),
                                           TextObject::SelectAllOnEdit(true)}));
}

GuiPtr<MenuObject> MakeMenu(GObject* target, std::span<const MenuSpec> items, const TagList& more) {
    Bank* bank = guiSettings.menuItemBank;
    const bool icons = std::ranges::any_of(items, [](const MenuSpec& item) { return item.icon.has_value(); });
    auto menu = NewObject<MenuObject>(nullptr, TagList{MenuObject::Target(target)}.Add(more));
    for (const MenuSpec& item : items) {
        MenuEntry entry{.kind = item.id ? MenuEntry::Text : MenuEntry::Separator, .id = item.id};
        if (item.id) entry.text = item.text;
        if (item.id && icons) entry.icon = item.icon ? MenuIcon(bank, *item.icon) : MenuIcon::EmptyIcon(bank);
        menu->AddItem(entry);
    }
    return menu;
}

GuiPtr<TextObject> MakeLabel(GObject* bar, double x, double y, const WString& text, GObject* control) {
    constexpr double toMiddle = 2;
    return MakeText(bar, x, y + toMiddle, text, {guiSettings.fontName, guiSettings.fontSize}, control);
}

GuiPtr<TextObject> MakeCaption(GObject* bar, double x, double y, const WString& text, GObject* control) {
    constexpr double height = 15;
    return MakeText(bar, x, y - height, text, SmallFont(), control);
}

void SetLabelText(TextObject& label, const WString& text) {
    label.SetText(CaptionStyle + text);
}

WString FileNameForDisplay(const WString& name) {
    WString drive;
    return name.GetDrive(drive) ? name : WithSlashes(name);
}

} // namespace ambrel
