#pragma once

#include <cstdint>
#include <string>

namespace ambrel::platform {

/// Facts about the machine as a person would name them; empty where the machine does not tell.

std::string ComputerName();
std::string ProcessorName();
/// With the version of its kernel.
std::string SystemName();
/// Of the first graphics card.
std::string GraphicsCardName();

struct Memory {
    int64_t total = 0; ///< bytes
    int64_t available = 0;
};
Memory PhysicalMemory();
/// On the disk, for what has no room there.
Memory SwapMemory();
/// What is large, as pictures are, goes back to the system as soon as it is freed. Otherwise much of it stays
/// with the program, which is faster where it needs the same again and again.
void GiveLargeBlocksBack();

} // namespace ambrel::platform
