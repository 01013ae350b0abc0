#pragma once

#include <cstdint>
#include <string>

namespace ambrel::platform {

/// The following functions describe the machine in words, to be shown to the user. They return an empty text
/// if the information is not available.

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
