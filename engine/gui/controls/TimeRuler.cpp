#include "engine/gui/controls/TimeRuler.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/looks/FX.h"

#include <algorithm>

namespace ambrel {

namespace {

/// If a second on the ruler is wider than `pixels`, it is divided by this number of marks.
struct Division {
    int pixels;
    int marks;
};
constexpr Division Divisions[] = {{400, 100}, {300, 80}, {200, 60}, {100, 30}, {50, 20}};

Colour Shifted(const Colour& colour, int red, int green, int blue) {
    const auto channel = [](int value) { return std::clamp(value, 0, 255); };
    return Colour(channel(colour.Red() + red), channel(colour.Green() + green),
                  channel(colour.Blue() + blue));
}

} // namespace

double TimeRuler::PixelsPerSecond() const {
    return RulerWidthWithoutMargins() / (NearlyEqual(seconds, 0) ? 1 : std::fabs(seconds)) * zoom;
}

void TimeRuler::DrawMark(Bitmap& bitmap, double x, const Colour& first, const Colour& second,
                         int length) const {
    const int middle = static_cast<int>(height * 0.5);
    if (length == 0) length = middle - 1;
    for (const double top : {middle - 1.0 - length, middle + 2.0}) {
        bitmap.FillSpanY({x, top, 1, double(length)}, first);
        bitmap.FillSpanY({x + 1, top, 1, double(length)}, second);
    }
}

void TimeRuler::Draw(Bitmap& bitmap, const FX& look) const {
    const Colour &dark = look.GetFrameColour2(), &light = look.GetFrameColour4();
    bitmap.FillRect({0, 0, width, height}, look.GetSrcKey());
    const int middle = static_cast<int>(height * 0.5);
    bitmap.FillSpanX({0, middle - 1.0, width, 1}, dark);
    bitmap.FillSpanX({0, middle + 1.0, width, 1}, light);
    const double perSecond = PixelsPerSecond();
    if (perSecond <= 0) return;

    const ClipGuard clip(bitmap, {Margin, 0, width - Margin, height});
    const auto drawMarks = [&](double distance, const Colour& first, const Colour& second, int length = 0) {
        // Only draw visible marks, because the zoom may be very high.
        const int from = std::max(0, static_cast<int>(-TimeZeroX() / distance));
        const int last = static_cast<int>(perSecond * std::fabs(seconds) / distance + Tolerance);
        for (int i = from; i <= last; ++i) {
            const double x = std::trunc(i * distance) + std::trunc(TimeZeroX());
            if (x > width) break;
            DrawMark(bitmap, x, first, second, length);
        }
    };
    // Width of a second in pixels without zoom. It determines the number of marks, so that zooming does not
    // add any marks.
    const double unzoomed = perSecond / zoom;
    const int pixels = RoundCoordinate(unzoomed);
    const auto division =
        std::ranges::find_if(Divisions, [&](const Division& d) { return pixels > d.pixels; });
    if (division != std::end(Divisions))
        drawMarks(perSecond / division->marks, Shifted(dark, 10, 10, 30), Shifted(light, -20, -20, -40),
                  middle / 3);
    constexpr int closest = 6;
    const double step = pixels < closest ? closest / unzoomed : 1;
    drawMarks(perSecond * step, Shifted(dark, 20, 20, 20), Shifted(light, -20, -20, -20));
}

} // namespace ambrel
