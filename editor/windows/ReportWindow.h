#pragma once

#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/TextAreaObject.h"
#include "engine/gui/controls/WindowObject.h"

namespace ambrel {

class Editor;

/// A window that shows a list of all scenes, actors and commands of the presentation. The author can save the
/// list as a text file.
class ReportWindow : public WindowObject {
public:
    explicit ReportWindow(Editor& editor) : editor_(editor) {}
    ~ReportWindow() override { Uninitialise(); }
    bool Init();

private:
    void Write();
    void SaveReportAsText();

    Editor& editor_;
    WString text_;
    GuiPtr<TextAreaObject> report_;
    GuiPtr<CheckBoxObject> details_;
    GuiPtr<ButtonObject> renew_, save_;
    Controls controls_{*this};
};

} // namespace ambrel
