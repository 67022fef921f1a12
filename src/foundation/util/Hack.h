/*
 * Blocks the calling thread for at least the given number of milliseconds.
 */
#pragma once

#include <chrono>
#include <thread>

namespace Common::Hack {

inline void Wait(int milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

} // namespace Common::Hack
