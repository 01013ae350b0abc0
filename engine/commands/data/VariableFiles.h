#pragma once

#include "engine/host/WString.h"

#include <string>

namespace ambrel {

class Variables;

/// Saves variables to plain data files and loads them again, one field at a time.
///
/// A field is the value in double quotes, those inside it doubled, and the delimiter behind it. Other
/// programs leave the quotes out and write one row of fields in each line.
class VariableFiles {
public:
    /// Delimiters that are no character of their own.
    static constexpr uint16_t LineEnd = 0xFFFF, None = 0;

    /// Appends unless `overwrite` is set. False, with a line in the log, when it fails.
    bool SaveVariable(Variables& variables, const WString& fileName, const WString& variableName,
                      uint16_t delimiter, bool overwrite);
    /// Loads from one file in a row read one field after the other. After the last one, the file is read
    /// anew.
    bool LoadVariable(Variables& variables, const WString& fileName, const WString& variableName,
                      uint16_t delimiter);

private:
    bool HasFieldLeft(uint16_t delimiter) const;
    WString ReadField(uint16_t delimiter);

    // The file that is being read.
    WString name_;
    std::string bytes_;
    size_t position_ = 0;
};

} // namespace ambrel
