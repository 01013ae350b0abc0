#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/plugins/Plugin.h"
#include "platform/media/LazyLibav.h"
#include "plugins/pictureport/Picture.h"
#include "plugins/pictureport/PictureEncoder.h"
#include "plugins/pictureport/PictureReader.h"

#include <cstring>

namespace ambrel {

namespace {

/// Returns the extension in lower case and without dot.
WString ExtensionOf(const WString& file) {
    WString extension;
    file.GetExtension(extension);
    return extension.Lowered();
}

Picture ReadFile(const WString& name, int least = 0) {
    if (!platform::HasLibav()) return nullptr;
    try {
        const auto file = OpenFileByName(name, VeltroFile::Reading);
        if (!file) return nullptr;
        return ReadPicture(file->ReadBlock(file->RemainingBytes()), ExtensionOf(name), least);
    } catch (const std::exception&) {
        return nullptr; // exceptions must not leave a plug-in
    }
}

class PicturePortPlugin final : public PicturePort {
public:
    double GetVersion() const override { return LeastVersion; }
    bool Initialise(const WString&) override { return true; }
    void Release() override {}

    Loaded LoadImage(const WString& file) override { return {ReadFile(file).release(), nullptr}; }

    bool SaveImage(const WString& file, FIBITMAP* image) override {
        if (!platform::HasLibav()) return false;
        try {
            const std::vector<uint8_t> bytes = EncodePicture(*image, ExtensionOf(file));
            if (bytes.empty()) return false;
            DiskFile out(file, VeltroFile::Writing);
            out.WriteExact(bytes.data(), bytes.size());
            out.Close();
            return true;
        } catch (const std::exception&) {
            return false;
        }
    }

    Loaded LoadReducedPicture(const WString& file, int least) override {
        return {ReadFile(file, least).release(), nullptr};
    }

    /// Does nothing, because LoadImage never returns a source.
    void ReleaseSource(void*) override {}

    bool GetImageSize(const WString& file, int& width, int& height) override {
        const Picture picture = ReadFile(file);
        if (!picture) return false;
        width = picture->width;
        height = picture->height;
        return true;
    }

    FIBITMAP* Allocate(int width, int height, int bitsPerPixel) override {
        if (width < 1 || height < 1 || (bitsPerPixel != 8 && bitsPerPixel != 24 && bitsPerPixel != 32))
            return nullptr;
        return new (std::nothrow) FIBITMAP(width, height, bitsPerPixel);
    }
    void Unload(FIBITMAP* image) override { delete image; }
    int GetWidth(FIBITMAP* image) override { return image->width; }
    int GetHeight(FIBITMAP* image) override { return image->height; }
    int GetBitsPerPixel(FIBITMAP* image) override { return image->bits; }
    int GetColourType(FIBITMAP* image) override {
        constexpr int Grey = 1;
        constexpr int Rgb = 2;
        constexpr int Rgba = 4;
        return image->bits == 8 ? Grey : image->bits == 24 ? Rgb : Rgba;
    }
    uint8_t* GetScanLine(FIBITMAP* image, int row) override { return image->Row(row); }
    uint8_t* GetPixelAddress(FIBITMAP* image, int x, int y) override {
        return image->Row(y) + x * image->bits / 8;
    }

    FIBITMAP* ConvertTo24Bits(FIBITMAP* image) override {
        const int green = image->bits == 8 ? 0 : 1, red = image->bits == 8 ? 0 : 2;
        return Convert(image, 24, [=](const uint8_t* from, uint8_t* to) {
            to[0] = from[0];
            to[1] = from[green];
            to[2] = from[red];
        });
    }
    FIBITMAP* ConvertTo8Bits(FIBITMAP* image) override {
        return Convert(image, 8, [](const uint8_t* from, uint8_t* to) {
            to[0] = static_cast<uint8_t>((from[0] * 29 + from[1] * 150 + from[2] * 77) >> 8);
        });
    }

private:
    template <typename ConvertPixel>
    static FIBITMAP* Convert(FIBITMAP* image, int bits, ConvertPixel&& convert) {
        if (image->bits == bits) return nullptr;
        auto* converted = new (std::nothrow) FIBITMAP(image->width, image->height, bits);
        if (!converted) return nullptr;
        for (int y = 0; y < image->height; ++y)
            for (int x = 0; x < image->width; ++x)
                convert(image->Row(y) + x * image->bits / 8, converted->Row(y) + x * bits / 8);
        return converted;
    }
};

} // namespace

} // namespace ambrel

AMBREL_PLUGIN_EXPORT void* queryPlugin(const char* name) {
    static ambrel::PicturePortPlugin plugin;
    return std::strcmp(name, ambrel::PicturePort::PluginName) == 0
               ? static_cast<ambrel::PicturePort*>(&plugin)
               : nullptr;
}
