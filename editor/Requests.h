#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "engine/presentation/Publish.h"

#include <optional>

namespace ambrel {

enum class HelpTopic { None, Contents, HotKeys };
enum class WebPage { None, Site, Forum, Manual, BugReport };

/// What menus, keys and windows want done. They never do slow or modal work inside a message: they note it
/// here, and the next pass of the main loop serves the requests in a fixed order.
struct Requests {
    /// A presentation to open.
    std::optional<WString> load;
    std::optional<PublishType> publish;
    bool presentationMovie = false;
    bool sceneMovie = false;
    bool deleteActors = false;
    /// The display shall follow the preferences again.
    bool screenChange = false;
    bool exit = false;
    HelpTopic help = HelpTopic::None;
    WebPage webPage = WebPage::None;
    /// A rectangle drawn on the canvas, around the actors to select.
    std::optional<Rect> selectInside;
    /// The paths of the scene may reach elsewhere; every change of it asks for that.
    bool updateView = false;
};

} // namespace ambrel
