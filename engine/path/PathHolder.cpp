/*
 * Loads, saves and previews a path that the holder either owns or borrows. All methods work
 * through one pointer, which refers to the owned path or to one that belongs to the caller.
 * Loading fills the path that is already there, or creates an owned one. Saving writes a chunk
 * with the version and the path, in the order in which loading reads them.
 */
#include "engine/path/PathHolder.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

constexpr uint32_t OldPathFile = ChunkId("FPTH");
constexpr uint32_t PathFile = ChunkId("FPT2");

// The context must be complete before the path is read: the header format before the header, and
// the version before ReadChunk, which receives nothing but the file. Throws if the chunk has
// another id.
StepPath ReadPathFile(VeltroFile& file) {
    file.context.longChunkHeaders = true;
    ChunkHeader header;
    file.ReadChunkHeader(header, true);
    if (header.id == PathFile) {
        file.context.version = file.Read<float>();
    } else if (header.id == OldPathFile) {
        file.context.version = 1.05f; // old path files contain no version number
    } else {
        throw veltroFileException("not a paths file");
    }
    constexpr int LeastDimensions = 6;
    // Six values make room for position and size.
    StepPath path(LeastDimensions);
    path.ReadChunk(file);
    return path;
}

/// Returns numbers that rise in equal steps to 255, fall to 0, rise again, and so on. Used for the colours of
/// the preview.
class Bouncing {
public:
    explicit Bouncing(int step) : step_(step) {}
    int Next() {
        const int value = value_;
        value_ += step_;
        if (value_ < 0 || value_ > 255) {
            // With a step of 13, the numbers run 0, 13, ... 247. The next would be 260, so 255
            // follows, and then 242. Without the limit, the result would not fit into a colour
            // component.
            value_ = std::clamp(value_, 0, 255);
            step_ = -step_;
        }
        return value;
    }

private:
    int value_ = 0;
    int step_;
};

} // namespace

// The caller remains the owner, so `path` must live as long as it is used here. After a null
// pointer, LoadPath creates an owned path again.
void PathHolder::Borrow(StepPath* path) {
    owned_.reset();
    path_ = path;
}

bool PathHolder::LoadPath(const WString& fileName) {
    const auto file = OpenFileByName(fileName, VeltroFile::Reading);
    if (!file) {
        return false;
    }
    try {
        // Reads into a separate object, so that an error in the middle of the file leaves the
        // current path unchanged.
        StepPath loaded = ReadPathFile(*file);
        // An existing path is overwritten in place, so the owner of a borrowed path sees the
        // loaded data, and pointers to it stay valid.
        if (!path_) {
            owned_ = std::make_unique<StepPath>(std::move(loaded));
            path_ = owned_.get();
        } else {
            *path_ = std::move(loaded);
        }
        return true;
    } catch (const veltroFileException& error) {
        LogPrintfLn("FileException::%hs", error.what());
        return false;
    }
}

// Needs a path, owned or borrowed.
void PathHolder::SavePath(const WString& fileName) const {
    DiskFile file(fileName, VeltroFile::Writing);
    file.context.longChunkHeaders = true;
    file.StartNewChunk(PathFile);
    file.Write(CurrentFileVersion);
    path_->WriteChunk(file);
    file.EndChunk();
    file.Close();
}

void PathHolder::DrawPreview(Bitmap& bitmap) const {
    constexpr double CanvasMargin = 10;
    constexpr double BitmapMargin = 4;
    const BitmapLock lock(bitmap);
    if (!lock || !path_) {
        return;
    }
    const double width = bitmap.GetWidth();
    const double height = bitmap.GetHeight();
    bitmap.FillRect({0, 0, width, height}, Colour(0x25, 0x42, 0x88));

    const double canvasWidth = vscreen.canvasWidth;
    const double canvasHeight = vscreen.canvasHeight;
    const Rect bounds = path_->GetBounds(true, true, false);
    // The visible area is the canvas with its margin, extended where the path goes beyond it.
    // Example: with a canvas width of 800 and a path from -50 to 300, `left` is -50 and the width
    // is 860.
    const double left = std::min(bounds.x, -CanvasMargin);
    const double top = std::min(bounds.y, -CanvasMargin);
    const double areaWidth = std::max(bounds.Right(), canvasWidth + CanvasMargin) - left;
    const double areaHeight = std::max(bounds.Bottom(), canvasHeight + CanvasMargin) - top;
    // The smaller of the two factors, so that the area fits in both directions without distortion.
    const double scale =
        std::min((width - 2 * BitmapMargin) / areaWidth, (height - 2 * BitmapMargin) / areaHeight);
    // Centres the area in the bitmap. Subtracting `left * scale` is necessary because the area
    // does not start at 0.
    const double originX = (width - areaWidth * scale) / 2 - left * scale;
    const double originY = (height - areaHeight * scale) / 2 - top * scale;
    const auto line = [&](double x1, double y1, double x2, double y2, const Colour& colour) {
        bitmap.DrawLine(x1 * scale + originX, y1 * scale + originY, x2 * scale + originX,
                        y2 * scale + originY, colour);
    };

    const Colour canvasColour(0xFF, 0x20, 0x20);
    line(0, 0, canvasWidth, 0, canvasColour);
    line(canvasWidth, 0, canvasWidth, canvasHeight, canvasColour);
    line(canvasWidth, canvasHeight, 0, canvasHeight, canvasColour);
    line(0, canvasHeight, 0, 0, canvasColour);

    constexpr int Chords = 10;
    Bouncing blue(13);
    Bouncing red(17);
    const Spline& curve = path_->Curve();
    for (int segment = 1; segment <= curve.LastSegment(); ++segment) {
        // Approximates each segment by ten straight lines. Each one starts where the previous one
        // ended, so there are no gaps.
        for (int chord = 0; chord < Chords; ++chord) {
            double from[3] = {};
            double to[3] = {};
            curve.EvaluateSegment(segment, chord * 0.1, from, {0, 2});
            curve.EvaluateSegment(segment, (chord + 1) * 0.1, to, {0, 2});
            // Both colours advance with every line. As their steps differ, the mixture keeps
            // changing along the path.
            line(from[0], from[1], to[0], to[1], Colour(red.Next(), 255, blue.Next()));
        }
    }

    // The frame comes last, so it covers the curve. It lies one pixel inside the bitmap: at 1 and
    // 98 for a width of 100.
    const Colour white(255, 255, 255);
    bitmap.DrawLine(1, 1, width - 2, 1, white);
    bitmap.DrawLine(width - 2, 1, width - 2, height - 2, white);
    bitmap.DrawLine(width - 2, height - 2, 1, height - 2, white);
    bitmap.DrawLine(1, height - 2, 1, 1, white);
}

} // namespace ambrel
