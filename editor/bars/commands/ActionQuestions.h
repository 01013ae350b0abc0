#pragma once

#include <vector>

namespace ambrel {

class Actor;
class Editor;
struct ProgramPlace;

/// Must be called after the author has added the first action to an event. If the action would not run or
/// would have unexpected effects, explains this and offers to change the settings that cause it.
void CheckFirstAddedAction(Editor& editor, const ProgramPlace& place);
/// Checks the actions of scenes that were inserted from another presentation. If keys have actions that would
/// not run, offers to change the settings that cause it. Each question is asked once. `first` is the index of
/// the first scene.
void CheckActionsOfScenes(Editor& editor, int first, int count);
/// Checks the actions of actors that were pasted into the edited scene. If some of them would not run or
/// would have unexpected effects, explains this and offers to change the settings that cause it.
void CheckActionsOfActors(Editor& editor, const std::vector<Actor*>& actors, bool fromAnotherWork);

} // namespace ambrel
