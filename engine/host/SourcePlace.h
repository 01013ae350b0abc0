#pragma once

namespace ambrel {

/// A line of the source. As a default argument, SourcePlace::Here() is the place of the call.
struct SourcePlace {
    const char* file;
    int line;

    static constexpr SourcePlace Here(const char* file = __builtin_FILE(), int line = __builtin_LINE()) {
        return {file, line};
    }
};

} // namespace ambrel
