#include "engine/host/files/Files.h"
#include "engine/host/files/ResourceNames.h"
#include "engine/host/files/VeltroFile.h"

#include "engine/host/log/Log.h"

#include <algorithm>
#include <cstring>
#include <map>

namespace ambrel {

namespace {

std::map<uint16_t, std::span<const uint8_t>>& Resources() {
    static std::map<uint16_t, std::span<const uint8_t>> resources;
    return resources;
}

std::map<WString, uint16_t>& ResourceNames() {
    static std::map<WString, uint16_t> names;
    return names;
}

std::map<uint32_t, std::span<const uint8_t>>& MemoryBlocks() {
    static std::map<uint32_t, std::span<const uint8_t>> blocks;
    return blocks;
}

uint64_t NewPosition(uint64_t position, uint64_t size, int64_t offset, int origin) {
    const int64_t start = origin == VeltroFile::FromStart  ? 0
                          : origin == VeltroFile::FromHere ? position
                                                           : size;
    int64_t result = 0;
    if (__builtin_add_overflow(start, offset, &result) || result < 0)
        throw veltroFileException("failed to Seek");
    return result;
}

size_t Copy(std::span<const uint8_t> bytes, uint64_t& position, void* buffer, size_t count) {
    if (position >= bytes.size()) return 0;
    count = std::min<uint64_t>(count, bytes.size() - position);
    if (count > 0) std::memcpy(buffer, bytes.data() + position, count);
    position += count;
    return count;
}

} // namespace

size_t MemoryFile::ReadBytes(void* buffer, size_t count) {
    const size_t done = Copy(bytes_, position_, buffer, count);
    if (done < count) atEnd_ = true;
    return done;
}

bool MemoryFile::Seek(int64_t offset, int origin) {
    position_ = NewPosition(position_, bytes_.size(), offset, origin);
    atEnd_ = false;
    return true;
}

size_t BufferFile::ReadBytes(void* buffer, size_t count) {
    return Copy(bytes_, position_, buffer, count);
}

size_t BufferFile::WriteBytes(const void* buffer, size_t count) {
    if (count == 0) return 0;
    if (position_ + count > bytes_.size()) bytes_.resize(position_ + count);
    std::memcpy(bytes_.data() + position_, buffer, count);
    position_ += count;
    return count;
}

bool BufferFile::Seek(int64_t offset, int origin) {
    position_ = NewPosition(position_, bytes_.size(), offset, origin);
    return true;
}

MemoryBlock::MemoryBlock(std::span<const uint8_t> bytes) {
    static uint32_t last = 0;
    number_ = ++last;
    MemoryBlocks()[number_] = bytes;
}

MemoryBlock::~MemoryBlock() {
    MemoryBlocks().erase(number_);
}

WString MemoryBlock::Name() const {
    return "::MEMORY:" + WString(number_);
}

void AddResource(uint16_t number, std::span<const uint8_t> bytes) {
    Resources()[number] = bytes;
}

void SetResourceFileName(uint16_t number, const char* fileName) {
    ResourceNames()[fileName] = number;
}

uint16_t FindResource(const WString& fileName) {
    const auto found = ResourceNames().find(fileName);
    return found == ResourceNames().end() ? uint16_t{0} : found->second;
}

bool HasResource(uint16_t number) {
    return Resources().contains(number);
}

std::unique_ptr<VeltroFile> OpenFileByName(const WString& name, int mode) {
    const CallTrace trace("OpenFileByName()");
    constexpr std::u16string_view resource = u"::RESOURCE:";
    constexpr std::u16string_view memory = u"::MEMORY:";
    // A name with "::EXE:" means a presentation inside a program file. Such a presentation cannot be opened
    // directly, only after it was unpacked.
    if (name.IsEmpty() || name.StartsWith(u"::EXE:")) return nullptr;
    std::unique_ptr<VeltroFile> file;
    if (name.StartsWith(resource)) {
        const auto found = Resources().find(static_cast<uint16_t>(name.Substring(resource.size()).ToInt()));
        if (found != Resources().end()) file = std::make_unique<MemoryFile>(found->second);
    } else if (name.StartsWith(memory)) {
        const auto found = MemoryBlocks().find(name.Substring(memory.size()).ToInt());
        if (found != MemoryBlocks().end()) file = std::make_unique<MemoryFile>(found->second);
    } else {
        try {
            file = std::make_unique<DiskFile>(name, mode);
        } catch (const veltroFileException& error) {
            LogPrintfLn("could not open \"%s\": %hs", PathOrNameForDisplay(name), error.what());
        }
    }
    if (file) file->name = name;
    return file;
}

} // namespace ambrel
