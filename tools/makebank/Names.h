#pragma once

#include <string>
#include <vector>

/// Writes a C++ header with a constant for each named picture, which contains the position of its cell.
void WritePictureNames(const std::string& header, const std::vector<std::string>& manifests);
