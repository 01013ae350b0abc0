#pragma once

#include <chrono>
#include <thread>

namespace fixture {

/// Whether something comes true that another thread or program does. Only what never happens takes the whole
/// time, which is long enough for a machine that is busy with much else.
template <typename Condition>
bool Await(const Condition& condition) {
    constexpr std::chrono::minutes Patience(2);
    const auto start = std::chrono::steady_clock::now();
    while (!condition()) {
        if (std::chrono::steady_clock::now() - start > Patience) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

} // namespace fixture
