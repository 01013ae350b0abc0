#include "engine/display/text/TextPicture.h"

#include "engine/display/Bitmap.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

constexpr int Channels = 4;

/// Which pixels of a row make one of another length, and how much of each.
struct Share {
    int first;
    std::vector<float> weights;
};

/// Each new pixel takes from the old ones around it, with less from those further off. When the row gets
/// shorter, the circle widens, so that no old pixel is lost.
std::vector<Share> SharesOf(int from, int to) {
    std::vector<Share> shares(to);
    const float step = float(from) / float(to), reach = std::max(step, 1.0f);
    for (int i = 0; i < to; i++) {
        const float centre = (float(i) + 0.5f) * step - 0.5f;
        const int first = int(std::ceil(centre - reach)), last = int(std::floor(centre + reach));
        Share& share = shares[i] = {std::max(first, 0), {}};
        float whole = 0;
        for (int at = first; at <= last; at++) {
            const float weight = 1 - std::abs(float(at) - centre) / reach;
            whole += weight; // also of what lies beyond the row, where nothing is
            if (at >= 0 && at < from) share.weights.push_back(weight);
        }
        for (float& weight : share.weights) weight /= whole;
    }
    return shares;
}

} // namespace

TextPicture::TextPicture(int width, int height, const std::function<void(Bitmap&)>& draw) {
    // The same text on black and on white: where they agree it covers the ground, where they differ the
    // ground shows through.
    Bitmap onBlack, onWhite;
    const BitmapSettings settings{.width = width, .height = height, .depth = 32};
    if (!onBlack.Create(settings) || !onWhite.Create(settings)) return;
    const Rect whole(0, 0, width, height);
    onBlack.FillRect(whole, Colour(0, 0, 0));
    onWhite.FillRect(whole, Colour(255, 255, 255));
    draw(onBlack);
    draw(onWhite);

    const BitmapLock lockBlack(onBlack, true), lockWhite(onWhite, true);
    if (!lockBlack || !lockWhite) return;
    original_ = {width, height, std::vector<uint8_t>(size_t(width) * height * Channels)};
    uint8_t* out = original_.bytes.data();
    for (int y = 0; y < height; y++) {
        const uint8_t* black = onBlack.GetPixelAddress(0, y);
        const uint8_t* white = onWhite.GetPixelAddress(0, y);
        for (int x = 0; x < width; x++, out += Channels, black += Channels, white += Channels) {
            std::copy_n(black, 3, out);
            out[3] = uint8_t(255 - (white[1] - black[1]));
        }
    }
}

TextPicture::Pixels TextPicture::Scaled(const Pixels& from, int width, int height) {
    const std::vector<Share> columns = SharesOf(from.width, width), rows = SharesOf(from.height, height);
    const size_t rowSize = size_t(width) * Channels;
    std::vector<float> narrow(rowSize * from.height);
    for (int y = 0; y < from.height; y++) {
        const uint8_t* source = &from.bytes[size_t(y) * from.width * Channels];
        float* out = &narrow[y * rowSize];
        for (const Share& share : columns) {
            for (size_t i = 0; i < share.weights.size(); i++)
                for (int c = 0; c < Channels; c++)
                    out[c] += share.weights[i] * float(source[(share.first + i) * Channels + c]);
            out += Channels;
        }
    }
    Pixels scaled{width, height, std::vector<uint8_t>(rowSize * height)};
    std::vector<float> sum(rowSize);
    for (int y = 0; y < height; y++) {
        std::fill(sum.begin(), sum.end(), 0.5f);
        for (size_t i = 0; i < rows[y].weights.size(); i++) {
            const float* source = &narrow[(rows[y].first + i) * rowSize];
            const float weight = rows[y].weights[i];
            for (size_t x = 0; x < rowSize; x++) sum[x] += weight * source[x];
        }
        for (size_t x = 0; x < rowSize; x++)
            scaled.bytes[y * rowSize + x] = uint8_t(std::min(sum[x], 255.0f));
    }
    return scaled;
}

void TextPicture::DrawOnto(Bitmap& target, const Rect& area, int alpha) const {
    const int left = RoundCoordinate(area.x), top = RoundCoordinate(area.y);
    const int width = RoundCoordinate(area.width), height = RoundCoordinate(area.height);
    if (original_.bytes.empty() || width < 1 || height < 1) return;
    const bool asDrawn = width == original_.width && height == original_.height;
    if (!asDrawn && (width != scaled_.width || height != scaled_.height))
        scaled_ = Scaled(original_, width, height);
    const Pixels& pixels = asDrawn ? original_ : scaled_;

    const BitmapLock lock(target);
    if (!lock) return;
    const PixelRect clip = target.GetClipPixels().Intersected({left, top, left + width, top + height});
    for (int y = clip.top; y < clip.bottom; y++) {
        const uint8_t* from = &pixels.bytes[(size_t(y - top) * width + clip.left - left) * Channels];
        for (int x = clip.left; x < clip.right; x++, from += Channels) {
            if (from[3] == 0) continue;
            const int ground = 255 * 255 - from[3] * alpha;
            const Colour below = target.GetPixelColour(x, y);
            const auto mixed = [&](int ink, int old) {
                return (ink * alpha * 255 + old * ground + 32512) / (255 * 255);
            };
            target.SetPixelColour(x, y,
                                  Colour(mixed(from[2], below.Red()), mixed(from[1], below.Green()),
                                         mixed(from[0], below.Blue())));
        }
    }
}

} // namespace ambrel
