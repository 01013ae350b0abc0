#include "engine/host/files/FileContents.h"

#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"

#include <algorithm>
#include <filesystem>

namespace ambrel {

namespace {

constexpr size_t pieceSize = 1 << 20;

} // namespace

bool IsSameFile(const WString& a, const WString& b) {
    if (a.Lowered() == b.Lowered()) return true;
    if (a.IsEmpty() || b.IsEmpty()) return false;
    const std::filesystem::path first = NativePath(a), second = NativePath(b);
    std::error_code error;
    if (std::filesystem::equivalent(first, second, error)) return true;
    // Returns the real path, without links and "..". If a folder cannot be read, only removes "..".
    const auto whole = [](const std::filesystem::path& path) {
        std::error_code failed;
        const std::filesystem::path known = std::filesystem::weakly_canonical(path, failed);
        return failed ? path.lexically_normal() : known;
    };
    return whole(first) == whole(second);
}

void CopyContents(VeltroFile& source, VeltroFile& target) {
    std::vector<uint8_t> piece(pieceSize);
    while (const size_t count = source.ReadBytes(piece.data(), piece.size()))
        target.WriteExact(piece.data(), count);
}

bool HaveSameContents(const WString& a, const WString& b, const std::function<void()>& step) {
    if (GetFileSize64(a) != GetFileSize64(b)) return false;
    const auto first = OpenFileByName(a, VeltroFile::Reading);
    const auto second = OpenFileByName(b, VeltroFile::Reading);
    if (!first || !second) return false;
    std::vector<uint8_t> left(pieceSize), right(pieceSize);
    try {
        for (;;) {
            if (step) step();
            const size_t count = first->ReadBytes(left.data(), left.size());
            if (second->ReadBytes(right.data(), right.size()) != count ||
                !std::equal(left.begin(), left.begin() + count, right.begin())) {
                return false;
            }
            if (count == 0) return true;
        }
    } catch (const veltroCancelException&) {
        throw;
    } catch (const veltroFileException& error) {
        LogPrintfLn("%s cannot be compared: %hs", PathOrNameForDisplay(a), error.what());
        return false;
    }
}

} // namespace ambrel
