#pragma once

#include "engine/commands/data/TableText.h"
#include "platform/files/FolderLock.h"

#include <map>
#include <string>
#include <vector>

namespace ambrel {

class Command;
class Program;
class Variables;

/// Saves variables to data files and loads them again. A file can contain several values, which are loaded
/// one after another.
class VariableFiles {
public:
    static constexpr uint16_t LineEnd = TableText::LineEnd, None = TableText::None;

    /// A data file. Its path may differ from the name that the author has typed, e.g. because the folder of
    /// the presentation is read-only and the file is saved in another folder.
    struct File {
        File(const WString& path) : path(path), name(path) {}
        File(const WString& path, const WString& name) : path(path), name(name) {}

        WString path;
        WString name; ///< name of the file as the author typed it
        /// Path of another file, or empty. If this file does not exist yet, the contents of the other file
        /// are copied into it first.
        WString origin{};
        /// True if the disk does not respond. Loading then uses the contents that the file had when it was
        /// last read.
        bool isAway = false;
    };

    /// Saves the value of a variable at the end of the file. If `overwrite` is true, the value replaces the
    /// contents of the file. Returns false if the file cannot be written now. The value is then kept in
    /// memory and saved later.
    ///
    /// If the file could not be read before, it is not overwritten, and the new value is lost. This protects
    /// e.g. a counter, which would otherwise start again from 0.
    bool SaveVariable(Variables& variables, const File& file, const WString& variableName, uint16_t delimiter,
                      bool overwrite);
    /// Does the same as SaveVariable(), but in two steps. CollectVariableForSaving() is called for each
    /// variable. Afterwards, WriteCollectedVariables() writes all values, so that each file is only written
    /// once.
    bool CollectVariableForSaving(Variables& variables, const File& file, const WString& variableName,
                                  uint16_t delimiter, bool overwrite);
    bool WriteCollectedVariables();
    /// Locks the folder of the file `path`, so that no other player changes the file between loading and
    /// saving a number. The lock ends after the command `last`, or when the list of commands must wait.
    void LockFolderForUpdate(const WString& path, const Command& last);
    /// Must be called before the command `next` runs, unless it also saves a variable. Writes the values that
    /// CollectVariableForSaving() has collected. Ends the lock of LockFolderForUpdate() if no further command
    /// needs it.
    void WriteVariablesBeforeCommand(const Command& next);
    void WriteVariablesAndUnlock();
    /// Makes LoadVariable() begin again with the first value of each file.
    void ResetReadPosition();
    /// Must be called when another presentation has saved to the file. LoadVariable() then begins again with
    /// its first value.
    void ResetReadPosition(const WString& path);
    /// Loads the next value from a file into a variable. After the last value, the variable gets an empty
    /// text, by which commands recognise the end of the file. Then, loading begins again with the first
    /// value. See MustReportFileEnd() for exceptions.
    ///
    /// `reader` is the list of commands that loads the value, and `pass` the number of the current pass of
    /// the scene loop. Returns false if the variable does not exist or the file cannot be read.
    bool LoadVariable(Variables& variables, const File& file, const WString& variableName, uint16_t delimiter,
                      const Program* reader = nullptr, int64_t pass = 0);
    /// Must be called when a list of commands starts from its beginning. It can then load a file again that
    /// it has read to its end before.
    void OnProgramStart(const Program& program) {
        if (lastReader_ == &program) lastReader_ = nullptr;
    }

private:
    bool Open(const File& file, int64_t pass);
    /// True if the end of the file was reached, and the next variable must get an empty text. If false,
    /// loading begins again with the first value.
    bool MustReportFileEnd(const WString& variableName, uint16_t delimiter, const Program* reader,
                           int64_t pass) const;
    /// True if an empty value at the start of the file must be skipped. Authors delete the contents of a data
    /// file by overwriting them with an empty value, and save new values after it. Commands that load values
    /// until one is empty would otherwise end at once.
    bool MustSkipEmptyRow(const Program& reader, const WString& variableName) const;

    // Path of the file that is being read.
    WString path_;
    TableText text_;       ///< the contents of the file; empty after its end was reported
    int64_t lastPass_ = 0; ///< pass of the scene loop in which a value was last loaded; 0 if there is none
    /// The list of commands that has loaded the last value. Null if this list has started again since.
    const Program* lastReader_ = nullptr;

    std::vector<WString> gathered_; ///< files for which values were collected, but not written yet

    /// The locks of LockFolderForUpdate(). The key is the locked folder.
    std::map<std::string, platform::FolderLock> turns_;
    const Command* lastOfTurn_ = nullptr;
    bool hasWaitedInVain_ = false;

    /// Files that exist but could not be read, each with the pass of the scene loop in which this happened.
    /// Loading is only tried again in a later pass.
    std::map<WString, int64_t> unread_;
};

} // namespace ambrel
