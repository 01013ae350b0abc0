#pragma once

#include "plugins/ambrel3d/MeshTexture.h"

#include <memory>

namespace ambrel {

/// All textures. Meshes that name the same picture share one.
class TextureShelf {
public:
    /// While it lives, names of textures are looked for beside the model.
    class Model {
    public:
        Model(TextureShelf& shelf, const WString& file) : shelf_(shelf) { shelf.model_ = file; }
        ~Model() { shelf_.model_.Clear(); }
        Model(const Model&) = delete;
        Model& operator=(const Model&) = delete;

    private:
        TextureShelf& shelf_;
    };

    /// Null: no picture can be read.
    void SetPictures(PicturePort* pictures) { pictures_ = pictures; }
    MeshTexture* Create(int width, int height);
    /// Null when there is no such picture, or it cannot be read.
    MeshTexture* Load(const WString& name);
    void Release(MeshTexture* texture);

private:
    WString Find(const WString& name) const;

    std::vector<std::unique_ptr<MeshTexture>> textures_;
    PicturePort* pictures_ = nullptr;
    WString model_;
};

} // namespace ambrel
