#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "engine/presentation/publishing/Publish.h"

#include <optional>

namespace ambrel {

enum class HelpTopic { None, Contents, HotKeys };
enum class WebPage { None, Site, Forum, Manual, BugReport };

/// Tasks requested by menus, keys and windows. Message handlers must not do anything slow or modal, so they
/// set a member here. The next pass of the main loop executes the requests in a fixed order.
struct Requests {
    /// File name of the presentation to open.
    std::optional<WString> load;
    std::optional<PublishType> publish;
    bool presentationMovie = false;
    bool sceneMovie = false;
    bool deleteActors = false;
    /// Set up the display again with the settings from the preferences.
    bool screenChange = false;
    bool exit = false;
    HelpTopic help = HelpTopic::None;
    WebPage webPage = WebPage::None;
    /// Select the actors inside this rectangle of the canvas.
    std::optional<Rect> selectInside;
    /// Calculate the size of the scrollable area again, e.g. because an actor now moves further away from the
    /// canvas.
    bool updateView = false;
};

} // namespace ambrel
