#pragma once

#include <string>

/// Draws an icon file that holds the drawing in the sizes that desktops ask for.
void DrawIcon(const std::string& drawing, const std::string& iconFile);
