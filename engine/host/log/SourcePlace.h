#pragma once

namespace ambrel {

/// A line of source code. If used as a default argument, Here() returns the line of the call.
struct SourcePlace {
    const char* file;
    int line;

    static constexpr SourcePlace Here(const char* file = __builtin_FILE(), int line = __builtin_LINE()) {
        return {file, line};
    }
};

} // namespace ambrel
