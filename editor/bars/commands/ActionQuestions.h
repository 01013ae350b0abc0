#pragma once

namespace ambrel {

class Editor;
struct ProgramPlace;

/// An event has its first action. Tells the author when that will not run, or will do more than it says, and
/// offers to change what is in its way. It waits for the answers.
void AskAboutFirstAction(Editor& editor, const ProgramPlace& place);

} // namespace ambrel
