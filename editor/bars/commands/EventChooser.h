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

/// The events for which the author can add commands. The values are the ids of the menu items.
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

/// Lets the author choose an event: of the presentation, of the scene, of the current actor or of a control
/// point. Also shows a control for the details of the event, such as the key.
class EventChooser {
public:
    static constexpr double Width = 106;
    struct Choice {
        EditedEvent event;
        /// Detail of the event, e.g. the key. If not set, the first detail that has commands is used.
        std::optional<int> parameter;
    };

    /// `controls` are those of the page that contains this object. `chosen` is called when the author has
    /// made a choice.
    EventChooser(Editor& editor, Controls& controls, std::function<void(const Choice&)> chosen);
    bool Init(GObject& bar, double x, double y);

    void Choose(const Choice& choice);
    /// Chooses the event of the selected control point. If it has no commands, chooses another event for
    /// which the current actor has some.
    void SelectInitialEvent();
    /// If there are no commands for the chosen event of the current actor, chooses an event that has some.
    /// Mouse events come first.
    void SelectEventWithCommands();
    /// Shows events that have commands in bold.
    void MarkEventsWithCommands();
    /// Chooses the event of a list of commands. Does nothing if the list belongs to another scene or actor.
    void SelectEventOf(const ProgramPlace& place);
    EditedEvent Event() const;
    WString Title() const;

    /// Returns nothing if there is no scene or actor to which the event could belong.
    std::optional<ProgramPlace> SelectedProgramPlace() const;
    /// Returns the list of commands for the chosen event. If there is none, creates it if `make` is true,
    /// otherwise returns null.
    Program* FindProgram(bool make) const;
    /// False for events of the presentation, because they do not belong to a scene.
    bool AllowsActorCommands() const;

private:
    ProgramMap* Programs(ProgramPlace::Owner owner) const;
    bool HasCommands(const EventRow& row) const;
    int FirstParameterWithCommands() const;
    /// Creates the control for the details of the event, if the event has any.
    void MakeEventParameterGadget();
    void ShowEventParameter();
    WString EventParameterName() const;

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
