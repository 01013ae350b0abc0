#include "engine/gui/controls/Controls.h"

#include "engine/gui/controls/TimeLineObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/controls/menus/MenuObject.h"

#include <algorithm>

namespace ambrel {

namespace {

std::function<void()> ActionFor(const ControlActions& actions, ObjectType type, int message, MessParam p1,
                                MessParam p2) {
    constexpr MessParam rightButton = 1;
    switch (message) {
    case MSG_PRESSED: return actions.pressed;
    case MSG_RELEASED:
        return p1 == rightButton && actions.rightReleased ? actions.rightReleased : actions.released;
    case MSG_MBUTTON2UP: return type == ObjectType::TimeLine ? actions.rightReleased : nullptr;
    case MSG_DBLCLICK: return actions.doubleClicked;
    case MSG_SETFOCUS: return actions.focused;
    case MSG_TEXTCHANGING:
    case MSG_COLOURCHANGING:
    case MSG_SLIDERMOVING: return actions.changing;
    case MSG_COLOURCHANGED: return p1 ? actions.takenBack : actions.changed;
    case MSG_TEXTCHANGED:
        // Ignore changes of the text in a SpinObject, because it sends a separate message for its value.
        if (type == ObjectType::SpinObject) return {};
        if (p2) return actions.takenBack;
        return p1 && actions.entered ? actions.entered : actions.changed;
    case MSG_VALUECHANGED: {
        const bool byProgram = type == ObjectType::SpinObject && !p2;
        return byProgram ? nullptr : actions.changed;
    }
    case MSG_SLIDERMOVED: return actions.changed;
    case TimeLineObject::CHAIN_MOVED:
    case TimeLineObject::POINT_MOVED: return type == ObjectType::TimeLine ? actions.changed : nullptr;
    case MSG_LOCAL: return actions.opening;
    case MSG_SELECTED:
        if (actions.menuUsed) return [use = actions.menuUsed, p2] { use(static_cast<int>(p2)); };
        return p1 < 0 ? nullptr : actions.chosen;
    default: return {};
    }
}

/// Returns the control to which a message belongs. This is the sender, or the menu if one of its items was
/// chosen.
GObject* ControlOf(GObject* sender, int message) {
    const auto* entry = message == MSG_SELECTED ? dynamic_cast<MenuButtonObject*>(sender) : nullptr;
    MenuObject* menu = entry ? entry->GetContainingMenu() : nullptr;
    return menu ? menu : sender;
}

} // namespace

Controls::Controls(GObject& window, std::function<bool()> mayAct)
    : window_(window), mayAct_(std::move(mayAct)) {}

Controls::~Controls() {
    window_.RemoveMessHandler(HandleControlMessage);
}

void Controls::On(const GObject* control, ControlActions actions) {
    if (!control) return;
    std::erase_if(rows_, [control](const Row& row) { return !row.control || row.control == control; });
    rows_.push_back({control, std::move(actions)});
    window_.AddMessHandler(HandleControlMessage, this);
}

void Controls::SetCloseButtonHandler(std::function<void()> close) {
    for (const GObject* child : window_.GetChildren())
        if (child->GetId() == WindowObject::CloseButtonId) return On(child, {.released = std::move(close)});
}

void Controls::HandleControlMessage(GObject*, GObject* sender, int message, MessParam p1, MessParam p2,
                                    void* controls) {
    const auto& self = *static_cast<const Controls*>(controls);
    const GObject* control = ControlOf(sender, message);
    const auto row = std::ranges::find_if(
        self.rows_, [control](const Row& each) { return control && each.control == control; });
    if (row == self.rows_.end()) return;
    // Copy the function before calling it, because it may create controls or delete the window.
    const std::function<void()> action = ActionFor(row->actions, sender->GetType(), message, p1, p2);
    if (action && (!self.mayAct_ || self.mayAct_())) action();
}

} // namespace ambrel
