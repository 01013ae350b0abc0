// Tests the effect of each check box in the editor's windows. The tests of AmbrelPlayer contain the same
// table for the properties of presentations.

#include "editor/menus/FileCommands.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/shell/CrashFile.h"
#include "editor/shell/Desk.h"
#include "editor/shell/Playing.h"
#include "editor/tests/EditorTest.h"
#include "editor/windows/Windows.h"
#include "engine/actors/SoundChannels.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/SpinObject.h"
#include "engine/gui/controls/requesters/KeptAnswers.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/presentation/EditorPrefs.h"

#include <set>

namespace ambrel {
namespace {

using platform::Event;

// Each test gives TurnAll() a table of check boxes, each with a function that measures its effect.
// TurnAll() opens the window once per row through Turn(), then compares the window's captions with
// the table through NamesIn(), and finally restarts the editor to see whether the changes last.
// Since a restart replaces the editor and its objects, the functions must look them up at each
// call.
class SwitchesTest : public EditorTest {
protected:
    // NextStart marks switches whose effect must not be visible before the editor has been
    // restarted.
    enum When { AtOnce, NextStart };
    // The name is the caption of the check box. The effect is a number, so that truth values and
    // coordinates can be compared alike; true counts as 1.
    struct Switch {
        const char* name;
        std::function<double()> effect;
        When when = AtOnce;
    };
    using Window = void (*)(Editor& editor);

    /// Changes a check box, accepts the window and returns the tool tip of the check box.
    std::string Turn(Window open, const char* name) {
        // Remains the result if the window has no check box of this name, which TurnAll() reports
        // as a failure.
        std::string toolTip = "no such switch";
        // open() returns only when the window is closed, so the work inside it is queued
        // beforehand and runs while it is open.
        QueueDeferredCall([&] {
            for (CheckBoxObject* box : Boxes()) {
                if (NameOf(*box) != name) continue;
                box->SetCheckState(!box->GetCheckState());
                toolTip = box->GetToolTip() ? box->GetToolTip()->ToUtf8() : "";
            }
            desktop.Script(Event::Text(platform::key::Enter));
        });
        open(editor());
        Pass();
        return toolTip;
    }
    // Closes the window with Escape, so that looking at the check boxes changes nothing. The set
    // is complete when open() returns.
    std::set<std::string> NamesIn(Window open) {
        std::set<std::string> names;
        QueueDeferredCall([&] {
            for (const CheckBoxObject* box : Boxes()) names.insert(NameOf(*box));
            desktop.Script(Event::Key(platform::EventKind::KeyUp, platform::key::Escape));
        });
        open(editor());
        return names;
    }

    /// Changes the check boxes one by one and checks that each has an effect that lasts.
    void TurnAll(Window open, const std::vector<Switch>& switches, const std::function<void()>& reopen) {
        std::set<std::string> names;
        std::vector<double> before, after;
        // The rows work on one another's results, because no switch is turned back. A row may
        // therefore rely on an earlier one.
        for (const auto& [name, effect, when] : switches) {
            names.insert(name);
            before.push_back(effect());
            EXPECT_NE(Turn(open, name), "no such switch") << name;
            after.push_back(effect());
            // A switch with an effect at once must change the value, and one for the next start
            // must not change it yet.
            EXPECT_EQ(after.back() != before.back(), when == AtOnce) << name;
        }
        // Fails for a check box without a row as well as for a row without a check box.
        EXPECT_EQ(NamesIn(open), names) << "each check box needs a row in this test";
        reopen();
        // Compares with the values from before the change, not with those after it, so that
        // NextStart rows are covered too: after the restart, they must differ for the first time.
        for (size_t i = 0; i < switches.size(); ++i)
            EXPECT_NE(switches[i].effect(), before[i]) << switches[i].name;
    }

    // Saves the presentation and starts a new editor with it. References to the old presentation,
    // its scenes and actors are invalid after app.reset().
    void Reopen() {
        editor().presentation->Save(folder + "show.vzn");
        editor().crashFile->Delete();
        app.reset();
        Start(folder + "show.vzn");
    }

private:
    // Looks only at direct children of the topmost window, and must be called while a window is
    // open, because back() needs an element.
    static std::vector<CheckBoxObject*> Boxes() {
        std::vector<CheckBoxObject*> boxes;
        for (GObject* child : ExclusiveObjects.back()->GetChildren())
            if (auto* box = dynamic_cast<CheckBoxObject*>(child)) boxes.push_back(box);
        return boxes;
    }
    // Captions start with the characters of CaptionStyle, which are cut off to get the readable
    // text.
    static std::string NameOf(const CheckBoxObject& box) {
        return box.GetText().Substring(WString(CaptionStyle).Length()).ToUtf8();
    }
};

TEST_F(SwitchesTest, OfThePreferences) {
    Start();
    EditNewScene("Stage");
    EditorPrefs& prefs = editor().prefs;
    // Make the windows half transparent, because the check boxes for transparency have no effect on opaque
    // windows.
    prefs.menuAlphaValue = prefs.requesterAlphaValue = prefs.sliderAlphaValue = 128;
    // The snapping row asks for the grid position nearest to x = 7. With a distance of 20, this
    // point is off the grid and snapping has to move it; with a distance of 7 it would stay in
    // place either way, and the switch would seem to do nothing.
    prefs.gridX = 20;
    // Restores the stored value, which ScriptedEditor has changed.
    prefs.showCreateWin = true;
    // Reads the preferences anew into a local object, so the result shows what has been stored and
    // not what the editor holds in memory.
    const auto stored = [](bool EditorPrefs::*preference) {
        return [=] {
            EditorPrefs prefs;
            prefs.Read();
            return prefs.*preference;
        };
    };
    const auto onPath = [this](PathViewObject::Layer layer) {
        return [=, this] { return editor().pathView->Shows(layer); };
    };
    // Gives the switch for asking all questions again an answer to forget. The row's value falls
    // from 1 to 0 and must stay 0 after the restart.
    SaveAnswer("Question", 2, 1);
    TurnAll(HandlePreferencesWindow,
            {
                {"Show the choices for a new presentation", stored(&EditorPrefs::showCreateWin)},
                {"Open the last presentation at the start", stored(&EditorPrefs::loadLastFile)},
                {"Save automatically", stored(&EditorPrefs::autoSave)},
                {"Ask all questions again", [] { return LoadSavedAnswer("Question", 2).has_value(); }},
                {"Snap to grid",
                 [this] {
                     return editor().values->NearestGridPosition({7, 7, 0}).x;
                 }},
                {"Show grid", [this] { return editor().view->GetShowGrid(); }},
                {"Show the edge of the canvas", [this] { return editor().view->GetShowBounds(); }},
                {"Scroll on edges", stored(&EditorPrefs::scrollOnBounds)},
                {"Hide end points", onPath(PathViewObject::EndPoints)},
                {"Shadows", onPath(PathViewObject::PathShadow)},
                {"Work in a window", [] { return vscreen.IsScreenMode(ScreenMode::Windowed); }},
                {"Shadows below windows", [] { return WindowShadowOption; }},
                {"Pattern around the canvas", [] { return PreferBackdrop; }},
                {"Translucent menus", [] { return guiSettings.menuAlpha; }},
                {"Translucent windows", [] { return guiSettings.requesterAlpha; }},
                {"Translucent scroll bars", [] { return guiSettings.scrollBarAlpha; }},
                {"No 3D", [] { return mediaSwitches.noModels; }, NextStart},
                {"No textures on models", [] { return mediaSwitches.noTextures; }, NextStart},
                {"No films", [] { return mediaSwitches.noFilms; }, NextStart},
                {"No sound", [] { return IsSoundDisabled(); }, NextStart},
            },
            [this] {
                // The presentation is not saved, because preferences must last without it. A new
                // scene is opened again, so that the effects are measured in the same situation as
                // before.
                app.reset();
                Start();
                EditNewScene("Stage");
            });
}

TEST_F(SwitchesTest, OfAPresentation) {
    Start();
    EditNewScene("Stage");
    using Properties = PresentationProperties;
    const auto of = [this](bool Properties::*option) {
        return [=, this] { return editor().presentation->properties.*option; };
    };
    // Uses ignoreEscapeKey to find out whether the defaults were stored. The row that switches
    // this option on must therefore come before the row for new presentations, or storing the
    // defaults would change nothing that is read here.
    const auto isDefault = [] {
        Properties defaults;
        defaults.ReadPresentationDefaults();
        return defaults.ignoreEscapeKey;
    };
    TurnAll(HandlePropertiesWindow,
            {{"Maintain Aspect Ratio", of(&Properties::maintainAspect)},
             {"Use Screen Sizes", of(&Properties::useScreenSizes)},
             {"Ignore Escape Key", of(&Properties::ignoreEscapeKey)},
             {"Ignore Cursor Keys", of(&Properties::ignoreCursorKeys)},
             {"Ignore Space Bar", of(&Properties::ignoreSpaceBar)},
             {"Force FullScreen", of(&Properties::forceFullScreen)},
             {"Hide Play Control", of(&Properties::hidePlayControl)},
             {"Center Play Window", of(&Properties::centrePlayWindow)},
             {"Hide Play Window Frame", of(&Properties::hidePlayWindowFrame)},
             {"Use canvas and options for new presentations", isDefault},
             {"Force Windowed", of(&Properties::forceWindowed)}},
            [this] {
                Properties& properties = editor().presentation->properties;
                // Force Windowed, the last row, must have switched off full screen, which an
                // earlier row had switched on. exchange() checks this and sets the option to true
                // again, because TurnAll() expects it to differ from its first value after the
                // file has been reopened.
                EXPECT_FALSE(std::exchange(properties.forceFullScreen, true))
                    << "full screen and window exclude each other";
                Reopen();
            });
    for (const char* name : {"Maintain Aspect Ratio", "Use Screen Sizes"})
        EXPECT_THAT(Turn(HandlePropertiesWindow, name), testing::HasSubstr("Stored in the file"));
}

TEST_F(SwitchesTest, NewPresentationsGetTheCanvasThatThisOneHasAfterTheQuestionAboutItsScenes) {
    Start();
    EditNewScene("Stage");
    // The scene needs an actor, so that changing the canvas raises the question about the scenes.
    AddButton({200, 200, 100, 60});
    // Enters 1000 in the number fields of the window and has Escape ready for the question, which
    // refuses the new canvas.
    QueueDeferredCall([this] {
        for (GObject* child : ExclusiveObjects.back()->GetChildren())
            if (auto* side = dynamic_cast<SpinObject*>(child)) side->SetValue(1000);
        Answer(platform::key::Escape);
    });
    Turn(HandlePropertiesWindow, "Use canvas and options for new presentations");
    PresentationProperties defaults;
    // Zero can't be mistaken for a stored width, so the 800 below must have been read from the
    // defaults.
    defaults.canvasWidth = 0;
    defaults.ReadPresentationDefaults();
    // The refused 1000 may reach neither this presentation nor the defaults for new ones.
    EXPECT_EQ(editor().presentation->properties.canvasWidth, 800);
    EXPECT_EQ(defaults.canvasWidth, 800);
}

TEST_F(SwitchesTest, OfAnActor) {
    Start();
    EditNewScene("Stage");
    // Looks the actor up at each call, because Reopen() replaces all actors.
    const auto actor = [this]() -> Actor& { return *editor().currentChapter->GetFirstActor(); };
    AddButton({200, 200, 100, 60});
    editor().selection->EditActor(&actor());
    // Returns a function that plays the scene, reads the flag from the actor's object on the way
    // and stops. The flag is read during play because it decides how clicks act there, while the
    // author must still be able to click on the actor in the editor.
    const auto isWhilePlaying = [&, this](uint64_t flag) {
        return [&actor, flag, this] {
            bool is = false;
            app->whilePlaying = [&](PlaySession& session) {
                is = actor().FirstObject()->TestFlags(flag);
                session.Stop();
            };
            editor().playing->Preview();
            // The callback refers to the local variable is, so it must be removed before this
            // function returns.
            app->whilePlaying = nullptr;
            Pass();
            return is;
        };
    };
    // Tries to shift or enlarge the actor by 10 and tells whether its placement changed, so a lock
    // turns the result from 1 to 0. COORD_UNSET leaves out a coordinate, which keeps the trials of
    // position and size apart.
    const auto moves = [&actor](const Rect& change) {
        return [&actor, change] {
            const Rect before = actor().FirstObject()->GetPlacement();
            actor().ResizeCurrent(change);
            const bool moved = actor().FirstObject()->GetPlacement() != before;
            // Shows the actor at its path point again, so that the trial does not carry over into
            // the next one.
            actor().ShowAtPathPoint(1);
            return moved;
        };
    };
    TurnAll(HandleActorPropertiesWindow,
            {{"Clicks on transparent parts reach the actor behind", isWhilePlaying(FLAG_PIXELHIT)},
             {"All clicks reach the actor behind", isWhilePlaying(FLAG_DEAD)},
             {"Position locked", moves({10, 10, COORD_UNSET, COORD_UNSET})},
             {"Size locked", moves({COORD_UNSET, COORD_UNSET, 10, 10})}},
            [&, this] {
                Reopen();
                editor().scenes->EditChapter(editor().presentation->Scenes().front().get());
                // Without this, the actor could still be selected from before, and the click would
                // prove nothing.
                editor().selection->SelectNoActors();
                editor().selection->ResetEditActors();
                // The middle of the button: 200 + 100 / 2 = 250 and 200 + 60 / 2 = 230.
                Click(OnScreen(250, 230));
                EXPECT_EQ(editor().selection->CurrentActor(), &actor())
                    << "the author can still select the actor";
            });
    // TurnAll() has left this switch on, so turning it once more switches it off.
    Turn(HandleActorPropertiesWindow, "All clicks reach the actor behind");
    EXPECT_FALSE(isWhilePlaying(FLAG_DEAD)()) << "the actor reacts to the mouse again";
}

TEST_F(SwitchesTest, OfActorsStayAsTheyAreWhenScenesAreLoaded) {
    Start(Save({.scenes = {{.name = u"Start", .endRule = 0},
                           {.name = u"Stage", .actors = {fixture::Text(u"Title", u"Hello")}}}}));
    // Set before the merge below, while back() is still the scene "Stage".
    editor().presentation->Scenes().back()->GetFirstActor()->noMessaging = true;
    const auto isDead = [this] {
        bool is = false;
        app->whilePlaying = [&](PlaySession& session) {
            const Actor* title = session.CurrentScene()->GetFirstActor();
            // The first scene has no actors. The callback returns without stopping, so the show
            // goes on to the next scene and the callback sees the title there.
            if (!title) return;
            is = title->FirstObject()->TestFlags(FLAG_DEAD);
            session.Stop();
        };
        editor().playing->Play();
        app->whilePlaying = nullptr;
        return is;
    };
    EXPECT_TRUE(isDead());
    // Adding scenes from another file must not reset the actors that are already there.
    editor().files->Merge(Save({.scenes = {{.name = u"More", .endRule = 0}}}, "more.vzn"));
    EXPECT_TRUE(isDead());
}

TEST_F(SwitchesTest, TheGridThatIsShownIsTheOneThatActorsSnapTo) {
    Start();
    EditNewScene("Stage");
    EditorPrefs prefs = editor().prefs;
    prefs.showGrid = true;
    prefs.gridX = 7;
    prefs.gridY = 50;
    editor().UsePreferences(prefs);
    // Clears the canvas of the editor's own windows, which could cover the pixels read below.
    editor().desk->HideGUI();
    Pass();
    const platform::Snapshot picture = desktop.PictureOf(*desktop.MainWindow());
    const auto at = [&](double x, double y) {
        const platform::Point place = OnScreen(x, y);
        return picture.At(place.x, place.y);
    };
    // The colour between the lines: 290 is no multiple of 28, and 310 is none of 50. For the same
    // reason, the row y = 310 meets only upright lines and the column x = 290 only level ones.
    const uint32_t ground = at(290, 310);
    // With a distance of 7, lines are shown 28 apart, at every fourth grid position, so a shown
    // line is still one that actors snap to. The range contains one of them, 308 = 11 x 28.
    for (int x = 281; x < 336; ++x) EXPECT_EQ(at(x, 310) != ground, x % 28 == 0) << x;
    // A distance of 50 is shown as it is, with lines at 300 and 350 in this range.
    for (int y = 281; y < 381; ++y) EXPECT_EQ(at(290, y) != ground, y % 50 == 0) << y;
}

} // namespace
} // namespace ambrel
