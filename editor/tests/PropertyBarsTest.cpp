#include "editor/bars/PropertiesBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/ActorFactory.h"
#include "engine/actors/ButtonActor.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/SFXActor.h"

namespace ambrel {
namespace {

class PropertyBarsTest : public EditorTest {
protected:
    PropertyBarsTest() {
        Start();
        EditNewScene(u"Scene");
    }

    Actor& Select(Actor& actor) {
        editor().selection->EditActor(&actor);
        Pass();
        return actor;
    }
    Actor& Add(ActorTypeCode kind, const WString& content) {
        Actor* actor = editor().currentChapter->AddActor(kind, content);
        EXPECT_TRUE(actor);
        return Select(*actor);
    }
    PropertyBars& bars() { return *editor().bars; }
};

TEST_F(PropertyBarsTest, Photos) {
    const std::string samples = AMBREL_SUITE "/samples/";
    const struct {
        const char* name;
        ActorTypeCode kind;
        WString content;
    } kinds[] = {
        {"image", ActorTypeCode::Image, StoredPath(samples + "lake/balloon.png")},
        {"text", ActorTypeCode::Text, "Hello"},
        {"sound", ActorTypeCode::Sound, StoredPath(samples + "show/chime1.wav")},
        {"media", ActorTypeCode::Media, StoredPath(samples + "show/lights.avi")},
        {"button", ActorTypeCode::Button, "Button"},
    };
    for (const auto& kind : kinds) {
        Actor& actor = Add(kind.kind, kind.content);
        for (const PageInfo& page : Pages) {
            if (!(actor.GetEditMask() & page.editMask)) continue;
            bars().OpenPage(page.page);
            Photograph(std::string(kind.name) + "-" + page.name);
        }
    }
}

} // namespace
} // namespace ambrel
