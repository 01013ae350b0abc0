#pragma once

#include "editor/tests/ScriptedEditor.h"
#include "engine/gui/base/MainLoop.h"

#include <functional>
#include <string>

namespace ambrel {

/// Takes pictures of the editor at work, for the help pages, the manual and the tutorial.
class Photographer : public ScriptedEditor, private ClientHandler {
public:
    /// Pictures go to `folder`, as NAME.png.
    explicit Photographer(std::string folder);
    ~Photographer();

    void Begin(const WString& file);
    void Open(const WString& file);
    Actor& Select(const char16_t* actor);

    /// What the window shows, or only a part of it.
    void Take(const std::string& name, Rect area = {});
    /// Does something that opens a menu or asks a question, takes the picture, and gives the question up with
    /// Escape. The picture shows what has opened, and nothing around it.
    void PhotographDuring(const std::string& name, const std::function<void()>& work);

private:
    /// Runs in each pass, also while a menu or a question waits for an answer.
    bool RunMainLoopPass() override;
    /// Thumbnails come one after the other, and the scene follows the bars a moment after a click.
    void WaitUntilDrawn();

    const std::string folder_;
    std::function<void()> look_;
    int passes_ = 0;
};

} // namespace ambrel
