#include "plugins/ambrel3d/TextureShelf.h"

#include "engine/host/Files.h"
#include "plugins/ambrel3d/Resample.h"

#include <algorithm>

namespace ambrel {

namespace {

/// A picture of the plug-in for picture files, freed with this object.
class Picture {
public:
    Picture(PicturePort& port, const WString& file) : port_(port), loaded_(port.LoadImage(file)) {
        constexpr int lastConvertible = 4;
        if (!loaded_.image || port.GetBitsPerPixel(loaded_.image) == 24) return;
        if (port.GetColourType(loaded_.image) <= lastConvertible)
            converted_ = port.ConvertTo24Bits(loaded_.image);
    }
    ~Picture() {
        if (converted_) port_.Unload(converted_);
        if (loaded_.source) {
            port_.ReleaseSource(loaded_.source);
        } else if (loaded_.image) {
            port_.Unload(loaded_.image);
        }
    }
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    /// With 24 bits for each pixel, or null.
    FIBITMAP* Get() const {
        if (converted_) return converted_;
        return loaded_.image && port_.GetBitsPerPixel(loaded_.image) == 24 ? loaded_.image : nullptr;
    }

private:
    PicturePort& port_;
    PicturePort::Loaded loaded_;
    FIBITMAP* converted_ = nullptr;
};

} // namespace

MeshTexture* TextureShelf::Create(int width, int height) {
    return textures_.emplace_back(std::make_unique<MeshTexture>(width, height)).get();
}

MeshTexture* TextureShelf::Load(const WString& name) {
    if (!pictures_) return nullptr;
    const WString file = Find(name);
    if (file.IsEmpty()) return nullptr;
    const auto isSame = [key = file.Lowered()](const auto& texture) {
        return texture->fileName.Lowered() == key;
    };
    if (const auto known = std::ranges::find_if(textures_, isSame); known != textures_.end()) {
        ++(*known)->references;
        return known->get();
    }
    const Picture picture(*pictures_, file);
    if (!picture.Get()) return nullptr;
    MeshTexture* texture = Create(pictures_->GetWidth(picture.Get()), pictures_->GetHeight(picture.Get()));
    texture->fileName = file;
    Resample(*pictures_, picture.Get(), *texture);
    return texture;
}

/// Models name their textures as they were on the machine that made them, often in a format of its time.
WString TextureShelf::Find(const WString& name) const {
    if (name.IsEmpty()) return {};
    if (model_.IsEmpty()) return FileExists(name) ? name : WString();
    const WString folder = GetPathFolder(model_);
    const WString path = WithBackslashes(name);
    for (const WString& place :
         {IsAbsolutePath(path) ? path : folder + path, folder + GetPathFileName(path)}) {
        if (FileExists(place)) return place;
        WString asPng = GetPathWithoutExtension(place) + ".png";
        if (FileExists(asPng)) return asPng;
    }
    return {};
}

void TextureShelf::Release(MeshTexture* texture) {
    if (texture && --texture->references == 0)
        std::erase_if(textures_, [texture](const auto& own) { return own.get() == texture; });
}

} // namespace ambrel
