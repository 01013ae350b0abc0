#pragma once

#include "plugins/ambrel3d/MeshTexture.h"

#include <memory>

namespace ambrel {

/// Manages all textures. Meshes with the same picture share a texture. Files are read on other threads, in
/// the resolution needed on the screen. Unused textures are kept for a while, because the same scene often
/// appears again.
class TextureShelf {
public:
    /// During the lifetime of this object, textures are searched for in the folder of the model.
    class Model {
    public:
        Model(TextureShelf& shelf, const WString& file) : shelf_(shelf) {
            shelf.model_ = file;
            shelf.missing_.clear();
        }
        ~Model() { shelf_.model_.Clear(); }
        Model(const Model&) = delete;
        Model& operator=(const Model&) = delete;

    private:
        TextureShelf& shelf_;
    };

    /// A visible texture. `pixels` is the length on the screen that the texture covers before it is repeated.
    struct View {
        MeshTexture* texture;
        float pixels;
    };
    enum class Wait { Never, ForAnything, ForAll };

    /// Sets the plug-in that reads pictures. Null if no pictures can be read.
    void SetPictures(PicturePort* pictures) { pictures_ = pictures; }
    /// Waits until no thread reads pictures any more. Must be called before the picture plug-in is closed.
    void FinishReading();

    MeshTexture* Create(int width, int height);
    /// Loads a texture. Returns null if there is no such picture.
    MeshTexture* Load(const WString& name);
    void Release(MeshTexture* texture);
    /// Returns the file paths of all textures of the last model that were not found.
    const std::vector<WString>& Missing() const { return missing_; }

    /// Starts reading the textures in the required resolution. Until they are ready, the previous resolution
    /// is used. `wait` sets which textures to wait for: none, those without any picture yet, or all.
    void Prepare(std::vector<View> views, Wait wait);

private:
    WString TexturePath(const WString& name) const;
    WString Find(const WString& name) const;
    void Read(MeshTexture& texture, int size);

    /// All textures. Those that are not in use are in the order of their last use.
    std::vector<std::unique_ptr<MeshTexture>> textures_;
    PicturePort* pictures_ = nullptr;
    WString model_;
    std::vector<WString> missing_;
};

} // namespace ambrel
