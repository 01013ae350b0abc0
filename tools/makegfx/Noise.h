/*
 * Computes repeatable 2D gradient noise: each whole-number grid point gets a pseudo-random
 * direction from its coordinates and the seed, and the four corners around a point are blended.
 */
#pragma once

#include <cmath>
#include <cstdint>

/// Gradient noise between -1 and 1, smooth and identical on all machines.
inline double Noise(double x, double y, uint32_t seed) {
    const double left = std::floor(x), top = std::floor(y);
    const auto corner = [&](double atX, double atY) {
        // Go through int first, because converting a negative double straight to an unsigned type
        // is undefined.
        uint32_t hash = seed + 0x9E3779B9u * static_cast<uint32_t>(static_cast<int>(atX)) +
                        0x85EBCA6Bu * static_cast<uint32_t>(static_cast<int>(atY));
        hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
        hash = (hash ^ hash >> 12) * 0x297A2D39u;
        const double angle = (hash ^ hash >> 15) * (6.283185307179586 / 4294967296.0);
        return (x - atX) * std::cos(angle) + (y - atY) * std::sin(angle);
    };
    // The slope is zero at 0 and 1, so neighbouring cells join without visible creases.
    const auto ease = [](double t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    const double across = ease(x - left), down = ease(y - top);
    const double above = std::lerp(corner(left, top), corner(left + 1, top), across);
    const double below = std::lerp(corner(left, top + 1), corner(left + 1, top + 1), across);
    return std::lerp(above, below, down) * 1.41421356;
}
