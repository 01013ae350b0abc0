#pragma once

#include "engine/host/WString.h"

namespace ambrel {

class Vision;

/// What publishing makes. The numbers are those of the publish menu; web slides need no package.
enum class PublishType {
    None = 0,
    SingleFile = 1,
    MultiFile = 2,
    ExeFile = 3,
    CdMenu = 5,
    WebSlides = 6,
    Template = 7
};

/// One kind of published output.
struct PublishOutput {
    PublishType type;
    const char* name;      ///< in the publish window
    const char* extension; ///< of the file that the author names; null for a folder
    const char* ending;    ///< of the name that is offered, since the presentation itself must not be
                           ///< replaced; null when the author names nothing
    bool isPacked;         ///< into one file
    bool convertsPictures; ///< for small players, which read fewer kinds
    bool canBeProtected;   ///< with a password and a watermark
    bool hasThumbnails;    ///< of its scenes, for the editor
};
/// In the order of the publish window.
inline constexpr PublishOutput PublishOutputs[] = {
    {PublishType::SingleFile, "Single File", "vzp", "", true, true, true, false},
    {PublishType::MultiFile, "Multi File", "vzn", " published", false, false, true, false},
    {PublishType::ExeFile, "Exe File", "exe", "", true, true, true, false},
    {PublishType::CdMenu, "CD Menu", nullptr, " disc", false, true, true, false},
    {PublishType::WebSlides, "Web Slides", nullptr, " web", false, false, false, false},
    {PublishType::Template, "Template", nullptr, nullptr, false, false, false, true},
};
const PublishOutput& OutputOf(PublishType type);

/// The choices of the publish window.
struct PublishSettings {
    PublishType type = PublishType::SingleFile;
    /// Absolute. Renaming at the overwrite question changes it.
    WString fileName{};
    WString password{};
    /// A picture for the corner of the playing presentation.
    WString watermarkName{};
    bool passworded = false;
    bool lockPlay = false;
    bool customWatermark = false;
};

/// What the author hears who names the file that he goes on working on.
inline constexpr char WouldReplaceWork[] = "The published file must not replace the presentation itself";

enum class PublishResult {
    Done = 0,
    UnusableName = 1,
    Cancelled = 2,
    PackingFailed = 3, ///< the caller tells the user
    Reported = 4       ///< the user has been told
};

/// Writes the presentation with everything it needs, so that it runs without the author's media: as one
/// packed file, a program, or a folder. The presentation itself stays as it is, and an earlier publication
/// stays until the new one is complete.
PublishResult CreatePackage(PublishSettings& settings, Vision& presentation);

} // namespace ambrel
