#pragma once

#include "editor/scene/CommandUndoItem.h"
#include "engine/gui/controls/ChoiceButtonObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/graphic/TextObject.h"

#include <optional>

namespace ambrel {

class Editor;
class ProgramMap;
struct EventRow;

/// The events that have programs, as the menu numbers them.
enum class EditedEvent {
    PresentationMouse = 5,
    PresentationKey,
    SceneBirth,
    SceneMouse,
    SceneKey,
    SceneTrigger,
    SceneDeath,
    ActorBirth,
    Mouse,
    Key,
    Media,
    ActorDeath,
    Collision,
    TextChanged,
    Point,
};

/// Chooses the event whose program is edited: an event of the presentation, the scene, the current actor or a
/// point of its path, and its parameter, such as the key.
class EventChooser {
public:
    static constexpr double Width = 106;
    struct Choice {
        EditedEvent event;
        std::optional<int> parameter; ///< without one it is the first that has commands
    };

    /// The controls are the bar's. `chosen` hears what the user has chosen.
    EventChooser(Editor& editor, Controls& controls, std::function<void(const Choice&)> chosen);
    bool Init(GObject& bar, double x, double y);

    void Choose(const Choice& choice);
    /// The edited point, or another event for which the current actor has commands.
    void SelectFirstUsedEvent();
    /// If the event of the current actor has no commands, chooses one that has some, the mouse events first.
    void ChooseUsed();
    /// Shows the events that have commands in bold.
    void MarkUsed();
    /// Stays where it is when that belongs to another scene or actor.
    void SelectEventOf(const ProgramPlace& place);
    EditedEvent Event() const;
    WString Title() const;

    /// Nothing while there is no such scene or actor.
    std::optional<ProgramPlace> SelectedProgramPlace() const;
    /// Null where the event has no program, unless it shall be made.
    Program* FindProgram(bool make) const;
    /// The presentation's own programs cannot act on actors.
    bool AllowsActorCommands() const;

private:
    ProgramMap* Programs(ProgramPlace::Owner owner) const;
    bool HasCommands(const EventRow& row) const;
    int FirstUsedParameter() const;
    /// The gadget that chooses the parameter, if the event has one.
    void MakeParameterGadget();
    void ShowParameter();
    WString ParameterName() const;

    Editor& editor_;
    Controls& controls_;
    const std::function<void(const Choice&)> chosen_;
    GObject* bar_ = nullptr;
    double x_ = 0;
    GuiPtr<ChoiceButtonObject> chooser_;
    GuiPtr<TextObject> parameterCaption_;
    GuiPtr<> parameterGadget_;
    const EventRow* row_;
    int parameter_ = 0;
};

} // namespace ambrel
