#pragma once

#include <string>
#include <vector>

/// Writes a header with the cells of all named pictures.
void WritePictureNames(const std::string& header, const std::vector<std::string>& manifests);
