#pragma once

#include "engine/commands/script/ScriptConsole.h"
#include "engine/gui/controls/ListViewObject.h"

namespace ambrel {

/// The lines that scripts print, the newest in sight.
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
    int burstStart_ = -1; ///< the first row of lines that belong together, while they come
    int wantedTop_ = -1;  ///< the row to scroll to with the next frame
};

} // namespace ambrel
