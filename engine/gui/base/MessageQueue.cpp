#include "engine/gui/base/MessageQueue.h"

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MouseTracking.h"

#include <algorithm>
#include <deque>
#include <utility>

namespace ambrel {

int32_t MessageBlockCount = 0;
bool MessagingClosed = false;

namespace {

/// Both objects may die before the message is delivered, so they are held weakly.
struct PostedMessage {
    GuiRef<> target;
    GuiRef<> sender;
    bool hadSender;
    int32_t number;
    MessParam p1, p2, p3;
};

std::deque<PostedMessage> queue;

} // namespace

void SendGUIMessage(GObject* target, GObject* sender, int32_t number, intptr_t p1, intptr_t p2, intptr_t p3) {
    if (MessageBlockCount > 0 || !target) return;
    if (GObject* receiver = target->FinalDelegate()) receiver->SendMess(sender, number, p1, p2, p3);
}

void PostGUIMessage(GObject* target, GObject* sender, int32_t number, intptr_t p1, intptr_t p2, intptr_t p3,
                    bool replace) {
    if (MessageBlockCount > 0) return;
    if (replace && !queue.empty()) {
        const auto same = std::ranges::find_if(queue, [&](const PostedMessage& waiting) {
            return waiting.target == target && waiting.sender == sender && waiting.number == number;
        });
        if (same != queue.end()) same->p1 = p1, same->p2 = p2, same->p3 = p3;
        return;
    }
    queue.push_back({target, sender, sender != nullptr, number, p1, p2, p3});
}

bool HasPostedMessages() {
    return !queue.empty();
}

void DispatchPostedGUIMessages() {
    for (const PostedMessage& message : std::exchange(queue, {})) {
        // The newest state counts: any handler may block the rest, or destroy somebody.
        if (message.hadSender && !message.sender) continue;
        SendGUIMessage(message.target.Get(), message.sender.Get(), message.number, message.p1, message.p2,
                       message.p3);
    }
}

} // namespace ambrel
