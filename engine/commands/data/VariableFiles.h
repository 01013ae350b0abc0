#pragma once

#include "engine/host/WString.h"

#include <string>

namespace ambrel {

class Program;
class Variables;

/// Saves variables to plain data files and loads them again, one field at a time.
///
/// A field is the value in double quotes, those inside it doubled, and the delimiter behind it. Other
/// programs leave the quotes out and write one row of fields in each line.
class VariableFiles {
public:
    /// Delimiters that are no character of their own.
    static constexpr uint16_t LineEnd = 0xFFFF, None = 0;

    /// Appends unless `overwrite` is set. False, with a line in the log, when the file takes nothing now.
    /// Then the field waits, whatever plays meanwhile, for the next one that can be saved.
    bool SaveVariable(Variables& variables, const WString& fileName, const WString& variableName,
                      uint16_t delimiter, bool overwrite);
    /// Loads from one file in a row read one field after the other. After the last one, the file is read
    /// anew; but the program that has loaded it gets an empty text first, by which it knows the end. In one
    /// pass, all further ones get empty texts: a scene may have more places than the file has fields.
    bool LoadVariable(Variables& variables, const WString& fileName, const WString& variableName,
                      uint16_t delimiter, const Program* reader = nullptr, int64_t pass = 0);
    /// The program runs from its start: it knows of no end.
    void ProgramBegins(const Program& program) {
        if (lastReader_ == &program) lastReader_ = nullptr;
    }

    /// Writes the fields that still wait, when everything ends; what is lost then stands in the log.
    static void SaveWaiting();

private:
    bool Open(const WString& fileName);
    /// Whether one who loads behind the last field hears that there are no more, rather than begin anew.
    bool TellsEnd(const WString& variableName, uint16_t delimiter, const Program* reader, int64_t pass);
    bool HasFieldLeft(uint16_t delimiter) const;
    WString ReadField(uint16_t delimiter);

    // The file that is being read.
    WString name_;
    std::string bytes_; ///< none when its end was told
    size_t position_ = 0;
    int64_t lastPass_ = 0;                ///< in which a field was loaded; 0: nobody knows
    const Program* lastReader_ = nullptr; ///< which has not heard of the end
};

} // namespace ambrel
