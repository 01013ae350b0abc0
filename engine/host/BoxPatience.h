#pragma once

#include <chrono>

namespace ambrel {

/// While this object exists, the next message box of a player closes by itself if nobody answers it within a
/// minute. This way, it does not stop an unattended show. The text of the box is written to the log. Message
/// boxes of the editor wait forever.
class BoxInShow {
public:
    BoxInShow();
    ~BoxInShow();
    BoxInShow(const BoxInShow&) = delete;
    BoxInShow& operator=(const BoxInShow&) = delete;
};

/// Returns how long the message box that opens now waits for an answer. 0 means forever. Other boxes that
/// open meanwhile wait forever.
std::chrono::milliseconds NextMessageBoxTimeout();

} // namespace ambrel
