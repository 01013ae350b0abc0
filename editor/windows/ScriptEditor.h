#pragma once

#include "editor/windows/Windows.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/TextAreaObject.h"
#include "engine/gui/controls/WindowObject.h"

#include <functional>

namespace ambrel {

class Editor;
class SceneScrub;
class ScriptOutput;

/// A window for editing the scripts of the presentation. With four lists, the author selects a scene, an
/// actor, an event and, for some events, a variant, e.g. the mouse button. The output of scripts is shown
/// below the script, with an input field for single statements.
///
/// Changes take effect immediately. The window updates itself when scenes or actors change, or another
/// presentation is opened.
class ScriptEditor : public WindowObject {
public:
    explicit ScriptEditor(Editor& editor);
    ~ScriptEditor() override;
    bool Init();
    void Edit(const ScriptEvent& event);

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void TimerProc() override { UpdateFromPresentation(); }

private:
    class ConsoleLine;
    /// Contents of the window's lists.
    struct Choices {
        std::vector<WString> scripts, scenes, actors, events, points;
        friend bool operator==(const Choices&, const Choices&) = default;
    };

    bool MakeLists();
    bool MakeTextFields();

    void UpdateFromPresentation();
    /// Selects another event if the selected one or its script no longer exists.
    void SelectExistingEvent();
    bool IsCalledByCommands() const { return event_.scene.IsEmpty(); }
    WString ScriptName() const;
    Choices CollectListEntries() const;
    void ShowListEntries();

    void ChooseScene(const WString& name);
    void AddScript();
    void DeleteScript();
    void RenameScript(const WString& name);
    void StoreScriptText();
    void RunScript();
    void RunConsoleLine();
    /// Returns a function that calls `run` in the next pass of the main loop. Message handlers use it to run
    /// scripts, because a script may take long and open windows.
    std::function<void()> Soon(void (ScriptEditor::*run)());
    std::unique_ptr<SceneScrub> PrepareTestRun() const;
    void PrintValue(const WString& value);

    Editor& editor_;
    ScriptEvent event_{u"Presentation", {}, u"Birth", {}};
    Choices choices_;
    WString shownName_;
    /// Text of the displayed script in the presentation. If the script changes elsewhere, the window notices
    /// the difference and shows the new text.
    WString shownText_;

    GuiPtr<ButtonObject> add_, delete_, run_;
    GuiPtr<ListViewObject> scripts_;
    GuiPtr<ComboObject> scene_, actor_, eventList_, point_;
    GuiPtr<TextObject> name_;
    GuiPtr<TextAreaObject> text_;
    GuiPtr<ScriptOutput> output_;
    GuiPtr<ConsoleLine> line_;
    Controls controls_{*this};
};

} // namespace ambrel
