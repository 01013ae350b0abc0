#pragma once

#include <cstdint>

namespace ambrel {

class GObject;

/// Number of MessageBlock objects that exist. If it is greater than 0, no messages are sent or delivered.
extern int32_t& MessageBlockCount;

/// Blocks all messages during its lifetime, e.g. while many objects are created or deleted.
class MessageBlock {
public:
    MessageBlock() { ++MessageBlockCount; }
    ~MessageBlock() { --MessageBlockCount; }
    MessageBlock(const MessageBlock&) = delete;
    MessageBlock& operator=(const MessageBlock&) = delete;
};

/// Delivers a message immediately. If the target has passed its messages to another object with
/// SetMessageReceiver(), that object receives the message instead.
void SendGUIMessage(GObject* target, GObject* sender, int32_t number, intptr_t p1 = 0, intptr_t p2 = 0,
                    intptr_t p3 = 0);

/// Queues a message for the next call of PumpMessages(), at the end of this pass of the main loop or the next
/// one. Parameters must not point to local variables.
void PostGUIMessage(GObject* target, GObject* sender, int32_t number, intptr_t p1 = 0, intptr_t p2 = 0,
                    intptr_t p3 = 0);

bool HasPostedMessages();
/// Delivers all queued messages. Messages that are queued meanwhile are delivered in the next call.
void DispatchPostedGUIMessages();

/// Removes an object from the lists of listeners, hot keys and modal objects. Called when the object is
/// uninitialised. Queued messages can stay, because they only have weak references to the object.
void RemoveObjectFromMessaging(GObject* object);

} // namespace ambrel
