#pragma once

#include "editor/tests/ScriptedEditor.h"

#include <string>

namespace ambrel {

/// Takes pictures of the editor at work, for the help pages, the manual and the tutorial.
class Photographer : public ScriptedEditor {
public:
    /// Pictures go to `folder`, as NAME.png.
    explicit Photographer(std::string folder);
    ~Photographer();

    void Begin(const WString& file);
    void Open(const WString& file);

    /// What the window shows, or only a part of it.
    void Take(const std::string& name, Rect area = {});
    void Take(const std::string& name, const GObject& object, double margin = 0);
    /// Does something that opens a menu or asks a question, takes the picture, and gives the question up. The
    /// pass in which the work is done ends only then.
    void TakeWhile(const std::string& name, const std::function<void()>& work, Rect area = {});

    Actor& Select(const char16_t* actor);

private:
    /// Thumbnails come one after the other.
    void Settle() { Pass(60); }

    const std::string folder_;
};

} // namespace ambrel
