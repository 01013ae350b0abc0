#pragma once

#include "engine/host/Veltro3D.h"

#include <cstddef>
#include <vector>

namespace ambrel {

/// A square picture for the surfaces of meshes, one 32-bit pixel 0x00RRGGBB after the other.
///
/// Two more columns and rows repeat the first ones, so that whoever mixes neighbouring pixels never looks for
/// the other edge.
class MeshTexture {
public:
    static constexpr int LargestSize = 4096;

    /// The square that takes a picture of this size: a power of two up to 256, above that the longer side.
    MeshTexture(int width, int height);

    int Size() const { return size_; }
    int Pitch() const { return size_ + Border; }
    const uint32_t* Pixels() const { return pixels_.data(); }
    uint32_t* Row(int y) { return pixels_.data() + static_cast<size_t>(y) * Pitch(); }
    void RepeatEdges();
    /// For others to draw on at any time.
    RenderTarget Surface();
    /// To be called before each use: others may have drawn on the surface.
    void Prepare() {
        if (isShared_) RepeatEdges();
    }

    /// Empty for one that was made blank.
    WString fileName;
    int references = 1;

private:
    static constexpr int Border = 2;

    int size_;
    bool isShared_ = false;
    std::vector<uint32_t> pixels_;
};

} // namespace ambrel
