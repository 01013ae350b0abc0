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
};

TEST_F(ScenesTest, PicturesComeWhileTheEditorGoesOn) {
    Open("lake.vzn");
    const auto& scenes = editor().presentation->Scenes();
    ASSERT_EQ(scenes.size(), 2u);
    for (const auto& scene : scenes) {
        const SmallChapterView& thumbnail = *editor().storyboard->ThumbOf(scene.get());
        EXPECT_TRUE(thumbnail.IsVisible());
        EXPECT_TRUE(thumbnail.IsMade());
        EXPECT_TRUE(scene->IsPurged());
    }
    EXPECT_NE(scenes[0]->thumbnail->GetPixels(), scenes[1]->thumbnail->GetPixels());
}

} // namespace
} // namespace ambrel
