#include "engine/gui/base/GObject.h"

#include "engine/host/log/CallTrace.h"

#include <algorithm>

namespace ambrel {

const char* MessageName(int message) {
    static constexpr const char* Names[] = {
#define AMBREL_MESSAGE_NAME(name) "MSG_" #name,
        AMBREL_GUI_MESSAGES(AMBREL_MESSAGE_NAME)
#undef AMBREL_MESSAGE_NAME
    };
    return message >= 0 && message < GUI_MESSAGE_COUNT ? Names[message] : "MSG_?";
}

void GObject::SendMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    const CallTrace trace("GObject::SendMess()", this);
    if (state_ == STATE_DISABLED) return;
    // Use weak references, because a message handler may delete this object or the sender.
    const GuiRef<> self = this;
    const GuiRef<> from = sender;
    OnMess(sender, message, p1, p2, p3);
    if (!self || hooks_.empty()) return;

    const std::vector<Hook> hooks = hooks_;
    for (const Hook& hook : hooks) {
        const auto attached = std::find_if(hooks_.begin(), hooks_.end(),
                                           [&](const Hook& h) { return h.handler == hook.handler; });
        if (attached == hooks_.end()) continue;
        hook.handler(this, from.Get(), message, p1, p2, attached->userValue);
        if (!self) return;
    }
}

void GObject::AddMessHandler(MessHandler handler, void* userValue) {
    if (!handler) return;
    RemoveMessHandler(handler);
    hooks_.push_back({handler, userValue});
}

void GObject::RemoveMessHandler(MessHandler handler) {
    std::erase_if(hooks_, [&](const Hook& hook) { return hook.handler == handler; });
}

GObject* GObject::FinalDelegate() {
    GObject* object = this;
    // Limit the number of steps, because objects can pass their messages to each other in a cycle.
    for (size_t steps = All().size(); steps; --steps) {
        GObject* next = object->delegate_.Get();
        if (!next || next == object) break;
        object = next;
    }
    return object;
}

} // namespace ambrel
