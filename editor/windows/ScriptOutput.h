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
    /// Row at which the output of the current script begins. -1 if there is none.
    int burstStart_ = -1;
    /// The row to which the list scrolls before the next frame is drawn.
    int wantedTop_ = -1;
};

} // namespace ambrel
