/*
 * Converts the arguments of drawing commands into pens, brushes and figures for a MetafileCanvas.
 * Ellipses, rounded corners and arcs become chains of points made by AddArc. All results stay in
 * logical units, and nothing is drawn here.
 */
#include "engine/display/metafile/MetafileRecord.h"

#include <cmath>
#include <numbers>

namespace ambrel {

namespace {

constexpr double Pi = std::numbers::pi;

ShapePoint Centre(const Rect& area) {
    return {area.x + area.width / 2, area.y + area.height / 2};
}

} // namespace

MetafilePen MakePen(uint32_t style, double width, const Colour& colour) {
    constexpr uint32_t Invisible = 5;
    return {(style & 15) != Invisible, width, colour};
}

MetafileBrush MakeBrush(uint32_t style, const Colour& colour, int hatch) {
    constexpr uint32_t Invisible = 1;
    constexpr uint32_t Hatched = 2;
    return {style != Invisible, style == Hatched ? hatch : MetafileBrush::Plain, colour};
}

Shape RectangleShape(const Rect& a) {
    return {
        {{{a.x, a.y}, {a.x + a.width, a.y}, {a.x + a.width, a.y + a.height}, {a.x, a.y + a.height}}, true}};
}

Shape EllipseShape(const Rect& area) {
    Figure figure;
    AddArc(figure, Centre(area), area.width / 2, area.height / 2, 0, 2 * Pi);
    // AddArc adds both ends of the full turn, which are the same point. Since the figure is
    // closed, the second one is not needed.
    figure.points.pop_back();
    figure.closed = true;
    return {figure};
}

Shape RoundRectShape(const Rect& area, double cornerWidth, double cornerHeight) {
    const double rx = cornerWidth / 2;
    const double ry = cornerHeight / 2;
    const double right = area.x + area.width;
    const double bottom = area.y + area.height;
    Figure figure;
    AddArc(figure, {right - rx, bottom - ry}, rx, ry, 0, Pi / 2);
    AddArc(figure, {area.x + rx, bottom - ry}, rx, ry, Pi / 2, Pi);
    AddArc(figure, {area.x + rx, area.y + ry}, rx, ry, Pi, 3 * Pi / 2);
    AddArc(figure, {right - rx, area.y + ry}, rx, ry, 3 * Pi / 2, 2 * Pi);
    figure.closed = true;
    return {figure};
}

Shape ArcShape(const Rect& area, ShapePoint start, ShapePoint end, ArcEnds ends) {
    if (area.width == 0 || area.height == 0) return {};
    const ShapePoint centre = Centre(area);
    // Dividing by the size turns the ellipse into a circle and gives the angle that AddArc needs.
    // In an area of 200 x 100, an offset of (100, 50) becomes (0.5, 0.5), which is 45 degrees.
    const auto angleOf = [&](ShapePoint p) {
        return std::atan2((p.y - centre.y) / area.height, (p.x - centre.x) / area.width);
    };
    const double from = angleOf(start);
    double to = angleOf(end);
    // Falling angles run anticlockwise. With start 0 and end Pi / 2, `to` becomes -3 * Pi / 2.
    // Equal directions give the whole ellipse.
    if (to >= from) to -= 2 * Pi;
    Figure figure;
    AddArc(figure, centre, area.width / 2, area.height / 2, from, to);
    if (ends == ArcEnds::Pie) figure.points.push_back(centre);
    figure.closed = ends != ArcEnds::Open;
    return {figure};
}

} // namespace ambrel
