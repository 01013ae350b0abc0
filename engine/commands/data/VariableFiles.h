#pragma once

#include "engine/commands/data/TableText.h"
#include "platform/FolderLock.h"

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

    /// A data file. The name alone is not enough, because a presentation may read one file and write another
    /// one under the same name.
    struct File {
        File(const WString& path) : path(path), name(path) {}
        File(const WString& path, const WString& name) : path(path), name(name) {}

        WString path;
        WString name;     ///< name of the file as the author typed it
        WString origin{}; ///< if the file is new: path of another file whose rows are copied to its start
        /// True if the disk does not respond. Loading then returns the contents that were last read.
        bool isAway = false;
    };

    /// Saves the value of a variable: appends it, or replaces the file if `overwrite` is set. Returns false
    /// and logs the reason if the file cannot be written. The value is then saved later, see DelayedWrites.
    ///
    /// Exception: if the last LoadVariable could not read the file, the file is not overwritten, and the new
    /// value is lost. Otherwise, a counter in this file would start again from 0.
    bool SaveVariable(Variables& variables, const File& file, const WString& variableName, uint16_t delimiter,
                      bool overwrite);
    /// SaveVariable in two steps: CollectVariableForSaving collects values, and WriteCollectedVariables
    /// writes all of them. So each file is written only once.
    bool CollectVariableForSaving(Variables& variables, const File& file, const WString& variableName,
                                  uint16_t delimiter, bool overwrite);
    bool WriteCollectedVariables();
    /// Locks the folder of `path`, so that a number can be loaded, changed and saved without a race with
    /// other players. The lock is released after the command `last`, or when the list of commands pauses.
    void LockFolderForUpdate(const WString& path, const Command& last);
    /// Writes the values that CollectVariableForSaving has collected, before the next command runs. Releases
    /// the lock of LockFolderForUpdate after the last command that needs it.
    void WriteVariablesBeforeCommand(const Command& next);
    void WriteVariablesAndUnlock();
    /// Must be called when another presentation saves to the file. The next LoadVariable reads it from its
    /// start.
    void ResetReadPosition(const WString& path);
    /// Loads the next field of a file. The list of commands that has loaded the last field gets an empty text
    /// once, which tells it that the file has ended. Then, reading starts again from the first field.
    ///
    /// `pass` identifies the current pass of the scene loop. A scene may show more fields than the file has.
    /// Therefore, all loads after the last field return empty texts until the next pass. If the file cannot
    /// be read, it is not tried again in the same pass. Otherwise, a variable could get the field of another
    /// variable.
    bool LoadVariable(Variables& variables, const File& file, const WString& variableName, uint16_t delimiter,
                      const Program* reader = nullptr, int64_t pass = 0);
    /// Must be called when a program, i.e. a list of commands, starts from its first command. If it has read
    /// a data file to the end before, it can read the file again.
    void OnProgramStart(const Program& program) {
        if (lastReader_ == &program) lastReader_ = nullptr;
    }

private:
    bool Open(const File& file, int64_t pass);
    void Close();
    /// True if the file was read to its end and the next load must get an empty text. If false, reading
    /// starts again from the first field.
    bool MustReportFileEnd(const WString& variableName, uint16_t delimiter, const Program* reader,
                           int64_t pass) const;
    /// True if an empty value in the first row must be skipped. Authors clear a data file by overwriting it
    /// with an empty value, and rows saved later follow after it. Commands that read until a value is empty
    /// would stop at once.
    ///
    /// The empty value is not skipped if it may be an answer that a viewer left empty, i.e. if each run of
    /// the commands loads whole rows of the file. It is also not skipped if the commands read several files
    /// in parallel.
    bool MustSkipEmptyRow(const Program& reader, const WString& variableName) const;

    // The file that is being read.
    WString path_;
    TableText text_;       ///< contents; empty after the end was reported
    int64_t lastPass_ = 0; ///< pass of the scene loop in which a field was last loaded, or 0
    /// The list of commands that loaded the last field. Null after this list has started again.
    const Program* lastReader_ = nullptr;

    std::vector<WString> gathered_; ///< paths of files whose values are collected, but not written yet

    /// Locks of LockFolderForUpdate, by the path of the locked folder.
    std::map<std::string, platform::FolderLock> turns_;
    const Command* lastOfTurn_ = nullptr;
    bool hasWaitedInVain_ = false;

    /// Names of files that exist but could not be read, each with the pass of the scene loop in which reading
    /// failed. Reading is tried again only in a later pass.
    std::map<WString, int64_t> unread_;
};

} // namespace ambrel
