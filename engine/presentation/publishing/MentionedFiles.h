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

/// A scene with the actions, scripts and variables that it needs. Used to copy the scene or to save it to a
/// separate file.
struct PresentationPart {
    const VisionChapter& scene; ///< the scene itself or a copy of it
    const ProgramMap& programs; ///< actions for events that affect the whole presentation
    std::set<WString> scripts;
    std::set<WString> variables;
};

/// A file that a command or a script needs.
struct MentionedFile {
    enum class Use {
        OfCommand, ///< a sound, picture or effect map of a command
        Document,  ///< a file that a command opens or reads
        Text,      ///< a name found in any text, e.g. in a script
        Cell,      ///< a picture, sound or film that a table names
        Folder,    ///< a folder that the command Execute opens
        Played,    ///< another presentation, played by a command or script
        Result     ///< a file that another presentation saves
    };

    WString name; ///< the name that the command or script contains
    WString path; ///< path of the file, or `name` if the file is missing
    Use use = Use::Text;
    const char* folder = "Other"; ///< sub-folder for this kind of file in a published package
    bool isTable = false;         ///< true if the command Load reads the file

    /// True if a command or a script may read the file's contents.
    bool IsReadByPresentation() const { return use == Use::Document || use == Use::Text; }
};

/// Returns every file that the commands and scripts of the presentation name. Files that only appear in a
/// text are included if they exist. Files that the presentation itself writes are left out. `lost` receives
/// the names of missing files, as FindMissingMentionedFiles() returns them.
std::vector<MentionedFile> FindMentionedFiles(const Vision& presentation,
                                              std::vector<WString>* lost = nullptr);
/// Returns the names of files that commands and scripts read, but that do not exist. Most absolute names are
/// left out, because another program may still create these files.
std::vector<WString> FindMissingMentionedFiles(const Vision& presentation);
/// Returns the names of files that the presentation loads and to which it also adds values, e.g. a guest
/// book. Files that are missing or empty are left out.
std::vector<WString> FindExtendedTables(const Vision& presentation);
/// Returns the files that the presentation needs when it is published, like FindMentionedFiles(). Files that
/// are written by other presentations are marked as `Use::Result`. To find them, the other presentations are
/// loaded. `step` is called before each of them is loaded, and may throw an exception to cancel.
std::vector<MentionedFile> FindFilesToPublish(const Vision& presentation, const std::function<void()>& step,
                                              std::vector<WString>* lost = nullptr);
using TruePaths = std::set<std::string>;
/// Returns the files that the presentations `played` write. If these presentations play further ones, their
/// files are included, too. `caller` is the presentation that plays them. Files that only `caller` writes are
/// left out.
TruePaths FindFilesSavedBy(const Vision& caller, const std::vector<WString>& played);
/// Finds the relative file names in the presentation that refer to its own folder, and maps them to absolute
/// names. With `part`, only names in this part of the presentation are returned.
std::unordered_map<WString, WString> FindRelativeFileNames(const Vision& presentation,
                                                           const PresentationPart* part = nullptr);
/// Used when a scene is saved to a separate file. Maps the name of each file that the presentation writes to
/// a marked name. The mark says that the file is in the folder of the presentation in which the scene plays.
std::unordered_map<WString, WString> MarkedNameByOutputFile(const Vision& presentation);
WString WithoutOutputFileMarks(const WString& text);

} // namespace ambrel
