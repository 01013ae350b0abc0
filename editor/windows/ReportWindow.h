#pragma once

#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/TextAreaObject.h"
#include "engine/gui/controls/WindowObject.h"

namespace ambrel {

class Editor;

/// What the presentation consists of: scenes, actors and what they do, as a text to read or to save.
class ReportWindow : public WindowObject {
public:
    explicit ReportWindow(Editor& editor) : editor_(editor) {}
    ~ReportWindow() override { Uninitialise(); }
    bool Init();

private:
    void Write();
    void SaveAsText();

    Editor& editor_;
    WString text_;
    GuiPtr<TextAreaObject> report_;
    GuiPtr<CheckBoxObject> details_;
    GuiPtr<ButtonObject> renew_, save_;
    Controls controls_{*this};
};

} // namespace ambrel
