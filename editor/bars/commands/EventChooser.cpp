#include "editor/bars/commands/EventChooser.h"

#include "editor/Editor.h"
#include "editor/bars/BarGadgets.h"
#include "editor/scene/Selection.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

/// An item of the event menu.
struct EventRow {
    enum Parameter { None, MouseEvent, Key, Trigger, MediaEvent, Point };

    EditedEvent event;
    ProgramPlace::Owner owner; ///< owner of the event; also the id of the submenu for its events
    const char* text;
    const char* caption; ///< text on the button and above the list of commands
    EventKind kind = EventKind::Mouse;
    Parameter parameter = None;
    const char* toolTip = "";
};

namespace {

using Owner = ProgramPlace::Owner;

constexpr struct {
    Owner owner;
    const char* text;
} Groups[] = {{Owner::Presentation, "Presentation"},
              {Owner::Scene, "Scene"},
              {Owner::Actor, "Actor"},
              {Owner::Point, "Segment"}};

constexpr EventRow Events[] = {
    {EditedEvent::PresentationMouse, Owner::Presentation, "Mouse", "Pres:Mouse", EventKind::Mouse,
     EventRow::MouseEvent},
    {EditedEvent::PresentationKey, Owner::Presentation, "Key", "Pres:Key", EventKind::Key, EventRow::Key},
    {EditedEvent::SceneBirth, Owner::Scene, "Birth", "Scene:Birth", EventKind::Birth},
    {EditedEvent::SceneMouse, Owner::Scene, "Mouse", "Scene:Mouse", EventKind::Mouse, EventRow::MouseEvent},
    {EditedEvent::SceneKey, Owner::Scene, "Key", "Scene:Key", EventKind::Key, EventRow::Key},
    {EditedEvent::SceneTrigger, Owner::Scene, "Trigger", "Scene:Trigger", EventKind::Trigger,
     EventRow::Trigger},
    {EditedEvent::SceneDeath, Owner::Scene, "Death", "Scene:Death", EventKind::Death},
    {EditedEvent::ActorBirth, Owner::Actor, "Birth", "Actor:Birth", EventKind::Birth},
    {EditedEvent::Mouse, Owner::Actor, "Mouse", "Actor:Mouse", EventKind::Mouse, EventRow::MouseEvent},
    {EditedEvent::Key, Owner::Actor, "Key", "Actor:Key", EventKind::Key, EventRow::Key},
    {EditedEvent::Media, Owner::Actor, "Media", "Actor:Media", EventKind::MediaFinished,
     EventRow::MediaEvent},
    {EditedEvent::ActorDeath, Owner::Actor, "Death", "Actor:Death", EventKind::Death},
    {EditedEvent::Collision, Owner::Actor, "Collision", "Actor:Collision", EventKind::Collision,
     EventRow::None, "This event never happens"},
    {EditedEvent::TextChanged, Owner::Actor, "TextChanged", "Actor:TextChanged", EventKind::TextChanged},
    {EditedEvent::Point, Owner::Point, "Point", "Point", EventKind::Mouse, EventRow::Point},
};

constexpr int Space = 0x20;

const EventRow& FindEvent(EditedEvent event) {
    const auto found = std::ranges::find(Events, event, &EventRow::event);
    return found == std::end(Events) ? std::end(Events)[-1] : *found;
}

} // namespace

EventChooser::EventChooser(Editor& editor, Controls& controls, std::function<void(const Choice&)> chosen)
    : editor_(editor), controls_(controls), chosen_(std::move(chosen)), row_(&FindEvent(EditedEvent::Point)) {
}

bool EventChooser::Init(GObject& bar, double x, double y) {
    bar_ = &bar;
    x_ = x;
    chooser_ = NewObject<ChoiceButtonObject>(
        &bar, {tag::X(x), tag::Y(y), tag::Width(Width), tag::Height(GadgetHeight),
               tag::Font(guiSettings.fontName, guiSettings.smallFontSize)});
    if (!chooser_) return false;
    controls_.On(chooser_, {.menuUsed = [this](int entry) {
                     if (entry > 0) chosen_({static_cast<EditedEvent>(entry), {}});
                 }});
    for (const auto& [owner, text] : Groups)
        chooser_->AddChoice({.id = static_cast<int>(owner), .text = text});
    for (const EventRow& row : Events)
        chooser_->AddChoice({.id = static_cast<int>(row.event), .text = row.text, .toolTip = row.toolTip},
                            {.parentId = static_cast<int>(row.owner)}, row.caption);
    chooser_->DisableChoice(static_cast<int>(EditedEvent::Collision));
    return true;
}

EditedEvent EventChooser::Event() const {
    return row_->event;
}

void EventChooser::Choose(const Choice& choice) {
    const MessageBlock block;
    const EventRow& row = FindEvent(choice.event);
    const bool otherGadget = row.parameter != row_->parameter || !chooser_->GetCurrentChoice();
    row_ = &row;
    const int id = static_cast<int>(row.event);
    if (chooser_->GetCurrentChoice() != id) chooser_->SelectChoice(id);
    parameter_ = choice.parameter ? *choice.parameter : FirstParameterWithCommands();
    if (row.parameter == EventRow::Key && KeyCodeToKeyIndex(static_cast<uint32_t>(parameter_)) < 0)
        parameter_ = Space;
    if (otherGadget) MakeEventParameterGadget();
    ShowEventParameter();
}

bool EventChooser::IsEmpty() const {
    const Program* program = FindProgram(false);
    return !program || program->IsEmpty();
}

bool EventChooser::SelectEventWithCommands() {
    const PointEvent* point = editor_.selection->Current().EditedPointEvent();
    const auto isUsed = [&](const EventRow& row) {
        return row.owner == Owner::Point ? point && !point->program.IsEmpty()
                                         : row.owner == Owner::Actor && HasCommands(row);
    };
    const EventRow* used = &FindEvent(EditedEvent::Mouse);
    if (!isUsed(*used)) used = std::ranges::find_if(Events, isUsed);
    if (used == std::end(Events)) return false;
    if (IsEmpty()) Choose({used->event, {}});
    return true;
}

void EventChooser::ChooseClick() {
    constexpr int lastClick = event::MiddleUp;
    if (row_->event == EditedEvent::Mouse && parameter_ <= lastClick && !IsEmpty()) return;
    // Choose the first mouse event that has commands. If this is not a click but e.g. Enter, choose Left
    // Down.
    Choose({EditedEvent::Mouse, {}});
    if (parameter_ > lastClick) Choose({EditedEvent::Mouse, event::LeftDown});
}

bool EventChooser::HasCommands(const EventRow& row) const {
    if (row.owner == Owner::Point) {
        const StepPath* path = editor_.selection->Current().GetStepPath();
        for (int i = 1; path && i < path->GetLastPointIndex(); ++i)
            if (const PointEvent* point = path->GetPointEvent(i); point && !point->program.IsEmpty())
                return true;
        return false;
    }
    const ProgramMap* programs = Programs(row.owner);
    return programs && programs->FindUsedEventOfKind(MakeEventCode(row.kind, 0)) >= 0;
}

void EventChooser::MarkEventsWithCommands() {
    const auto marked = [](const char* text, bool isUsed) { return (isUsed ? "|B" : "") + WString(text); };
    for (const EventRow& row : Events)
        chooser_->SetChoiceText(static_cast<int>(row.event), marked(row.text, HasCommands(row)));
    for (const auto& [owner, text] : Groups) {
        const bool isUsed = std::ranges::any_of(Events, [&, owner = owner](const EventRow& row) {
            return row.owner == owner && HasCommands(row);
        });
        chooser_->SetChoiceText(static_cast<int>(owner), marked(text, isUsed));
    }
    const ProgramMap* programs = Programs(row_->owner);
    const auto mark = [&](int index, const char* name, uint32_t parameter) {
        const bool isUsed = programs && programs->HasCommands(MakeEventCode(row_->kind, parameter));
        static_cast<ComboObject&>(*parameterGadget_).GetList().SetItemText(index, 0, marked(name, isUsed));
    };
    if (row_->parameter == EventRow::MouseEvent) {
        for (int index = 0; const char* name : MouseEventNames()) mark(index, name, index), ++index;
    } else if (row_->parameter == EventRow::Key) {
        for (int index = 0; const KeyName& key : KeyNames()) mark(index++, key.name, key.code);
    }
}

void EventChooser::SelectEventOf(const ProgramPlace& place) {
    const auto found = std::ranges::find_if(Events, [&place](const EventRow& row) {
        return row.owner == place.owner && (row.owner == Owner::Point || row.kind == KindOf(place.event));
    });
    if (found == std::end(Events) || SelectedProgramPlace() == place) return;
    const Choice before{row_->event, parameter_};
    Choose({found->event, static_cast<int>(place.event & 0xFFFF)});
    if (SelectedProgramPlace() != place) Choose(before);
}

int EventChooser::FirstParameterWithCommands() const {
    if (row_->parameter == EventRow::Point) return editor_.selection->Current().GetEditPointIndex();
    const int first = row_->parameter == EventRow::Trigger ? 1 : 0;
    const ProgramMap* programs = Programs(row_->owner);
    const int used =
        programs ? programs->FindUsedEventOfKind(MakeEventCode(row_->kind, static_cast<uint32_t>(first)))
                 : -1;
    return used < 0 ? first : used & 0xFFFF;
}

// --- The control for the details of an event, e.g. the key ---

void EventChooser::MakeEventParameterGadget() {
    constexpr double y = 56;
    parameterGadget_ = nullptr;
    parameterCaption_ = nullptr;
    constexpr const char* captions[] = {"", "Mouse", "Key", "Trigger", "Media", "Point"};
    if (row_->parameter == EventRow::None) return;

    if (row_->parameter == EventRow::Trigger || row_->parameter == EventRow::Point) {
        auto spin =
            MakeSpin(bar_, {.x = x_, .y = y, .width = Width, .minimum = 1, .maximum = 1000, .step = 1});
        controls_.On(spin, {.changed = [this, made = spin.get()] {
                         chosen_({row_->event, static_cast<int>(std::lround(made->GetValue()))});
                     }});
        parameterCaption_ = MakeCaption(bar_, x_, y, captions[row_->parameter], spin.get());
        parameterGadget_ = std::move(spin);
        return;
    }
    auto list = NewObject<ComboObject>(bar_, {tag::X(x_), tag::Y(y), tag::Width(Width),
                                              tag::Height(GadgetHeight), ComboObject::MaxDropHeight(400),
                                              tag::Font(guiSettings.fontName, guiSettings.smallFontSize)});
    if (!list) return;
    parameterCaption_ = MakeCaption(bar_, x_, y, captions[row_->parameter], list.get());
    switch (row_->parameter) {
    case EventRow::MouseEvent:
        for (const char* name : MouseEventNames()) list->AddItem(name);
        break;
    case EventRow::Key:
        for (const KeyName& key : KeyNames()) list->AddItem(key.name);
        break;
    default: list->AddItem("Finished"); break;
    }
    controls_.On(list, {.chosen = [this, made = list.get()] {
                     const int index = made->GetSelectedIndex();
                     chosen_({row_->event, row_->parameter == EventRow::Key
                                               ? KeyNames()[static_cast<size_t>(index)].code
                                               : index});
                 }});
    parameterGadget_ = std::move(list);
}

void EventChooser::ShowEventParameter() {
    if (!parameterGadget_) return;
    if (row_->parameter == EventRow::Trigger || row_->parameter == EventRow::Point) {
        auto& spin = static_cast<SpinObject&>(*parameterGadget_);
        const StepPath* path = editor_.selection->Current().GetStepPath();
        if (row_->parameter == EventRow::Point && path) spin.SetRange(1, path->GetLastPointIndex() - 1, 1);
        spin.ShowUnlimitedValue(parameter_);
        return;
    }
    auto& list = static_cast<ComboObject&>(*parameterGadget_);
    const bool isKey = row_->parameter == EventRow::Key;
    list.SelectIndex(isKey ? KeyCodeToKeyIndex(static_cast<uint32_t>(parameter_)) : parameter_);
}

WString EventChooser::EventParameterName() const {
    if (row_->parameter == EventRow::Trigger || row_->parameter == EventRow::Point)
        return WString(parameter_);
    return static_cast<const ComboObject&>(*parameterGadget_).GetEditText();
}

WString EventChooser::Title() const {
    const WString caption = row_->parameter == EventRow::Trigger ? "Trigger" : row_->caption;
    return parameterGadget_ ? caption + u" ( " + EventParameterName() + u" )" : caption;
}

// --- The list of commands for the chosen event ---

ProgramMap* EventChooser::Programs(Owner owner) const {
    switch (owner) {
    case Owner::Presentation: return &editor_.presentation->programs;
    case Owner::Scene: return editor_.currentChapter ? &editor_.currentChapter->programs : nullptr;
    case Owner::Actor:
        if (Actor* actor = editor_.selection->CurrentActor()) return &actor->Programs();
        return nullptr;
    case Owner::Point: return nullptr;
    }
    return nullptr;
}

std::optional<ProgramPlace> EventChooser::SelectedProgramPlace() const {
    ProgramPlace place{row_->owner, 0, MakeEventCode(row_->kind, static_cast<uint32_t>(parameter_))};
    if (row_->owner == Owner::Presentation) return place;
    if (row_->owner == Owner::Scene) {
        if (!editor_.currentChapter) return {};
        place.serial = editor_.currentChapter->serial;
        return place;
    }
    const Actor* actor = editor_.selection->CurrentActor();
    if (!actor) return {};
    place.serial = actor->serial;
    if (row_->owner == Owner::Point) place.event = static_cast<EventCode>(parameter_);
    return place;
}

Program* EventChooser::FindProgram(bool make) const {
    if (row_->owner == Owner::Point) {
        StepPath* path = editor_.selection->Current().GetStepPath();
        PointEvent* point = path ? path->GetPointEvent(parameter_) : nullptr;
        return point ? &point->program : nullptr;
    }
    ProgramMap* programs = Programs(row_->owner);
    if (!programs) return nullptr;
    const EventCode code = MakeEventCode(row_->kind, static_cast<uint32_t>(parameter_));
    return make ? &programs->GetProgram(code) : programs->FindProgram(code);
}

bool EventChooser::AllowsActorCommands() const {
    return row_->owner != Owner::Presentation;
}

} // namespace ambrel
