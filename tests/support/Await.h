#pragma once

#include <chrono>
#include <thread>

namespace fixture {

/// Waits until another thread or program has fulfilled a condition. Returns false after two minutes, which is
/// long enough even on a busy machine.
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
