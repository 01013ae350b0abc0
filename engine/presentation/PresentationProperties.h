#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// The author's information about a presentation, and the options for displaying it.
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

    /// Sets these properties to the user's defaults for new presentations, except author and company.
    void ReadPresentationDefaults();
    /// Saves canvas size and options as defaults for new presentations.
    void WritePresentationDefaults() const;
    /// If the options require both a window and the full screen, clears both of them.
    void ClearContradictoryOptions();

    friend bool operator==(const PresentationProperties&, const PresentationProperties&) = default;
};

} // namespace ambrel
