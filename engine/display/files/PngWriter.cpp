#include "engine/display/files/PngWriter.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>
#include <deque>
#include <future>
#include <memory>
#include <new>
#include <string_view>
#include <thread>
#include <zlib.h>

namespace ambrel {

namespace {

void Put32(uint8_t* at, uint32_t value) {
    for (int i = 0; i < 4; ++i) at[i] = static_cast<uint8_t>(value >> (24 - 8 * i));
}

void WriteChunk(VeltroFile& file, const char* type, const uint8_t* data, uint32_t size) {
    uint8_t head[8];
    Put32(head, size);
    std::copy_n(type, 4, head + 4);
    uint8_t sum[4];
    Put32(sum, static_cast<uint32_t>(crc32(crc32(0, head + 4, 4), data, size)));
    file.WriteExact(head, sizeof(head));
    file.WriteExact(data, size);
    file.WriteExact(sum, sizeof(sum));
}

uint8_t Paeth(int left, int above, int corner) {
    const int guess = left + above - corner;
    const int a = std::abs(guess - left);
    const int b = std::abs(guess - above);
    const int c = std::abs(guess - corner);
    return static_cast<uint8_t>(a <= b && a <= c ? left : b <= c ? above : corner);
}

/// Applies each of the five PNG filters to a row of pixels. Returns the result with the smallest values,
/// because it can be compressed best. `pixelSize` zero bytes must precede the pixels of each row.
class RowFilter {
public:
    RowFilter(size_t rowSize, int pixelSize) : pixelSize_(pixelSize) {
        for (auto& way : ways_) way.resize(rowSize + 1);
    }

    const std::vector<uint8_t>& Filter(const std::vector<uint8_t>& row, const std::vector<uint8_t>& above) {
        const size_t size = ways_[0].size() - 1;
        for (int way = 0; way < 5; ++way) ways_[way][0] = static_cast<uint8_t>(way);
        for (size_t i = 0; i < size; ++i) {
            const uint8_t value = row[i + pixelSize_];
            const uint8_t left = row[i];
            const uint8_t up = above[i + pixelSize_];
            ways_[0][i + 1] = value;
            ways_[1][i + 1] = value - left;
            ways_[2][i + 1] = value - up;
            ways_[3][i + 1] = static_cast<uint8_t>(value - (left + up) / 2);
            ways_[4][i + 1] = value - Paeth(left, up, above[i]);
        }
        const std::vector<uint8_t>* best = nullptr;
        uint64_t least = UINT64_MAX;
        for (const auto& way : ways_) {
            uint64_t total = 0;
            for (size_t i = 1; i <= size; ++i) total += std::abs(static_cast<int8_t>(way[i]));
            if (total >= least) continue;
            least = total;
            best = &way;
        }
        return *best;
    }

private:
    const int pixelSize_;
    std::array<std::vector<uint8_t>, 5> ways_;
};

/// A group of compressed rows. The group that follows it in the picture can be appended.
struct Band {
    int rows = 0;
    std::vector<uint8_t> packed;
    uLong checksum = 0; ///< checksum of all rows before they were compressed
    size_t size = 0;    ///< length of all rows in bytes before they were compressed
};

/// Filters and compresses rows of a bitmap. Several threads can use the same object.
class BandPacker {
public:
    explicit BandPacker(const Bitmap& bitmap)
        : bitmap_(bitmap), isGrey_(bitmap.GetBytesPerPixel() == 1),
          isSeeThrough_(!isGrey_ && bitmap.HasPixelOpacity()), pixelSize_(isGrey_         ? 1
                                                                          : isSeeThrough_ ? 4
                                                                                          : 3),
          rowSize_(size_t(bitmap.GetWidth()) * pixelSize_) {}

    enum ColourType : uint8_t { Grey = 0, Rgb = 2, Rgba = 6 };
    ColourType Colours() const { return isGrey_ ? Grey : isSeeThrough_ ? Rgba : Rgb; }
    /// Returns how many rows a thread compresses together. Small groups are not worth starting a thread, and
    /// large ones need too much memory.
    int RowsOfBand() const {
        constexpr size_t Size = 2 << 20;
        return static_cast<int>(std::max<size_t>(1, Size / std::max<size_t>(rowSize_, 1)));
    }

    Band Pack(int first, int end) const {
        Band band{.rows = end - first, .packed = {}, .checksum = adler32(0, nullptr, 0)};
        std::vector<uint8_t> filtered, row(rowSize_ + pixelSize_), above(row.size());
        filtered.reserve(band.rows * (rowSize_ + 1));
        RowFilter filter(rowSize_, pixelSize_);
        if (first > 0) ReadRow(first - 1, above);
        for (int y = first; y < end; ++y) {
            ReadRow(y, row);
            const std::vector<uint8_t>& best = filter.Filter(row, above);
            filtered.insert(filtered.end(), best.begin(), best.end());
            std::swap(row, above);
        }
        band.size = filtered.size();
        band.checksum = adler32_z(band.checksum, filtered.data(), filtered.size());
        Deflate(filtered, end == bitmap_.GetHeight() ? Z_FINISH : Z_SYNC_FLUSH, band.packed);
        return band;
    }

private:
    /// Reads a row of the bitmap. Leaves `pixelSize` zero bytes before its first pixel.
    void ReadRow(int y, std::vector<uint8_t>& row) const {
        std::vector<uint32_t> rgb(bitmap_.GetWidth());
        bitmap_.ReadRow(y, rgb.data());
        const uint8_t* coverage = isSeeThrough_ ? bitmap_.GetPixelOpacityRow(y) : nullptr;
        uint8_t* out = row.data() + pixelSize_;
        for (const uint32_t pixel : rgb) {
            if (!isGrey_) {
                *out++ = static_cast<uint8_t>(pixel >> 16);
                *out++ = static_cast<uint8_t>(pixel >> 8);
            }
            *out++ = static_cast<uint8_t>(pixel);
            if (coverage) *out++ = *coverage++;
        }
    }

    static void Deflate(std::vector<uint8_t>& bytes, int flush, std::vector<uint8_t>& packed) {
        // Use a medium compression level. A higher one is slower, but hardly makes the files smaller.
        // Photographs even become larger.
        constexpr int Level = 4, WithoutHeader = -MAX_WBITS, UsualMemory = 8;
        z_stream stream = {};
        if (deflateInit2(&stream, Level, Z_DEFLATED, WithoutHeader, UsualMemory, Z_FILTERED) != Z_OK)
            throw std::bad_alloc();
        const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, deflateEnd);
        constexpr size_t ForFlush = 16;
        packed.resize(deflateBound(&stream, static_cast<uLong>(bytes.size())) + ForFlush);
        stream.next_in = bytes.data();
        stream.avail_in = static_cast<uInt>(bytes.size());
        stream.next_out = packed.data();
        stream.avail_out = static_cast<uInt>(packed.size());
        deflate(&stream, flush);
        packed.resize(packed.size() - stream.avail_out);
    }

    const Bitmap& bitmap_;
    const bool isGrey_, isSeeThrough_;
    const int pixelSize_;
    const size_t rowSize_;
};

void WriteProfile(VeltroFile& file, std::span<const uint8_t> profile) {
    // Start of the chunk: the name "ICC", a zero byte, and the number 0 for the compression method. The
    // compressed profile follows.
    constexpr std::string_view start("ICC\0\0", 5);
    std::vector<uint8_t> chunk(start.begin(), start.end());
    uLongf size = compressBound(profile.size());
    chunk.resize(start.size() + size);
    if (compress(&chunk[start.size()], &size, profile.data(), profile.size()) != Z_OK) throw std::bad_alloc();
    WriteChunk(file, "iCCP", chunk.data(), static_cast<uint32_t>(start.size() + size));
}

} // namespace

void WritePng(VeltroFile& file, const Bitmap& bitmap, const std::function<void(int rows)>& progress,
              std::span<const uint8_t> profile) {
    constexpr uint8_t signature[] = {0x89, 'P', 'N', 'G', 0x0D, 0x0A, 0x1A, 0x0A};
    const BandPacker packer(bitmap);
    const int height = bitmap.GetHeight();
    uint8_t header[13] = {};
    Put32(header, bitmap.GetWidth());
    Put32(header + 4, height);
    header[8] = 8;
    header[9] = packer.Colours();
    file.WriteExact(signature, sizeof(signature));
    WriteChunk(file, "IHDR", header, sizeof(header));
    if (!profile.empty()) WriteProfile(file, profile);

    // The image data begin with these two bytes, the header of the compressed stream. Then the groups of rows
    // follow. They are compressed by several threads, but written in order.
    constexpr uint8_t streamHeader[] = {0x78, 0x9C};
    WriteChunk(file, "IDAT", streamHeader, sizeof(streamHeader));
    const int rows = packer.RowsOfBand();
    // Use threads only if there are several groups of rows. If no thread can be started, the groups are
    // compressed one after the other.
    const auto way = rows < height ? std::launch::async | std::launch::deferred : std::launch::deferred;
    const size_t most = std::thread::hardware_concurrency() + 1;
    std::deque<std::future<Band>> bands;
    uLong checksum = adler32(0, nullptr, 0);
    for (int next = 0; next < height || !bands.empty();) {
        for (; next < height && bands.size() < most; next += rows)
            bands.push_back(std::async(way, [&packer, next, end = std::min(next + rows, height)] {
                return packer.Pack(next, end);
            }));
        constexpr auto look = std::chrono::milliseconds(20);
        while (progress && bands.front().wait_for(look) == std::future_status::timeout) progress(0);
        const Band band = bands.front().get();
        bands.pop_front();
        checksum = adler32_combine(checksum, band.checksum, static_cast<z_off_t>(band.size));
        WriteChunk(file, "IDAT", band.packed.data(), static_cast<uint32_t>(band.packed.size()));
        if (progress) progress(band.rows);
    }
    uint8_t streamEnd[4];
    Put32(streamEnd, static_cast<uint32_t>(checksum));
    WriteChunk(file, "IDAT", streamEnd, sizeof(streamEnd));
    WriteChunk(file, "IEND", header, 0);
}

} // namespace ambrel
