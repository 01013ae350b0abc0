#pragma once

#include "editor/scene/undo/CommandUndoItem.h"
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

/// Lets the author choose an event of the presentation, the scene, the current actor, or a control point of
/// the actor's path. Some events have details, e.g. the key that is pressed. They are chosen with a second
/// control.
class EventChooser {
public:
    static constexpr double Width = 106;
    struct Choice {
        EditedEvent event;
        /// Detail of the event, e.g. the number of the key. If empty, the first key that has commands is
        /// chosen.
        std::optional<int> parameter;
    };

    /// `controls` must be the object that contains the other controls of the bar. `chosen` is called when the
    /// author has chosen an event.
    EventChooser(Editor& editor, Controls& controls, std::function<void(const Choice&)> chosen);
    bool Init(GObject& bar, double x, double y);

    void Choose(const Choice& choice);
    /// True if the chosen event has no commands.
    bool IsEmpty() const;
    /// If the chosen event has no commands, chooses an event of the current actor that has commands,
    /// preferably a mouse event. Of the control points, only the selected one counts. Returns false if no
    /// event of the actor has commands.
    bool SelectEventWithCommands();
    /// Chooses a click on the current actor, i.e. pressing or releasing a mouse button. The displayed click
    /// stays if it has commands. Otherwise, chooses the first one that has commands, or else Left Down.
    void ChooseClick();
    /// Shows events that have commands in bold.
    void MarkEventsWithCommands();
    /// Chooses the event that runs the list of commands at `place`. Does nothing if the list belongs to
    /// another scene or actor.
    void SelectEventOf(const ProgramPlace& place);
    EditedEvent Event() const;
    WString Title() const;

    /// Returns the chosen event and the scene or actor to which it belongs. Returns nothing if the event
    /// needs a scene or actor, but none is selected.
    std::optional<ProgramPlace> SelectedProgramPlace() const;
    /// Returns the list of commands for the chosen event. If there is none, creates it if `make` is true,
    /// otherwise returns null.
    Program* FindProgram(bool make) const;
    /// Returns false if an event of the presentation is chosen. Its commands cannot affect actors, because
    /// actors belong to scenes.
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
