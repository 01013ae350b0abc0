#pragma once

#include <string>

/// Writes an icon file with the drawing in all sizes that desktops need.
void DrawIcon(const std::string& drawing, const std::string& iconFile);
