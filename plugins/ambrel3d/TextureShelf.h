#pragma once

#include "plugins/ambrel3d/MeshTexture.h"

#include <memory>

namespace ambrel {

/// All textures. Meshes that name the same picture share one. Threads read the files, in the size in which
/// they are seen; what nobody uses any more stays for a while, for scenes come back.
class TextureShelf {
public:
    /// While it lives, names of textures are looked for beside the model.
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

    /// A texture that is about to be seen, and how many pixels a whole one would cover.
    struct View {
        MeshTexture* texture;
        float pixels;
    };
    enum class Wait { Never, ForAnything, ForAll };

    /// Null: no picture can be read.
    void SetPictures(PicturePort* pictures) { pictures_ = pictures; }
    /// To be called before the plug-in for pictures goes.
    void FinishReading();

    MeshTexture* Create(int width, int height);
    /// Null when there is no such picture.
    MeshTexture* Load(const WString& name);
    void Release(MeshTexture* texture);
    /// Where pictures should be that the last model names.
    const std::vector<WString>& Missing() const { return missing_; }

    /// Has them read as large as they are seen. Until then, there are the smaller ones of before: one may
    /// wait just where there are none.
    void Prepare(std::vector<View> views, Wait wait);

private:
    WString PlaceOf(const WString& name) const;
    WString Find(const WString& name) const;
    void Read(MeshTexture& texture, int size);

    std::vector<std::unique_ptr<MeshTexture>> textures_; ///< the unused ones in the order of their last use
    PicturePort* pictures_ = nullptr;
    WString model_;
    std::vector<WString> missing_;
};

} // namespace ambrel
