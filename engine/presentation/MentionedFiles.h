#pragma once

#include "engine/host/WString.h"

#include <functional>
#include <set>
#include <unordered_map>
#include <vector>

namespace ambrel {

class ProgramMap;
class Vision;
class VisionChapter;

/// A scene with everything that it needs from its presentation. Used to copy the scene or to save it to a
/// file of its own.
struct PresentationPart {
    const VisionChapter& scene; ///< the scene itself or a copy of it
    const ProgramMap& programs; ///< actions for events of the whole presentation
    std::set<WString> scripts;
    std::set<WString> variables;
};

/// A file that a command or a script needs.
struct MentionedFile {
    enum class Use {
        OfCommand, ///< a sound, picture or effect map that the command needs
        Document,  ///< a file that a command opens or reads
        Text,      ///< a name found in any text, e.g. in a script
        Folder,    ///< a folder that the command Execute opens
        Played,    ///< another presentation, played by a command or script
        Result     ///< a file that another presentation saves
    };

    WString name; ///< the name that the command or script contains
    WString path; ///< path of the file, or `name` if the file is missing
    Use use = Use::Text;
    const char* folder = ""; ///< sub-folder of a published package for this kind of file

    /// True if a command or a script may read the file's contents.
    bool IsReadByPresentation() const { return use == Use::Document || use == Use::Text; }
};

/// Returns every file that the commands and scripts of the presentation name, each once. Files that are only
/// mentioned in a text are included if they exist. Files that the presentation itself writes are left out.
/// `lost` receives the result of FindMissingMentionedFiles().
std::vector<MentionedFile> FindMentionedFiles(const Vision& presentation,
                                              std::vector<WString>* lost = nullptr);
/// Returns the names of missing files that commands and scripts read. Absolute names are left out, except
/// those in the command Load whose folder does not exist.
std::vector<WString> FindMissingMentionedFiles(const Vision& presentation);
/// Like FindMentionedFiles(), but also loads the presentations that this one plays, directly or indirectly.
/// Files that these presentations save are marked as `Use::Result`. The user is not asked anything. `step` is
/// called before each presentation is loaded, and may throw.
std::vector<MentionedFile> FindFilesToPublish(const Vision& presentation, const std::function<void()>& step,
                                              std::vector<WString>* lost = nullptr);
using TruePaths = std::set<std::string>;
/// Returns the files that the presentations `played` save, and the files saved by further presentations that
/// these play. The files may not exist yet. Files that only `caller` saves are left out.
TruePaths FindFilesSavedBy(const Vision& caller, const std::vector<WString>& played);
/// Finds the relative file names in the presentation that mean files in its own folder. Maps these names to
/// absolute names. With `part`, only names in this part of the presentation count.
std::unordered_map<WString, WString> FindRelativeFileNames(const Vision& presentation,
                                                           const PresentationPart* part = nullptr);
/// Used when a scene is saved to a separate file. Maps each file that the presentation writes to its own
/// folder to a new name. A mark in the new name means: read the file from the folder of the presentation in
/// which the scene plays.
std::unordered_map<WString, WString> MarkedNameByOutputFile(const Vision& presentation);
WString WithoutOutputFileMarks(const WString& text);

} // namespace ambrel
