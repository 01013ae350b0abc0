#pragma once

#include <string>

/// Draws the picture bank described by the manifest, with the lines that mark its cells.
void DrawPictureBank(const std::string& drawings, const std::string& manifestFile,
                     const std::string& bankFile);
