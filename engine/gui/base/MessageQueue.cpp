#include "engine/gui/base/MessageQueue.h"

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/input/MouseTracking.h"

#include <utility>

namespace ambrel {

void SendGUIMessage(GObject* target, GObject* sender, int32_t number, intptr_t p1, intptr_t p2, intptr_t p3) {
    if (MessageBlockCount > 0 || !target) return;
    if (GObject* receiver = target->FinalDelegate()) receiver->SendMess(sender, number, p1, p2, p3);
}

void PostGUIMessage(GObject* target, GObject* sender, int32_t number, intptr_t p1, intptr_t p2, intptr_t p3) {
    if (MessageBlockCount > 0) return;
    gui.postedMessages.push_back({target, sender, sender != nullptr, number, p1, p2, p3});
}

bool HasPostedMessages() {
    return !gui.postedMessages.empty();
}

void DispatchPostedGUIMessages() {
    for (const PostedMessage& message : std::exchange(gui.postedMessages, {})) {
        // Skip the message if its sender was deleted meanwhile, e.g. by the handler of the previous message.
        if (message.hadSender && !message.sender) continue;
        SendGUIMessage(message.target.Get(), message.sender.Get(), message.number, message.p1, message.p2,
                       message.p3);
    }
}

} // namespace ambrel
