#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// What the author tells about a presentation and about how it wants to be shown.
struct PresentationProperties {
    WString author;
    WString company;
    WString comment;
    int32_t canvasWidth = 800;
    int32_t canvasHeight = 600;
    bool maintainAspect = true;
    bool useScreenSizes = false;
    bool ignoreEscapeKey = false;
    bool ignoreCursorKeys = false;
    bool ignoreSpaceBar = false;
    bool forceFullScreen = false;
    bool forceWindowed = false;
    bool hidePlayControl = false;
    bool centrePlayWindow = false;
    bool hidePlayWindowFrame = false;

    /// What the user has stored for new presentations. Author and company stay.
    void ReadDefaults();
    /// Stores canvas and options for new presentations.
    void WriteDefaults() const;
    /// A presentation cannot ask for a window and for the full screen; such a one asks for neither.
    void DropContradiction();

    friend bool operator==(const PresentationProperties&, const PresentationProperties&) = default;
};

} // namespace ambrel
