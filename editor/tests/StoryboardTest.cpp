/*
 * Drives the storyboard with scripted pointer and key events and reads the result from the
 * presentation, the thumbnails and the undo history. Most tests open a presentation of scenes
 * named by single letters, so that an order of scenes can be compared as one string such as
 * "BCAD". Events are scripted first and take effect in the following Pass(). Screen positions come
 * from the thumbnails' present places, so they must be taken anew after the view has scrolled.
 * Pictures of thumbnails are painted over several passes, and tests that read pixels wait for
 * IsPictureUpToDate() first.
 */
#include "editor/scene/storyboard/Storyboard.h"

#include "editor/menus/FileCommands.h"
#include "editor/menus/MenuCommand.h"
#include "editor/menus/ViewSwitches.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Playing.h"
#include "editor/tests/EditorTest.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/Format.h"
#include "platform/desktop/Events.h"
#include "tests/support/Await.h"
#include "tests/support/TestFilm.h"

namespace ambrel {
namespace {

namespace key = platform::key;
using platform::Event;
using platform::EventKind;

/// Tests for the storyboard. Its scenes are named A, B and so on. The screen of 800 x 600 pixels shows four
/// rows of five thumbnails.
class StoryboardTest : public EditorTest {
protected:
    // The count must be at least 1, because the first scene becomes the current one. A count of 26
    // ends with Z; larger ones run on through the character codes, so scene 39 of 40 is named "h".
    void Open(int count) {
        Start();
        for (int i = 0; i < count; ++i) {
            editor().presentation->AddChapter(Format("%c", 'A' + i));
        }
        editor().currentChapter = editor().presentation->Scenes().front().get();
        editor().scenes->EnterEditChapterView();
        Pass();
    }
    Storyboard& board() { return *editor().storyboard; }
    // The index counts scenes in their present order, not thumbnails in the order of creation.
    // After A has been dropped behind C, Thumb(0) is therefore the thumbnail of B.
    SmallChapterView& Thumb(int index) {
        return *board().FindOrCreateThumbnail(editor().presentation->Scenes()[index].get());
    }
    WString Names() {
        WString names;
        for (const auto& scene : editor().presentation->Scenes()) names += scene->GetName();
        return names;
    }
    // Empty if no thumbnail is selected.
    WString Selected() { return board().selectedThumb ? board().selectedThumb->Scene().GetName() : ""; }
    // A point well inside the picture, in screen pixels. Adding 70 to its x leads into the gap on
    // the right, and subtracting 70 into the gap on the left.
    static platform::Point Middle(SmallChapterView& thumbnail) {
        const GObject& picture = *thumbnail.Picture();
        return {static_cast<int>(picture.GetX()) + 60, static_cast<int>(picture.GetY()) + 50};
    }
    // The click starts editing the label, and the typed letters replace the old name. Each char
    // becomes one text event, so the name must be plain ASCII. Enter ends the editing, which
    // either renames the scene or reports a duplicate.
    void Rename(int index, const char* name) {
        Click(*Thumb(index).NameLabel());
        for (const char* letter = name; *letter; ++letter) desktop.Script({Event::Text(*letter)});
        desktop.Script({Event::Text(key::Enter)});
        Pass();
    }
};

TEST_F(StoryboardTest, CursorKeysGoRoundInRowsAndColumns) {
    // Twelve scenes make the rows ABCDE, FGHIJ and KL. The short last row gives the special cases:
    // Left from K goes round to L, and Up from C goes to H, because the last row has no third
    // column. Down from L goes round to B. Home is no direction and leaves the selection at D.
    Open(12);
    const struct {
        int from, key;
        const char* to;
    } moves[] = {
        {0, key::Left, "E"},   {4, key::Right, "A"}, {0, key::Right, "B"}, {10, key::Left, "L"},
        {11, key::Right, "K"}, {0, key::Up, "K"},    {2, key::Up, "H"},    {10, key::Up, "F"},
        {0, key::Down, "F"},   {7, key::Down, "C"},  {11, key::Down, "B"}, {3, key::Home, "D"},
    };
    // MoveThumb is called directly, without a key event. The current scene must follow the
    // selected thumbnail.
    for (const auto& move : moves) {
        board().SelectThumb(&Thumb(move.from));
        board().MoveThumb(move.key);
        EXPECT_EQ(Selected(), WString(move.to)) << move.from << " key " << move.key;
        EXPECT_EQ(editor().currentChapter->GetName(), WString(move.to));
    }
}

TEST_F(StoryboardTest, AMessageEndsDraggingAScene) {
    Open(5);
    // Typing B into the label of scene A leaves an edit open whose name is already taken. The
    // press on the third thumbnail below ends this edit, so the message appears in the middle of a
    // press that could start a drag.
    Click(*Thumb(0).NameLabel());
    desktop.Script({Event::Text('B')});
    Pass();
    const platform::Point pressed = Middle(Thumb(2)), beside = Middle(Thumb(4));
    const Rect place = Thumb(2).Picture()->GetPlacement();
    Answer(key::Enter); // closes the message "A scene already exists"
    desktop.Script({Event::Pointer(EventKind::PointerMove, pressed),
                    Event::Pointer(EventKind::PointerDown, pressed, PointerButton::Left)});
    Pass(5);
    // The message must be gone before the pointer moves on. Otherwise the move would go to the
    // message, and the test would not show whether a drag was still active.
    EXPECT_FALSE(HasNotifications());
    desktop.Script({Event::Pointer(EventKind::PointerMove, beside),
                    Event::Pointer(EventKind::PointerUp, beside, PointerButton::Left)});
    Pass();
    // With a drag still active, the release on the fifth thumbnail would have moved C to the end
    // and given "ABDEC".
    EXPECT_EQ(Names(), "ABCDE");
    EXPECT_TRUE(Thumb(2).Picture()->GetPlacement() == place);
    // No window may be left that keeps the input to itself.
    EXPECT_TRUE(ExclusiveObjects.empty());
}

TEST_F(StoryboardTest, MissingPicturesDoNotKeepTheProcessorBusy) {
    Open(3);
    const platform::Point place = Middle(Thumb(0));
    desktop.Script({Event::Pointer(EventKind::PointerMove, place),
                    Event::Pointer(EventKind::PointerDown, place, PointerButton::Left),
                    Event::Text(key::Escape)}); // Escape arranges the thumbnails again
    // Lets the work caused by the press and by Escape settle before the time is measured.
    Pass(10);
    for (const bool isOpen : {false, true}) {
        if (isOpen) editor().scenes->EditChapter(&Thumb(0).Scene());
        Pass(10);
        // Twenty passes must take more than 100 ms on the test clock, an average above 5 ms per
        // pass. An editor that asked for a repaint in each pass would not wait between passes, and
        // the clock would hardly move.
        const auto before = clock.Now();
        Pass(20);
        EXPECT_GT(clock.Now() - before, std::chrono::milliseconds(100)) << "a scene is open: " << isOpen;
    }
}

TEST_F(StoryboardTest, ScrollsToTheSelectedScene) {
    // 26 scenes make six rows, with Z alone in the last one. Four rows fit, so scene 19 is the
    // last visible one and scene 20 starts the hidden fifth row.
    Open(26);
    EXPECT_TRUE(Thumb(19).IsVisible());
    EXPECT_FALSE(Thumb(20).IsVisible());
    // Up from A goes round to Z and must scroll to the end, which pushes the first row out of
    // view. Down from Z comes back to A in the same way.
    board().MoveThumb(key::Up);
    EXPECT_EQ(Selected(), WString("Z"));
    EXPECT_TRUE(Thumb(25).IsVisible());
    EXPECT_FALSE(Thumb(0).IsVisible());
    board().MoveThumb(key::Down);
    EXPECT_EQ(Selected(), WString("A"));
    EXPECT_TRUE(Thumb(0).IsVisible());
}

TEST_F(StoryboardTest, TheMouseWheelAlsoScrollsBetweenAndBesideThumbnails) {
    Open(26);
    // Taken before the first turn of the wheel, while the view is at its top. The places tried are
    // the lower right corner, a thumbnail, the gap beside it and the left margin.
    const platform::Point picture = Middle(Thumb(8));
    for (const platform::Point place :
         {platform::Point{780, 595}, picture, {picture.x + 70, picture.y}, {10, picture.y}}) {
        Event wheel = Event::Pointer(EventKind::Wheel, place);
        // The order matters: -120 scrolls down and hides scene A, and 120 scrolls back, so that
        // the next place starts from the top again.
        for (const int notch : {-120, 120}) {
            wheel.wheel = notch;
            desktop.Script({Event::Pointer(EventKind::PointerMove, place), wheel});
            Pass();
            EXPECT_EQ(Thumb(0).IsVisible(), notch > 0) << place.x << ',' << place.y;
        }
    }
}

TEST_F(StoryboardTest, ADroppedThumbnailTakesThePlaceOfTheOtherOne) {
    Open(4);
    // Both positions are taken before the drop and stay valid, because four scenes fit into one
    // row and nothing scrolls.
    const platform::Point home = Middle(Thumb(0)), target = Middle(Thumb(2));
    Drag(home, target);
    EXPECT_EQ(Names(), WString("BCAD"));
    EXPECT_EQ(Selected(), WString("A"));
    // Thumb(0) is B by now, which must have moved up to the place that A has left.
    EXPECT_EQ(Middle(Thumb(0)).x, home.x) << "all thumbnails are at their places";
    editor().undo->Undo();
    EXPECT_EQ(Names(), WString("ABCD"));

    // Three drags that must not move a scene: a drop in the empty area below the row, a drop 5
    // pixels away on the thumbnail itself, and a drag that Escape ends before the button is
    // released.
    Drag(home, {600, 500});
    Drag(home, {home.x + 5, home.y});
    desktop.Script({Event::Pointer(EventKind::PointerDown, home, PointerButton::Left),
                    Event::Pointer(EventKind::PointerMove, target), Event::Text(key::Escape),
                    Event::Pointer(EventKind::PointerUp, target, PointerButton::Left)});
    Pass();
    EXPECT_EQ(Names(), WString("ABCD"));
    EXPECT_EQ(Middle(Thumb(0)).x, home.x);
    // The one real move was undone above, so a step found here would come from a drag that changed
    // nothing.
    EXPECT_FALSE(editor().undo->CanUndo());
    // In a locked presentation, the same drag that worked at the beginning has no effect.
    editor().presentationLocked = true;
    Drag(home, target);
    EXPECT_EQ(Names(), WString("ABCD"));
}

TEST_F(StoryboardTest, AThumbnailCanBeDroppedIntoAGap) {
    Open(7);
    const auto beside = [this](int index, int x) {
        return platform::Point{Middle(Thumb(index)).x + x, Middle(Thumb(index)).y};
    };
    // The places are worked out once, while the order is ABCDEFG with F and G in the second row.
    // The gap right of E and the gap left of F lie in different rows but mean the same position,
    // between E and F. The wide empty space behind G counts as the end.
    const struct {
        const char* where;
        int scene;
        platform::Point place;
        const char* order;
    } drops[] = {
        {"between two", 0, beside(1, 70), "BACDEFG"},
        {"between two, backwards", 3, beside(1, 70), "ABDCEFG"},
        {"beside itself", 3, beside(3, 70), "ABCDEFG"},
        {"at the end of a row", 0, beside(4, 70), "BCDEAFG"},
        {"at the start of a row", 0, beside(5, -70), "BCDEAFG"},
        {"behind the last one", 1, beside(6, 200), "ACDEFGB"},
    };
    for (const auto& [where, scene, place, order] : drops) {
        Drag(Middle(Thumb(scene)), place);
        EXPECT_EQ(Names(), WString(order)) << where;
        // Restores ABCDEFG, because the next row's scene index and place refer to that order.
        editor().undo->Undo();
    }
}

TEST_F(StoryboardTest, DraggingAThumbnailToTheEdgeScrolls) {
    // Forty scenes make eight rows, twice as many as the screen shows.
    Open(40);
    board().MoveThumb(key::Up); // selects a scene in the last row
    const platform::Point from = Middle(Thumb(39));
    // If A were visible already, the loop below would end at once and nothing would have to
    // scroll.
    ASSERT_FALSE(Thumb(0).IsVisible());
    // The pointer rests near the upper edge with the button held down. No further move is scripted
    // until the view has scrolled.
    const platform::Point first{from.x, 100};
    desktop.Script({Event::Pointer(EventKind::PointerMove, from),
                    Event::Pointer(EventKind::PointerDown, from, PointerButton::Left),
                    Event::Pointer(EventKind::PointerMove, first)});
    Pass();
    // Scrolling depends on time, so the clock is advanced by 300 ms before each pass. The limit of
    // 20 passes, 6 seconds on this clock, keeps a failure from looping forever.
    for (int passes = 0; passes < 20 && !Thumb(0).IsVisible(); ++passes) {
        clock.Advance(std::chrono::milliseconds(300));
        Pass(1);
    }
    EXPECT_TRUE(Thumb(0).IsVisible());
    // A's position can only be taken now, because the scrolling has moved it.
    const platform::Point target = Middle(Thumb(0));
    desktop.Script({Event::Pointer(EventKind::PointerMove, target),
                    Event::Pointer(EventKind::PointerUp, target, PointerButton::Left)});
    Pass();
    // The dragged scene has taken place 0 and pushed A to place 1.
    EXPECT_EQ(editor().presentation->Scenes()[1]->GetName(), "A");
}

TEST_F(StoryboardTest, ADoubleClickOpensTheScene) {
    Open(3);
    const platform::Point at = Middle(Thumb(1));
    // A double click arrives as a normal click followed by a DoubleClick event, which stands for
    // the second press and needs its own release.
    Click(at);
    desktop.Script({Event::Pointer(EventKind::DoubleClick, at, PointerButton::Left),
                    Event::Pointer(EventKind::PointerUp, at, PointerButton::Left)});
    Pass();
    EXPECT_EQ(editor().viewMode, ViewMode::Actors);
    EXPECT_EQ(editor().currentChapter->GetName(), WString("B"));
    EXPECT_FALSE(Thumb(1).IsVisible());
    editor().scenes->EnterEditChapterView();
    // Toggling twice restores the setting. One of the two calls switches the scroll bars on while
    // the storyboard is shown, and this must not bring the view of the scene back.
    ToggleViewSetting(editor(), MenuCommand::ShowScrollBars);
    ToggleViewSetting(editor(), MenuCommand::ShowScrollBars);
    EXPECT_FALSE(editor().view->IsVisible()) << "the scene's scroll bars are hidden, too";
}

TEST_F(StoryboardTest, RenamingRequiresAnUnusedName) {
    Open(3);
    Rename(1, "Bridge");
    EXPECT_EQ(Names(), WString("ABridgeC"));
    EXPECT_EQ(Selected(), WString("Bridge"));
    // When nobody attends the editor, the message goes to the standard error stream, where the
    // test can read it, and no answer is needed.
    guiSettings.attended = false;
    testing::internal::CaptureStderr();
    Rename(1, "C");
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("Duplicate Scene Name"));
    EXPECT_EQ(Names(), WString("ABridgeC"));
    // The label must drop the refused text as well, not only the scene keep its name.
    EXPECT_EQ(Thumb(1).NameLabel()->GetText(), WString("Bridge"));
    // Double quotes turn into single ones, so "B" with its quotes becomes 'B'.
    Rename(1, "\"B\"");
    EXPECT_EQ(Names(), WString("A'B'C")) << "scripts write the name between double quotes";
}

TEST_F(StoryboardTest, ALongNameEndsInDotsUntilItIsEdited) {
    Open(2);
    const WString name = "The longest name of all scenes";
    // Renames the scene directly, so the label has to follow without having been edited.
    editor().scenes->Rename(Thumb(1).Scene(), name);
    // A reference, so later calls of GetText() show the label's present text, whereas shown keeps
    // the shortened one.
    const TextObject& label = *Thumb(1).NameLabel();
    const WString shown = label.GetText();
    // Without its three dots, the shortened text must be the beginning of the full name.
    EXPECT_TRUE(shown.EndsWith(u"...") && name.StartsWith(shown.Substring(0, shown.Length() - 3).View()));
    EXPECT_LE(label.ContentWidth(), label.GetWidth());
    Click(label);
    EXPECT_EQ(label.GetText(), name);
    desktop.Script({Event::Text(key::Enter)});
    Pass();
    EXPECT_EQ(label.GetText(), shown);
    // Enter without a change must store the full name, not the shortened one.
    EXPECT_EQ(Names(), "A" + name);
}

TEST_F(StoryboardTest, UndoRestoresADeletedSceneAtItsPlace) {
    Open(3);
    // Deletes the last scene each time, down to an empty presentation, which must leave neither a
    // selected thumbnail nor a current scene.
    for (const char* rest : {"AB", "A", ""}) {
        board().SelectThumb(&Thumb(editor().presentation->GetChapterCount() - 1));
        board().DeleteSelectedChapter();
        EXPECT_EQ(Names(), WString(rest));
    }
    EXPECT_EQ(board().selectedThumb, nullptr);
    EXPECT_EQ(editor().currentChapter, nullptr);
    // The steps are undone in reverse order, so A comes back first and C, which is selected at the
    // end, last.
    for (const char* all : {"A", "AB", "ABC"}) {
        editor().undo->Undo();
        EXPECT_EQ(Names(), WString(all));
    }
    EXPECT_EQ(Selected(), WString("C"));
}

TEST_F(StoryboardTest, DeletingOrMovingAnUntilSceneAdaptsItsActors) {
    Open(4);
    // The reference stays valid for the whole test, because scene B, which owns the actor, is
    // moved but never deleted or cut.
    Actor& actor =
        *editor().presentation->Scenes()[1]->AddActor(ActorTypeCode::Button, "Button"); // added to scene B
    actor.persistence = Actor::Persistence::UntilScene;
    enum { Delete, Cut, MoveToFirst, MoveToThird, MoveOwnToThird, MoveOwnToLast };
    // If the until scene is deleted, cut or moved, the scene before it takes over, counted round
    // the end: without A, the actor in B stays until D. If B itself moves behind its until scene,
    // the actor stays until B: moving B to the third place gives ACBD, so C becomes B but D
    // remains. A lies before B from the start, so moving B to the end leaves A unchanged.
    const struct {
        const char* until;
        int change;
        const char* expected;
    } cases[] = {{"D", Delete, "C"},        {"C", Delete, "B"},         {"A", Delete, "D"},
                 {"D", Cut, "C"},           {"D", MoveToFirst, "C"},    {"D", MoveToThird, "C"},
                 {"A", MoveToThird, "D"},   {"D", MoveOwnToThird, "D"}, {"C", MoveOwnToThird, "B"},
                 {"D", MoveOwnToLast, "B"}, {"A", MoveOwnToLast, "A"}};
    for (const auto& [until, change, expected] : cases) {
        actor.untilSceneName = until;
        // The name's letter gives the index, D for example 3, which holds only while the order is
        // ABCD.
        board().SelectThumb(&Thumb(*until - 'A'));
        if (change == Delete) editor().clipboard->Delete();
        if (change == Cut) editor().clipboard->Cut();
        if (change == MoveToFirst) Drag(Middle(Thumb(3)), Middle(Thumb(0)));
        if (change == MoveToThird) Drag(Middle(Thumb(*until - 'A')), Middle(Thumb(2)));
        if (change == MoveOwnToThird) Drag(Middle(Thumb(1)), Middle(Thumb(2)));
        if (change == MoveOwnToLast) Drag(Middle(Thumb(1)), Middle(Thumb(3)));
        EXPECT_EQ(actor.untilSceneName, expected) << until << " change " << change;
        // One step must restore both the order and the until scene, otherwise the next case would
        // start from a wrong state.
        editor().undo->Undo();
        EXPECT_EQ(actor.untilSceneName, until) << "change " << change;
        EXPECT_EQ(Names(), "ABCD");
    }
    actor.untilSceneName = "C";
    board().SelectThumb(&Thumb(1));
    editor().clipboard->Copy();
    editor().clipboard->Paste();
    // The copy is added at the end, at index 4, although B is selected. Its actor can't stay until
    // C any more and ends with its own scene, while the original in B keeps C.
    const VisionChapter& pasted = Thumb(4).Scene();
    EXPECT_EQ(pasted.Actors()[0]->untilSceneName, pasted.GetName()) << "scene C is before the copy";
    EXPECT_EQ(actor.untilSceneName, "C");
}

TEST_F(StoryboardTest, ASceneWhoseActorsStayOnIsDeletedAfterAQuestion) {
    Open(2);
    Actor& logo = *Thumb(0).Scene().AddActor(ActorTypeCode::Button, "Logo");
    board().SelectThumb(&Thumb(0));
    logo.persistence = Actor::Persistence::Always;
    // The answer is given before the call that asks, because Delete() returns only after the
    // question. Here c keeps the scene; further down, d deletes it.
    Answer(u'c');
    editor().clipboard->Delete();
    EXPECT_EQ(Names(), "AB");
    Answer(u'd');
    editor().clipboard->Delete();
    EXPECT_EQ(Names(), "B");
    // Brings back A together with its selection, which Cut() then uses.
    editor().undo->Undo();
    editor().clipboard->Cut(); // cutting asks no question, because the author may paste the scene elsewhere
    EXPECT_EQ(Names(), "B");
}

TEST_F(StoryboardTest, ShowsReloadedPicturesAlsoOfScenesThatAreNotOpen) {
    Start();
    const WString file = MakePicture();
    // The picture covers the whole canvas of 800 x 600, so the pixel read below shows its colour
    // wherever it lies.
    fixture::Actor ground = fixture::Image(u"Ground", file.Utf16Text());
    for (fixture::Point& point : ground.path.points)
        point = {.x = 400, .y = 300, .width = 800, .height = 600};
    editor().files->Load(Save({.scenes = {{.name = u"A"}, {.name = u"B", .actors = {ground}}}}));
    // Waits at most 200 passes for the painting. Pixels have three bytes each, and offset 16200 is
    // halfway through the 32400 bytes. On a timeout the old pixels are returned, and the
    // comparison of colours fails.
    const auto middle = [&] {
        for (int passes = 0; passes < 200 && !Thumb(1).IsPictureUpToDate(); ++passes) Pass(1);
        const auto pixels = Thumb(1).GetPixels();
        return Colour(pixels[16200], pixels[16201], pixels[16202]);
    };
    EXPECT_EQ(middle(), Colour(200, 100, 0));
    Bitmap other;
    other.Create({.width = 40, .height = 20});
    // Overwrites the same file with a blue picture, so that only reading it again can change the
    // thumbnail.
    other.FillRect({0, 0, 40, 20}, Colour(0, 0, 200));
    WString name = file;
    ASSERT_TRUE(other.Save(name));
    // Opens A, which has no actors, so the reloaded picture belongs to a scene that is not open.
    editor().scenes->EditChapter(&Thumb(0).Scene());
    Pass();
    QueueMenuCommand(editor(), MenuCommand::ReloadImages);
    Pass();
    editor().scenes->EnterEditChapterView();
    EXPECT_EQ(middle(), Colour(0, 0, 200));
}

TEST_F(StoryboardTest, PlayingClearsThePictureOfTheLastScene) {
    Start();
    fixture::Actor ground = fixture::Image(u"Ground", MakePicture().Utf16Text());
    for (fixture::Point& point : ground.path.points)
        point = {.x = 400, .y = 300, .width = 800, .height = 600};
    editor().files->Load(Save({.scenes = {{.name = u"A", .actors = {ground}, .endRule = 0}}}));
    ASSERT_EQ(editor().viewMode, ViewMode::Storyboard);
    bool wasSeen = false;
    // The session ends without a call of Stop(). wasSeen proves that it ran at all, since a
    // picture that was never painted could be black as well.
    app->whilePlaying = [&](PlaySession&) { wasSeen = true; };
    editor().playing->Play();
    EXPECT_TRUE(wasSeen);
    Bitmap& picture = *editor().presentation->LastScenePicture();
    const BitmapLock lock(picture);
    EXPECT_EQ(picture.GetPixelColour(400, 300), Colour(0, 0, 0));
}

TEST_F(StoryboardTest, UndoingADropUpdatesTheThumbnails) {
    Open(1);
    MakePicture();
    // A film without pictures serves as the sound file.
    fixture::TestFilm::Write(native + "/song.wav", {.pictures = 0});
    const auto shown = [&](int index) {
        for (int passes = 0; passes < 200 && !Thumb(index).IsPictureUpToDate(); ++passes) Pass(1);
        return Thumb(index).GetPixels()[16380] > 150; // red level of a pixel in the middle
    };
    const struct {
        platform::Point place;
        int scene;
    } drops[] = {{Middle(Thumb(0)), 0}, {{600, 500}, 1}};
    // The first drop goes onto the thumbnail of A and adds to that scene. The second goes to an
    // empty place and makes a new scene at index 1.
    for (const auto& drop : drops) {
        Event event;
        event.kind = EventKind::Drop;
        event.position = drop.place;
        event.names = {native + "/picture.bmp", native + "/song.wav"};
        desktop.Script(event);
        Pass();
        // A drop may open the scene it changed, but thumbnails are looked at in the storyboard.
        if (editor().viewMode == ViewMode::Actors) editor().scenes->EnterEditChapterView();
        EXPECT_TRUE(shown(drop.scene)) << drop.scene;
        editor().undo->Undo();
        // Checked for scene 0 only: undoing the second drop removes scene 1 itself, and Thumb(1)
        // would then read past the end of the scenes.
        EXPECT_FALSE(drop.scene == 0 && shown(0)) << "undo removes the dropped picture";
        editor().undo->Redo();
        EXPECT_TRUE(shown(drop.scene)) << drop.scene;
    }
}

TEST_F(StoryboardTest, PhotographsAreFreedAfterPaintingTheThumbnails) {
    Start();
    const WString file = MakePicture("photo.jpg");
    // The stream is a temporary object, so the file is closed and complete before Load() reads it.
    // The added 1,048,576 blanks stand behind the picture's data.
    std::ofstream(NativePath(file), std::ios::app)
        << std::string(1 << 20, ' '); // makes the file as large as a photograph
    fixture::Actor ground = fixture::Image(u"Ground", file.Utf16Text());
    for (fixture::Point& point : ground.path.points)
        point = {.x = 400, .y = 300, .width = 800, .height = 600};
    editor().files->Load(
        Save({.scenes = {{.name = u"A", .actors = {ground}}, {.name = u"B", .actors = {ground}}}}));
    EXPECT_TRUE(fixture::Await([&] {
        Pass(1);
        return Thumb(0).IsPictureUpToDate() && Thumb(1).IsPictureUpToDate();
    }));
    for (int index : {0, 1}) EXPECT_GT(Thumb(index).GetPixels()[16200], 150) << index;
    // The picture may still be held when the thumbnails are finished, so a few more passes go by
    // before the check.
    Pass(5);
    EXPECT_FALSE(VeltroGUI::findLoadBitmap(file));

    // An open scene needs the picture for its actor, so it must be loaded again, and going back to
    // the storyboard must free it once more.
    editor().scenes->EditChapter(&Thumb(1).Scene());
    Pass();
    EXPECT_TRUE(VeltroGUI::findLoadBitmap(file));
    editor().scenes->EnterEditChapterView();
    Pass(5);
    EXPECT_FALSE(VeltroGUI::findLoadBitmap(file));
}

TEST_F(StoryboardTest, ThumbnailsArePaintedInTheBackground) {
    Open(26);
    // Z is in the sixth row, out of view, and has to be painted nevertheless.
    Thumb(25).Scene().backgroundColour = Colour(255, 0, 255);
    board().PositionSmallChapterViews();
    for (int passes = 0; passes < 200 && !Thumb(25).IsPictureUpToDate(); ++passes) Pass(1);
    const auto pixels = Thumb(25).GetPixels();
    ASSERT_EQ(pixels.size(), 32400u);
    // The first pixel must differ from pure magenta, yet its red level stays above 200, so the
    // colour is only changed slightly. The outer parentheses keep the macro from splitting its
    // arguments at the commas in the braces.
    EXPECT_NE((std::vector(pixels.begin(), pixels.begin() + 3)), (std::vector<uint8_t>{255, 0, 255}))
        << "the thumbnail must not contain the transparent colour";
    EXPECT_GT(pixels[0], 200);
}

TEST_F(StoryboardTest, ACopiedSceneHasAThumbnailOfItsOwn) {
    Open(1);
    auto copy = std::make_unique<VisionChapter>(*editor().presentation->Scenes()[0]);
    // AttachChapter takes over the copy, and the reference is valid until DeleteChapter(1) below.
    VisionChapter& attached = editor().presentation->AttachChapter(std::move(copy), 1);
    board().PositionSmallChapterViews();
    board().SelectThumb(board().FindOrCreateThumbnail(&attached));
    // Deletes the scene in the presentation without asking the storyboard, which must still forget
    // its selected thumbnail and not keep a pointer to a deleted one.
    editor().presentation->DeleteChapter(1);
    EXPECT_EQ(board().selectedThumb, nullptr) << "the thumbnail was deleted with its scene";
    EXPECT_TRUE(Thumb(0).IsVisible());
}

} // namespace
} // namespace ambrel
