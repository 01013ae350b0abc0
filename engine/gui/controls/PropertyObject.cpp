#include "engine/gui/controls/PropertyObject.h"

#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/RequesterParts.h"

#include <cmath>
#include <utility>

namespace ambrel {

namespace {

constexpr int FirstRow = 40, SwitchHeight = 25, DividerHeight = 10, Footer = 25;

std::map<WString, GuiRef<PropertyObject>> openWindows;

} // namespace

std::map<WString, PropertySet>& PropertyRegistry() {
    static std::map<WString, PropertySet> registry;
    return registry;
}

bool OpenPropertyWindow(const WString& name, GObject* target) {
    const auto set = PropertyRegistry().find(name);
    if (set == PropertyRegistry().end() || openWindows[name]) return false;
    const WString title = name + " Properties";
    Rect place(COORD_UNSET, COORD_UNSET, 200, 400);
    LoadWindowRect("PropertyWindow", title, place);
    // Release ownership of the window, because it deletes itself when the user closes it.
    PropertyObject* window =
        NewObject<PropertyObject>(nullptr, {tag::X(place.x), tag::Y(place.y), tag::Width(place.width),
                                            tag::Height(place.height), tag::Z(depth::Forms - 1),
                                            tag::Text(title), PropertyObject::Set(&set->second)})
            .release();
    if (!window) return false;
    // Returns the saved x or y position of the window, or the centred position if none was saved.
    const auto along = [](double stored, double screen, double size) {
        return IsUnset(stored) ? std::floor((screen - size) / 2) : stored;
    };
    window->SetPosition(along(place.x, vscreen.GetScreenWidth(), window->GetWidth()),
                        along(place.y, vscreen.GetScreenHeight(), window->GetHeight()));
    window->SetTarget(target);
    openWindows[name] = window;
    return true;
}

bool ClosePropertyWindow() {
    for (auto& [name, window] : openWindows) {
        if (!window) continue;
        HideAndDeleteLater(std::exchange(window, nullptr).Get());
        return true;
    }
    return false;
}

PropertyObject::~PropertyObject() {
    Uninitialise();
}

bool PropertyObject::Create(GObject* parent, const TagList& tags) {
    if (!WindowObject::Create(parent, TagList{CloseButton(true), tag::Resizable(false)}.Add(tags)))
        return false;
    FindFX(STATE_NORMAL)->SetBank(guiSettings.menuBank, 0, 0);
    controls_.SetCloseButtonHandler([this] { Close(); });
    BuildRows();
    return true;
}

void PropertyObject::ParseTag(const TagItem& item) {
    if (item.id == Set.id)
        set_ = Set.Of(item);
    else
        WindowObject::ParseTag(item);
}

void PropertyObject::BuildRows() {
    if (!set_) return;
    double y = FirstRow;
    for (const PropertySet::Property& property : set_->properties) {
        GuiPtr<CheckBoxObject>& box = boxes_.emplace_back();
        if (property.number == PROPERTY_DIVIDER) {
            dividers_.push_back(NewObject<FrameObject>(
                this, {tag::X(10), tag::Y(y), tag::Width(GetWidth() - 20), tag::Height(2), tag::Dead(true),
                       FrameObject::FrameType(FRM_RECESSED)}));
            y += DividerHeight;
            if (property.text1.IsEmpty()) continue;
            notes_.push_back(NewObject<TextObject>(
                this, {tag::X(10), tag::Y(y), tag::Dead(true), tag::Text(CaptionStyle + property.text1),
                       tag::Font(guiSettings.fontName, guiSettings.smallFontSize)}));
            y += notes_.back()->GetHeight() + DividerHeight;
        } else if (property.number == PROPERTY_SWITCH) {
            box = NewObject<CheckBoxObject>(
                this, SmallCheckBoxTags().Add({tag::X(10), tag::Y(y), tag::Text(property.text1),
                                               CheckBoxObject::CheckState(property.value.ToBool())}));
            if (!property.text2.IsEmpty()) box->SetToolTip(property.text2);
            y += SwitchHeight;
        }
    }
    const auto makeButton = [&](double x, const char* text) {
        return NewObject<ButtonObject>(
            this, {tag::X(x), tag::Y(y), tag::Width(85), tag::Height(20), tag::Text(text)});
    };
    accept_ = makeButton(10, "Ok");
    controls_.On(accept_, {.released = [this] {
                     ApplyChangedProperties();
                     Close();
                 }});
    cancel_ = makeButton(GetWidth() - 95, "Cancel");
    controls_.On(cancel_, {.released = [this] { Close(); }});
    Resize({COORD_UNSET, COORD_UNSET, COORD_UNSET, y + Footer + 5});
}

void PropertyObject::ApplyChangedProperties() {
    for (size_t i = 0; i < boxes_.size() && i < set_->properties.size(); ++i) {
        if (boxes_[i]) set_->properties[i].value = boxes_[i]->GetCheckState() ? "true" : "false";
    }
    if (target_) SendGUIMessage(target_.Get(), this, MSG_REQUEST_COMPLETE, PointerToMessageParam(set_));
}

void PropertyObject::Close() {
    for (auto& [name, window] : openWindows) {
        if (window == this) window = nullptr;
    }
    HideAndDeleteLater(this);
}

} // namespace ambrel
