#pragma once

#include "editor/tests/ScriptedEditor.h"
#include "engine/gui/base/MainLoop.h"

#include <functional>
#include <string>
#include <vector>

namespace ambrel {

class Bitmap;

/// Takes screenshots of the running editor for the help pages, the manual and the tutorial.
class Photographer : public ScriptedEditor, private ClientHandler {
public:
    /// Screenshots are written to `folder` as NAME.png.
    explicit Photographer(std::string folder);
    ~Photographer();

    void Begin(const WString& file);
    void Open(const WString& file);
    Actor& Select(const char16_t* actor);

    /// Saves a screenshot of the window, or of a part of it.
    void Take(const std::string& name, Rect area = {});
    struct NamedArea {
        const char* name;
        Rect area;
        double nameX; ///< left edge of the name, which is centred vertically in the area
    };
    /// Like Take, with a frame and a name for each of the areas. On the left, there is a margin for names,
    /// where x is negative.
    void TakeWithNames(const std::string& name, const Rect& part, const std::vector<NamedArea>& areas);
    /// Calls `work`, which must open a menu or window, saves a screenshot of only that, and closes it with
    /// Escape.
    void PhotographDuring(const std::string& name, const std::function<void()>& work);

private:
    /// Called in each pass of the main loop, also while a menu or window is open.
    bool RunMainLoopPass() override;
    /// Waits until all thumbnails are complete and the scene has moved to its place below the bars.
    void WaitUntilDrawn();
    Bitmap& Photograph(Bitmap& picture, Rect area);
    void Write(const std::string& name, const Bitmap& picture) const;

    const std::string folder_;
    std::function<void()> look_;
    int passes_ = 0;
};

} // namespace ambrel
