#include "engine/display/Bank.h"
#include "engine/display/Bitmap.h"
#include "engine/display/PixelRows.h"
#include "engine/display/files/ColourProfile.h"
#include "engine/display/files/GraphicsException.h"
#include "engine/display/files/JpegReader.h"
#include "engine/display/files/PictureFilters.h"
#include "engine/display/files/PictureWriter.h"
#include "engine/display/files/PngDecoder.h"
#include "engine/display/files/PngWriter.h"
#include "engine/display/metafile/Metafile.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "platform/Processes.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <future>

namespace ambrel {

namespace {

/// Searches for a picture file and changes `name` to its path. Names such as "::RESOURCE:219" mean built-in
/// pictures, which need no search.
bool Resolve(WString& name) {
    return !name.IsEmpty() && (name.StartsWith(u"::") || SearchForFile(name, true));
}

enum class PictureKind { Png, Jpeg, Gif, Other };

/// Recognises the picture format by the contents of the file, because extensions are often wrong.
PictureKind KindOf(VeltroFile& file) {
    uint8_t start[4] = {};
    file.ReadBytes(start, sizeof(start));
    file.Seek(0, VeltroFile::FromStart);
    if (start[0] == 0x89 && start[1] == 'P' && start[2] == 'N' && start[3] == 'G') return PictureKind::Png;
    if (std::memcmp(start, "GIF8", sizeof(start)) == 0) return PictureKind::Gif;
    return start[0] == 0xFF && start[1] == 0xD8 && start[2] == 0xFF ? PictureKind::Jpeg : PictureKind::Other;
}

struct RawSize {
    int width;
    int height;
};

/// Returns the size of a raw picture, a file that contains only grey levels. Such a file does not state its
/// size, so the size is found by the length of the file. Returns null for other lengths.
const RawSize* RawSizeOf(int64_t length) {
    static constexpr RawSize sizes[] = {{640, 400},  {640, 480},   {800, 600},
                                        {1024, 768}, {1280, 1024}, {1600, 1200}};
    const auto found = std::find_if(std::begin(sizes), std::end(sizes), [&](const RawSize& size) {
        return int64_t(size.width) * size.height == length;
    });
    return found == std::end(sizes) ? nullptr : found;
}

bool LoadRaw(Bitmap& bitmap, VeltroFile& file, bool resize) {
    const RawSize* known = RawSizeOf(static_cast<int64_t>(file.GetSize()));
    const RawSize size = known ? *known : RawSize{640, 480};
    if (resize && !bitmap.SetSize(size.width, size.height)) return false;
    BitmapLock lock(bitmap);
    if (!lock) return false;
    PictureWriter writer(bitmap, size.width, size.height, PictureWriter::Keep::First);
    std::vector<uint8_t> grey(size.width);
    std::vector<uint32_t> rgb(size.width);
    for (int y = 0; y < size.height; ++y) {
        // If the file is too short, the missing part of the picture is black.
        std::fill(grey.begin() + file.ReadBytes(grey.data(), grey.size()), grey.end(), 0);
        ReadRow(PixelFormat::StandardFormatForBits(8), grey.data(), rgb.data(), size.width);
        writer.WriteRow(y, rgb.data());
    }
    return true;
}

bool LoadDrawing(Bitmap& bitmap, const WString& name, bool resize) {
    // Vector drawings have no size in pixels, so use a default size.
    if (resize && !bitmap.SetSize(640, 480)) return false;
    const auto metafile = LoadMetafile(name);
    if (!metafile) {
        LogPrintfLn("failed to load wmf image file");
        return false;
    }
    // Use DrawWithTransparency, so that the parts of the picture in which nothing is drawn become
    // transparent.
    bitmap.DrawWithTransparency(
        [&] { metafile->Play(bitmap, Rect(0, 0, bitmap.GetWidth(), bitmap.GetHeight())); });
    return true;
}

bool DecodePng(Bitmap& bitmap, VeltroFile& file, bool resize, const std::stop_token& stop = {}) {
    PngDecoder decoder;
    int width;
    int height;
    if (resize && !(decoder.ReadSize(file, width, height) && bitmap.SetSize(width, height))) return false;
    file.Seek(0, VeltroFile::FromStart);
    BitmapLock lock(bitmap);
    if (!lock) return false;
    decoder.Decode(file, bitmap, stop);
    return true;
}

bool LoadPng(Bitmap& bitmap, VeltroFile& file, bool resize) {
    try {
        return DecodePng(bitmap, file, resize);
    } catch (const std::logic_error& error) {
        LogPrintfLn("failed to load png image: %hs", error.what());
        return false;
    }
}

bool ReadPngSize(VeltroFile& file, int& width, int& height) {
    try {
        return PngDecoder().ReadSize(file, width, height);
    } catch (const veltroFileException&) {
        return false;
    }
}

/// Reads the size of the whole GIF picture. The first frame may be smaller.
bool ReadGifSize(VeltroFile& file, int& width, int& height) {
    constexpr size_t signature = 6;
    if (file.RemainingBytes() < signature + 2 * sizeof(uint16_t)) return false;
    file.Seek(signature, VeltroFile::FromStart);
    width = file.Read<uint16_t>();
    height = file.Read<uint16_t>();
    return width > 0 && height > 0;
}

/// Reads the size of a PNG, JPEG or GIF picture. Returns false for all other formats.
bool ReadSize(VeltroFile& file, int& width, int& height) {
    file.Seek(0, VeltroFile::FromStart);
    switch (KindOf(file)) {
    case PictureKind::Png: return ReadPngSize(file, width, height);
    case PictureKind::Jpeg: return ReadJPEGSize(file, width, height);
    case PictureKind::Gif: return ReadGifSize(file, width, height);
    default: return false;
    }
}

/// Calls `read`, a function of the plug-in, on another thread, because it cannot be interrupted. If the
/// program must end and `read` takes too long, ends the program at once.
template <typename Read>
auto ReadUnlessEnded(Read read) {
    if (platform::IsEndRequested()) return decltype(read()){};
    // If no thread can be started, std::async runs the function on this thread.
    auto result = std::async(read);
    constexpr auto look = std::chrono::milliseconds(20);
    constexpr int mostLooks = 25;
    for (int looks = 0; result.wait_for(look) == std::future_status::timeout;)
        if (platform::IsEndRequested() && ++looks > mostLooks) platform::ExitImmediately(EXIT_SUCCESS);
    try {
        return result.get();
    } catch (const std::bad_alloc&) {
        // There was not enough memory on the other thread. Try again on this one, because only this thread
        // may free unneeded pictures.
        return read();
    }
}

/// Converts a picture that the plug-in has loaded to the colours of the screen.
void ConvertColours(PicturePort& filters, FIBITMAP* image, const ColourProfile& profile) {
    const int depth = filters.GetBitsPerPixel(image), width = filters.GetWidth(image);
    if (profile.HasNoEffect() || depth < 24) return;
    const PixelFormat& format = PixelFormat::StandardFormatForBits(depth);
    std::vector<uint32_t> rgb(width);
    for (int y = 0; y < filters.GetHeight(image); ++y) {
        uint8_t* row = filters.GetScanLine(image, y);
        if (depth == 32) {
            profile.Convert(reinterpret_cast<uint32_t*>(row), width); // leaves the opacity unchanged
            continue;
        }
        ReadRow(format, row, rgb.data(), width);
        profile.Convert(rgb.data(), width);
        WriteRow(format, row, rgb.data(), width);
    }
}

bool LoadThroughFilters(Bitmap& bitmap, const WString& name, bool resize, const ColourProfile& profile) {
    PicturePort* filters = PictureFormatPlugIn();
    if (!filters) return false;
    const PicturePort::Loaded loaded = ReadUnlessEnded([&] { return filters->LoadImage(name); });
    if (!loaded.image) {
        LogPrintfLn("Bitmap::Load() - failed to load bitmap \"%s\", no transport map",
                    PathOrNameForDisplay(name));
        LogPrintfLn("no tm");
        return false;
    }
    ConvertColours(*filters, loaded.image, profile);
    const bool copied =
        (!resize || bitmap.SetSize(filters->GetWidth(loaded.image), filters->GetHeight(loaded.image))) &&
        bitmap.CopyFromTransMap(loaded.image);
    if (loaded.source)
        filters->ReleaseSource(loaded.source);
    else
        filters->Unload(loaded.image);
    return copied;
}

/// Calls `read` and returns its result. Returns false if reading fails, e.g. because a disc is scratched,
/// another program is still writing the file, or the picture is larger than the memory.
template <typename Read>
bool ReadUnlessBroken(const WString& name, Read read) {
    try {
        return read();
    } catch (const veltroFileException& error) {
        LogPrintfLn("The picture %s cannot be read: %hs", PathOrNameForDisplay(name), error.what());
    } catch (const std::bad_alloc&) {
        LogPrintfLn("The picture %s finds no room in memory", PathOrNameForDisplay(name));
    }
    return false;
}

/// Returns the colour profile of a picture file. Returns an empty one for bitmaps with 8 bits per pixel,
/// because they do not contain colours, but control a transition between two pictures.
ColourProfile ProfileOf(VeltroFile& file, const Bitmap& bitmap) {
    return bitmap.GetBytesPerPixel() == 1 ? ColourProfile()
                                          : ColourProfile::ReadProfileOfPicture(file, bitmap.GetFileName());
}

bool LoadFound(Bitmap& bitmap, const WString& name, bool resize) {
    if (IsDrawingExtension(name)) return LoadDrawing(bitmap, name, resize);
    const auto file = OpenFileByName(name, VeltroFile::Reading);
    if (!file) return false;
    if (name.HasExtension("raw")) return LoadRaw(bitmap, *file, resize);
    switch (KindOf(*file)) {
    case PictureKind::Png:
        if (LoadPng(bitmap, *file, resize)) return true;
        break;
    case PictureKind::Jpeg:
        if (LoadJPEG(bitmap, *file, resize)) return true;
        LogPrintfLn("failed to load jpg image");
        break;
    case PictureKind::Gif:
    case PictureKind::Other: break;
    }
    int width, height;
    // If there is not enough memory for a bitmap of this size, do not try the plug-in either.
    if (resize && ReadSize(*file, width, height) && !bitmap.SetSize(width, height)) return false;
    // The picture is damaged or has another format. Try the plug-in, because it also reads slightly damaged
    // files.
    return LoadThroughFilters(bitmap, name, resize, ProfileOf(*file, bitmap));
}

std::vector<uint8_t> ReadFile(const WString& name) {
    DiskFile file(name, VeltroFile::Reading);
    return file.ReadBlock(file.GetSize());
}

void WriteThroughFilters(const Bitmap& bitmap, const WString& name) {
    const bool isSeeThrough = bitmap.HasPixelOpacity();
    if (isSeeThrough && !name.HasExtension("tif") && !name.HasExtension("tiff")) {
        // Only TIFF files are saved with transparency. For other formats, draw the picture on white.
        Bitmap onWhite;
        if (!onWhite.Create({.width = bitmap.GetWidth(), .height = bitmap.GetHeight()}))
            throw veltroFileException("There is no memory for the picture");
        onWhite.FillRect(Rect(0, 0, bitmap.GetWidth(), bitmap.GetHeight()), Colour(255, 255, 255));
        onWhite.CopyConverted(bitmap);
        return WriteThroughFilters(onWhite, name);
    }
    PicturePort* filters = PictureFormatPlugIn();
    if (!filters) throw veltroFileException("The plug-in for this kind of picture is missing");
    FIBITMAP* image = filters->Allocate(bitmap.GetWidth(), bitmap.GetHeight(), isSeeThrough ? 32 : 24);
    if (!image) throw veltroFileException("There is no memory for the picture");
    // The plug-in does not report errors of the disk. So it writes a temporary file, which is then copied to
    // the final file.
    const WString reserved = MakeTempFileName(), converted = reserved + GetPathExtension(name);
    const bool saved = bitmap.CopyToTransMap(image) && filters->SaveImage(converted, image);
    filters->Unload(image);
    const auto tidy = [&] {
        DeleteFileForced(converted);
        DeleteFileForced(reserved);
    };
    try {
        if (!saved)
            throw veltroFileException("The picture could not be converted, or there is no room for "
                                      "temporary files");
        const std::vector<uint8_t> bytes = ReadFile(converted);
        DiskFile file(name, VeltroFile::Writing);
        file.WriteExact(bytes.data(), bytes.size());
        file.Close();
    } catch (...) {
        tidy();
        throw;
    }
    tidy();
}

} // namespace

bool Bitmap::Load(const WString& name, bool resizeToImage) {
    const CallTrace trace("Bitmap::Load()", this);
    WString found = name;
    if (!Resolve(found)) return false;
    liesInFile_ = false;
    reduction_ = 1;
    reduced_.reset();
    return ReadUnlessBroken(found, [&] { return LoadFound(*this, found, resizeToImage); });
}

bool Bitmap::LoadInBackground(const WString& name, int64_t mostBytes, const std::stop_token& stop) {
    if (IsDrawingExtension(name) || name.HasExtension("raw"))
        // The format can only be recognised by the extension, not by the contents. Such pictures are loaded
        // on the main thread.
        return false;
    try {
        DiskFile file(name, VeltroFile::Reading);
        int width, height;
        constexpr int64_t BytesPerPixel = 4;
        if (!ReadSize(file, width, height)) return false;
        file.Seek(0, VeltroFile::FromStart);
        const bool isPng = KindOf(file) == PictureKind::Png;
        const int reduction = isPng ? 1 : ReductionFactorForSize(width, height);
        if (width / reduction * BytesPerPixel * (height / reduction) > mostBytes) return false;
        return isPng ? DecodePng(*this, file, true, stop) : LoadJPEG(*this, file, true, stop);
    } catch (const std::exception&) {
        return false;
    }
}

bool Bitmap::LoadFromBank(const Bank& bank, int row, int column) {
    return bank.CopyItem(*this, row, column);
}

void Bitmap::Write(const WString& name) const {
    if (HasLostPixels()) throw veltroFileException("There is no picture");
    if (!name.HasExtension("png")) return WriteThroughFilters(*this, name);
    DiskFile file(name, VeltroFile::Writing);
    WritePng(file, *this);
    file.Close();
}

bool Bitmap::Save(WString& name) const {
    const CallTrace trace("Bitmap::Save()", this);
    if (name.IsEmpty()) name = AskForPictureName();
    if (name.IsEmpty()) return false;
    try {
        Write(name);
        return true;
    } catch (const veltroFileException& error) {
        LogPrintfLn("\"%s\": %hs", PathOrNameForDisplay(name), error.what());
        LogError("failed to save bitmap");
        return false;
    }
}

bool Bitmap::GetBitmapSize(const WString& name, int& width, int& height) {
    WString found = name;
    if (!Resolve(found)) return false;
    const auto file = OpenFileByName(found, VeltroFile::Reading);
    if (!file) return false;
    if (found.HasExtension("raw")) {
        const RawSize* size = RawSizeOf(static_cast<int64_t>(file->GetSize()));
        if (!size) return false;
        width = size->width;
        height = size->height;
        return true;
    }
    if (ReadUnlessBroken(found, [&] { return ReadSize(*file, width, height); })) return true;
    PicturePort* filters = PictureFormatPlugIn();
    return filters && ReadUnlessEnded([&] { return filters->GetImageSize(found, width, height); });
}

bool Bitmap::IsReadableWithoutPlugIn(const WString& name) {
    if (IsDrawingExtension(name)) return LoadMetafile(name) != nullptr;
    const auto file = OpenFileByName(name, VeltroFile::Reading);
    if (!file) return false;
    if (name.HasExtension("raw")) return true;
    // Try to decode the whole picture if it is a PNG file. Some files have a valid header, but are damaged
    // further on, and only the plug-in can read them.
    return ReadUnlessBroken(name, [&] {
        Bitmap whole;
        const PictureKind kind = KindOf(*file);
        return kind == PictureKind::Png ? LoadPng(whole, *file, true)
                                        : kind == PictureKind::Jpeg && CanDecodeColours(*file);
    });
}

bool Bitmap::CopyFromTransMap(FIBITMAP* image) {
    PicturePort* filters = PictureFormatPlugIn();
    if (!image || !filters) {
        LogPrintfLn("no FIBITMAP");
        return false;
    }
    BitmapLock lock(*this);
    if (!lock) {
        LogPrintfLn("failed to lock bitmap for conversion");
        return false;
    }
    const bool seeThrough = GetBytesPerPixel() != 1 && filters->GetBitsPerPixel(image) == 32;
    FIBITMAP* converted = seeThrough                ? nullptr
                          : GetBytesPerPixel() == 1 ? filters->ConvertTo8Bits(image)
                                                    : filters->ConvertTo24Bits(image);
    FIBITMAP* picture = converted ? converted : image;
    const int width = filters->GetWidth(picture);
    const int height = filters->GetHeight(picture);
    const PixelFormat& format = PixelFormat::StandardFormatForBits(filters->GetBitsPerPixel(picture));
    PictureWriter writer(*this, width, height, PictureWriter::Keep::First,
                         seeThrough ? PictureWriter::FourthByte::Coverage
                                    : PictureWriter::FourthByte::Unused);
    std::vector<uint32_t> rgb(width);
    for (int y = 0; y < height; ++y) {
        if (platform::IsEndRequested()) break;
        const uint8_t* row = filters->GetScanLine(picture, height - 1 - y);
        if (seeThrough)
            std::memcpy(rgb.data(), row, rgb.size() * sizeof(uint32_t));
        else
            ambrel::ReadRow(format, row, rgb.data(), width);
        writer.WriteRow(y, rgb.data());
    }
    if (converted) filters->Unload(converted);
    return true;
}

bool Bitmap::CopyToTransMap(FIBITMAP* image) const {
    PicturePort* filters = PictureFormatPlugIn();
    if (!image || !filters) {
        LogPrintfLn("no FIBITMAP");
        return false;
    }
    if (HasLostPixels()) return false;
    const int height = filters->GetHeight(image);
    const int width = std::min(width_, filters->GetWidth(image));
    const int depth = filters->GetBitsPerPixel(image);
    std::vector<uint32_t> rgb(width_);
    for (int y = 0; y < std::min(height_, height); ++y) {
        ReadRow(y, rgb.data());
        uint8_t* row = filters->GetScanLine(image, height - 1 - y);
        WriteRow(PixelFormat::StandardFormatForBits(depth), row, rgb.data(), width);
        for (int x = 0; depth == 32 && x < width; ++x)
            row[4 * x + 3] = HasPixelOpacity() ? GetPixelOpacityRow(y)[x] : 255;
    }
    return true;
}

} // namespace ambrel
