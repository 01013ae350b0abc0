#pragma once

#include "engine/host/WString.h"

namespace ambrel {

class Editor;

/// Paths that the author has saved to use them for other actors: one file for each, in a folder of its own.
class PathLibrary {
public:
    explicit PathLibrary(Editor& editor) : editor_(editor) {}

private:
    Editor& editor_;
};

} // namespace ambrel
