#pragma once

#include "engine/presentation/PublishedFolder.h"

#include <vector>

namespace ambrel {

class Vision;
struct PublishSettings;

bool HasThreedActors(const Vision& presentation);

/// Names are stored ones; programs may be called otherwise on this machine.
struct DiscFile {
    const char* source; ///< below the folder of the programs
    const char* target; ///< below that of the disc
    const char* problem;
};

/// What lies around a presentation that is published as "data\menu.vzn" of a disc's folder: a player, and the
/// files that start it. They are an edition of their own.
class DiscLayout {
public:
    DiscLayout(const Vision& presentation, const PublishSettings& settings);

    /// Those that the installation lacks.
    std::vector<WString> MissingFiles() const;
    /// Asks about files of these names that somebody else has in the disc's folder. False when they stay.
    bool MayReplaceFiles();
    /// The user hears how it went.
    void Write();

private:
    PublishedFolder& Folder();
    void WriteFiles(std::vector<WString>& problems);

    const WString disc_;
    std::vector<DiscFile> files_;
    std::optional<PublishedFolder> folder_;
};

} // namespace ambrel
