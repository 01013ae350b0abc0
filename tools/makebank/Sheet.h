#pragma once

#include <string>

/// Prints a bank for checking a skin by eye: every cell enlarged with its row and column, and below them all
/// at their real size. Transparent places show the ground of menus and requesters.
void PrintContactSheet(const std::string& bankFile, const std::string& sheetFile);
