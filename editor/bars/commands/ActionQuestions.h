#pragma once

#include <vector>

namespace ambrel {

class Actor;
class Editor;
struct ProgramPlace;

/// An event has its first action. Tells the author when that will not run, or will do more than it says, and
/// offers to change what is in its way. It waits for the answers.
void AskAboutFirstAction(Editor& editor, const ProgramPlace& place);
/// The same for all actions of scenes that came from another work, each question once. `first` is the index
/// of the first scene.
void AskAboutNewScenes(Editor& editor, int first, int count);
/// And for those of actors that were pasted into the edited scene.
void AskAboutNewActors(Editor& editor, const std::vector<Actor*>& actors, bool fromAnotherWork);

} // namespace ambrel
