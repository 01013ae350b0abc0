#pragma once

#include <string>

/// Draws the bank that the manifest describes, with the lines that its readers find the cells by.
void DrawBank(const std::string& drawings, const std::string& manifestFile, const std::string& bankFile);
