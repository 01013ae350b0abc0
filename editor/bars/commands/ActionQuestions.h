#pragma once

#include <vector>

namespace ambrel {

class Actor;
class Editor;
struct ProgramPlace;

/// Must be called after the author has added the first action to an event. Checks whether a setting prevents
/// the action, e.g. because the scene ends at each click. If so, explains the problem and offers to change
/// the setting.
void CheckFirstAddedAction(Editor& editor, const ProgramPlace& place);
/// Checks the actions for keys in scenes that were inserted from another presentation. Some keys have a fixed
/// function while a presentation plays, so their actions would not run. In this case, offers to switch the
/// fixed function off. `first` is the index of the first inserted scene.
void CheckActionsOfScenes(Editor& editor, int first, int count);
/// Checks whether a setting prevents the actions of pasted actors, e.g. because the scene ends at each click.
/// If so, explains the problem and offers to change the setting.
void CheckActionsOfActors(Editor& editor, const std::vector<Actor*>& actors, bool fromAnotherWork);

} // namespace ambrel
