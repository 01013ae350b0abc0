#pragma once

#include "engine/host/WString.h"

#include <set>
#include <unordered_map>
#include <vector>

namespace ambrel {

class FormerFolders;
class Vision;

// What belongs to a presentation that has been saved under another name, maybe in another folder.

/// The files that lie beside the presentation, as far as its commands and scripts name them.
class FilesBeside {
public:
    /// What they name without a whole path must also lie beside a copy elsewhere. Documents in other places
    /// are read there as before, and from a copy on the day on which these are out of reach. Files that are
    /// there already stay. Where they are others, the copy has its own under the new names that this answers,
    /// beside those that keep theirs. Those that are known go on as they are.
    std::unordered_map<WString, WString> TakeAlong(Vision& presentation, const WString& copy,
                                                   const FormerFolders& former,
                                                   const std::set<WString>& known = {});
    /// Those that found no room follow with the next save, wherever that goes.
    void BringMissing(const WString& from, const WString& to);
    void Clear() { missing_.clear(); }

    void Copy(const WString& source, const WString& target);
    /// To be called when all are copied: names the files that found no room.
    void TellProblems();

private:
    std::unordered_map<WString, WString> missing_; ///< by the names that they should have
    WString problems_;
};

/// A stick that was pulled out takes along what actions and scripts read there.
void TellOfLostFiles(const Vision& presentation, const WString& copy);
/// Pictures, sounds and films may be large, and are found where they are, but not on another machine.
void TellOfMediaLeftBehind(const Vision& presentation, const WString& copy);

/// The folders in which the presentation was before it was saved elsewhere. Whoever keeps a part of it notes
/// their Count(), and passes it here when that part comes back: it belongs to the copy then.
class FormerFolders {
public:
    size_t Count() const { return moves_.size(); }
    /// The copy has some files under new names.
    void Add(const WString& folder, const std::unordered_map<WString, WString>& renamed);
    /// Whether a part that comes back may mean another file by this name than the one that the presentation
    /// calls by the present one. All are renamed alike then, so that a name must mean the same file for ever.
    bool HaveAnother(const WString& name, const WString& present) const;
    /// Lets the texts in there name their files as those of the copy do. All of them are from that time.
    /// Files that nobody needed when the copy was made come along under new names where others have theirs.
    void LeaveOut(Vision& returned, size_t since, const Vision& copy, FilesBeside& beside);
    /// Documents that nobody needed when the copy was made follow now.
    void BringFiles(Vision& presentation, size_t since, FilesBeside& beside) const;

private:
    struct Move {
        WString from;
        std::unordered_map<WString, WString> renamed; ///< also those that came along under their own
    };
    void TakeLateFile(const WString& name, Move& move, const WString& copyFolder, FilesBeside& beside) const;

    std::vector<Move> moves_;
};

} // namespace ambrel
