#pragma once

#include <string>

/// Draws an overview of a picture bank for checking it by eye: all cells enlarged, with their row and column,
/// and below them all cells at their real size. Transparent areas show the background of menus and windows.
void PrintContactSheet(const std::string& bankFile, const std::string& sheetFile);
