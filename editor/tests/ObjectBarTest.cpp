#include "editor/menus/ObjectBar.h"
#include "editor/menus/MenuCommand.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/ActorKinds.h"
#include "engine/actors/MediaActor.h"
#include "engine/gui/graphic/MediaObject.h"
#include "tests/support/TestFilm.h"

#include <algorithm>

namespace ambrel {
namespace {

class ObjectBarTest : public EditorTest {
protected:
    ObjectBarTest() {
        Start();
        editor().presentation->AddChapter("Morning");
        editor().scenes->EditChapter(editor().presentation->Scenes().front().get());
        Pass();
    }

    const GObject& Button(MenuCommand command) {
        return **std::ranges::find(editor().objectBar->GetChildren(), static_cast<int>(command),
                                   &GObject::GetId);
    }
    int Actors() { return editor().currentChapter->GetActorCount(); }
};

TEST_F(ObjectBarTest, AClickInsertsAnActorAndSelectsIt) {
    Click(Button(MenuCommand::AddText));
    ASSERT_EQ(Actors(), 1);
    EXPECT_EQ(editor().selection->CurrentActor(), editor().currentChapter->Actors().front());
    Click(Button(MenuCommand::AddButton));
    EXPECT_EQ(editor().selection->CurrentActor()->TypeCode(), ActorTypeCode::Button);
}

TEST_F(ObjectBarTest, ADoubleClickInsertsOneActorThatTakesWhatIsTyped) {
    int count = 0;
    for (const MenuCommand command : {MenuCommand::AddText, MenuCommand::AddButton}) {
        const platform::Point button = MiddleOf(Button(command));
        Click(button);
        DoubleClick(button);
        ASSERT_EQ(Actors(), ++count);
        for (const char16_t letter : std::u16string_view(u"Roman pots")) TypeCharacter(letter);
        const Actor& actor = *editor().selection->CurrentActor();
        EXPECT_THAT(FindActorKind(actor.TypeCode())->shownText(actor).ToUtf8(),
                    testing::EndsWith("Roman pots"));
        EXPECT_EQ(actor.FirstPath()->PointCount(), 4) << "no letter was taken for a hot key";
        Click(Button(command));
        EXPECT_EQ(Actors(), ++count) << "a later click adds another actor";
        desktop.SetKeyDown(platform::key::Control, true);
        TypeCharacter('z');
        desktop.SetKeyDown(platform::key::Control, false);
        EXPECT_EQ(Actors(), --count) << "Ctrl + Z removes it again";
    }
    Click(Button(MenuCommand::AddButton));
    Type(platform::key::Delete);
    EXPECT_EQ(Actors(), count) << "Delete removes a new button, not its caption";
}

TEST_F(ObjectBarTest, ARightClickOffersTheLastScene) {
    const GObject& image = Button(MenuCommand::AddImage);
    Click(image, PointerButton::Right);
    EXPECT_EQ(Actors(), 0);
    EXPECT_TRUE(desktop.fileQuestions.empty());
    Click({static_cast<int>(image.ScreenX() + 10), static_cast<int>(image.ScreenY() + 45)});
    ASSERT_EQ(Actors(), 1);
    const Actor& last = *editor().selection->CurrentActor();
    EXPECT_EQ(last.TypeCode(), ActorTypeCode::LastScene);
    EXPECT_EQ(last.FirstPath()->GetPosition(1).x, 400);
    EXPECT_EQ(last.FirstPath()->GetSize(1).x, 800) << "it covers the canvas";
    EXPECT_EQ(last.FirstPath()->GetSize(1).y, 600);
}

TEST_F(ObjectBarTest, CancellingTheFileDialogInsertsNothing) {
    desktop.fileAnswers.push_back({});
    Click(Button(MenuCommand::AddImage));
    EXPECT_EQ(desktop.fileQuestions.size(), 1u);
    EXPECT_EQ(Actors(), 0);
}

TEST_F(ObjectBarTest, SoundTakesAllMusicAndPlaysItOnce) {
    for (const auto& [name, kind] :
         {std::pair{"short.wav", ActorTypeCode::Sound}, {"song.aif", ActorTypeCode::Media}}) {
        fixture::TestFilm::Write(native + "/" + name, {.pictures = 0});
        desktop.fileAnswers.push_back({{native + "/" + name}, 0});
        // Closes the message that only wave files become sound actors.
        if (kind == ActorTypeCode::Media) Answer(platform::key::Enter);
        Click(Button(MenuCommand::AddSound));
        EXPECT_EQ(editor().selection->CurrentActor()->TypeCode(), kind) << name;
    }
    EXPECT_EQ(Actors(), 2);
    EXPECT_FALSE(static_cast<const MediaActor*>(editor().selection->CurrentActor())->settings.loop);
}

} // namespace
} // namespace ambrel
