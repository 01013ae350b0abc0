#pragma once

#include <cstdint>
#include <string>

namespace ambrel::platform {

/// Functions that return descriptions of the machine for the user. An unknown description is empty.

std::string ComputerName();
std::string ProcessorName();
/// Name and version of the system, and the version of its kernel.
std::string SystemName();
/// Name of the first graphics card.
std::string GraphicsCardName();

struct Memory {
    int64_t total = 0; ///< bytes
    int64_t available = 0;
};
Memory PhysicalMemory();
/// Size of the swap space.
Memory SwapMemory();
/// Makes the C library return freed blocks of 512 KB or more, e.g. pictures, to the system at once. Otherwise
/// much of that memory would stay with the program.
void ReturnFreedBlocks();

} // namespace ambrel::platform
