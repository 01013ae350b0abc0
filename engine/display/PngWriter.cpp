#include "engine/display/PngWriter.h"

#include <array>
#include <cstdlib>
#include <new>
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

/// Packs rows and writes them as image data chunks.
class ImageData {
public:
    explicit ImageData(VeltroFile& file) : file_(file) {
        if (deflateInit(&stream_, Z_DEFAULT_COMPRESSION) != Z_OK) throw std::bad_alloc();
        stream_.next_out = buffer_.data();
        stream_.avail_out = static_cast<uInt>(buffer_.size());
    }
    ~ImageData() { deflateEnd(&stream_); }
    ImageData(const ImageData&) = delete;
    ImageData& operator=(const ImageData&) = delete;

    void Add(const std::vector<uint8_t>& bytes) {
        stream_.next_in = const_cast<Bytef*>(bytes.data());
        stream_.avail_in = static_cast<uInt>(bytes.size());
        while (stream_.avail_in > 0) {
            deflate(&stream_, Z_NO_FLUSH);
            if (stream_.avail_out == 0) Flush();
        }
    }
    void Finish() {
        while (deflate(&stream_, Z_FINISH) != Z_STREAM_END) Flush();
        Flush();
    }

private:
    void Flush() {
        WriteChunk(file_, "IDAT", buffer_.data(), static_cast<uint32_t>(buffer_.size() - stream_.avail_out));
        stream_.next_out = buffer_.data();
        stream_.avail_out = static_cast<uInt>(buffer_.size());
    }

    VeltroFile& file_;
    z_stream stream_ = {};
    std::array<uint8_t, 65536> buffer_;
};

uint8_t Paeth(int left, int above, int corner) {
    const int guess = left + above - corner;
    const int a = std::abs(guess - left);
    const int b = std::abs(guess - above);
    const int c = std::abs(guess - corner);
    return static_cast<uint8_t>(a <= b && a <= c ? left : b <= c ? above : corner);
}

/// Filters each row in the five ways of the format and keeps the one with the smallest bytes, which packs
/// best. Rows carry `pixelSize` zero bytes in front.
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

} // namespace

void WritePng(VeltroFile& file, const Bitmap& bitmap) {
    constexpr uint8_t signature[] = {0x89, 'P', 'N', 'G', 0x0D, 0x0A, 0x1A, 0x0A};
    const int width = bitmap.GetWidth();
    const int height = bitmap.GetHeight();
    const bool grey = bitmap.GetBytesPerPixel() == 1;
    const bool seeThrough = !grey && bitmap.HasCoverage();
    const int pixelSize = grey ? 1 : seeThrough ? 4 : 3;
    uint8_t header[13] = {};
    Put32(header, width);
    Put32(header + 4, height);
    header[8] = 8;
    header[9] = grey ? 0 : seeThrough ? 6 : 2;
    file.WriteExact(signature, sizeof(signature));
    WriteChunk(file, "IHDR", header, sizeof(header));

    ImageData data(file);
    const size_t rowSize = size_t(width) * pixelSize;
    RowFilter filter(rowSize, pixelSize);
    std::vector<uint8_t> row(rowSize + pixelSize);
    std::vector<uint8_t> above(rowSize + pixelSize);
    std::vector<uint32_t> rgb(width);
    for (int y = 0; y < height; ++y) {
        bitmap.ReadRow(y, rgb.data());
        const uint8_t* coverage = seeThrough ? bitmap.GetCoverageRow(y) : nullptr;
        uint8_t* out = row.data() + pixelSize;
        for (const uint32_t pixel : rgb) {
            if (!grey) {
                *out++ = static_cast<uint8_t>(pixel >> 16);
                *out++ = static_cast<uint8_t>(pixel >> 8);
            }
            *out++ = static_cast<uint8_t>(pixel);
            if (coverage) *out++ = *coverage++;
        }
        data.Add(filter.Filter(row, above));
        std::swap(row, above);
    }
    data.Finish();
    WriteChunk(file, "IEND", header, 0);
}

} // namespace ambrel
