#pragma once

#include "editor/import/SlideRecords.h"
#include "editor/import/SlideShow.h"

namespace ambrel {

/// Data of the slide show that are needed to read the shapes of a slide.
struct ShapeContext {
    static constexpr double PixelsPerUnit = 1024.0 / 5760;

    std::vector<WString> faces;
    std::vector<int> pictureOfEntry;
    SlideScheme scheme;
    SlideRecord master;
    /// List of the links to other slides, web pages and files.
    SlideRecord links;
    /// Texts of the slide that are stored separately, in the outline of the slide show.
    std::span<const SlideRecord> outline;
};

/// Returns the shapes of a slide or a slide master, including those in groups. Sorted from back to front.
std::vector<SlideShape> ReadShapes(const SlideRecord& slide, const ShapeContext& context);
/// Returns the background of a slide as a shape. Only the members for its fill and its picture are set.
SlideShape ReadBackground(const SlideRecord& slide, const ShapeContext& context);

} // namespace ambrel
