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

/// The scripts of the presentation. Four lists say for which scene, actor, event and point; below the script
/// stands what scripts print, and a line for trying out single statements.
///
/// What is typed belongs to the presentation at once. The window follows when scenes, actors or the whole
/// presentation change.
class ScriptEditor : public WindowObject {
public:
    explicit ScriptEditor(Editor& editor);
    ~ScriptEditor() override;
    bool Init();
    void Edit(const ScriptEvent& event);

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void TimerProc() override { Follow(); }

private:
    class ConsoleLine;
    /// What there is to choose from.
    struct Choices {
        std::vector<WString> scripts, scenes, actors, events, points;
        friend bool operator==(const Choices&, const Choices&) = default;
    };

    bool MakeLists();
    bool MakeTexts();

    void Follow();
    /// The event and its script may be gone.
    void KeepToWhatIsThere();
    bool IsForCommands() const { return event_.scene.IsEmpty(); }
    WString ScriptName() const;
    Choices CollectChoices() const;
    void ShowChoices();

    void ChooseScene(const WString& name);
    void AddScript();
    void DeleteScript();
    void RenameScript(const WString& name);
    void StoreText();
    void RunScript();
    void RunLine();
    /// Scripts may take long and ask things.
    std::function<void()> Soon(void (ScriptEditor::*run)());
    std::unique_ptr<SceneScrub> BeginTrial() const;
    void PrintValue(const WString& value);

    Editor& editor_;
    ScriptEvent event_{u"Presentation", {}, u"Birth", {}};
    Choices choices_;
    WString shownName_;
    WString shownText_; ///< as it is stored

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
