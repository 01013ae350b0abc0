#include "engine/display/metafile/Metafile.h"

#include "engine/display/metafile/MetafileRecord.h"
#include "engine/host/files/WholeFile.h"

namespace ambrel {

std::unique_ptr<Metafile> Metafile::Read(std::vector<uint8_t> bytes) {
    std::unique_ptr<Metafile> metafile(new Metafile);
    metafile->bytes_ = std::move(bytes);
    if (metafile->ReadEnhancedHeader() || metafile->ReadStandardHeader(0) || metafile->ReadPlaceableHeader())
        return metafile;
    return nullptr;
}

bool Metafile::ReadEnhancedHeader() {
    constexpr uint32_t Signature = 0x464D4520; // the text " EMF" as a number
    const MetafileRecord header(bytes_);
    if (header.At<uint32_t>(0) != 1 || header.At<uint32_t>(40) != Signature) return false;
    const double left = header.At<int32_t>(24);
    const double top = header.At<int32_t>(28);
    width_ = header.At<int32_t>(32) - header.At<int32_t>(24);
    height_ = header.At<int32_t>(36) - header.At<int32_t>(28);
    const double across = header.At<int32_t>(72) / (header.At<int32_t>(80) * 100.0);
    const double down = header.At<int32_t>(76) / (header.At<int32_t>(84) * 100.0);
    if (width_ < 1 || height_ < 1 || !(across > 0) || !(down > 0)) return false;
    frame_ = Rect(left * across, top * down, width_ * across, height_ * down);
    enhanced_ = true;
    return true;
}

bool Metafile::ReadStandardHeader(size_t start) {
    constexpr size_t HeaderSize = 18;
    if (bytes_.size() < start + HeaderSize) return false;
    const MetafileRecord header{std::span<const uint8_t>(bytes_).subspan(start)};
    const auto kind = header.At<uint16_t>(0);
    if ((kind != 1 && kind != 2) || header.At<uint16_t>(2) != HeaderSize / 2) return false;
    records_ = start + HeaderSize;
    return true;
}

bool Metafile::ReadPlaceableHeader() {
    constexpr uint32_t Key = 0x9AC6CDD7;
    constexpr size_t HeaderSize = 22;
    constexpr int HundredthsPerInch = 2540;
    const MetafileRecord header(bytes_);
    if (bytes_.size() < HeaderSize || header.At<uint32_t>(0) != Key || !ReadStandardHeader(HeaderSize))
        return false;
    const int left = header.At<int16_t>(6);
    const int top = header.At<int16_t>(8);
    const int width = header.At<int16_t>(10) - left;
    const int height = header.At<int16_t>(12) - top;
    const int unitsPerInch = header.At<uint16_t>(14);
    if (unitsPerInch == 0 || width == 0 || height == 0) return false;
    width_ = width * HundredthsPerInch / unitsPerInch;
    height_ = height * HundredthsPerInch / unitsPerInch;
    frame_ = Rect(left, top, width, height);
    return true;
}

void Metafile::Play(Bitmap& bitmap, const Rect& area) const {
    BitmapLock lock(bitmap);
    if (!lock) return;
    const auto records = std::span<const uint8_t>(bytes_).subspan(records_);
    if (enhanced_) {
        MetafileCanvas canvas(bitmap, area, frame_);
        PlayEnhancedMetafile(records, canvas);
        return;
    }
    // The drawing commands can choose any coordinate system, but the whole drawing is always scaled to a
    // square with sides of length 1. So show this square.
    MetafileCanvas canvas(bitmap, area, Rect(0, 0, 1, 1));
    canvas.state.windowOrigin = {frame_.x, frame_.y};
    canvas.state.windowExtent = {frame_.width, frame_.height};
    PlayWindowsMetafile(records, canvas);
}

std::unique_ptr<Metafile> LoadMetafile(const WString& name) {
    const auto bytes = ReadWholeFile(name);
    return bytes ? Metafile::Read(*bytes) : nullptr;
}

} // namespace ambrel
