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

/// What leaves a presentation as a copy, or in a file of its own: a scene with what it takes along.
struct PresentationPart {
    const VisionChapter& scene; ///< perhaps a copy already
    const ProgramMap& programs; ///< of no scene
    std::set<WString> scripts;
    std::set<WString> variables;
};

/// A file that a command or a script needs.
struct MentionedFile {
    enum class Use {
        OfCommand, ///< a sound, a picture or the map of an effect, which the command cannot do without
        Document,  ///< that a command opens or reads
        Text,      ///< somewhere in a text, so that only the contents tell what it may be
        Folder,    ///< that Execute opens
        Played,    ///< another presentation, whoever names it
        Result     ///< that a presentation saves which is played from this one
    };

    WString name; ///< as it is written
    WString path; ///< where it is; the name again for one that is missing
    Use use = Use::Text;
    const char* folder = ""; ///< of a package that takes the files of such commands

    /// Whether a command or a script may read what it holds.
    bool IsRead() const { return use == Use::Document || use == Use::Text; }
};

/// Every file that the commands and scripts of the presentation name, as a value or in quotes, each once.
/// What is only mentioned in a text counts when it is there; what the presentation itself writes never does.
/// `lost` gets what FindLostFiles returns.
std::vector<MentionedFile> FindMentionedFiles(const Vision& presentation,
                                              std::vector<WString>* lost = nullptr);
/// What commands and scripts read beside the presentation, as they name it, and what is not there. Also what
/// Load reads from folders that are gone, by whole names.
std::vector<WString> FindLostFiles(const Vision& presentation);
/// As FindMentionedFiles, for publishing, which tells results from other files: it reads the presentations
/// that are played from this one, and from those, and asks nobody for anything. `step` is called before each,
/// and may throw. `lost` gets what FindLostFiles answers.
std::vector<MentionedFile> FindFilesToPublish(const Vision& presentation, const std::function<void()>& step,
                                              std::vector<WString>* lost = nullptr);
using TruePaths = std::set<std::string>;
/// Returns the files that the `played` presentations save, and those that they play in turn. The files may
/// not exist yet. `caller` itself is left out.
TruePaths FindResultsOfPlayed(const Vision& caller, const std::vector<WString>& played);
/// Those beside the presentation that it, or a part of it, names without their folder, and the names that
/// lead there from everywhere.
std::unordered_map<WString, WString> FindNamesBeside(const Vision& presentation,
                                                     const PresentationPart* part = nullptr);
/// What the presentation writes beside itself, and the names by which a scene in a file of its own tells that
/// it reads such results: those of the show in which it plays, wherever that is.
std::unordered_map<WString, WString> MarkedResults(const Vision& presentation);
WString WithoutResultMarks(const WString& text);

} // namespace ambrel
