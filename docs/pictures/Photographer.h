#pragma once

#include "editor/tests/ScriptedEditor.h"
#include "engine/gui/base/MainLoop.h"

#include <functional>
#include <string>

namespace ambrel {

/// Controls the editor and saves screenshots for the help pages, the manual and the tutorial.
class Photographer : public ScriptedEditor, private ClientHandler {
public:
    /// Screenshots are saved in `folder` as "NAME.png".
    explicit Photographer(std::string folder);
    ~Photographer();

    void Begin(const WString& file);
    void Open(const WString& file);
    Actor& Select(const char16_t* actor);

    /// Saves a screenshot of the editor's window, or only of the part `area`.
    void Take(const std::string& name, Rect area = {});
    /// Calls `work`, which opens a menu or asks a question. Saves a screenshot of only this menu or question,
    /// and then closes it with Escape.
    void PhotographDuring(const std::string& name, const std::function<void()>& work);

private:
    /// Called in each pass of the main loop, also while a menu is open or a question waits for an answer.
    bool RunMainLoopPass() override;
    /// Waits until the editor has drawn everything. Thumbnails are created one after the other, and the
    /// canvas moves below the tool bars a moment after a click.
    void WaitUntilDrawn();

    const std::string folder_;
    std::function<void()> look_;
    int passes_ = 0;
};

} // namespace ambrel
