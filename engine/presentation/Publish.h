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
