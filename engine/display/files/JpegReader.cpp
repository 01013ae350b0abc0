#include "engine/display/files/JpegReader.h"

#include "engine/display/files/ColourProfile.h"
#include "engine/display/files/PictureWriter.h"
#include "platform/Processes.h"

#include <algorithm>
#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <jpeglib.h>
#include <memory>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

/// Uses the C library libjpeg. After an error, the library leaves its functions with longjmp, which does not
/// call destructors. So functions that call setjmp must not have local objects with destructors.
class JpegDecompressor {
public:
    explicit JpegDecompressor(VeltroFile& file, const std::stop_token& stop = {}, uint64_t most = UINT64_MAX)
        : bytes_(file.ReadBlock(std::min(most, file.RemainingBytes()))), stop_(stop) {
        jpeg_.err = jpeg_std_error(&errors_);
        errors_.error_exit = [](j_common_ptr jpeg) {
            std::longjmp(static_cast<JpegDecompressor*>(jpeg->client_data)->failed_, 1);
        };
        errors_.emit_message = [](j_common_ptr, int) {};
        errors_.output_message = [](j_common_ptr) {};
        jpeg_.client_data = this;
    }
    ~JpegDecompressor() {
        jpeg_destroy_decompress(&jpeg_);
        std::free(profile_);
    }
    JpegDecompressor(const JpegDecompressor&) = delete;
    JpegDecompressor& operator=(const JpegDecompressor&) = delete;

    bool ReadHeader() {
        if (bytes_.size() < 3 || bytes_[0] != 0xFF || bytes_[1] != 0xD8 || bytes_[2] != 0xFF) return false;
        if (setjmp(failed_)) return false;
        jpeg_create_decompress(&jpeg_);
        jpeg_.client_data = this;
        jpeg_mem_src(&jpeg_, bytes_.data(), bytes_.size());
        jpeg_save_markers(&jpeg_, ExifMarker, 0xFFFF);
        jpeg_save_markers(&jpeg_, ProfileMarker, 0xFFFF);
        jpeg_read_header(&jpeg_, TRUE);
        jpeg_calc_output_dimensions(&jpeg_);
        return true;
    }

    /// Reduces the picture to 1/reduction of its width and height while decompressing.
    void Reduce(int reduction) {
        jpeg_.scale_num = 1;
        jpeg_.scale_denom = reduction;
        jpeg_calc_output_dimensions(&jpeg_);
    }

    /// True if the picture is stored in several passes, e.g. each with more details than the previous one.
    bool HasSeveralPasses() { return jpeg_has_multiple_scans(&jpeg_); }
    /// True if the picture contains the printing colours CMYK instead of RGB.
    bool HasInks() const { return jpeg_.jpeg_color_space == JCS_CMYK || jpeg_.jpeg_color_space == JCS_YCCK; }
    /// True if 255 means no ink and 0 means full ink, as in all files with the marker of Adobe programs.
    bool HasInvertedInks() const { return jpeg_.saw_Adobe_marker; }

    /// Starts decompression. If `givesInks` is true, pictures with printing colours (CMYK) are returned
    /// without conversion, because the caller needs a colour profile to convert them. Otherwise, they are
    /// refused.
    bool Start(bool givesInks = false) {
        if (setjmp(failed_)) return false;
        jpeg_.out_color_space = givesInks ? JCS_CMYK : JCS_EXT_BGRX;
        jpeg_.mem->max_memory_to_use = MostMemory;
        progress_.progress_monitor = [](j_common_ptr jpeg) {
            const auto& self = *static_cast<JpegDecompressor*>(jpeg->client_data);
            if (self.jpeg_.input_scan_number > MostPasses || self.stop_.stop_requested() ||
                platform::IsEndRequested())
                jpeg->err->error_exit(jpeg);
        };
        jpeg_.progress = &progress_;
        jpeg_start_decompress(&jpeg_);
        return true;
    }

    std::span<const uint8_t> Exif() const {
        const jpeg_marker_struct* marker = jpeg_.marker_list;
        while (marker && (marker->marker != ExifMarker || marker->data_length < 4 ||
                          std::memcmp(marker->data, "Exif", 4) != 0))
            marker = marker->next;
        return marker ? std::span<const uint8_t>(marker->data, marker->data_length)
                      : std::span<const uint8_t>();
    }
    PictureTurn Turn() const { return PictureTurn::FromExif(Exif()); }
    /// Returns the ICC colour profile of the picture, empty if there is none.
    std::span<const uint8_t> Profile() {
        if (setjmp(failed_) || !jpeg_read_icc_profile(&jpeg_, &profile_, &profileSize_)) return {};
        return {profile_, profileSize_};
    }

    int Width() const { return static_cast<int>(jpeg_.output_width); }
    int Height() const { return static_cast<int>(jpeg_.output_height); }

    bool ReadRow(uint32_t* rgb) {
        if (setjmp(failed_)) return false;
        auto* row = reinterpret_cast<JSAMPLE*>(rgb);
        return jpeg_read_scanlines(&jpeg_, &row, 1) == 1;
    }

private:
    static constexpr int ExifMarker = JPEG_APP0 + 1, ProfileMarker = JPEG_APP0 + 2;
    // Largest number of passes over the picture, each of which refines it. Files with more passes are
    // refused, because each pass can take seconds.
    static constexpr int MostPasses = 200;
    static constexpr long MostMemory = 1L << 30;

    std::vector<uint8_t> bytes_;
    jpeg_decompress_struct jpeg_ = {};
    jpeg_error_mgr errors_;
    jpeg_progress_mgr progress_ = {};
    JOCTET* profile_ = nullptr;
    unsigned profileSize_ = 0;
    const std::stop_token stop_;
    std::jmp_buf failed_;
};

/// Returns the colour profile of the picture. Returns an empty one if the target has 8 bits per pixel,
/// because it does not contain colours then, but controls a transition between two pictures.
ColourProfile ProfileOf(JpegDecompressor& jpeg, const Bitmap& target) {
    if (target.GetBytesPerPixel() == 1) return {};
    const std::span<const uint8_t> icc = jpeg.Profile();
    if (jpeg.HasInks())
        return ColourProfile::CmykProfileForPicture(icc, jpeg.HasInvertedInks(), target.GetFileName());
    if (!icc.empty()) return {icc, target.GetFileName()};
    return ColourProfile::IsAdobeRgb(jpeg.Exif()) ? ColourProfile::AdobeRgbColourProfile(target.GetFileName())
                                                  : ColourProfile();
}

/// Reads only the start of the file, up to the end of the header. Returns null if the file has no valid
/// header.
std::unique_ptr<JpegDecompressor> ReadStart(VeltroFile& file) {
    // If the header does not end in the first 128 KB, e.g. after a long comment, try 1 MB, and then the whole
    // file.
    constexpr uint64_t usual = 128 << 10, rare = 1 << 20;
    for (const uint64_t most : {usual, rare, UINT64_MAX}) {
        file.Seek(0, VeltroFile::FromStart);
        auto jpeg = std::make_unique<JpegDecompressor>(file, std::stop_token(), most);
        if (jpeg->ReadHeader()) return jpeg;
    }
    return nullptr;
}

} // namespace

bool LoadJPEG(Bitmap& target, VeltroFile& file, bool resize, const std::stop_token& stop) {
    JpegDecompressor jpeg(file, stop);
    if (!jpeg.ReadHeader()) return false;
    const PictureTurn turn = jpeg.Turn();
    int width = jpeg.Width(), height = jpeg.Height();
    if (turn.SwapsWidthAndHeight()) std::swap(width, height);
    const int reduction = target.ReductionFactorForSize(width, height);
    jpeg.Reduce(reduction);
    width = jpeg.Width(), height = jpeg.Height();
    if (turn.SwapsWidthAndHeight()) std::swap(width, height);
    if (resize && !target.SetSize(width, height)) return false;
    const ColourProfile profile = ProfileOf(jpeg, target);
    if (!jpeg.Start(jpeg.HasInks() && !profile.HasNoEffect())) return false;
    target.SetRotatedInFile(turn.SwapsWidthAndHeight());
    target.SetReductionFactor(reduction);
    BitmapLock lock(target);
    if (!lock) return false;
    PictureWriter writer(target, jpeg.Width(), jpeg.Height(), PictureWriter::Keep::Last,
                         PictureWriter::FourthByte::Unused, turn);
    std::vector<uint32_t> rgb(jpeg.Width());
    for (int y = 0; y < jpeg.Height(); ++y) {
        if (platform::IsEndRequested() || !jpeg.ReadRow(rgb.data())) return false;
        profile.Convert(rgb.data(), jpeg.Width());
        writer.WriteRow(y, rgb.data());
    }
    return true;
}

bool CanDecodeColours(VeltroFile& file) {
    const auto start = ReadStart(file);
    if (!start) return false;
    if (!start->HasSeveralPasses()) return start->Start();
    // Each pass can be damaged, so read the whole file.
    file.Seek(0, VeltroFile::FromStart);
    JpegDecompressor jpeg(file);
    return jpeg.ReadHeader() && jpeg.Start();
}

bool ReadJPEGSize(VeltroFile& file, int& width, int& height) {
    const auto jpeg = ReadStart(file);
    if (!jpeg) return false;
    width = jpeg->Width();
    height = jpeg->Height();
    if (jpeg->Turn().SwapsWidthAndHeight()) std::swap(width, height);
    return true;
}

} // namespace ambrel
