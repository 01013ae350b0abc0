#include "samples/show/Makers.h"

#include "platform/media/MovieFile.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <numbers>
#include <stdexcept>
#include <vector>

namespace ambrel {

namespace {

constexpr double FullTurn = 2 * std::numbers::pi;

} // namespace

void WriteChime(const std::string& file, double frequency) {
    constexpr int Rate = 22050;
    constexpr double Seconds = 1.6;
    // Overtones of a metal bar. Higher ones fade faster.
    constexpr struct {
        double multiple, loudness, fading;
    } Partials[] = {{1, 0.6, 3}, {2.76, 0.25, 7}, {5.4, 0.1, 14}};

    std::vector<int16_t> samples(static_cast<size_t>(Rate * Seconds));
    for (size_t i = 0; i < samples.size(); ++i) {
        const double time = static_cast<double>(i) / Rate;
        double sum = 0;
        for (const auto& [multiple, loudness, fading] : Partials)
            sum += loudness * std::exp(-fading * time) * std::sin(FullTurn * frequency * multiple * time);
        const double ending = std::min(1.0, (Seconds - time) * 20);
        samples[i] = static_cast<int16_t>(sum * ending * 30000);
    }

    const uint32_t size = static_cast<uint32_t>(samples.size() * sizeof(int16_t));
    struct Header {
        char riff[4];
        uint32_t rest;
        char format[8];
        uint32_t formatSize;
        uint16_t kind, channels;
        uint32_t rate, bytesPerSecond;
        uint16_t frame, bits;
        char data[4];
        uint32_t size;
    } header{{'R', 'I', 'F', 'F'},
             size + 36,
             {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '},
             16,
             1,
             1,
             Rate,
             Rate * 2,
             2,
             16,
             {'d', 'a', 't', 'a'},
             size};
    static_assert(sizeof header == 44);
    std::ofstream out(file, std::ios::binary);
    out.write(reinterpret_cast<const char*>(&header), sizeof header);
    out.write(reinterpret_cast<const char*>(samples.data()), size);
    if (!out) throw std::runtime_error("cannot write " + file);
}

void WriteNorthernLights(const std::string& file) {
    constexpr int Width = 480, Height = 270, Pictures = 200;
    platform::MovieFormat format{.width = Width, .height = Height, .quality = 0.8};
    const auto codecs = platform::MovieCodecs(format.kind);
    if (!codecs.empty()) format.codec = codecs.front().code;
    platform::MovieFile movie(file, format);

    std::array<double, Width> forest;
    for (int x = 0; x < Width; ++x) {
        // Distance from the tip of a spruce down to its outline at this x coordinate.
        const double tree = std::abs(std::fmod(x * 1.0, 17) / 8.5 - 1) * 26;
        forest[x] = 232 + 8 * std::sin(x * 0.02) + tree * (0.6 + 0.4 * std::sin(x * 0.37));
    }
    std::vector<uint8_t> pixels(Width * Height * 3);
    for (int picture = 0; picture < Pictures; ++picture) {
        const double phase = FullTurn * picture / Pictures;
        for (int x = 0; x < Width; ++x) {
            // y coordinate of the lower edge (`foot`) and brightness (`light`) of the two curtains of light,
            // at this x coordinate.
            double foot[2], light[2];
            for (int i = 0; i < 2; ++i) {
                foot[i] = 150 - i * 45 + 22 * std::sin(x * 0.012 + phase + i * 2) +
                          9 * std::sin(x * 0.031 - phase * 2);
                light[i] = 0.55 + 0.45 * std::sin(x * 0.09 + 3 * std::sin(x * 0.017 + phase) + i - phase);
            }
            for (int y = 0; y < Height; ++y) {
                double red = 8 + y * 0.05, green = 14 + y * 0.12, blue = 38 + y * 0.16;
                for (int i = 0; i < 2; ++i) {
                    const double above = foot[i] - y;
                    const double glow = above < 0 ? std::exp(above / 5) : std::exp(-above / 55);
                    red += light[i] * glow * (20 + std::max(above, 0.0) * 0.9);
                    green += light[i] * glow * 190;
                    blue += light[i] * glow * (90 + std::max(above, 0.0) * 0.6);
                }
                if (y > forest[x]) red = 5, green = 10, blue = 18;
                uint8_t* pixel = &pixels[(static_cast<size_t>(y) * Width + x) * 3];
                pixel[0] = static_cast<uint8_t>(std::min(blue, 255.0));
                pixel[1] = static_cast<uint8_t>(std::min(green, 255.0));
                pixel[2] = static_cast<uint8_t>(std::min(red, 255.0));
            }
        }
        movie.AddPicture({pixels.data(), Width, Height, Width * 3, {.bitsPerPixel = 24}});
    }
    if (!movie.FinishMovieFile())
        throw std::runtime_error("cannot write " + file + ": " + movie.FailureReason());
}

} // namespace ambrel
