#include "editor/scene/Scenes.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Storyboard.h"
#include "editor/tests/EditorTest.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {
namespace {

class ScenesTest : public EditorTest {
protected:
    void Open(const char* name) {
        Start();
        editor().presentation->Load(StoredPath(std::string(AMBREL_SUITE "/samples/") + name));
        vscreen.canvasWidth = editor().presentation->properties.canvasWidth;
        vscreen.canvasHeight = editor().presentation->properties.canvasHeight;
        editor().currentChapter = editor().presentation->Scenes().front().get();
        editor().scenes->EnterEditChapterView();
        Pass(30);
    }
    void Shot(const char* name) {
        WString file = StoredPath(name);
        vscreen.GetScreenBitmap()->Save(file);
    }
};

TEST_F(ScenesTest, Look) {
    Open("lake.vzn");
    Shot("/tmp/scenes-1.png");
    editor().scenes->EditChapter(editor().currentChapter);
    Pass(5);
    Shot("/tmp/scenes-2.png");
    editor().scenes->EnterEditChapterView();
    Pass(5);
    Shot("/tmp/scenes-3.png");
}

} // namespace
} // namespace ambrel
