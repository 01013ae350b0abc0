#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/paths/TweenNames.h"
#include "engine/actors/Actor.h"
#include "engine/display/Bank.h"
#include "engine/display/FrameStyle.h"
#include "engine/path/StepPath.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace marks = picture::PathBank;

namespace {

constexpr char16_t LabelStyle[] = u"|B|S0101000010";
constexpr char16_t LabelFont[] = u"Arial";
constexpr int LabelSize = 10;

} // namespace

void PathViewObject::Draw() {
    SetNeedsRedraw(false);
    Bitmap* target = GetTargetBitmap();
    const Selection& selection = *editor_.selection;
    const StepPath* edited = EditedPath();
    if (TestFlags(FLAGS_INVISIBLE) || !target || !edited) return;

    const EditorPrefs& prefs = editor_.prefs;
    const Vector3& origin = GetScreenPosition();
    // Paths can extend beyond the edges of the canvas, so allow drawing there.
    target->PushClip({origin.x, origin.y, GetParent()->GetWidth(), GetParent()->GetHeight()});
    painter_.Begin(*target, *GetParent(), {origin.x, origin.y, 0},
                   {.line = {prefs.pathRed, prefs.pathGreen, prefs.pathBlue},
                    .lit = {prefs.pathHighRed, prefs.pathHighGreen, prefs.pathHighBlue},
                    .shadow = Shows(PathShadow)});
    if (selection.showSelectedPaths) {
        for (const EditActorInfo& record : selection.editActors)
            if (const StepPath* path = record.GetStepPath()) DrawPath(*target, *path, *record.actor);
    } else {
        if (graph_ != Graph::None) DrawGraph(*target, *edited);
        DrawPath(*target, *edited, *selection.editActors[selection.currentIndex].actor);
    }
    target->PopClip();
}

void PathViewObject::DrawPath(Bitmap& target, const StepPath& path, const Actor& actor) {
    const bool isEdited = &path == EditedPath();
    const int lit = isEdited ? selectedPoint_ : -1;
    painter_.AddCurve(path, lit);
    if (isEdited && path.HasPoint(pointUnderMouse_) && pointUnderMouse_ != selectedPoint_) {
        painter_.AddPointTick(path, pointUnderMouse_, false);
        painter_.AddPointTick(path, selectedPoint_, true);
    }
    if (Shows(PathTicks)) painter_.AddTimeTicks(path, lit);
    painter_.Paint();

    if (Shows(Points)) {
        const int hidden = Shows(EndPoints) ? 0 : 1;
        for (int point = hidden; point < path.PointCount() - hidden; ++point)
            DrawPoint(target, path, actor, point);
    }
    if (isEdited && Shows(RotateHandles)) RotationRingOf(path).Draw(target, painter_.Lines());
}

void PathViewObject::DrawPoint(Bitmap& target, const StepPath& path, const Actor& actor, int point) const {
    // Distance in pixels between a control point and the marks next to it.
    constexpr double beside = 15;
    constexpr double labelRoom = 200;
    const Vector3 at = painter_.CanvasToBitmap(path.GetPosition(point));
    if (at.x < -labelRoom || at.x > target.GetWidth() + beside * 2 || at.y < -labelRoom ||
        at.y > target.GetHeight() + beside * 2)
        return;
    DrawMark(target, path, point, at);
    DrawPointLabels(target, path, actor, point, at);

    if (&path == EditedPath() && path.IsSegmentLocked(point))
        DrawPicture(target, marks::Locked, {at.x - beside, at.y - beside, 0});
    if (point == actor.GetSnapshotPathPoint())
        DrawPicture(target, marks::Snapshot, {at.x - beside, at.y + beside, 0});
}

void PathViewObject::DrawMark(Bitmap& target, const StepPath& path, int point, const Vector3& at) const {
    const int last = path.GetLastPointIndex();
    const PictureCell& mark = point == 0          ? marks::StartControl
                              : point == 1        ? marks::Start
                              : point == last - 1 ? marks::End
                              : point == last     ? marks::EndControl
                                                  : marks::Point;
    DrawPicture(target, mark, at);
    if (&path != EditedPath()) return;
    if (point == selectedPoint_) DrawPicture(target, marks::PointSelected, at);
    if (point == pointUnderMouse_) DrawPicture(target, marks::PointUnderMouse, at);
}

void PathViewObject::DrawPicture(Bitmap& target, const PictureCell& picture, const Vector3& centre) const {
    if (!pictures_) return;
    const auto corner = [](double middle, int extent) {
        return RoundCoordinate(middle - (extent - 1) / 2.0);
    };
    int width = 0, height = 0;
    pictures_->GetDimensions(picture.row, picture.column, width, height);
    pictures_->BlitItem(target, picture.row, picture.column, corner(centre.x, width),
                        corner(centre.y, height), 0, 0, BLIT_SRCKEY, {.srcKey = TransparentControlColour});
}

void PathViewObject::DrawPointLabels(Bitmap& target, const StepPath& path, const Actor& actor, int point,
                                     const Vector3& at) const {
    constexpr int lineHeight = 16;
    // Index of the last visible control point.
    const int last = path.PointCount() - 2;
    const int x = static_cast<int>(at.x) + 5, y = static_cast<int>(at.y);
    if (Shows(SegmentTimes) && point >= 1 && point <= last) {
        // If two control points are closer together than this number of pixels, their labels are drawn one
        // above the other.
        constexpr double near = 12;
        int below = 0;
        for (int other = 1; other < point; ++other) {
            const Vector3 its = painter_.CanvasToBitmap(path.GetPosition(other));
            below += std::abs(its.x - at.x) < near && std::abs(its.y - at.y) < near;
        }
        WString text = LabelStyle;
        text << (point == last ? u"|Cff0000" : u"|Cffff00") << u"|O10101001";
        if (point != last) text << path.GetSegmentTime(point) << (point == 1 ? u" |C00ff00" : u" |Cffffff");
        text << u"(" << path.GetRangeTime(0, point) << u") ";
        target.Text(x, y - 25 - lineHeight * below, text, LabelFont, LabelSize);
    }
    if (!Shows(SegmentTweens)) return;
    const char16_t* colour = point <= 1 ? u"|C00ff00" : point >= last ? u"|Cff0000" : u"";
    const uint32_t locked = path.GetPointEvent(point)->keyed & actor.GetStateMask();
    int line = 0;
    for (size_t bit = 0; bit < std::size(TweenNames); ++bit) {
        if (!(locked & 1u << bit)) continue;
        target.Text(x, y + 5 + lineHeight * line++,
                    LabelStyle + WString(colour) + u"|O10101001" + TweenNames[bit], LabelFont, LabelSize);
    }
}

/// Draws a scale for a value, e.g. the X position, at the bottom of the view. It contains a mark for each
/// control point. A line connects the mark with the control point in the scene.
void PathViewObject::DrawGraph(Bitmap& target, const StepPath& path) {
    constexpr double margin = 60, overhang = 22;
    constexpr const char16_t* titles[] = {u"", u"Time", u"X", u"Y", u"Z"};
    const double left = GetScreenPosition().x + margin, width = GetParent()->GetWidth() - 2 * margin;
    const double y = GetScreenPosition().y + GetParent()->GetHeight() - margin;
    for (const int half : {2, 1, 0}) {
        constexpr Colour greys[] = {{255, 255, 255}, {150, 150, 150}, {30, 30, 30}};
        target.FillRect(
            {left - overhang + 2 - half, y - half, width + 2 * (overhang + half) - 4, 2.0 * half + 1},
            greys[half]);
    }
    target.Text(static_cast<int>(left) - 50, static_cast<int>(y) - 26,
                WString(u"|O40408001Graph on ") + titles[static_cast<int>(graph_)], u"Tahoma", 9);

    const auto valueOf = [&](int point) {
        const Vector3 at = path.GetPosition(point);
        return graph_ == Graph::Time ? path.GetRangeTime(1, point)
               : graph_ == Graph::X  ? at.x
               : graph_ == Graph::Y  ? at.y
                                     : at.z;
    };
    const int last = path.PointCount() - 2;
    double least = valueOf(1), most = least;
    for (int point = 2; point <= last; ++point) {
        least = std::min(least, valueOf(point));
        most = std::max(most, valueOf(point));
    }
    std::vector<Vector3> places;
    for (int point = 1; point <= last; ++point) {
        const double share = most > least ? (valueOf(point) - least) / (most - least) : 0;
        const Vector3 place{std::floor(left + share * width), y, 0};
        places.push_back(place);
        painter_.Lines().Add(painter_.CanvasToBitmap(path.GetPosition(point)), place);
    }
    painter_.Lines().Paint(target, Colour(80, 80, 140));
    for (int point = 1; point <= last; ++point) DrawMark(target, path, point, places[point - 1]);
}

} // namespace ambrel
