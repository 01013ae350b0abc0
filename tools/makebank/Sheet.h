#pragma once

#include <string>

/// Prints a bank enlarged, every cell with its row and column, for checking a skin by eye.
void PrintContactSheet(const std::string& bankFile, const std::string& sheetFile);
