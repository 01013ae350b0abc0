#pragma once

#include "engine/gui/controls/CheckBoxObject.h"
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
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    enum Gadget { Report = 1, Details, Renew, Save };

    void Write();
    void SaveAsText();

    Editor& editor_;
    WString text_;
    GuiPtr<TextAreaObject> report_;
    GuiPtr<CheckBoxObject> details_;
    GuiPtr<ButtonObject> renew_, save_;
};

} // namespace ambrel
