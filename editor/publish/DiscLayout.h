#pragma once

#include "engine/presentation/publishing/PublishedFolder.h"

#include <vector>

namespace ambrel {

class Vision;
struct PublishSettings;

bool HasThreedActors(const Vision& presentation);
/// True if the presentation contains 3D models or plays other presentations, which may contain some.
bool MayShowThreedModels(const Vision& presentation);

/// A file that is copied from the editor's installation to a published disc.
struct DiscFile {
    /// Name of the original, relative to the program folder.
    const char* source;
    /// Name of the copy, relative to the disc's folder.
    const char* target;
    const char* problem;
};

/// Writes the files that a published disc needs in addition to the presentation: the player, and files that
/// start it. The presentation itself is published by other code, as "data\menu.vzn".
class DiscLayout {
public:
    DiscLayout(const Vision& presentation, const PublishSettings& settings);

    /// Returns the files for the disc that are missing in this installation of the editor.
    std::vector<WString> MissingFiles() const;
    /// If files of other programs would be replaced, asks the author for permission. Returns false if the
    /// author refuses.
    bool ConfirmReplacingFiles();
    /// Writes the files to the disc's folder and shows a message with the result.
    void Write();

private:
    PublishedFolder& Folder();
    void WriteDiscFiles(std::vector<WString>& problems);

    const WString disc_;
    std::vector<DiscFile> files_;
    std::optional<PublishedFolder> folder_;
};

} // namespace ambrel
