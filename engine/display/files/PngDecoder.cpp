#include "engine/display/files/PngDecoder.h"

#include "engine/display/files/ColourProfile.h"
#include "engine/display/files/GraphicsException.h"
#include "engine/display/files/Inflater.h"
#include "engine/display/files/PictureWriter.h"
#include "engine/display/files/PngFile.h"
#include "engine/display/files/PngFilters.h"
#include "platform/Processes.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace ambrel {

namespace {

/// Decompresses the data of a PNG picture, a few rows at a time.
class UnpackedRows {
public:
    UnpackedRows(const PngFile& file, const std::stop_token& stop)
        : stop_(stop),
          usualSize_(std::min<uint64_t>(
              192 * 1024, (file.Header().BytesPerPixelRow(file.Header().width) + 8) * file.Header().height)),
          earlyEnd_(file.IncompleteFileError()), inflater_(file.ImageData(), earlyEnd_) {}

    /// Returns the next `count` decompressed bytes. They are valid until the next call.
    const uint8_t* Take(size_t count) {
        if (static_cast<size_t>(end_ - at_) < count) Fill(count);
        const uint8_t* taken = at_;
        at_ += count;
        return taken;
    }

    void Finish() {
        if (at_ == end_) end_ = inflater_.Run(history_, end_, end_ + 1);
        if (at_ != end_)
            throw EPngError(inflater_.WasStoredUncompressed() ? "Extra data" : "Missing End Marker");
        inflater_.VerifyChecksum();
    }

private:
    /// Moves the decompressed bytes that are still needed to the start of the buffer, and enlarges the buffer
    /// if necessary.
    void MakeRoom(size_t count) {
        const size_t kept = std::min<size_t>(at_ - history_, Inflater::HistorySize);
        const size_t waiting = end_ - at_;
        const size_t needed = std::max(usualSize_, kept + count) + Inflater::OutputSlack;
        if (needed > size_) {
            auto bigger = std::make_unique_for_overwrite<uint8_t[]>(needed);
            if (buffer_) std::memcpy(bigger.get(), at_ - kept, kept + waiting);
            buffer_ = std::move(bigger);
            size_ = needed;
        } else {
            std::memmove(buffer_.get(), at_ - kept, kept + waiting);
        }
        history_ = buffer_.get();
        at_ = history_ + kept;
        end_ = at_ + waiting;
    }

    void Fill(size_t count) {
        if (stop_.stop_requested() || platform::IsEndRequested())
            throw EPngError("Nobody waits for the picture");
        MakeRoom(count);
        end_ = inflater_.Run(history_, end_, buffer_.get() + size_ - Inflater::OutputSlack);
        if (static_cast<size_t>(end_ - at_) < count) throw EPngError(earlyEnd_);
    }

    const std::stop_token stop_;
    /// Usual size of the buffer for decompressed data. A small picture fits into it completely. A larger one
    /// is decompressed in parts, so that the data stay in the processor's cache, which is fast.
    const size_t usualSize_;
    const char* const earlyEnd_;
    Inflater inflater_;
    std::unique_ptr<uint8_t[]> buffer_;
    size_t size_ = 0;
    uint8_t* history_ = nullptr;
    uint8_t* at_ = nullptr;
    uint8_t* end_ = nullptr;
};

/// Converts the samples in a PNG file into pixels of the form 0xAARRGGBB. AA is the opacity.
class SampleReader {
public:
    explicit SampleReader(const PngFile& file) : header_(file.Header()) {
        const std::span<const uint8_t> transparency = file.Transparency();
        if (header_.colourType == PngHeader::Palette) {
            colours_ = file.Palette();
            for (size_t i = 0; i < colours_.size(); ++i)
                colours_[i] |= (i < transparency.size() ? transparency[i] : 255u) << 24;
            return;
        }
        const int most = (1 << std::min(8, header_.depth)) - 1;
        for (int i = 0; i <= most; ++i) colours_[i] = Opaque | i * 255 / most * 0x010101u;
        const int samples = header_.colourType == PngHeader::Grey ? 1 : 3;
        if (transparency.size() < 2u * samples) return;
        if (header_.depth < 8) {
            colours_[transparency[1] & most] &= ~Opaque;
            return;
        }
        for (int i = 0; i < samples; ++i) {
            if (header_.depth == 16) openPixel_.push_back(transparency[2 * i]);
            openPixel_.push_back(transparency[2 * i + 1]);
        }
    }

    void Read(const uint8_t* row, uint32_t* rgb, int count) const {
        const int pixel = header_.BitsPerPixel() / 8;
        if (header_.depth < 8) {
            ReadBits(row, rgb, count);
        } else if (header_.colourType == PngHeader::Rgb || header_.colourType == PngHeader::Rgba) {
            if (pixel == 3)
                ReadColours<3, 1>(row, rgb, count);
            else if (pixel == 4)
                ReadColours<4, 1>(row, rgb, count);
            else if (pixel == 6)
                ReadColours<6, 2>(row, rgb, count);
            else
                ReadColours<8, 2>(row, rgb, count);
        } else {
            for (int i = 0; i < count; ++i) rgb[i] = colours_[row[i * pixel]];
            if (header_.colourType == PngHeader::GreyAlpha)
                for (int i = 0; i < count; ++i)
                    rgb[i] = (rgb[i] & ~Opaque) | uint32_t(row[i * pixel + pixel / 2]) << 24;
        }
        if (!openPixel_.empty())
            for (int i = 0; i < count; ++i, row += pixel)
                if (std::equal(openPixel_.begin(), openPixel_.end(), row)) rgb[i] &= ~Opaque;
    }

private:
    static constexpr uint32_t Opaque = 0xFF000000;

    template <int Pixel, int Sample>
    static void ReadColours(const uint8_t* row, uint32_t* rgb, int count) {
        constexpr bool HasAlpha = Pixel == 4 * Sample;
        for (int i = 0; i < count; ++i, row += Pixel) {
            if constexpr (Sample == 1) {
                uint32_t bytes;
                std::memcpy(&bytes, row, sizeof(bytes));
                bytes = __builtin_bswap32(bytes);
                rgb[i] = HasAlpha ? std::rotr(bytes, 8) : Opaque | bytes >> 8;
            } else {
                const uint32_t alpha = HasAlpha ? row[3 * Sample] : 255;
                rgb[i] = alpha << 24 | row[0] << 16 | row[Sample] << 8 | row[2 * Sample];
            }
        }
    }

    void ReadBits(const uint8_t* row, uint32_t* rgb, int count) const {
        const int depth = header_.depth;
        const int mask = (1 << depth) - 1;
        for (int i = 0; i < count; ++i) {
            const int bit = i * depth;
            rgb[i] = colours_[row[bit / 8] >> (8 - depth - bit % 8) & mask];
        }
    }

    const PngHeader& header_;
    std::array<uint32_t, 256> colours_ = {};
    // Bytes of the transparent colour, in the form in which the file stores pixels. Empty if no colour is
    // transparent.
    std::vector<uint8_t> openPixel_;
};

/// Reads the rows of a picture: decompresses them and reverses their filters. An interlaced picture is stored
/// in seven passes; this class reads one of them.
class PassRows {
public:
    PassRows(const PngHeader& header, UnpackedRows& rows, uint32_t width)
        : rows_(rows), rowSize_(header.BytesPerPixelRow(width)),
          pixelSize_(std::max(1, header.BitsPerPixel() / 8)), current_(rowSize_ + RowSlack),
          above_(rowSize_ + RowSlack) {}

    size_t BytesPerPixelRow() const { return rowSize_; }
    const uint8_t* Next() {
        std::swap(current_, above_);
        const uint8_t* row = rows_.Take(rowSize_ + 1);
        if (!UnfilterRow(row[0], row + 1, above_.data(), current_.data(), rowSize_, pixelSize_))
            throw EPngError("Invalid Filter Method");
        return current_.data();
    }

private:
    UnpackedRows& rows_;
    const size_t rowSize_;
    const int pixelSize_;
    std::vector<uint8_t> current_;
    std::vector<uint8_t> above_;
};

void DecodeInOrder(const PngFile& file, UnpackedRows& rows, const ColourProfile& profile,
                   PictureWriter& writer) {
    const PngHeader& header = file.Header();
    const SampleReader reader(file);
    PassRows pass(header, rows, header.width);
    std::vector<uint32_t> rgb(header.width);
    for (uint32_t y = 0; y < header.height; ++y) {
        reader.Read(pass.Next(), rgb.data(), static_cast<int>(header.width));
        profile.Convert(rgb.data(), static_cast<int>(header.width));
        writer.WriteRow(static_cast<int>(y), rgb.data());
    }
}

struct InterlacePass {
    uint32_t firstRow, firstColumn, rowStep, columnStep;
};
constexpr InterlacePass Passes[] = {{0, 0, 8, 8}, {0, 4, 8, 8}, {4, 0, 8, 4}, {0, 2, 4, 4},
                                    {2, 0, 4, 2}, {0, 1, 2, 2}, {1, 0, 2, 1}};

/// Reads an interlaced picture, which is stored in seven passes with increasing resolution. Stores the
/// samples of all passes and combines them into rows at the end.
void DecodeInterlaced(const PngFile& file, UnpackedRows& rows, const ColourProfile& profile,
                      PictureWriter& writer) {
    const PngHeader& header = file.Header();
    struct Samples {
        std::vector<uint8_t> bytes;
        size_t rowSize = 0;
        int columns = 0;
    };
    std::array<Samples, std::size(Passes)> samples;
    for (size_t i = 0; i < std::size(Passes); ++i) {
        const InterlacePass& pass = Passes[i];
        if (pass.firstRow >= header.height || pass.firstColumn >= header.width) continue;
        const uint32_t columns = (header.width - pass.firstColumn + pass.columnStep - 1) / pass.columnStep;
        PassRows reader(header, rows, columns);
        samples[i].columns = static_cast<int>(columns);
        samples[i].rowSize = reader.BytesPerPixelRow();
        for (uint32_t y = pass.firstRow; y < header.height; y += pass.rowStep) {
            const uint8_t* row = reader.Next();
            samples[i].bytes.insert(samples[i].bytes.end(), row, row + reader.BytesPerPixelRow());
        }
    }

    for (Samples& pass : samples) pass.bytes.resize(pass.bytes.size() + RowSlack);
    const SampleReader reader(file);
    std::vector<uint32_t> part(header.width);
    std::vector<uint32_t> rgb(header.width);
    for (uint32_t y = 0; y < header.height; ++y) {
        for (size_t i = 0; i < std::size(Passes); ++i) {
            const InterlacePass& pass = Passes[i];
            if (y % pass.rowStep != pass.firstRow || samples[i].columns == 0) continue;
            reader.Read(samples[i].bytes.data() + y / pass.rowStep * samples[i].rowSize, part.data(),
                        samples[i].columns);
            for (int x = 0; x < samples[i].columns; ++x)
                rgb[pass.firstColumn + x * pass.columnStep] = part[x];
        }
        profile.Convert(rgb.data(), static_cast<int>(header.width));
        writer.WriteRow(static_cast<int>(y), rgb.data());
    }
}

/// Throws an error if the picture cannot be complete, because the header states a much too large size.
/// Compression reduces data to 1/1032 at most, so the compressed data would have to be longer.
void CheckPromise(const PngFile& file) {
    const PngHeader& header = file.Header();
    const uint64_t rowSize = header.BytesPerPixelRow(header.width);
    if (rowSize > file.ImageData().size() * 1032 || rowSize * header.height > file.ImageData().size() * 1032)
        throw EPngError(file.IncompleteFileError());
}

} // namespace

Bitmap& PngDecoder::Decode(VeltroFile& stream, Bitmap& target, const std::stop_token& stop) {
    const PngFile file(stream);
    const PngHeader& header = file.Header();
    CheckPromise(file);
    UnpackedRows rows(file, stop);
    PictureWriter writer(
        target, static_cast<int>(header.width), static_cast<int>(header.height), PictureWriter::Keep::Last,
        file.HasTransparency() ? PictureWriter::FourthByte::Coverage : PictureWriter::FourthByte::Unused);
    const std::vector<uint8_t> icc =
        target.GetBytesPerPixel() == 1 ? std::vector<uint8_t>() : file.ReadProfile();
    const ColourProfile profile = icc.empty() ? ColourProfile() : ColourProfile(icc, target.GetFileName());
    if (header.interlaced)
        DecodeInterlaced(file, rows, profile, writer);
    else
        DecodeInOrder(file, rows, profile, writer);
    rows.Finish();
    if (file.HasMoreImageData()) throw EPngError("Image Contains Multiple Data Segments");
    return target;
}

bool PngDecoder::ReadSize(VeltroFile& file, int& width, int& height) {
    try {
        file.Seek(0, VeltroFile::FromStart);
        const PngHeader header = PngFile::ReadHeader(file);
        width = static_cast<int>(header.width);
        height = static_cast<int>(header.height);
        return true;
    } catch (const std::exception&) {
        throw veltroFileException("failed to load png file");
    }
}

} // namespace ambrel
