#include "engine/host/files/WholeFile.h"

#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"

#include <algorithm>

namespace ambrel {

std::optional<std::vector<uint8_t>> ReadWholeFile(const WString& name) {
    return ReadFileStart(name, UINT64_MAX);
}

std::optional<std::vector<uint8_t>> ReadFileStart(const WString& name, uint64_t most) {
    const auto file = OpenFileByName(name, VeltroFile::Reading);
    if (!file) return {};
    try {
        return file->ReadBlock(std::min(most, file->GetSize()));
    } catch (const veltroFileException& error) {
        LogPrintfLn("%s cannot be read: %hs", PathOrNameForDisplay(name), error.what());
        return {};
    }
}

} // namespace ambrel
