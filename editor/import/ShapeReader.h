#pragma once

#include "editor/import/SlideRecords.h"
#include "editor/import/SlideShow.h"

namespace ambrel {

/// What the shapes of a slide refer to.
struct ShapeContext {
    static constexpr double PixelsPerUnit = 1024.0 / 5760;

    std::vector<WString> faces;
    std::vector<int> pictureOfEntry;
    SlideScheme scheme;
    SlideRecord master;
    SlideRecord links;                    ///< what actions lead to outside their slide
    std::span<const SlideRecord> outline; ///< the slide's texts that stand outside it
};

/// The shapes of a slide or master, those of groups included, the deepest first.
std::vector<SlideShape> ReadShapes(const SlideRecord& slide, const ShapeContext& context);
/// Only its fill or picture counts.
SlideShape ReadBackground(const SlideRecord& slide, const ShapeContext& context);

} // namespace ambrel
