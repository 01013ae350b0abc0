#include "editor/scene/SongSequence.h"

#include "editor/Editor.h"
#include "editor/bars/ActorTimes.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/undo/SettingsUndoItem.h"
#include "editor/scene/undo/UndoHistory.h"
#include "engine/actors/MediaActor.h"
#include "engine/commands/data/CommandKinds.h"
#include "engine/presentation/VisionChapter.h"

#include <utility>

namespace ambrel {

namespace {

/// Songs that play one after another are connected by actions. This is the kind of action, and the event at
/// which the previous song executes it.
struct Link {
    EventCode event;
    CommandCode code;
};
/// When the scene begins, the next song and its path are stopped, because they must wait for the previous
/// song. When the previous song ends, both start.
constexpr Link Start{event::MediaFinished, command::MediaPlay};
constexpr Link Links[]{Start,
                       {event::MediaFinished, command::PathPlay},
                       {event::Birth, command::MediaStop},
                       {event::Birth, command::PathPause}};

void AddLink(Actor& song, const Link& link, const Actor& next) {
    Command action = *Command::Make(link.code);
    action.Set(CommandField::ActorName, next.Name());
    song.Programs().GetProgram(link.event).InsertCommand(0, action);
}

/// Returns the index of the first action of this kind for the actor `song`. Returns -1 if there is none. If
/// `song` is empty, any actor counts.
int FindAction(const Program* actions, CommandCode code, const WString& song = {}) {
    for (int i = 0; actions && i < actions->Count(); ++i) {
        const Command& action = *actions->GetCommandPtr(i);
        if (action.Is(code) && (song.IsEmpty() || action.Text(CommandField::ActorName) == song)) return i;
    }
    return -1;
}

} // namespace

void PlayAfter(Editor& editor, Actor& previous, Actor& song) {
    editor.undo->AddUndoItem(std::make_unique<SettingsUndoItem>(editor, previous));
    editor.undo->AddUndoItem(std::make_unique<TimesUndoItem>(editor, previous));
    song.Programs().GetProgram(Start.event) = std::exchange(previous.Programs().GetProgram(Start.event), {});
    if (ToolsFor(&previous).loop(previous) && previous.persistence == Actor::Persistence::Always)
        AddLink(song, Start, previous);
    for (const Link& link : Links) AddLink(previous, link, song);
    for (Actor* actor : {&previous, &song}) {
        ToolsFor(actor).loop(*actor) = false;
        actor->ApplySettings();
    }
}

void RemoveFromSequence(Editor& editor, const VisionChapter& scene, const Actor& song) {
    for (Actor* other : scene.Actors()) {
        if (other == &song || !IsOnlyHeard(*other)) continue;
        for (const auto& [event, code] : Links) {
            Program* actions = other->Programs().FindProgram(event);
            const int index = FindAction(actions, code, song.Name());
            if (index < 0) continue;
            editor.undo->AddUndoItem(std::make_unique<TimesUndoItem>(editor, *other));
            actions->RemoveCommand(index);
            const Program* followed = song.Programs().FindProgram(event);
            const int next = FindAction(followed, code);
            if (next >= 0) actions->InsertCommand(index, *followed->GetCommandPtr(next));
        }
    }
}

} // namespace ambrel
