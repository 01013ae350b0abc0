#include "plugins/ambrel3d/TextureShelf.h"

#include "engine/host/files/Files.h"
#include "platform/files/Paths.h"
#include "plugins/ambrel3d/TextureFile.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <functional>
#include <system_error>

namespace ambrel {

namespace {

/// Memory for unused textures in bytes. Enough for a model with ten photographs that fills the screen.
constexpr size_t UnusedRoom = 256 << 20;

int SizeToRead(float pixels) {
    // Smallest size of a texture in pixels. Smaller ones would save little memory.
    constexpr float least = 512;
    const float needed =
        std::min(std::max(least, pixels * MeshTexture::SharpEnough), float(MeshTexture::LargestSize));
    return static_cast<int>(std::bit_ceil(static_cast<unsigned>(std::ceil(needed))));
}

} // namespace

void TextureShelf::FinishReading() {
    std::erase_if(textures_, [](const auto& texture) { return texture->references == 0; });
    for (const auto& texture : textures_) texture->Take(true);
}

MeshTexture* TextureShelf::Create(int width, int height) {
    return textures_.emplace_back(std::make_unique<MeshTexture>(width, height)).get();
}

MeshTexture* TextureShelf::Load(const WString& name) {
    if (!pictures_) return nullptr;
    const WString file = Find(name);
    if (file.IsEmpty()) {
        if (!model_.IsEmpty() && !name.IsEmpty()) missing_.push_back(TexturePath(name));
        return nullptr;
    }
    const auto isSame = [key = file.Lowered()](const auto& texture) {
        return texture->fileName.Lowered() == key;
    };
    const auto known = std::ranges::find_if(textures_, isSame);
    if (known == textures_.end()) return textures_.emplace_back(std::make_unique<MeshTexture>(file)).get();
    MeshTexture& texture = **known;
    ++texture.references;
    if (const FileEdition edition = ReadFileEdition(file); edition != texture.edition) {
        texture.DiscardTextureContents();
        texture.edition = edition;
    }
    return &texture;
}

/// Returns the full file path of a texture. `name` is the path stated in the model. It may be relative to the
/// folder of the model.
WString TextureShelf::TexturePath(const WString& name) const {
    const WString path = WithBackslashes(name);
    return IsAbsolutePath(path) ? path : GetPathFolder(model_) + path;
}

/// Returns the file path of a texture, or an empty path if there is no such file. Models are often made on
/// another computer, so the file may be in another folder than the model states. It may also have been
/// converted to PNG.
WString TextureShelf::Find(const WString& name) const {
    if (name.IsEmpty()) return {};
    if (model_.IsEmpty()) return FileExists(name) ? name : WString();
    const WString folder = GetPathFolder(model_);
    const WString path = WithBackslashes(name);
    std::vector<WString> places{TexturePath(name)};
    // Search the folder of the model for the stated path without its first folder, then without its first two
    // folders, and so on.
    for (size_t end = path.Find(u'\\'); end != WString::npos; end = path.Find(u'\\', end + 1))
        places.push_back(folder + path.Substring(end + 1));
    places.push_back(folder + GetPathFileName(path));
    for (const WString& place : places) {
        if (FileExists(place)) return place;
        WString asPng = GetPathWithoutExtension(place) + ".png";
        if (FileExists(asPng)) return asPng;
    }
    return {};
}

void TextureShelf::Release(MeshTexture* texture) {
    if (!texture || --texture->references > 0) return;
    const auto own = std::ranges::find(textures_, texture, &std::unique_ptr<MeshTexture>::get);
    std::rotate(own, own + 1, textures_.end());
    size_t room = UnusedRoom;
    for (size_t i = textures_.size(); i-- > 0;) {
        const MeshTexture& unused = *textures_[i];
        if (unused.references > 0) continue;
        const size_t size = unused.fileName.IsEmpty() ? UnusedRoom + 1 : unused.Memory();
        if (size > room)
            textures_.erase(textures_.begin() + static_cast<ptrdiff_t>(i));
        else
            room -= size;
    }
}

void TextureShelf::Prepare(std::vector<View> views, Wait wait) {
    // If several materials use the same texture, read it in the largest size that is needed.
    std::ranges::sort(views, std::greater(), &View::pixels);
    for (const auto& [texture, pixels] : views) {
        const int size = SizeToRead(pixels);
        // If `wait` is ForAll and the file is still being read in a smaller size, wait until this is
        // finished. Then read the file again in the larger size.
        texture->Take(wait == Wait::ForAll && texture->PendingTextureSize() < size);
        if (pictures_ && texture->PendingTextureSize() == 0 && texture->IsTextureTooSmall(size))
            Read(*texture, size);
    }
    if (wait == Wait::Never) return;
    for (const auto& [texture, pixels] : views) texture->Take(wait == Wait::ForAll || texture->IsEmpty());
}

void TextureShelf::Read(MeshTexture& texture, int size) {
    // Use an absolute path, because the current folder may change meanwhile.
    const WString file = platform::JoinPath(CurrentFolder().View(), texture.fileName.View());
    const auto read = [pictures = pictures_, file, size, stop = texture.StopToken()] {
        return ReadTextureFile(*pictures, file, size, stop);
    };
    try {
        texture.SetPendingRead(std::async(std::launch::async, read), size);
    } catch (const std::system_error&) {
        // If no thread can be started, read the file as soon as the result is needed.
        texture.SetPendingRead(std::async(std::launch::deferred, read), size);
    }
}

} // namespace ambrel
