#pragma once

#include "engine/host/WString.h"
#include "platform/FolderTurn.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace ambrel {

class Command;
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

    /// A presentation may read and write different files under one name.
    struct File {
        File(const WString& path) : path(path), name(path) {}
        File(const WString& path, const WString& name) : path(path), name(name) {}

        WString path;
        WString name;     ///< as the author has typed it
        WString origin{}; ///< of what a new file begins with: rows from before it was there
        /// Its disk is gone: who loads it goes on with what it held last.
        bool isAway = false;
    };

    /// Appends unless `overwrite` is set. False, with a line in the log, when the file takes nothing now.
    /// Then the field waits, whatever plays meanwhile, for the next one that can be saved. But a file that
    /// the last LoadVariable found there and could not read is not overwritten: who counts on from there
    /// would begin again. That field is dropped.
    bool SaveVariable(Variables& variables, const File& file, const WString& variableName, uint16_t delimiter,
                      bool overwrite);
    /// The same in two steps, so that each file gets what is saved in a row in one piece.
    bool GatherVariable(Variables& variables, const File& file, const WString& variableName,
                        uint16_t delimiter, bool overwrite);
    bool WriteGathered();
    /// Who counts loads a number, changes it and saves it in its place. Others who play on the same folder
    /// load it only after `last`, the command that saves it, or once the program rests.
    void TakeTurn(const WString& path, const Command& last);
    /// Writes what was saved, before a command that does something else.
    void GoOnTo(const Command& next);
    void ProgramRests();
    /// Somebody else saves to the file: the next LoadVariable reads it from its beginning.
    void ForgetPlaceIn(const WString& path);
    /// Loads from one file in a row read one field after the other. After the last one, the file is read
    /// anew; but the program that has loaded it gets an empty text first, by which it knows the end. In one
    /// pass, all further ones get empty texts: a scene may have more places than the file has fields. When
    /// the file cannot be read, none of them gets another one's field later in the pass.
    bool LoadVariable(Variables& variables, const File& file, const WString& variableName, uint16_t delimiter,
                      const Program* reader = nullptr, int64_t pass = 0);
    /// The program runs from its start: it knows of no end.
    void ProgramBegins(const Program& program) {
        if (lastReader_ == &program) lastReader_ = nullptr;
    }

    /// Writes the fields that still wait, when everything ends; what is lost then stands in the log.
    static void SaveWaiting();
    /// Tries the same with somebody's help, once he can do nothing else any more. For a file that still takes
    /// nothing, `askWhere` answers the one to try next, the same or another; an empty name gives up.
    static void
    SaveWaiting(const std::function<WString(const WString& file, const std::string& reason)>& askWhere);

private:
    bool Open(const File& file, int64_t pass);
    void Close();
    /// Whether one who loads behind the last field hears that there are no more, rather than begin anew.
    bool TellsEnd(const WString& variableName, uint16_t delimiter, const Program* reader, int64_t pass);
    /// A list begins anew with an empty value in the place of the former ones, and those saved later stand
    /// below. Who reads until a value is empty would see none of them; for others it may be an answer left
    /// empty. So it is where the file holds whole rows of the values that each run loads. What stands side by
    /// side in several files stays so.
    bool BeginsBelowEmptyRow(const Program& reader, const WString& variableName);
    bool HasFieldLeft(uint16_t delimiter) const;
    WString ReadField(uint16_t delimiter);

    // The file that is being read.
    WString path_;
    std::string bytes_; ///< none when its end was told
    size_t position_ = 0;
    int64_t lastPass_ = 0;                ///< in which a field was loaded; 0: nobody knows
    const Program* lastReader_ = nullptr; ///< which has not heard of the end

    std::vector<WString> gathered_; ///< the paths

    std::map<std::string, platform::FolderTurn> turns_; ///< by folder
    const Command* lastOfTurn_ = nullptr;
    bool hasWaitedInVain_ = false;

    /// Those that are there but could not be read, with the pass in which that was tried.
    std::map<WString, int64_t> unread_;
};

} // namespace ambrel
