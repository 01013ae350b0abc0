#pragma once

#include "engine/commands/data/TableText.h"
#include "platform/FolderTurn.h"

#include <map>
#include <string>
#include <vector>

namespace ambrel {

class Command;
class Program;
class Variables;

/// Saves variables to data files and loads them again, one field at a time.
class VariableFiles {
public:
    static constexpr uint16_t LineEnd = TableText::LineEnd, None = TableText::None;

    /// A presentation may read and write different files under one name.
    struct File {
        File(const WString& path) : path(path), name(path) {}
        File(const WString& path, const WString& name) : path(path), name(name) {}

        WString path;
        WString name;     ///< as typed by the author
        WString origin{}; ///< path of the file whose rows a new file begins with
        /// The disk does not respond. Loading then continues with the contents last seen.
        bool isAway = false;
    };

    /// Saves the value of a variable: appends it, or replaces the file if `overwrite` is set. Returns false
    /// and logs the reason if the file cannot be written. The value is then saved later, see DelayedWrites.
    /// Exception: a file that the last LoadVariable could not read is never overwritten, because a counter
    /// would start again from 0. Such a value is dropped.
    bool SaveVariable(Variables& variables, const File& file, const WString& variableName, uint16_t delimiter,
                      bool overwrite);
    /// The same in two steps, so that values saved in a row are written to each file at once.
    bool GatherVariable(Variables& variables, const File& file, const WString& variableName,
                        uint16_t delimiter, bool overwrite);
    bool WriteGathered();
    /// Locks the folder of `path`, so that a number can be loaded, changed and saved without a race with
    /// other players. The lock is released after the command `last`, or when the program rests.
    void TakeTurn(const WString& path, const Command& last);
    /// Writes gathered values before a command that does something else.
    void GoOnTo(const Command& next);
    void ProgramRests();
    /// Must be called when another presentation saves to the file. The next LoadVariable reads it from its
    /// start.
    void ForgetPlaceIn(const WString& path);
    /// Loads the next field of a file. After the last field, reading starts again from the first one. But the
    /// program that loaded the last field gets an empty text first, which tells it that the list has ended.
    ///
    /// `pass` identifies the current pass of the scene loop. After the last field, all further loads of that
    /// pass get empty texts, because a scene may have more places than the file has fields. If the file
    /// cannot be read, it is not tried again in that pass, so that no load gets the field meant for an
    /// earlier one.
    bool LoadVariable(Variables& variables, const File& file, const WString& variableName, uint16_t delimiter,
                      const Program* reader = nullptr, int64_t pass = 0);
    /// Must be called when a program starts from its first command. It has not reached the end of any list.
    void ProgramBegins(const Program& program) {
        if (lastReader_ == &program) lastReader_ = nullptr;
    }

private:
    bool Open(const File& file, int64_t pass);
    void Close();
    /// True if a load after the last field gets an empty text. Otherwise, reading starts again.
    bool TellsEnd(const WString& variableName, uint16_t delimiter, const Program* reader, int64_t pass) const;
    /// True if reading must skip the empty value in the first row. Authors start a list anew by overwriting
    /// it with an empty value, and rows saved later stand below. A program that reads until a value is empty
    /// would see none of them. The empty value is kept if the file consists of whole rows of the values that
    /// each run loads, because it may be an answer left empty, or if the program reads several files side by
    /// side.
    bool BeginsBelowEmptyRow(const Program& reader, const WString& variableName) const;

    // The file that is being read.
    WString path_;
    TableText text_;                      ///< empty after its end was told
    int64_t lastPass_ = 0;                ///< pass of the last load, or 0
    const Program* lastReader_ = nullptr; ///< program of the last load, until it starts again

    std::vector<WString> gathered_; ///< paths of files with gathered values

    std::map<std::string, platform::FolderTurn> turns_; ///< by folder
    const Command* lastOfTurn_ = nullptr;
    bool hasWaitedInVain_ = false;

    /// Names of files that exist but could not be read, with the pass of that attempt.
    std::map<WString, int64_t> unread_;
};

} // namespace ambrel
