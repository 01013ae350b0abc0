#include "editor/scene/Scenes.h"

#include <cstdlib>

namespace ambrel {

void Scenes::EnterEditChapterView() {}
void Scenes::EnterEditActorView() {}
void Scenes::ExitCurrentView() {}
void Scenes::EditChapter(VisionChapter*) {}
void Scenes::EditPreviousChapter() {}
void Scenes::EditNextChapter() {}
void Scenes::AddChapterButton(NewScene) {}
bool Scenes::ChangeChapterName(const WString&, VisionChapter*, bool) {
    return {};
}
void Scenes::AddSlideShow() {}
void Scenes::ShowAllActors() {}
void Scenes::MakeChapterList(ComboObject*) {}
void Scenes::UnpurgeCurrentChapter() {}

} // namespace ambrel
