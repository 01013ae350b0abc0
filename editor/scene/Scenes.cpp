#include "editor/scene/Scenes.h"

#include "editor/Editor.h"

namespace ambrel {

void Scenes::EnterEditChapterView() {
    editor_.viewMode = ViewMode::Storyboard;
}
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
