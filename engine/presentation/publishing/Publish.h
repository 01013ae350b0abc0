#pragma once

#include "engine/host/WString.h"

namespace ambrel {

class Vision;

/// Kinds of published output, e.g. a program or a web page. The values are also used in the publish menu.
enum class PublishType {
    None = 0,
    SingleFile = 1,
    MultiFile = 2,
    ExeFile = 3,
    CdMenu = 5,
    WebSlides = 6,
    Template = 7
};

/// Describes one kind of published output.
struct PublishOutput {
    PublishType type;
    /// Name of this kind of output in the publish window.
    const char* name;
    /// Extension of the published file. Null if a folder is created instead of a file.
    const char* extension;
    /// Added to the presentation's name to suggest a name for the published file, which must not replace the
    /// presentation itself. Null if the author does not choose a name.
    const char* ending;
    /// True if everything is packed into one file.
    bool isPacked;
    /// True if pictures are converted to other formats, because the small players support fewer formats.
    bool convertsPictures;
    /// True if the author can add a password and a watermark.
    bool canBeProtected;
    /// True if thumbnails of the scenes are saved for the editor.
    bool hasThumbnails;
};
/// All kinds of published output, in the order of the publish window.
inline constexpr PublishOutput PublishOutputs[] = {
    {PublishType::SingleFile, "Single File", "vzp", "", true, true, true, false},
    {PublishType::MultiFile, "Multi File", "vzn", " published", false, false, true, false},
    {PublishType::ExeFile, "Exe File", "exe", "", true, true, true, false},
    {PublishType::CdMenu, "CD Menu", nullptr, " disc", false, true, true, false},
    {PublishType::WebSlides, "Web Slides", nullptr, " web", false, false, false, false},
    {PublishType::Template, "Template", nullptr, nullptr, false, false, false, true},
};
const PublishOutput& OutputFormatOf(PublishType type);

/// The author's choices in the publish window.
struct PublishSettings {
    PublishType type = PublishType::SingleFile;
    /// Full name of the published file or folder. If the file exists, CreatePackage() may ask the author for
    /// another name, and stores it here.
    WString fileName{};
    WString password{};
    /// A picture that is shown in the corner while the presentation plays.
    WString watermarkName{};
    bool passworded = false;
    bool lockPlay = false;
    bool customWatermark = false;
};

/// Message that is shown if the author chooses the file of the presentation itself.
inline constexpr char WouldReplaceWork[] = "The published file must not replace the presentation itself";

enum class PublishResult {
    Done = 0,
    UnusableName = 1,
    Cancelled = 2,
    /// Publishing has failed. The caller must show a message.
    PackingFailed = 3,
    /// Publishing has failed. A message was already shown.
    Reported = 4
};

/// Publishes the presentation with all its files, so that it runs on other computers. An earlier published
/// version is only replaced when the new one is complete.
PublishResult CreatePackage(PublishSettings& settings, Vision& presentation);

} // namespace ambrel
