#include "editor/scene/storyboard/Scenes.h"

#include "editor/menus/FileCommands.h"
#include "editor/menus/TitleBar.h"
#include "editor/scene/ActorConversions.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/ImagesToAnim.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/CanvasChange.h"
#include "editor/scene/storyboard/ScenePicture.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Playing.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/ActorKinds.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/TextActor.h"
#include "engine/display/Bank.h"
#include "engine/gui/controls/menus/MenuObject.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/graphic/MediaPictures.h"
#include "engine/host/Format.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/settings/Registry.h"
#include "platform/desktop/Events.h"
#include "tests/support/PictureFiles.h"
#include "tests/support/TestFilm.h"

namespace ambrel {
namespace {

using platform::Event;
using testing::ElementsAre;
using testing::ThrowsMessage;

class ScenesTest : public EditorTest {
protected:
    ScenesTest() {
        Start();
        vscreen.canvasWidth = 800;
        vscreen.canvasHeight = 600;
    }
    /// Creates a picture file of one colour. Returns its native path.
    std::string Picture(const std::string& name, int width, int height, const Colour& colour = {200, 0, 0}) {
        Bitmap bitmap;
        bitmap.Create({.width = width, .height = height, .depth = 32});
        bitmap.FillRect({0, 0, static_cast<double>(width), static_cast<double>(height)}, colour);
        WString file = folder + name;
        EXPECT_TRUE(bitmap.Save(file));
        return native + '/' + name;
    }
    void AnswerFile(const std::string& file) { desktop.fileAnswers.push_back({{file}, 0}); }
    std::vector<WString> SceneNames() {
        std::vector<WString> names;
        for (const auto& scene : editor().presentation->Scenes()) names.push_back(scene->GetName());
        return names;
    }
    std::vector<WString> ActorNames() {
        std::vector<WString> names;
        for (const Actor* actor : editor().currentChapter->Actors()) names.push_back(actor->Name());
        return names;
    }
    SceneActors& actors() { return *editor().actors; }
    Selection& selection() { return *editor().selection; }
};

TEST_F(ScenesTest, NewScenesAreNumberedAndUseTheStandardsOfTheAuthor) {
    MakeRegistryRoot(MakerKey);
    SetRegistryValue("DefaultBackColR", "10");
    SetRegistryValue("DefaultBackColG", "20");
    SetRegistryValue("DefaultBackColB", "30");
    SetRegistryValue("DefaultSceneForward", "1");
    editor().scenes->AddChapterButton(NewScene::Blank);
    editor().scenes->AddChapterButton(NewScene::Blank);
    EXPECT_THAT(SceneNames(), ElementsAre(WString("Scene 01"), WString("Scene 02")));
    EXPECT_EQ(editor().viewMode, ViewMode::Actors);
    EXPECT_EQ(editor().currentChapter->GetName(), WString("Scene 02"));
    EXPECT_EQ(editor().currentChapter->backgroundColour, Colour(10, 20, 30));
    EXPECT_EQ(editor().currentChapter->endRule, EndRule::Never);
}

TEST_F(ScenesTest, TheAuthorIsToldIfAnAnimationCannotShowAllPictures) {
    // An animated PNG file with two pictures of 4 x 4 pixels and 16 bits per colour. The second picture is
    // drawn over the first.
    constexpr uint8_t deep[] = {
        0x89, 0x50, 0x4E, 0x47, 0x0D, 0x0A, 0x1A, 0x0A, 0x00, 0x00, 0x00, 0x0D, 0x49, 0x48, 0x44, 0x52, 0x00,
        0x00, 0x00, 0x04, 0x00, 0x00, 0x00, 0x04, 0x10, 0x06, 0x00, 0x00, 0x00, 0xF9, 0x61, 0x42, 0x3D, 0x00,
        0x00, 0x00, 0x08, 0x61, 0x63, 0x54, 0x4C, 0x00, 0x00, 0x00, 0x02, 0x00, 0x00, 0x00, 0x00, 0xF3, 0x8D,
        0x93, 0x70, 0x00, 0x00, 0x00, 0x1A, 0x66, 0x63, 0x54, 0x4C, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00,
        0x04, 0x00, 0x00, 0x00, 0x04, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x01, 0x00, 0x05,
        0x00, 0x01, 0x2B, 0x29, 0x74, 0x4A, 0x00, 0x00, 0x00, 0x0F, 0x49, 0x44, 0x41, 0x54, 0x78, 0xDA, 0x63,
        0xF8, 0x4F, 0x00, 0x30, 0xD0, 0x5E, 0x01, 0x00, 0xE1, 0x64, 0x7F, 0x81, 0xB6, 0xE3, 0x7A, 0x9B, 0x00,
        0x00, 0x00, 0x1A, 0x66, 0x63, 0x54, 0x4C, 0x00, 0x00, 0x00, 0x01, 0x00, 0x00, 0x00, 0x04, 0x00, 0x00,
        0x00, 0x04, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x01, 0x00, 0x05, 0x00, 0x01, 0xB0,
        0x5A, 0x9E, 0x9E, 0x00, 0x00, 0x00, 0x13, 0x66, 0x64, 0x41, 0x54, 0x00, 0x00, 0x00, 0x02, 0x78, 0xDA,
        0x63, 0xF8, 0x4F, 0x00, 0x30, 0xD0, 0x5E, 0x01, 0x00, 0xE1, 0x64, 0x7F, 0x81, 0x79, 0x70, 0x25, 0xC7,
        0x00, 0x00, 0x00, 0x00, 0x49, 0x45, 0x4E, 0x44, 0xAE, 0x42, 0x60, 0x82,
    };
    Write("deep.png", std::string(reinterpret_cast<const char*>(deep), sizeof(deep)));
    RegisterMediaPictureLoader();
    editor().scenes->AddChapterButton(NewScene::Blank);
    const Actor* actor = actors().AddActor(ActorTypeCode::Image, folder + "deep.png");
    ASSERT_TRUE(actor);
    EXPECT_EQ(actor->FirstObject()->GetWidth(), 4) << "the first picture is visible";
    EXPECT_TRUE(HasNotifications());
    desktop.Script({Event::Text(platform::key::Enter)});
    Pass();
}

TEST_F(ScenesTest, ABackgroundPictureCoversTheCanvas) {
    editor().scenes->AddChapterButton(NewScene::Blank);
    VisionChapter* edited = editor().currentChapter;
    desktop.fileAnswers.push_back({});
    editor().scenes->AddChapterButton(NewScene::Background);
    Write("broken.png", "no picture");
    AnswerFile(native + "/broken.png");
    editor().scenes->AddChapterButton(NewScene::Background);
    EXPECT_THAT(SceneNames(), ElementsAre(WString("Scene 01")));
    EXPECT_EQ(editor().currentChapter, edited) << "the edited scene stays open";
    EXPECT_EQ(editor().viewMode, ViewMode::Actors);
    EXPECT_TRUE(HasNotifications());
    desktop.Script({Event::Text(platform::key::Enter)});
    Pass();

    AnswerFile(Picture("sky.png", 40, 30));
    editor().scenes->AddChapterButton(NewScene::Background);
    ASSERT_EQ(editor().currentChapter->GetActorCount(), 1);
    const Actor& ground = *editor().currentChapter->GetFirstActor();
    EXPECT_EQ(ground.FirstObject()->GetWidth(), 800);
    EXPECT_EQ(ground.FirstPath()->GetPosition(1).x, 400);
    EXPECT_EQ(ground.FirstPath()->GetPosition(1).y, 300)
        << "the picture leaves no gap at the edge of the canvas";

    AnswerFile(Picture("tower.png", 30, 60));
    editor().scenes->AddChapterButton(NewScene::Background);
    const Rect& upright = editor().currentChapter->GetFirstActor()->FirstObject()->GetPlacement();
    EXPECT_EQ(Rect(upright.x, upright.y, upright.width, upright.height), Rect(0, -500, 800, 1600));
    AnswerFile(Picture("coast.png", 80, 30));
    actors().ChangeActor();
    const Vector3 size = editor().currentChapter->GetFirstActor()->FirstPath()->GetSize(1);
    EXPECT_EQ(size.x, 1600) << "another picture also covers the canvas";
    EXPECT_EQ(size.y, 600);

    const std::string drawing = "\xD7\xCD\xC6\x9A" + fixture::Little(0, 2) + fixture::Little(0, 4) +
                                fixture::Little(400, 2) + fixture::Little(200, 2) + fixture::Little(96, 8) +
                                fixture::Little(1 | 9 << 16, 4) + fixture::Little(0x300, 14) +
                                fixture::Little(3, 6);
    Write("map.wmf", drawing);
    AnswerFile(native + "/map.wmf");
    editor().scenes->AddChapterButton(NewScene::Background);
    const Rect& wide = editor().currentChapter->GetFirstActor()->FirstObject()->GetPlacement();
    EXPECT_EQ(Rect(wide.x, wide.y, wide.width, wide.height), Rect(-200, 0, 1200, 600));
}

TEST_F(ScenesTest, ResizingTheCanvasStretchesBackgroundsButNotPhotographs) {
    editor().scenes->AddChapter("A", NewScene::BackgroundFile, StoredPath(Picture("sky.png", 40, 30)));
    VisionChapter& scene = *editor().currentChapter;
    editor().scenes->EditChapter(&scene);
    const Actor& photograph =
        *actors().AddActor(ActorTypeCode::Image, StoredPath(Picture("tower.png", 600, 1200)));
    PresentationProperties properties = editor().presentation->properties;
    properties.canvasWidth = 1000;
    properties.canvasHeight = 400;
    ChangeProperties(editor(), properties);
    EXPECT_EQ(scene.GetFirstActor()->FirstPath()->GetSize(1).x, 1000);
    EXPECT_EQ(photograph.FirstPath()->GetSize(1).x, 200) << "the photograph keeps its proportions";
}

TEST_F(ScenesTest, APhotographAsLargeAsTheCanvasKeepsItsProportions) {
    EditNewScene("A");
    Actor& photograph = *actors().AddActor(ActorTypeCode::Image, StoredPath(Picture("lake.png", 1200, 900)));
    const auto sizeOn = [&](int width, int height) {
        PresentationProperties properties = editor().presentation->properties;
        properties.canvasWidth = width;
        properties.canvasHeight = height;
        ChangeProperties(editor(), properties);
        const Vector3 size = photograph.FirstPath()->GetSize(1);
        return std::pair(size.x, size.y);
    };
    EXPECT_EQ(sizeOn(1600, 900), std::pair(1200., 900.));
    EXPECT_EQ(sizeOn(800, 600), std::pair(800., 600.));
    photograph.positionLocked = true;
    EXPECT_EQ(sizeOn(1600, 900), std::pair(1600., 900.))
        << "a locked picture is a background and covers the canvas";
}

TEST_F(ScenesTest, ScenesAreScaledToAChangedCanvasIfTheAuthorWantsThis) {
    const auto addActors = [this] {
        actors().AddActor(ActorTypeCode::Text, u"|F'Arial'20:Some words that fill |F'Arial'30:three lines");
        auto& text = static_cast<TextActor&>(*selection().CurrentActor());
        text.GetTextObject()->SetTextFitMode(TextObject::Fit::WordWrap);
        text.GetTextObject()->SetBoxWidth(160);
        text.FirstPath()->SetSizeRange(
            0, 3, {text.GetTextObject()->GetWidth(), text.GetTextObject()->GetHeight(), 0});
        text.FirstPath()->MovePathToPoint(1, {100, 100, COORD_UNSET});
        AddButton({600, 500, 100, 40});
    };
    EditNewScene("Closed");
    addActors();
    EditNewScene("Open");
    addActors();
    const auto contents = [this] {
        std::vector<std::string> contents;
        for (const auto& scene : editor().presentation->Scenes()) {
            for (const Actor* actor : scene->Actors()) {
                const Vector3 size = actor->FirstPath()->GetSize(1),
                              place = actor->FirstPath()->GetPosition(1);
                contents.push_back(
                    Format("%.2f x %.2f at %.2f, %.2f: ", size.x, size.y, place.x, place.y).ToUtf8() +
                    FindActorKind(actor->TypeCode())->shownText(*actor).ToUtf8());
            }
        }
        return contents;
    };
    const std::vector<std::string> before = contents();
    PresentationProperties properties = editor().presentation->properties;
    properties.canvasWidth = 1920;
    properties.canvasHeight = 1080;
    properties.author = "Ada";
    Answer(platform::key::Escape);
    ChangeProperties(editor(), properties);
    EXPECT_EQ(editor().presentation->properties.canvasWidth, 800);
    EXPECT_EQ(editor().presentation->properties.author, u"Ada");
    EXPECT_EQ(contents(), before);
    for (const char16_t answer : {u'k', u's'}) {
        Answer(answer);
        ChangeProperties(editor(), properties);
        const std::vector<std::string> after = contents();
        EXPECT_EQ(after == before, answer != u's');
        for (int round = 0; round < 2; ++round) {
            editor().undo->Undo();
            EXPECT_EQ(contents(), before);
            editor().undo->Redo();
            EXPECT_EQ(contents(), after);
        }
        if (answer != u's') editor().undo->Undo();
    }
    for (const auto& scene : editor().presentation->Scenes()) {
        const StepPath &text = *scene->GetActor(0)->FirstPath(), &button = *scene->GetActor(1)->FirstPath();
        EXPECT_NEAR(text.GetSize(1).x, 160 * 1.8, 1e-6);
        EXPECT_NEAR(text.GetPosition(1).x, 960 - 300 * 1.8, 1e-6);
        EXPECT_NEAR(button.GetPosition(1).x, 960 + 250 * 1.8, 1e-6);
        const WString markup = static_cast<TextActor*>(scene->GetActor(0))->GetText();
        EXPECT_THAT(markup.ToUtf8(),
                    testing::AllOf(testing::HasSubstr("'Arial'36:"), testing::HasSubstr("'Arial'54:")));
    }
}

TEST_F(ScenesTest, ALabelStaysInFrontOfItsButtonWhenTheScenesAreScaled) {
    EditNewScene("A");
    Actor& label = *actors().AddActor(ActorTypeCode::Text, "Next");
    const Actor& button = *actors().AddActor(ActorTypeCode::Button, {});
    selection().MakeCurrent(label);
    editor().values->EditActorMoveZToFront();
    PresentationProperties properties = editor().presentation->properties;
    properties.canvasWidth = 3840;
    properties.canvasHeight = 2160;
    Answer(u's');
    ChangeProperties(editor(), properties);
    EXPECT_GT(label.FirstObject()->GetZ(), button.FirstObject()->GetZ());
}

TEST_F(ScenesTest, PlacesOfTheMouseInConditionsAreScaledWithTheScenes) {
    VisionChapter& scene = EditNewScene("Quiz");
    Actor& label = AddButton({600, 500, 100, 40});
    Vision& presentation = *editor().presentation;
    const auto add = [](Program& program, const Expression& condition) {
        program.GetCommandPtr(program.AddCommand(command::NextScene))->expression = condition;
    };
    add(label.Programs().GetProgram(event::LeftUp), {u"MouseX", u"480"});
    add(label.FirstPath()->GetPointEvent(1)->program, {u"MouseY", u"12.4"});
    add(scene.programs.GetProgram(event::LeftUp), {u"MouseX", u"-10 "});
    add(scene.programs.GetProgram(event::LeftUp), {u"Points", u"480"});
    add(scene.programs.GetProgram(event::LeftUp), {u"MouseX", u"Edge", Expression::Less, true});
    add(presentation.programs.GetProgram(event::LeftUp), {u"MouseY", u"1,000"});
    const auto conditions = [&presentation] {
        std::vector<std::string> texts;
        presentation.ForEachProgram([&texts](const Program& program) {
            for (const Command& command : program)
                if (const Expression& condition = command.expression; condition.left != u"???")
                    texts.push_back((condition.left + u" " + condition.right).ToUtf8());
        });
        return texts;
    };
    const std::vector<std::string> before = conditions();
    const auto areScaled = testing::UnorderedElementsAre("MouseX 1104", "MouseY 22", "MouseX 222",
                                                         "Points 480", "MouseX Edge", "MouseY 1800");
    PresentationProperties properties = presentation.properties;
    properties.canvasWidth = 1920;
    properties.canvasHeight = 1080;
    Answer(u'k');
    ChangeProperties(editor(), properties);
    EXPECT_EQ(conditions(), before);
    editor().undo->Undo();
    Answer(u's');
    ChangeProperties(editor(), properties);
    EXPECT_THAT(conditions(), areScaled);
    editor().undo->Undo();
    EXPECT_EQ(conditions(), before);
    editor().undo->Redo();
    EXPECT_THAT(conditions(), areScaled);
}

TEST_F(ScenesTest, PlacesOfTheMouseAreAlsoScaledIfThereAreOnlyBackgrounds) {
    Program& program = EditNewScene("Album").programs.GetProgram(event::LeftUp);
    const Expression& condition =
        program.GetCommandPtr(program.AddCommand(command::NextScene))->expression = {u"MouseX", u"500"};
    PresentationProperties properties = editor().presentation->properties;
    properties.canvasWidth = 1920;
    properties.canvasHeight = 1080;
    ChangeProperties(editor(), properties);
    EXPECT_EQ(condition.right, u"1140");
}

TEST_F(ScenesTest, ACopyOfATextHasItsSizeAfterScalingWasUndone) {
    EditNewScene("First");
    EditNewScene("Second");
    actors().AddActor(ActorTypeCode::Text, u"|F'Arial'20:Some words");
    editor().presentation->Save(folder + "work.vzn");
    editor().SetPresentationModified(false);
    editor().files->Load(folder + "work.vzn");
    VisionChapter& second = *editor().presentation->Scenes()[1];
    auto& text = static_cast<TextActor&>(*second.GetActor(0));
    ASSERT_FALSE(text.GetTextObject()) << "the scene was not open yet";
    PresentationProperties properties = editor().presentation->properties;
    properties.canvasWidth = 1920;
    properties.canvasHeight = 1080;
    Answer(u's');
    ChangeProperties(editor(), properties);
    editor().scenes->EditChapter(&second);
    editor().undo->Undo();
    text.ChangeText(u"Some words and some more words and some more");
    EXPECT_EQ(text.Clone()->FirstPath()->GetSize(1), text.FirstPath()->GetSize(1));
}

TEST_F(ScenesTest, TheWindowForNewScenesCanBeCancelled) {
    desktop.Script({Event::Key(platform::EventKind::KeyUp, platform::key::Escape)});
    editor().scenes->AddChapterButton(NewScene::Ask);
    EXPECT_TRUE(SceneNames().empty());
    EXPECT_FALSE(editor().IsModified());
}

TEST_F(ScenesTest, OnlyTheEditedSceneIsLoaded) {
    for (int i = 0; i < 3; ++i) editor().scenes->AddChapterButton(NewScene::Blank);
    const auto& scenes = editor().presentation->Scenes();
    editor().scenes->EditNextChapter();
    EXPECT_EQ(editor().currentChapter, scenes[2].get()) << "no scene follows the last one";
    editor().scenes->EditPreviousChapter();
    EXPECT_EQ(editor().currentChapter, scenes[1].get());
    for (const auto& scene : scenes) EXPECT_EQ(scene->IsPurged(), scene != scenes[1]);
}

TEST_F(ScenesTest, AnActorOfEveryKindCanBeAdded) {
    EditNewScene("Stage");
    const WString picture = folder + "ball.png";
    Picture("ball.png", 20, 10);
    const struct {
        ActorTypeCode kind;
        WString content;
    } kinds[] = {
        {ActorTypeCode::Image, picture},   {ActorTypeCode::Text, "Hello"},
        {ActorTypeCode::Button, "Go"},     {ActorTypeCode::LastScene, {}},
        {ActorTypeCode::Window, "Window"}, {ActorTypeCode::Check, "Check"},
        {ActorTypeCode::Sound, "no.wav"},  {ActorTypeCode::Media, "no.avi"},
        {ActorTypeCode::Threed, "no.lwo"},
    };
    guiSettings.attended = false; // no questions about missing files
    double front = 0;
    for (const auto& [kind, content] : kinds) {
        const Actor* actor = actors().AddActor(kind, content);
        ASSERT_TRUE(actor) << static_cast<int>(kind);
        EXPECT_EQ(selection().CurrentActor(), actor);
        EXPECT_EQ(selection().editActors.size(), 1u);
        EXPECT_GT(actor->FirstPath()->GetPosition(1).z, front) << "in front of all others";
        front = actor->FirstPath()->GetPosition(1).z;
    }
    const size_t count = std::size(kinds);
    EXPECT_EQ(ActorNames().size(), count);
    for (size_t i = 0; i < count; ++i) editor().undo->Undo();
    EXPECT_TRUE(ActorNames().empty());
    EXPECT_EQ(selection().CurrentActor(), nullptr);
}

TEST_F(ScenesTest, AnActorThatShowsTheLastSceneStaysTransparentWhileEditing) {
    VisionChapter& scene = EditNewScene("Stage");
    Actor& last = *actors().AddActor(ActorTypeCode::LastScene, {});
    const auto isSeenThrough = [&last] {
        return last.FirstObject()->FindFX(STATE_NORMAL)->TestFXFlag(LOOK_SRCKEY);
    };
    EXPECT_TRUE(isSeenThrough());
    selection().EditActorUpdateLook(0);
    EXPECT_TRUE(isSeenThrough()) << "after an update of the actor";
    actors().AddActor(ActorTypeCode::Button, "Go");
    EXPECT_TRUE(isSeenThrough()) << "another actor is selected";
    editor().scenes->EnterEditChapterView();
    editor().scenes->EditChapter(&scene);
    EXPECT_TRUE(isSeenThrough()) << "the scene is opened again";
}

TEST_F(ScenesTest, TheAuthorIsAskedBeforeThePictureInATextIsDeleted) {
    EditNewScene("Stage");
    Picture("gold.png", 20, 10);
    Actor* gold = actors().AddActor(ActorTypeCode::Image, folder + "gold.png");
    actors().ChangeActorName("Gold", gold);
    auto* text = static_cast<TextActor*>(actors().AddActor(ActorTypeCode::Text, "|Y\"Gold\":0:0Rich"));
    const WString rich = text->GetTextObject()->GetFormattedString();
    ASSERT_NE(rich.Find(u"Gold"), WString::npos);

    selection().EditActor(gold);
    desktop.Script({Event::Key(platform::EventKind::KeyUp, platform::key::Escape)});
    actors().EditActorDelete();
    EXPECT_EQ(ActorNames().size(), 2u);
    desktop.Script({Event::Text(platform::key::Enter)});
    actors().EditActorDelete();
    EXPECT_EQ(ActorNames().size(), 1u);
    EXPECT_EQ(text->GetTextObject()->GetFormattedString().Find(u"Gold"), WString::npos);
    editor().undo->Undo();
    EXPECT_EQ(ActorNames().size(), 2u);
    EXPECT_EQ(text->GetTextObject()->GetFormattedString(), rich)
        << "undo restores the actor and the text in one step";
}

/// The letters of a text can be filled with the picture of an actor, which is found by its name. In another
/// scene, this name may belong to the text itself.
TEST_F(ScenesTest, TextsCanBeFilledWithThemselvesAndEachOther) {
    VisionChapter& scene = EditNewScene("Stage");
    const std::pair<const char*, const char*> fillings[] = {
        {"Self", "Self"}, {"A", "B"}, {"B", "C"}, {"C", "A"}};
    for (const auto& [name, filling] : fillings) {
        const WString markup = WString("|F'Arial'60:|Y\"") + filling + "\":0:0Letters";
        actors().ChangeActorName(name, actors().AddActor(ActorTypeCode::Text, markup));
    }
    Pass();
    editor().scenes->EnterEditChapterView();
    Pass();
    editor().scenes->EditChapter(&scene);
    Pass();
    EXPECT_EQ(ActorNames().size(), std::size(fillings));
}

TEST_F(ScenesTest, DoubleQuotesInActorNamesBecomeSingleQuotes) {
    EditNewScene("Stage");
    Actor& house = *actors().AddActor(ActorTypeCode::Image,
                                      folder + GetPathFileName(Picture("The \"House\".png", 8, 8)));
    EXPECT_EQ(house.Name(), "The 'House'");
    actors().Rename(house, "My \"House\"");
    EXPECT_EQ(house.Name(), "My 'House'");
}

TEST_F(ScenesTest, ChangingTheFileOfAnActorCanBeUndone) {
    EditNewScene("Stage");
    Picture("old.png", 20, 10);
    Actor* actor = actors().AddActor(ActorTypeCode::Image, folder + "old.png");
    AnswerFile(Picture("new.png", 40, 40));
    actors().ChangeActor();
    EXPECT_EQ(actor->GetFileName(), folder + "new.png");
    EXPECT_EQ(selection().CurrentActor(), actor);
    editor().undo->Undo();
    EXPECT_EQ(actor->GetFileName(), folder + "old.png");
    actors().TemplateActor();
    EXPECT_EQ(actor->GetFileName(), WString("@Template"));
    ASSERT_TRUE(actor->FirstObject());
    Pass();
    const auto size = [actor] { return actor->FirstPath()->GetSize(1); };
    const Vector3 frame = size();
    AnswerFile(native + "/new.png");
    actors().ChangeActor();
    EXPECT_DOUBLE_EQ(size().x, std::min(frame.x, frame.y)) << "a square picture in the frame";
    EXPECT_DOUBLE_EQ(size().y, size().x);
    editor().undo->Undo();
    EXPECT_EQ(size(), frame);
    EXPECT_EQ(actor->GetFileName(), WString("@Template"));

    desktop.fileQuestions.clear();
    actors().AddActor(ActorTypeCode::Text, "Words");
    actors().ChangeActor();
    EXPECT_TRUE(desktop.fileQuestions.empty()) << "texts have no file";
}

TEST_F(ScenesTest, TheSceneOfATemplateFillsTheCanvas) {
    Vision pattern;
    pattern.properties.canvasWidth = 800;
    pattern.properties.canvasHeight = 600;
    VisionChapter& scene = *pattern.Scenes()[pattern.AddChapter("Page")];
    Picture("dot.png", 20, 10);
    for (const Rect& place : {Rect{0, 0, 800, 600}, Rect{100, 200, 40, 80}}) {
        StepPath& path = *scene.AddActor(ActorTypeCode::Image, folder + "dot.png")->FirstPath();
        path.SetPositionRange(0, 3, {place.x + place.width / 2, place.y + place.height / 2, COORD_UNSET});
        path.SetSizeRange(0, 3, {place.width, place.height, COORD_UNSET});
    }
    pattern.Save(folder + "pattern.vzn");

    PresentationProperties& canvas = editor().presentation->properties;
    canvas.canvasWidth = 1600;
    canvas.canvasHeight = 900;
    const VisionChapter* made = editor().scenes->AddChapter("A", NewScene::Template, folder + "pattern.vzn");
    ASSERT_TRUE(made);
    EXPECT_EQ(canvas.canvasWidth, 1600);
    const auto expectPlace = [made](int actor, const Vector3& middle, const Vector3& size) {
        const StepPath& path = *made->GetActor(actor)->FirstPath();
        for (int point = 0; point < path.PointCount(); ++point) {
            EXPECT_NEAR(path.GetPosition(point).x, middle.x, 0.01);
            EXPECT_NEAR(path.GetPosition(point).y, middle.y, 0.01);
            EXPECT_NEAR(path.GetSize(point).x, size.x, 0.01);
            EXPECT_NEAR(path.GetSize(point).y, size.y, 0.01);
        }
    };
    expectPlace(0, {800, 450, 0}, {1600, 1200, 0}); // the picture keeps its proportions
    expectPlace(1, {380, 360, 0}, {60, 120, 0});
}

TEST_F(ScenesTest, ASceneFromATemplateUsesPicturesThatThePresentationAlreadyHas) {
    Picture("header.png", 20, 10);
    Picture("logo.png", 30, 10);
    std::filesystem::create_directory(native + "/Images");
    std::filesystem::copy(native + "/header.png", native + "/Images/0header.png");
    Vision pattern;
    VisionChapter& scene = *pattern.Scenes()[pattern.AddChapter("Page")];
    for (const char* copy : {"Images\\0header.png", "logo.png"})
        scene.AddActor(ActorTypeCode::Image, folder + copy);
    pattern.Save(folder + "pattern.vzn");

    EditNewScene("Title");
    actors().AddActor(ActorTypeCode::Image, folder + "header.png");
    const VisionChapter* made = editor().scenes->AddChapter("A", NewScene::Template, folder + "pattern.vzn");
    ASSERT_TRUE(made);
    EXPECT_EQ(made->GetActor(0)->GetFileName(), folder + "header.png");
    EXPECT_EQ(made->GetActor(1)->GetFileName(), folder + "logo.png");
}

TEST_F(ScenesTest, ConvertingAnActorToAPictureKeepsItsNameAndPath) {
    EditNewScene("Stage");
    Picture("ball.png", 20, 10);
    Actor* actor = actors().AddActor(ActorTypeCode::Image, folder + "ball.png");
    actors().ChangeActorName("Ball", actor);
    actor->FirstPath()->SetPathTime(7);
    ASSERT_TRUE(editor().conversions->ConvertActorToImageActor(folder + "frame.png", false));
    EXPECT_THAT(ActorNames(), ElementsAre(WString("Ball")));
    EXPECT_EQ(selection().CurrentActor()->GetFileName(), folder + "frame.png");
    EXPECT_DOUBLE_EQ(selection().CurrentActor()->PathTime(), 7);
    editor().undo->Undo();
    EXPECT_THAT(ActorNames(), ElementsAre(WString("Ball")));
    EXPECT_EQ(selection().CurrentActor()->GetFileName(), folder + "ball.png");

    fixture::TestFilm::Write(native + "/film.mkv", {});
    auto& film = static_cast<MediaActor&>(*actors().AddActor(ActorTypeCode::Media, folder + "film.mkv"));
    const ActorProperties properties{.comment = "From the boat",
                                     .persistence = Actor::Persistence::UntilScene,
                                     .persistenceCount = 3,
                                     .untilSceneName = "Stage",
                                     .seeThroughMessaging = false,
                                     .noMessaging = true,
                                     .positionLocked = true,
                                     .sizeLocked = true};
    static_cast<ActorProperties&>(film) = properties;
    film.settings.crop = {true, {0.25, 0, 1, 0.5}};
    film.FirstPath()->SetSnapshotPathPoint(1);
    ASSERT_TRUE(editor().conversions->ConvertActorToImageActor(folder + "still.png", false));
    const auto& still = static_cast<const ImageActor&>(*selection().CurrentActor());
    EXPECT_EQ(static_cast<const ActorProperties&>(still), properties);
    EXPECT_EQ(still.settings.crop, (PictureCrop{true, {0.25, 0, 1, 0.5}}));
    EXPECT_EQ(still.GetSnapshotPathPoint(), 1);
    editor().actors->EditActorDelete();
    selection().EditActor(editor().currentChapter->GetFirstActor());

    ASSERT_TRUE(editor().conversions->ConvertActorImageFormat("bmp"));
    EXPECT_EQ(selection().CurrentActor()->GetFileName(), folder + "Ball.bmp");
    ASSERT_TRUE(editor().conversions->ConvertActorToImageActor(folder + "frame.png", true));
    EXPECT_THAT(ActorNames(), ElementsAre(WString("Ball"), WString("Ball01")))
        << "the original actor is kept";

    guiSettings.attended = false;
    for (const char* name : {"full.png", "full.jpg"}) {
        std::filesystem::create_symlink("/dev/full", native + "/" + name);
        EXPECT_THAT([&] { selection().CurrentActor()->SaveBitmap(folder + name); },
                    ThrowsMessage<veltroFileException>("No space left on device"));
        EXPECT_FALSE(editor().conversions->SaveActorAsImage(folder + name));
    }
}

TEST_F(ScenesTest, ThumbnailsShowActorsAtTheDepthOfTheirSnapshotPoint) {
    EditNewScene("Lake");
    const auto add = [this](const char* file, const Colour& colour) {
        return actors().AddActor(ActorTypeCode::Image, StoredPath(Picture(file, 40, 30, colour)));
    };
    const Colour green(0, 200, 0), red(200, 0, 0);
    StepPath& reeds = *add("reeds.png", green)->FirstPath();
    reeds.SetPathZ(5);
    StepPath& boat = *add("boat.png", red)->FirstPath();
    const Vector3 place = reeds.GetPosition(1);
    boat.MovePathToPoint(1, place);
    boat.SetPosition(1, {COORD_UNSET, COORD_UNSET, 1}); // the boat starts behind the reeds
    boat.SetPosition(2, {COORD_UNSET, COORD_UNSET, 9});
    Bitmap picture;
    picture.Create({.width = 800, .height = 600});
    for (const int snapshot : {1, 2}) {
        boat.SetSnapshotPathPoint(snapshot);
        for (const int edited : {1, 2}) {
            selection().EditActorPathClicked(edited, 0);
            PaintScene(editor(), *editor().currentChapter, picture);
            const BitmapLock lock(picture);
            EXPECT_EQ(picture.GetPixelColour(static_cast<int>(place.x), static_cast<int>(place.y)),
                      snapshot == 1 ? green : red)
                << "edited at point " << edited;
        }
    }
}

TEST_F(ScenesTest, APictureMovedBehindAnotherStaysThere) {
    VisionChapter& scene = EditNewScene("Lake");
    const Colour red(200, 0, 0);
    for (const auto& [file, colour] : {std::pair{"reeds.png", Colour()}, {"boat.png", red}, {"duck.png", {}}})
        actors().AddActor(ActorTypeCode::Image, StoredPath(Picture(file, 40, 30, colour)));
    const GObject& boat = *scene.FindActorByName("boat")->FirstObject();
    const GObject& duck = *scene.FindActorByName("duck")->FirstObject();
    while (duck.GetZ() >= boat.GetZ()) editor().values->EditActorMoveZ(-1, true);
    selection().MakeCurrent(*scene.FindActorByName("reeds"));
    editor().scenes->EnterEditChapterView();
    Bitmap thumbnail;
    thumbnail.Create({.width = 800, .height = 600});
    PaintScene(editor(), scene, thumbnail);
    const BitmapLock lock(thumbnail);
    const Vector3 place = scene.FindActorByName("boat")->FirstPath()->GetPosition(1);
    EXPECT_EQ(thumbnail.GetPixelColour(static_cast<int>(place.x), static_cast<int>(place.y)), red);
    editor().scenes->EnterEditActorView();
    EXPECT_LT(duck.GetZ(), boat.GetZ());
}

TEST_F(ScenesTest, ActorsThatStayOnKeepTheirOrderInLaterScenes) {
    EditNewScene("A");
    const WString picture = StoredPath(Picture("bar.png", 400, 100));
    std::vector<std::pair<Actor*, Actor*>> pairs; // a button, and the bar behind it
    const auto add = [&] {
        Actor* button = actors().AddActor(ActorTypeCode::Button, {});
        pairs.emplace_back(button, actors().AddActor(ActorTypeCode::Image, picture));
    };
    add();
    for (int click = 0; click < 2; ++click) editor().values->EditActorMoveZ(-1, true);
    add();
    selection().MakeCurrent(*pairs.back().first);
    editor().values->EditActorMoveZToFront();
    for (const auto& [button, bar] : pairs)
        button->persistence = bar->persistence = Actor::Persistence::Always;
    EditNewScene("B");
    std::string inFront;
    app->whilePlaying = [&](PlaySession& session) {
        clock.Advance(std::chrono::milliseconds(100));
        if (session.SceneTime() < 1500) return; // wait until all paths have ended
        for (const auto& [button, bar] : pairs)
            inFront += button->FirstObject()->GetZ() > bar->FirstObject()->GetZ() ? "button " : "bar ";
        session.state.events |= session.CurrentScene()->GetName() == "A" ? play::NextScene : play::Stop;
    };
    editor().playing->Play();
    EXPECT_EQ(inFront, "button button button button ");
}

TEST_F(ScenesTest, SavedPicturesOfTextsHaveSoftEdgesOrTheBackgroundOfTheScene) {
    EditNewScene("Stage");
    vscreen.GetScreen()->SetBackgroundColour(Colour(0, 0, 200));
    actors().AddActor(ActorTypeCode::Text, "Words");
    ASSERT_TRUE(editor().conversions->SaveActorAsImage(folder + "words.png"));
    Bitmap picture;
    ASSERT_TRUE(picture.Load(folder + "words.png", true));
    ASSERT_TRUE(picture.HasPixelOpacity());
    const BitmapLock lock(picture);
    int empty = 0, full = 0, soft = 0, dark = 0;
    for (int y = 0; y < picture.GetHeight(); ++y) {
        for (int x = 0; x < picture.GetWidth(); ++x) {
            const int covered = picture.GetPixelOpacityRow(y)[x];
            ++(covered == 0 ? empty : covered > 200 ? full : soft);
            dark += covered > 0 && picture.GetPixelColour(x, y).Red() < 230;
        }
    }
    EXPECT_GT(empty, full);
    EXPECT_GT(full, 0);
    EXPECT_GT(soft, 0);
    EXPECT_EQ(dark, 0) << "the letters have no dark edge";
    ASSERT_TRUE(editor().conversions->SaveActorAsImage(folder + "words.bmp"));
    Bitmap solid;
    ASSERT_TRUE(solid.Load(folder + "words.bmp", true));
    const BitmapLock solidLock(solid);
    EXPECT_EQ(solid.GetPixel(0, 0), 0x0000C8u);
}

TEST_F(ScenesTest, TheToolsMenuDependsOnTheKindOfTheActor) {
    EditNewScene("Stage");
    guiSettings.attended = false;
    const MenuObject& menu = editor().titleBar->ToolsMenu();
    const size_t always = menu.GetItems().size();
    const auto additions = [&] { return menu.GetItems().size() - always; };
    actors().AddActor(ActorTypeCode::Media, "no.avi");
    EXPECT_EQ(additions(), 6u) << "includes the separator";
    EXPECT_EQ(menu.GetItems().back()->id, static_cast<int>(MenuCommand::ActorToAnim));
    actors().AddActor(ActorTypeCode::Text, "Words");
    EXPECT_EQ(additions(), 4u);
    actors().AddActor(ActorTypeCode::Sound, "no.wav");
    EXPECT_EQ(additions(), 0u);
    actors().AddActor(ActorTypeCode::Text, "Words");
    editor().scenes->EnterEditChapterView();
    EXPECT_EQ(additions(), 0u);
}

TEST_F(ScenesTest, PicturesCanBeConvertedToAnAnimation) {
    const WString pictures[] = {folder + "1.png", folder + "none.png", folder + "2.png"};
    Picture("1.png", 20, 10, {200, 0, 0});
    Picture("2.png", 30, 6, {0, 0, 200});
    desktop.fileAnswers.push_back({{native + "/walk"}, 0});
    ASSERT_TRUE(ConvertToAnimImages({std::begin(pictures), std::end(pictures)}));
    EXPECT_TRUE(HasNotifications()) << "a message names the missing picture";
    Answer(platform::key::Enter);
    Pass();
    Bank bank;
    ASSERT_TRUE(bank.Load(folder + "walk.bnk.png"));
    ASSERT_EQ(bank.GetRowCount(), 2);
    Bitmap frame;
    frame.Create({.width = 30, .height = 10, .depth = 32});
    bank.CopyItem(frame, 1, 0);
    const BitmapLock lock(frame);
    EXPECT_EQ(frame.GetPixelColour(0, 0), Colour(0, 0, 200));
    EXPECT_EQ(frame.GetPixelColour(29, 5), Colour(0, 0, 200));
    EXPECT_EQ(frame.GetPixelColour(15, 8), Colour(0, 0, 0)) << "the area beside a smaller picture is black";

    // Transparent parts of a picture stay transparent.
    Bitmap cutOut;
    cutOut.Create({.width = 8, .height = 8, .depth = 32});
    cutOut.SetPixelOpacityEnabled(true);
    cutOut.FillRect({2, 2, 4, 4}, Colour(0, 200, 0));
    WString name = folder + "hole.png";
    ASSERT_TRUE(cutOut.Save(name));
    desktop.fileAnswers.push_back({{native + "/hole"}, 0});
    ASSERT_TRUE(ConvertToAnimImages({name, folder + "2.png"}));
    ASSERT_TRUE(bank.Load(folder + "hole.bnk.png"));
    PixelRect item;
    ASSERT_TRUE(bank.GetItemRect(item, 0, 0));
    EXPECT_TRUE(bank.GetBitmap()->IsPixelOpaque(item.left + 3, item.top + 3));
    EXPECT_FALSE(bank.GetBitmap()->IsPixelOpaque(item.left + 1, item.top + 1));

    desktop.fileAnswers = {{{native + "/1.png"}, 0}, {}};
    EXPECT_FALSE(ConvertToAnimImages()) << "the author has cancelled the second question";
    EXPECT_TRUE(desktop.fileAnswers.empty());
}

TEST_F(ScenesTest, AnAnimationShowsPicturesInTheOrderOfTheirNumbers) {
    constexpr int Frames[] = {10, 9, 2, 1}; // in the order in which the author clicked them
    platform::FileAnswer clicked;
    for (const int frame : Frames)
        clicked.names.push_back(Picture(Format("run%d.png", frame).ToUtf8(), frame, 4));
    desktop.fileAnswers = {clicked, {{native + "/run"}, 0}};
    ASSERT_TRUE(ConvertToAnimImages());
    Bank bank;
    ASSERT_TRUE(bank.Load(folder + "run.bnk.png"));
    ASSERT_EQ(bank.GetRowCount(), 4);
    const BitmapLock lock(*bank.GetBitmap());
    int row = 0;
    for (const int width : {1, 2, 9, 10}) {
        PixelRect item;
        ASSERT_TRUE(bank.GetItemRect(item, row++, 0));
        EXPECT_EQ(bank.GetBitmap()->GetPixelColour(item.left + width - 1, item.top), Colour(200, 0, 0))
            << width;
        if (width < 10) {
            EXPECT_EQ(bank.GetBitmap()->GetPixelColour(item.left + width, item.top), Colour()) << width;
        }
    }
}

TEST_F(ScenesTest, AnAnimationThatIsTooLargeForOneFileIsMadeToFit) {
    const WString first = folder + "1.png", second = folder + "2.png";
    Picture("1.png", 4, 20000);
    Picture("2.png", 2, 10000);
    const struct {
        std::string answer;
        int rows, width, height;
    } cases[] = {{"smaller", 2, 3, 16381}, {"fewer", 1, 4, 20000}};
    for (const auto& [answer, rows, width, height] : cases) {
        Answer(answer[0]);
        desktop.fileAnswers.push_back({{native + "/" + answer}, 0});
        ASSERT_TRUE(ConvertToAnimImages({first, second})) << answer;
        Bank bank;
        ASSERT_TRUE(bank.Load(folder + answer + ".bnk.png"));
        EXPECT_EQ(bank.GetRowCount(), rows);
        EXPECT_EQ(bank.GetItemWidth(0, 0), width);
        EXPECT_EQ(bank.GetItemHeight(0, 0), height);
    }
}

} // namespace
} // namespace ambrel
