#pragma once

#include "engine/commands/script/ScriptConsole.h"
#include "engine/gui/controls/ListViewObject.h"

namespace ambrel {

/// A list that shows the output of scripts and scrolls to the newest line.
class ScriptOutput : public ListViewObject, public ScriptConsole {
public:
    ~ScriptOutput() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;

    void Draw() override;

    void Print(const WString& line) override;
    void Clear() override { DeleteAllRows(); }
    bool PrintError(const WString& script, int line, const WString& description) override;
    void BeginOutput() override;
    void EndOutput() override;

private:
    /// First row of the text that the current script has written. -1 if it has written nothing.
    int burstStart_ = -1;
    /// The row to which the list scrolls before the next frame is drawn.
    int wantedTop_ = -1;
};

} // namespace ambrel
