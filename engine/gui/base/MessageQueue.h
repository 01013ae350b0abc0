#pragma once

#include <cstdint>

namespace ambrel {

class GObject;

/// While it is above 0, no message is sent, posted or delivered. See MessageBlock.
extern int32_t& MessageBlockCount;
/// Set at the program's end; objects that die later leave the tables alone.
extern bool& MessagingClosed;

/// Blocks all messages while many objects are built or torn down.
class MessageBlock {
public:
    MessageBlock() { ++MessageBlockCount; }
    ~MessageBlock() { --MessageBlockCount; }
    MessageBlock(const MessageBlock&) = delete;
    MessageBlock& operator=(const MessageBlock&) = delete;
};

/// Delivers the message at once, to the end of the target's chain of delegates.
void SendGUIMessage(GObject* target, GObject* sender, int32_t number, intptr_t p1 = 0, intptr_t p2 = 0,
                    intptr_t p3 = 0);

/// Queues the message for the end of this pass. `replace` is for repeated messages of which only the newest
/// values count: it changes a waiting message of the same target, sender and number, and otherwise is
/// dropped unless the queue is empty. A parameter must never point to something local.
void PostGUIMessage(GObject* target, GObject* sender, int32_t number, intptr_t p1 = 0, intptr_t p2 = 0,
                    intptr_t p3 = 0, bool replace = false);

bool HasPostedMessages();
/// Messages posted meanwhile wait for the next call.
void DispatchPostedGUIMessages();

/// Forgets an object that is being torn down: its messages, listeners, hot keys and modal entries.
void RemoveObjectFromMessaging(GObject* object);

} // namespace ambrel
