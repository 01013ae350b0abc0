#pragma once

#include "engine/host/TemporaryFolder.h"

#include <optional>
#include <set>

namespace ambrel {

/// The folder of a published presentation. The next edition is built beside the last one, takes its place
/// when it is complete, and what only the last one had goes. Files that others put there stay.
class PublishedFolder {
public:
    /// Makes the folder where it is missing; unless an edition moves in, it goes again. Throws a
    /// veltroFileException when nothing can be written there.
    explicit PublishedFolder(const WString& presentation);
    ~PublishedFolder();
    PublishedFolder(const PublishedFolder&) = delete;
    PublishedFolder& operator=(const PublishedFolder&) = delete;

    /// Where the new edition is built; ends in a backslash.
    WString BuildFolder() const { return build_->Path() + "\\"; }
    /// Whether somebody else has another file of that name there. Presentations that were published into one
    /// folder share what is the same; what the author keeps there is his.
    bool IsTaken(const WString& name, const WString& source) const;
    /// Puts each file into its place, the presentation last. After a failure, which throws a
    /// veltroFileException, the last edition is as it was.
    void MoveIn();

private:
    void FindLastEdition();

    WString folder_;
    WString presentation_; ///< without the folder
    WString made_;         ///< the first folder that was missing
    std::optional<TemporaryFolder> build_;
    std::set<WString> lastEdition_; ///< its media, in lower case
    std::set<WString> shared_;      ///< those of other published presentations
};

} // namespace ambrel
