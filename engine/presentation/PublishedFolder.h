#pragma once

#include "engine/host/FileState.h"
#include "engine/host/TemporaryFolder.h"

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

namespace ambrel {

/// The files of an edition: what publishing puts into a folder, where others may keep files, too. A hidden
/// list beside its main file says what the edition wrote. The next one is built beside it, takes its place
/// when it is complete, and what only the last one had goes. What was changed since, or came from elsewhere,
/// is never replaced or removed. The next edition reads documents that were changed there as they are,
/// because an office keeps its prices up to date where they are read.
class PublishedFolder {
public:
    /// `mainFile` is what the edition is known by: its presentation, or the page or program that opens it.
    /// Makes the folder where it is missing; unless an edition moves in, it goes again. Throws a
    /// veltroFileException when nothing can be written there. What people go on working on is no edition, and
    /// gets no list.
    explicit PublishedFolder(const WString& mainFile, bool isEdition = true);
    ~PublishedFolder();
    PublishedFolder(const PublishedFolder&) = delete;
    PublishedFolder& operator=(const PublishedFolder&) = delete;

    /// Where the new edition is built; ends in a backslash.
    WString BuildFolder() const { return build_->Path() + "\\"; }
    /// Whether there is a file of that name which this edition must leave alone. One with the contents of
    /// `source` serves as it is, and so does a document of the last edition that was changed there.
    bool IsTaken(const WString& name, const WString& source = {}) const;
    /// The edition may replace this file, whoever made it.
    void Claim(const WString& name) { claimed_.insert(Key(name)); }
    /// The file that the last edition wrote belongs to this one, too, which has no newer one.
    void Keep(const WString& name) { kept_.insert(Key(name)); }
    /// Whether an earlier edition left a list. Before there were such lists, none did.
    bool HasList() const { return hasList_; }
    /// Puts each file into its place, the main one last. After a failure, which throws a
    /// veltroFileException, the last edition is as it was; where the program ends meanwhile, each file is
    /// there, old or new. `step` hears of each piece of work before that, and may throw to end it.
    void MoveIn(const std::function<void()>& step = {});
    /// Documents that were changed there, and that the edition which has moved in does without.
    std::vector<WString> LeftAside() const;
    /// Documents that were changed there and by the author, too. His versions were not published.
    const std::vector<WString>& NotReplaced() const { return notReplaced_; }

    /// Whether somebody worked on the main file after it was published.
    static bool WasChanged(const WString& mainFile);
    /// One spelling for names that mean the same file, on any machine.
    static WString Key(const WString& name);

private:
    struct File {
        WString name;
        std::vector<FileState> states; ///< two while an edition moves in: the old one's and the new one's

        bool IsStateOf(const WString& file, const IfUnreadable& ifAway = GoOnWithNothing) const;
        bool Holds(uint32_t contents) const;
    };
    using Files = std::map<WString, File>; ///< by their keys

    static WString ListName(const WString& mainFile) { return "." + mainFile + ".published"; }
    static Files ReadList(const WString& list, const IfUnreadable& ifUnreadable);
    void WriteList(const Files& files) const;
    /// Somebody may have opened the last edition and saved a work of his own there: what that shows stays.
    void ShareWithWorks();
    /// True if the file is a document that was published here and changed since. If another edition published
    /// it, it must have had the contents of `source` then.
    bool IsEditedCopy(const WString& name, const WString& source) const;
    bool MayReplace(const WString& key) const { return claimed_.contains(key) || lastEdition_.contains(key); }
    /// The files of the new edition, the main one last. Those that others have there already are left out.
    std::vector<WString> ListBuilt(Files& written, const std::function<void()>& step);

    WString folder_;
    WString mainFile_; ///< without the folder
    WString made_;     ///< the first folder that was missing
    std::optional<TemporaryFolder> build_;
    const bool isEdition_;
    bool hasList_ = false;
    Files listed_;      ///< all that the last edition wrote
    Files lastEdition_; ///< what is still as it left it
    Files edited_;      ///< its documents that were changed since, as it left them
    Files shared_;      ///< those that other presentations in the folder need, too
    std::set<WString> claimed_;
    std::set<WString> kept_;
    std::vector<WString> notReplaced_;
};

} // namespace ambrel
