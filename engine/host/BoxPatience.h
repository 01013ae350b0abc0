#pragma once

#include <chrono>

namespace ambrel {

/// For a message that must not stop a show: while this object exists, the next message box of a player closes
/// as cancelled if nobody answers for a minute. The log keeps its text. Boxes of the editor wait forever.
class BoxInShow {
public:
    BoxInShow();
    ~BoxInShow();
    BoxInShow(const BoxInShow&) = delete;
    BoxInShow& operator=(const BoxInShow&) = delete;
};

/// Returns how long the box that opens now waits for an answer; 0 for ever. Boxes that open meanwhile wait
/// forever.
std::chrono::milliseconds TakeBoxPatience();

} // namespace ambrel
