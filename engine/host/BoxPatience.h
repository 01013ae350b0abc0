#pragma once

#include <chrono>

namespace ambrel {

/// While this object exists, the next message box of a player closes as cancelled if nobody answers it for a
/// minute, so that it does not stop an unattended show. Its text is written to the log. Boxes of the editor
/// wait forever.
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
