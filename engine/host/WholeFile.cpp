#include "engine/host/WholeFile.h"

#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "engine/host/VeltroFile.h"

namespace ambrel {

std::optional<std::vector<uint8_t>> ReadWholeFile(const WString& name) {
    const auto file = OpenFileByName(name, VeltroFile::Reading);
    if (!file) return {};
    try {
        return file->ReadBlock(file->GetSize());
    } catch (const veltroFileException& error) {
        LogPrintfLn("%s cannot be read: %hs", ShownFileName(name), error.what());
        return {};
    }
}

} // namespace ambrel
