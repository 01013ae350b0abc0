#include "editor/bars/PropertyBars.h"
#include "editor/bars/AnimationBar.h"
#include "editor/bars/ButtonBar.h"
#include "editor/bars/ImageBar.h"
#include "editor/bars/MediaBar.h"
#include "editor/bars/PosBar.h"
#include "editor/bars/PropertiesBar.h"
#include "editor/bars/SoundBar.h"
#include "editor/bars/StateBar.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/MenuCommand.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/storyboard/ScenePicture.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/ButtonActor.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/SFXActor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "tests/support/Await.h"
#include "tests/support/ModelFiles.h"
#include "tests/support/TestFilm.h"

#include <fstream>
#include <sstream>

namespace ambrel {
namespace {

using testing::ElementsAre;

class PropertyBarsTest : public EditorTest {
protected:
    PropertyBarsTest() {
        Start();
        EditNewScene(u"Scene");
    }

    PropertyBars& bars() { return *editor().bars; }
    void Select(Actor& actor) {
        editor().selection->EditActor(&actor);
        Pass();
    }
    template <class T = Actor>
    T& Add(ActorTypeCode kind, const WString& content) {
        Actor* actor = editor().currentChapter->AddActor(kind, content);
        if (!actor) throw std::runtime_error("no actor");
        Select(*actor);
        return static_cast<T&>(*actor);
    }
    /// Adds an actor of this kind and opens its page of properties.
    template <class T>
    T& Edit(Page page, ActorTypeCode kind, const WString& content = {}) {
        T& actor = Add<T>(kind, content);
        bars().OpenPage(page);
        Pass();
        return actor;
    }
    const ActorState& Look() { return editor().selection->Current().EditedPointEvent()->states.front(); }
    uint32_t Keyed() { return editor().selection->Current().EditedPointEvent()->keyed; }

    /// Returns a gadget of the bar by its type and its number in the order of creation.
    template <class T>
    static T& Gadget(const GObject& bar, size_t number) {
        std::vector<T*> found;
        for (GObject* child : bar.GetChildren())
            if (auto* gadget = dynamic_cast<T*>(child)) found.push_back(gadget);
        return *found.at(number);
    }
    void Enter(const GObject& bar, size_t spin, double value) {
        Gadget<SpinObject>(bar, spin).SetValue(value, 1);
    }
    static double Shown(const GObject& bar, size_t spin) { return Gadget<SpinObject>(bar, spin).GetValue(); }
    static void Slide(GObject& bar, size_t slider, double value) {
        auto& gadget = Gadget<SliderObject>(bar, slider);
        gadget.SetValue(value);
        SendGUIMessage(&bar, &gadget, MSG_SLIDERMOVED);
    }
    void ClickButton(const GObject& bar, const char* toolTip) {
        for (GObject* child : bar.GetChildren()) {
            const WString text = child->GetToolTip() ? StripFormatCodes(*child->GetToolTip()) : WString();
            if (text.Substring(0, text.Find(u'\n')) == WString(toolTip)) return Click(*child);
        }
        FAIL() << toolTip;
    }
    static std::vector<std::string> Texts(const GObject& parent) {
        std::vector<std::string> texts;
        for (const GObject* child : parent.GetChildren())
            if (auto* text = dynamic_cast<const TextObject*>(child); text && text->IsVisible())
                texts.push_back(text->GetText().ToUtf8());
        return texts;
    }

    WString MakeFilm() {
        fixture::TestFilm::Write(native + "/film.mkv", {});
        return folder + "film.mkv";
    }
};

TEST_F(PropertyBarsTest, OfferThePagesOfTheActor) {
    fixture::TestFilm::Write(native + "/sound.wav", {.pictures = 0});
    const struct {
        ActorTypeCode kind;
        WString content;
        std::vector<std::string> pages;
    } cases[] = {
        {ActorTypeCode::Image, MakePicture(), {"Path", "TimeLine", "Embellish", "Size", "Actions", "Image"}},
        {ActorTypeCode::Text, "Hello", {"Path", "TimeLine", "Embellish", "Size", "Actions", "Font"}},
        {ActorTypeCode::Sound, folder + "sound.wav", {"Path", "TimeLine", "Actions", "Sound"}},
        {ActorTypeCode::Media, MakeFilm(), {"Path", "TimeLine", "Embellish", "Size", "Actions", "Media"}},
        {ActorTypeCode::Button,
         "Button",
         {"Path", "TimeLine", "Embellish", "Size", "Actions", "Font", "States"}},
    };
    for (const auto& each : cases) {
        const Actor& actor = Add(each.kind, each.content);
        EXPECT_EQ(Texts(*bars().selector), each.pages);
        double x = 13;
        for (const PageInfo& page : Pages) {
            if (!(actor.GetEditMask() & page.editMask)) continue;
            bars().OpenPage(page.page);
            Photograph(actor.GetKindName().ToUtf8() + "-" + page.name);
            for (const GObject* child : bars().selector->GetChildren()) {
                if (child->GetId() == static_cast<int>(page.page)) {
                    EXPECT_EQ(child->GetX(), x) << page.name;
                }
            }
            x += 59;
        }
    }
}

TEST_F(PropertyBarsTest, AClickOnALabelActivatesItsControl) {
    Add(ActorTypeCode::Button, "Button");
    const auto clickLabel = [this](const GObject& bar, const char* text) {
        for (GObject* child : bar.GetChildren())
            if (child->GetText() == WString(text)) return Click(*child);
        FAIL() << text;
    };
    bars().OpenPage(Page::Size);
    clickLabel(*bars().position, "Y:");
    TypeCharacter(u'7');
    TypeCharacter(platform::key::Enter);
    EXPECT_EQ(Shown(*bars().position, 1), 7);
    bars().OpenPage(Page::Embellish);
    clickLabel(*bars().state, "Shadow");
    EXPECT_TRUE(Look().flags & ActorState::DropShadow);
    clickLabel(*bars().state, "Tweens"); // this label belongs to no check box, so the click does nothing
    clickLabel(*bars().state, "Shadow");
    EXPECT_FALSE(Look().flags & ActorState::DropShadow);
}

TEST_F(PropertyBarsTest, OnePageIsOpenAtATime) {
    Add(ActorTypeCode::Button, "Button");
    const auto click = [this](Page page) {
        for (GObject* child : bars().selector->GetChildren())
            if (child->GetId() == static_cast<int>(page)) return Click(*child);
    };
    click(Page::Size);
    EXPECT_TRUE(bars().IsPageOpen(Page::Size));
    click(Page::States);
    EXPECT_FALSE(bars().IsPageOpen(Page::Size));
    EXPECT_TRUE(bars().IsPageOpen(Page::States));
    click(Page::States);
    EXPECT_FALSE(bars().IsPageOpen(Page::States));

    click(Page::States);
    Add(ActorTypeCode::Text, "Hello");
    EXPECT_FALSE(bars().IsPageOpen(Page::States)) << "texts have no such page";

    // While the mouse is on a button, a key opens another scene. The button disappears.
    EditNewScene(u"Next");
    Add(ActorTypeCode::Text, "Hello");
    click(Page::Size);
    click(Page::Size); // close the page, because an open page stays open in the other scene
    Type(platform::key::PageUp);
    desktop.Script({platform::Event::Pointer(platform::EventKind::PointerMove, {400, 400})});
    Pass();
    EXPECT_EQ(editor().currentChapter->GetName(), "Scene");
    for (GObject* child : bars().selector->GetChildren()) {
        if (child->GetId() == static_cast<int>(Page::Size)) {
            EXPECT_EQ(child->GetState(), STATE_NORMAL);
        }
    }
}

TEST_F(PropertyBarsTest, WithoutAnEditedPointNothingCanBeChanged) {
    Edit<Actor>(Page::Embellish, ActorTypeCode::Button, "Button");
    editor().selection->Current().controlPoint = -1;
    bars().UpdateVisibleBars();
    Photograph("no-point");
    auto& box = Gadget<CheckBoxObject>(*bars().state, 0);
    Click(box);
    EXPECT_EQ(box.GetCheckState(), 0);
    editor().selection->Current().controlPoint = 1;
    bars().UpdateVisibleBars();
    Click(box);
    EXPECT_TRUE(Look().flags & ActorState::Transparent);
    EXPECT_TRUE(Gadget<SpinObject>(*bars().state, 0).TestFlags(FLAG_DISABLED)) << "the actor has no shadow";
}

TEST_F(PropertyBarsTest, PositionSizeAndRotationCanBeTyped) {
    const Actor& actor = Edit<Actor>(Page::Size, ActorTypeCode::Button, "Button");
    const StepPath& path = *actor.FirstPath();
    PosBar& bar = *bars().position;
    const double values[] = {120, 130, 5, 60, 30, 2, 90, 45, -30, 7, 10, 3};
    for (size_t i = 0; i < std::size(values); ++i) Enter(bar, i, values[i]);

    const auto at = [&](PathTriple triple) { return path.Get(triple, 1); };
    EXPECT_EQ(at(PathTriple::Position), (Vector3{120, 130, 5}));
    EXPECT_EQ(at(PathTriple::Size), (Vector3{60, 30, 2}));
    EXPECT_NEAR(at(PathTriple::Rotation).x, 1.5707963, 1e-6);
    EXPECT_NEAR(at(PathTriple::Rotation).z, -0.5235988, 1e-6);
    EXPECT_EQ(at(PathTriple::LocalPosition), (Vector3{7, -10, 3})) << "upwards is positive in the bar";
    bar.ShowValues();
    for (size_t i = 0; i < std::size(values); ++i) EXPECT_NEAR(Shown(bar, i), values[i], 1e-4) << i;

    const auto turns = [&bar] { return !Gadget<SpinObject>(bar, 6).TestFlags(FLAG_DISABLED); };
    EXPECT_FALSE(turns());
    Write("sheet.dxf", fixture::Sheet{3}.AsDxf());
    Add(ActorTypeCode::Threed, folder + "sheet.dxf");
    EXPECT_TRUE(turns()) << "only 3D models can be rotated";
    Select(const_cast<Actor&>(actor));

    Enter(bar, 0, 400);
    editor().undo->Undo();
    EXPECT_EQ(at(PathTriple::Position).x, 120);
    EXPECT_EQ(Shown(bar, 0), 120) << "the bar shows the new value";
}

TEST_F(PropertyBarsTest, ATypedValueChangesTheActorSelectedWhileTyping) {
    Actor& other = AddButton({300, 200, 60, 40});
    Actor& first = AddButton({100, 200, 60, 40});
    Select(first);
    bars().OpenPage(Page::Size);
    Pass();
    const double place = other.FirstPath()->GetPosition(1).x;
    Click(Gadget<SpinObject>(*bars().position, 0));
    TypeCharacter(u'7');
    TypeCharacter(u'7');
    Click(OnScreen(330, 220));
    EXPECT_EQ(editor().selection->CurrentActor(), &other);
    EXPECT_EQ(other.FirstPath()->GetPosition(1).x, place);
    EXPECT_EQ(first.FirstPath()->GetPosition(1).x, 77);

    Click(Gadget<SpinObject>(*bars().position, 0));
    TypeCharacter(u'9');
    QueueMenuCommand(editor(), MenuCommand::HideWindows);
    Pass();
    EXPECT_EQ(other.FirstPath()->GetPosition(1).x, 9) << "a menu command accepts the typed value first";

    bars().OpenPage(Page::States);
    Pass();
    Click(Gadget<TextObject>(*bars().button, 8));
    TypeCharacter(u'7');
    Click(OnScreen(77, 220));
    EXPECT_EQ(editor().selection->CurrentActor(), &first);
    EXPECT_EQ(static_cast<ButtonActor&>(first).GetStateAppearance(0).text, WString("Button"));
    EXPECT_EQ(static_cast<ButtonActor&>(other).GetStateAppearance(0).text, WString("7"));
}

TEST_F(PropertyBarsTest, LockedActorsKeepTheirNumbers) {
    Actor& actor = Edit<Actor>(Page::Size, ActorTypeCode::Button, "Button");
    PosBar& bar = *bars().position;
    const auto enabled = [&](size_t spin) { return !Gadget<SpinObject>(bar, spin).TestFlags(FLAG_DISABLED); };
    actor.positionLocked = true;
    bar.ShowValues();
    EXPECT_FALSE(enabled(0));
    EXPECT_TRUE(enabled(3));
    actor.positionLocked = false;
    actor.sizeLocked = true;
    bar.ShowValues();
    EXPECT_TRUE(enabled(0));
    EXPECT_FALSE(enabled(3));
}

TEST_F(PropertyBarsTest, FramesAndSpeedOfAnAnimationCanBeSet) {
    auto& actor = Edit<ImageActor>(Page::Animation, ActorTypeCode::Image, MakeAnimation(6));
    AnimationBar& bar = *bars().animation;
    enum { Start, Repeat, End, Speed };
    ASSERT_TRUE(bar.IsVisible());
    EXPECT_EQ(Shown(bar, End), 5) << "number of the last frame";
    Enter(bar, Start, 1);
    EXPECT_EQ(actor.settings.endFrame, 0u) << "0 means the last frame";
    Enter(bar, End, 3.9);
    Enter(bar, Speed, 25);
    EXPECT_EQ(actor.settings.startFrame, 1u);
    EXPECT_EQ(actor.settings.endFrame, 3u);
    EXPECT_EQ(Shown(bar, End), 3);
    EXPECT_EQ(Look().speed, 25);
    const bool looped = actor.settings.loop;
    Click(Gadget<CheckBoxObject>(bar, 0));
    Click(Gadget<CheckBoxObject>(bar, 1));
    EXPECT_EQ(actor.settings.loop, !looped);
    EXPECT_TRUE(actor.settings.pingPong);
    Photograph("animation");

    bars().OpenPage(Page::Image);
    EXPECT_TRUE(Gadget<SpinObject>(*bars().image, 0).TestFlags(FLAG_DISABLED))
        << "animations cannot be cropped";
    Photograph("animation-image");
}

TEST_F(PropertyBarsTest, PicturesCanBeCropped) {
    auto& actor = Edit<ImageActor>(Page::Image, ActorTypeCode::Image, MakePicture());
    ImageBar& bar = *bars().image;
    enum { Left, Top, Right, Bottom, Normalize };
    Enter(bar, Right, 0.5);
    Enter(bar, Left, 0.6);
    EXPECT_NEAR(Shown(bar, Right), 0.39, 1e-9);
    EXPECT_EQ(Look().crop, Rect(0, 0, 1, 1)) << "cropping is off";
    bar.ShowValues();
    EXPECT_NEAR(Shown(bar, Left), 0.6, 1e-9) << "the bar keeps the margins for later";

    Click(Gadget<CheckBoxObject>(bar, 0));
    EXPECT_TRUE(actor.settings.crop.on);
    EXPECT_NEAR(Look().crop.x, 0.6, 1e-9);
    EXPECT_NEAR(Look().crop.width, 0.61, 1e-9);
    EXPECT_TRUE(Keyed() & property::Crop);
    Click(Gadget<SpinObject>(bar, Left));
    TypeCharacter(u'1');
    TypeCharacter(platform::key::Enter);
    EXPECT_NEAR(Look().crop.x, 0.01, 1e-9) << "the field shows percent";
    Enter(bar, Left, 0.6);

    clock.Advance(std::chrono::seconds(2)); // a pause, so that the next change is a new undo step
    Enter(bar, Left, 0.8);
    Enter(bar, Left, 0.7);
    editor().undo->Undo();
    EXPECT_NEAR(Shown(bar, Left), 0.6, 1e-9);
    EXPECT_NEAR(actor.settings.crop.edges.x, 0.6, 1e-9) << "the stored margins are restored, too";
    Click(Gadget<CheckBoxObject>(bar, 1));
    Enter(bar, Normalize, 12);
    const auto& filters = static_cast<ImageObject*>(actor.FirstObject())->GetFilters();
    EXPECT_TRUE(filters.greyScale);
    EXPECT_EQ(filters.keyTolerance, 12);

    Add(ActorTypeCode::Image, actor.GetFileName());
    EXPECT_EQ(Gadget<CheckBoxObject>(bar, 0).GetCheckState(), 0) << "the other actor is not cropped";
    Select(actor);
    EXPECT_EQ(Gadget<CheckBoxObject>(bar, 0).GetCheckState(), 1);
    EXPECT_NEAR(Shown(bar, Left), 0.6, 1e-9);
}

TEST_F(PropertyBarsTest, FilmsCanBeCutAndSetTheDurationOfThePath) {
    auto& actor = Edit<MediaActor>(Page::Media, ActorTypeCode::Media, MakeFilm());
    MediaBar& bar = *bars().media;
    auto& strip = Gadget<CropObject>(bar, 0);
    EXPECT_EQ(strip.maximum, 10000000);
    strip.start = 2500000;
    SendGUIMessage(&bar, &strip, MSG_SLIDERMOVED, CropObject::Start);
    strip.end = 7500000;
    SendGUIMessage(&bar, &strip, MSG_SLIDERMOVED, CropObject::End);
    EXPECT_EQ(actor.settings.rangeStart, 2500000);
    EXPECT_EQ(actor.settings.rangeEnd, 7500000);
    EXPECT_THAT(Texts(bar), testing::IsSupersetOf({"Cut In: 0.25", "Cut Out: 0.75", "Duration: 0.50"}));
    EXPECT_DOUBLE_EQ(actor.FirstPath()->GetTotalTime(), 0.5) << "it was as long as the film";
    editor().undo->Undo();
    EXPECT_EQ(actor.settings.rangeEnd, 10000000);
    EXPECT_DOUBLE_EQ(actor.FirstPath()->GetTotalTime(), 0.75);
    editor().undo->Redo();
    actor.FirstPath()->SetPathTime(1);
    ClickButton(bar, "Change the Path Time to the Cut Time");
    EXPECT_DOUBLE_EQ(actor.FirstPath()->GetTotalTime(), 0.5);
    editor().undo->Undo();
    EXPECT_DOUBLE_EQ(actor.FirstPath()->GetTotalTime(), 1);

    fixture::TestFilm::Write(native + "/short.mkv",
                             {.pictures = 10, .width = 32, .height = 32, .soundRate = 0});
    const Vector3 frame = actor.FirstPath()->GetSize(1);
    editor().actors->ChangeActorFile(actor, folder + "short.mkv", true);
    EXPECT_EQ(actor.settings.rangeStart, 0) << "a new film is not cut";
    EXPECT_NEAR(actor.settings.rangeEnd, 4000000, 10000);
    EXPECT_THAT(Texts(bar), testing::Contains("Cut Out: 0.40"));
    EXPECT_DOUBLE_EQ(actor.FirstPath()->GetSize(1).x, frame.y) << "a square inside the old frame";
    EXPECT_DOUBLE_EQ(actor.FirstPath()->GetSize(1).y, frame.y);
    editor().undo->Undo();
    EXPECT_EQ(actor.FirstPath()->GetSize(1), frame);
    EXPECT_EQ(actor.settings.rangeStart, 2500000);
    EXPECT_EQ(actor.settings.rangeEnd, 7500000);
    EXPECT_THAT(Texts(bar), testing::Contains("Cut Out: 0.75"));
    EXPECT_FALSE(HasNotifications());

    Slide(bar, 0, 128);
    Slide(bar, 1, 150);
    EXPECT_DOUBLE_EQ(Look().volume, 128 / 255.0);
    EXPECT_DOUBLE_EQ(Look().rate, 1.5);
    EXPECT_THAT(Texts(bar), testing::IsSupersetOf({"128", "1.50"}));

    MakeFilm();
    std::stringstream film;
    film << std::ifstream(native + "/film.mkv", std::ios::binary).rdbuf();
    std::string silent = film.str();
    silent.replace(silent.find("A_PCM"), 5, "A_NEW");
    Write("silent.mkv", silent);
    editor().actors->ChangeActorFile(actor, folder + "silent.mkv", true);
    EXPECT_TRUE(HasNotifications()) << "the sound cannot be decoded";
    Answer(platform::key::Enter);
    Pass();
}

TEST_F(PropertyBarsTest, WhileAFilmIsCutTheSceneShowsThePictureAtTheMarker) {
    auto& film = Edit<MediaActor>(Page::Media, ActorTypeCode::Media, MakeFilm());
    const auto& strip = Gadget<CropObject>(*bars().media, 0);
    const auto isShown = [&](double seconds) {
        const int number = static_cast<int>(seconds * 25);
        return fixture::Await([&] {
            Pass(1);
            Bitmap& picture = *film.GetMediaObject()->GetFrame();
            const BitmapLock lock(picture);
            return picture.GetPixelColour(0, 0).Red() == fixture::TestFilm::GreyOf(number);
        });
    };
    using platform::Event;
    using platform::EventKind;
    const auto at = [&](double seconds) {
        const double usable = strip.GetWidth() - 2 * TimeRuler::Margin;
        return platform::Point{RoundCoordinate(strip.ScreenX() + TimeRuler::Margin + seconds * usable),
                               MiddleOf(strip).y};
    };
    const struct { double from, to, shown; } drags[] = {{0.005, 0.5, 0.5}, {0.995, 0.75, 0.74}};
    for (const auto& [from, to, shown] : drags) {
        desktop.Script({Event::Pointer(EventKind::PointerMove, at(from)),
                        Event::Pointer(EventKind::PointerDown, at(from), PointerButton::Left),
                        Event::Pointer(EventKind::PointerMove, at(to))});
        EXPECT_TRUE(isShown(shown)) << to;
        desktop.Script(Event::Pointer(EventKind::PointerUp, at(to), PointerButton::Left));
        EXPECT_TRUE(isShown(0.5)) << "the film starts there";
    }

    film.GetMediaObject()->Seek(0);
    EXPECT_TRUE(isShown(0));
    Bitmap thumbnail;
    thumbnail.Create({.width = 800, .height = 600});
    PaintScene(editor(), *editor().currentChapter, thumbnail);
    EXPECT_TRUE(isShown(0.5)) << "thumbnails show the start, too";

    for (int i = 0; i < 2; ++i) editor().undo->Undo();
    EXPECT_TRUE(isShown(0));
}

TEST_F(PropertyBarsTest, AFadingVolumeIsAdaptedToANewDurationOfThePath) {
    auto& actor = Edit<MediaActor>(Page::Media, ActorTypeCode::Media, MakeFilm());
    StepPath& path = *actor.FirstPath();
    path.AppendPoint();
    path.LockSegment(1);
    path.SetSegmentTime(1, 0.5);
    path.SetPathTime(5);
    for (const int end : {1, 3}) path.GetPointEvent(end)->keyed |= property::Volume;
    path.GetPointEvent(1)->states.front().volume = 0;
    path.EvaluateAll();
    editor().selection->EditActorPathClicked(2, 0);
    EXPECT_NEAR(Look().volume, 0.1, 1e-6);
    ClickButton(*bars().media, "Change the Path Time to the Cut Time");
    EXPECT_NEAR(Look().volume, 0.5, 1e-6);
    EXPECT_THAT(Texts(*bars().media), testing::Contains("127")) << "the bar shows the new volume";
}

TEST_F(PropertyBarsTest, AReplacedFilmFilePlaysToItsNewEnd) {
    Add(ActorTypeCode::Media, MakeFilm());
    editor().presentation->Save(folder + "show.vzn");
    ASSERT_EQ(editor().files->Load(folder + "show.vzn"), FileCommands::LoadResult::Loaded);
    Bitmap picture;
    picture.Create({.width = 800, .height = 600});
    PaintScene(editor(), *editor().presentation->Scenes().front(), picture);
    editor().presentation->Save(folder + "show.vzn"); // saves while the storyboard is shown
    fixture::TestFilm::Write(native + "/film.mkv", {.pictures = 50, .soundRate = 0});
    ASSERT_EQ(editor().files->Load(folder + "show.vzn"), FileCommands::LoadResult::Loaded);
    editor().scenes->EditChapter(editor().presentation->Scenes().front().get());
    const auto& film = static_cast<const MediaActor&>(*editor().currentChapter->GetFirstActor());
    EXPECT_NEAR(film.settings.rangeEnd, 2 * MediaObject::UnitsPerSecond, 10000);
    EXPECT_NEAR(film.FirstPath()->GetTotalTime(), 2, 0.01) << "the path was as long as the film";

    editor().scenes->EnterEditChapterView();
    fixture::TestFilm::Write(native + "/film.mkv", {.pictures = 75, .soundRate = 0});
    editor().scenes->EditChapter(editor().presentation->Scenes().front().get());
    EXPECT_NEAR(film.settings.rangeEnd, 3 * MediaObject::UnitsPerSecond, 10000)
        << "the file was replaced while the presentation is open";
    EXPECT_EQ(film.settings.rangeEnd, film.GetMediaObject()->GetDuration());
    EXPECT_NEAR(film.FirstPath()->GetTotalTime(), 3, 0.01);
}

TEST_F(PropertyBarsTest, ASoundThatIsExportedAgainGetsAPathOfItsNewLength) {
    const auto write = [this](double seconds) {
        fixture::TestFilm::Write(native + "/sound.wav", {.pictures = 0, .soundSeconds = seconds});
    };
    editor().presentation->Save(folder + "empty.vzn");
    write(0.5);
    Add(ActorTypeCode::Sound, folder + "sound.wav");
    Actor& other = Add(ActorTypeCode::Sound, folder + "sound.wav");
    other.FirstPath()->SetPathTime(5);
    editor().presentation->Save(folder + "show.vzn");
    ASSERT_EQ(editor().files->Load(folder + "empty.vzn"), FileCommands::LoadResult::Loaded);
    write(1.5);
    ASSERT_EQ(editor().files->Load(folder + "show.vzn"), FileCommands::LoadResult::Loaded);
    VisionChapter& scene = *editor().presentation->Scenes().front();
    editor().scenes->EditChapter(&scene);
    EXPECT_NEAR(scene.GetActor(0)->FirstPath()->GetTotalTime(), 1.6, 0.01);
    EXPECT_EQ(scene.GetActor(1)->FirstPath()->GetTotalTime(), 5) << "the author has chosen this time";
}

TEST_F(PropertyBarsTest, SoundsHaveVolumeAndLoop) {
    fixture::TestFilm::Write(native + "/sound.wav", {.pictures = 0});
    auto& actor = Edit<SFXActor>(Page::Sound, ActorTypeCode::Sound, folder + "sound.wav");
    SoundBar& bar = *bars().sound;
    Slide(bar, 0, 51);
    EXPECT_DOUBLE_EQ(Look().volume, 0.2);
    Click(Gadget<CheckBoxObject>(bar, 0));
    EXPECT_TRUE(actor.settings.loop);
    EXPECT_TRUE(editor().IsModified());
}

TEST_F(PropertyBarsTest, SettingsOfTheWholePathCanBeUndone) {
    const auto undo = [this] { editor().undo->Undo(); };
    auto& picture = Edit<ImageActor>(Page::Image, ActorTypeCode::Image, MakePicture());
    const ImageBar& image = *bars().image;
    Enter(image, 0, 0.25);
    Click(Gadget<CheckBoxObject>(image, 0));
    Click(Gadget<CheckBoxObject>(image, 1));
    undo();
    EXPECT_FALSE(picture.settings.greyScale);
    undo();
    EXPECT_FALSE(picture.settings.crop.on);
    EXPECT_EQ(Look().crop, Rect(0, 0, 1, 1)) << "one undo also restores the margins in the path";
    EXPECT_EQ(Shown(image, 0), 0.25);
    editor().undo->Redo();
    EXPECT_TRUE(picture.settings.crop.on);
    EXPECT_EQ(Look().crop.x, 0.25);
    EXPECT_TRUE(Gadget<CheckBoxObject>(image, 0).GetCheckState());

    auto& film = Edit<MediaActor>(Page::Media, ActorTypeCode::Media, MakeFilm());
    auto& strip = Gadget<CropObject>(*bars().media, 0);
    for (const int start : {1000000, 2000000, 3000000}) {
        strip.start = start;
        SendGUIMessage(bars().media.get(), &strip, MSG_SLIDERMOVING, CropObject::Start);
    }
    undo();
    EXPECT_EQ(film.settings.rangeStart, 0) << "a whole drag is one undo step";
    const platform::Point middle = MiddleOf(strip);
    const int left = static_cast<int>(strip.ScreenX()), right = left + static_cast<int>(strip.GetWidth());
    Drag({left + 10, middle.y}, middle);
    Drag({right - 11, middle.y}, {right - 100, middle.y});
    EXPECT_LT(film.settings.rangeEnd, strip.maximum);
    undo();
    EXPECT_EQ(film.settings.rangeEnd, strip.maximum);
    EXPECT_GT(film.settings.rangeStart, 0) << "moving start and end are separate undo steps";

    auto& button = Edit<ButtonActor>(Page::States, ActorTypeCode::Button, "Button");
    Click(Gadget<TextObject>(*bars().button, 8));
    TypeCharacter(u'7');
    TypeCharacter(platform::key::Enter);
    const WString caption = button.GetStateAppearance(0).text;
    undo();
    EXPECT_NE(button.GetStateAppearance(0).text, caption);
    editor().undo->Redo();
    EXPECT_EQ(button.GetStateAppearance(0).text, caption);
}

TEST_F(PropertyBarsTest, MakingTheFirstPointTransparentKeepsTheLastPoint) {
    auto& actor = Edit<Actor>(Page::Embellish, ActorTypeCode::Image, MakePicture());
    const int end = actor.FirstPath()->GetLastPointIndex() - 1;
    editor().selection->EditActorPathClicked(1, 0);
    const int before = actor.FirstPath()->GetPointEvent(end)->states.front().alpha;
    for (const int alpha : {200, 1}) editor().values->EditActorSetAlpha(alpha, false);
    EXPECT_EQ(actor.FirstPath()->GetPointEvent(1)->states.front().alpha, 1);
    EXPECT_EQ(actor.FirstPath()->GetPointEvent(end)->states.front().alpha, before);
}

TEST_F(PropertyBarsTest, TheShadowFollowsTheTransparencyUntilItIsSet) {
    Edit<Actor>(Page::Embellish, ActorTypeCode::Image, MakePicture());
    StateBar& bar = *bars().state;
    enum { Alpha, ShadowAlpha };
    Slide(bar, Alpha, 128);
    EXPECT_EQ(Look().alpha, 128);
    EXPECT_EQ(Look().shadowAlpha, 128);
    Slide(bar, ShadowAlpha, 60);
    Slide(bar, ShadowAlpha, 128);
    Slide(bar, Alpha, 256);
    EXPECT_EQ(Look().alpha, 0) << "opaque";
    EXPECT_EQ(Look().shadowAlpha, 128);
    EXPECT_EQ(Keyed() & (property::Alpha | property::ShadowAlpha), property::Alpha | property::ShadowAlpha);
}

TEST_F(PropertyBarsTest, ShadowsOfAllSelectedActorsChange) {
    Edit<Actor>(Page::Embellish, ActorTypeCode::Button, "Button");
    Add(ActorTypeCode::Button, "Button");
    editor().selection->SelectAllActors();
    Pass();
    StateBar& bar = *bars().state;
    EXPECT_TRUE(Gadget<SpinObject>(bar, 1).TestFlags(FLAG_DISABLED)) << "the actors have no shadow yet";
    Click(Gadget<CheckBoxObject>(bar, 1));
    Enter(bar, 1, -5);
    EXPECT_EQ(editor().selection->editActors.size(), 2u);
    for (const EditActorInfo& record : editor().selection->editActors) {
        const PointEvent& point = *record.EditedPointEvent();
        EXPECT_TRUE(point.states[0].flags & ActorState::DropShadow);
        EXPECT_EQ(point.states[0].shadowOffset, (Vector3{10, -5, 0}));
        EXPECT_TRUE(point.keyed & property::ShadowOffset);
    }
}

TEST_F(PropertyBarsTest, LooksAndTweenLocksAreCopiedFromPointToPoint) {
    Edit<Actor>(Page::Embellish, ActorTypeCode::Button, "Button");
    StateBar& bar = *bars().state;
    Slide(bar, 0, 100);
    ClickButton(bar, "Copy Embellishments");
    const auto answer = [&](std::initializer_list<const char*> toggled, const char* button) {
        GObject* requester = GObject::All().back();
        while (requester->GetParent() && !dynamic_cast<ListRequester*>(requester))
            requester = requester->GetParent();
        Photograph(std::string("requester-") + button);
        for (const char* name : toggled) ClickButton(*requester, name);
        for (GObject* child : requester->GetChildren())
            if (dynamic_cast<ButtonObject*>(child) && StripFormatCodes(child->GetText()) == WString(button))
                return Click(*child);
        FAIL() << button;
    };

    Add(ActorTypeCode::Button, "Button");
    ClickButton(bar, "Paste Embellishments");
    answer({"Shadow Alpha"}, "Cancel");
    EXPECT_EQ(Look().alpha, 0);
    ClickButton(bar, "Paste Embellishments");
    answer({"Shadow Alpha"}, "Ok");
    EXPECT_EQ(Look().alpha, 100);
    EXPECT_EQ(Look().shadowAlpha, 0);

    editor().selection->Current().EditedPointEvent()->keyed = property::Alpha;
    ClickButton(bar, "Edit Tween Locks");
    answer({"Alpha", "Shadow"}, "Ok");
    EXPECT_EQ(Keyed(), property::Shadow);
    editor().undo->Undo();
    EXPECT_EQ(Keyed(), property::Alpha);
}

TEST_F(PropertyBarsTest, ATransparentColourAppliesUpToTheNextPointThatSetsOne) {
    auto& actor = Edit<ButtonActor>(Page::Embellish, ActorTypeCode::Button, "Button");
    StepPath& path = *actor.FirstPath();
    const auto choose = [&](int point, uint32_t colour) {
        editor().selection->Restore({{.actor = &actor, .controlPoint = point}}, 0);
        editor().values->ChangeAppearance(property::KeyColour,
                                          [&](ActorState& look) { look.keyColour = colour; });
    };
    const auto colourAt = [&](int point) { return path.GetPointEvent(point)->states.front().keyColour; };
    choose(1, 0xff00ff);
    EXPECT_EQ(colourAt(2), 0xff00ffu);

    path.GetPointEvent(2)->keyed |= property::KeyColour;
    choose(1, 0x00ff00);
    EXPECT_EQ(colourAt(1), 0x00ff00u);
    EXPECT_EQ(colourAt(2), 0xff00ffu);
}

TEST_F(PropertyBarsTest, AButtonHasOneTextAndColoursForEachState) {
    auto& actor = Edit<ButtonActor>(Page::States, ActorTypeCode::Button, "Button");
    ButtonBar& bar = *bars().button;
    const auto field = [&bar](size_t index) -> TextObject& {
        std::vector<TextObject*> fields;
        for (GObject* child : bar.GetChildren())
            if (auto* one = dynamic_cast<TextObject*>(child); one && one->IsEditable()) fields.push_back(one);
        return *fields.at(index);
    };
    const auto edit = [&](size_t index, const char* text) {
        field(index).SetText(text);
        SendGUIMessage(&bar, &field(index), MSG_TEXTCHANGED);
    };
    enum { Image, Caption };
    edit(Caption, "Start");
    for (int state = 0; state < 4; ++state)
        EXPECT_EQ(actor.GetStateAppearance(state).text, WString("Start")) << state;

    Click(Gadget<ButtonObject>(bar, 1)); // selects the highlighted state
    const Colour before = actor.GetStateAppearance(0).insideColour;
    auto& inside = Gadget<ColourButtonObject>(bar, 2);
    inside.SetColour(Colour(200, 100, 0));
    SendGUIMessage(&bar, &inside, MSG_COLOURCHANGING);
    EXPECT_EQ(actor.GetStateAppearance(1).insideColour, Colour(200, 100, 0));
    EXPECT_EQ(actor.GetStateAppearance(1).lowColour, Colour(100, 50, 0));
    EXPECT_EQ(actor.GetStateAppearance(1).highColour, Colour(227, 177, 127));
    EXPECT_EQ(actor.GetStateAppearance(0).insideColour, before);

    const WString picture = MakePicture();
    SetCurrentFolder(folder);
    for (const std::string& typed : {std::string("picture.bmp"), NativePath(picture)}) {
        edit(Image, typed.c_str());
        EXPECT_EQ(actor.GetStateAppearance(1).imageFile, picture) << typed;
    }
    EXPECT_EQ(field(Image).GetText(), WithSlashes(picture));
    EXPECT_TRUE(Gadget<CheckBoxObject>(bar, 0).GetCheckState());
    edit(Image, "nothing.png");
    EXPECT_EQ(actor.GetStateAppearance(1).imageFile, picture);
    EXPECT_TRUE(HasNotifications());
    guiSettings.attended = false; // messages do not wait for an answer

    const auto& next = Add<ButtonActor>(ActorTypeCode::Button, "Button");
    ButtonStateAppearance wanted = actor.GetStateAppearance(1);
    wanted.text = "Button";
    EXPECT_EQ(next.GetStateAppearance(1), wanted) << "a new button has the last look but its own text";
}

TEST_F(PropertyBarsTest, AButtonCanBeSelectedAfterItsPictureHasChanged) {
    Actor& other = AddButton({100, 300, 80, 40});
    Actor& button = AddButton({300, 300, 80, 40});
    editor().selection->RemoveEditHooks(button);
    button.noMessaging = true; // while the scene plays, the mouse ignores the edited objects
    editor().selection->SetupEditHooks(button);
    Select(button);
    bars().OpenPage(Page::States);
    const auto expectClicked = [&](const char* when) {
        for (Actor* clicked : {&other, &button}) {
            Click(*clicked->FirstObject());
            EXPECT_EQ(editor().selection->CurrentActor(), clicked) << when;
        }
    };
    desktop.fileAnswers.push_back({{NativePath(MakePicture())}, 0});
    ClickButton(*bars().button, "Select button image file");
    EXPECT_NE(static_cast<ButtonActor&>(button).GetStateAppearance(0).imageFile, u"");
    expectClicked("chosen");
    editor().undo->Undo();
    EXPECT_EQ(static_cast<ButtonActor&>(button).GetStateAppearance(0).imageFile, u"");
    expectClicked("taken back");
}

TEST_F(PropertyBarsTest, ThePictureOfTheNormalStateIsAlsoUsedForOtherStates) {
    const WString first = MakePicture("first.bmp"), second = MakePicture("second.bmp"),
                  pressed = MakePicture("pressed.bmp");
    const auto& button = Edit<ButtonActor>(Page::States, ActorTypeCode::Button);
    const struct {
        int state;
        WString file; ///< if empty, the picture is removed
        std::array<WString, 3> expected;
    } steps[] = {{STATE_NORMAL, first, {first, first, first}},
                 {STATE_NORMAL, second, {second, second, second}},
                 {STATE_SELECTED, pressed, {second, second, pressed}},
                 {STATE_NORMAL, first, {first, first, pressed}},
                 {STATE_HIGHLIGHTED, {}, {first, "", pressed}},
                 {STATE_NORMAL, {}, {"", "", ""}},
                 {STATE_HIGHLIGHTED, first, {"", first, ""}}};
    for (const auto& [state, file, expected] : steps) {
        bars().button->SetEditState(state);
        if (file.IsEmpty()) {
            Click(Gadget<CheckBoxObject>(*bars().button, 0));
        } else {
            desktop.fileAnswers.push_back({{NativePath(file)}, 0});
            ClickButton(*bars().button, "Select button image file");
        }
        for (int each = STATE_NORMAL; each <= STATE_SELECTED; ++each)
            EXPECT_EQ(button.GetStateAppearance(each).imageFile, expected[each]) << each;
    }
}

TEST_F(PropertyBarsTest, ANewButtonGetsTheSizeOfItsPicture) {
    Bitmap large;
    large.Create({.width = 1600, .height = 600});
    WString panorama = folder + "panorama.png";
    ASSERT_TRUE(large.Save(panorama));
    const struct {
        WString file;
        Vector3 before;
        const char* caption;
        Vector3 after;
    } cases[] = {{MakePicture(), ButtonActor::NewSize, "Button", {40, 20, 0}},
                 {panorama, ButtonActor::NewSize, "Go", {800, 300, 0}},
                 {MakePicture(), {100, 30, 0}, "Go", {100, 30, 0}}};
    for (const auto& [file, before, caption, after] : cases) {
        auto& button = Edit<ButtonActor>(Page::States, ActorTypeCode::Button);
        StepPath& path = *button.FirstPath();
        path.SetSizeRange(0, path.GetLastPointIndex(), {before.x, before.y, COORD_UNSET});
        ButtonStateAppearance look = button.GetStateAppearance(STATE_NORMAL);
        look.imageFile.Clear();
        look.text = caption;
        for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state)
            button.SetStateAppearance(state, look);
        const auto size = [&path] { return std::pair(path.GetSize(1).x, path.GetSize(1).y); };
        const auto text = [&button] { return button.GetStateAppearance(STATE_HIGHLIGHTED).text; };
        desktop.fileAnswers.push_back({{NativePath(file)}, 0});
        ClickButton(*bars().button, "Select button image file");
        EXPECT_EQ(size(), std::pair(after.x, after.y));
        EXPECT_EQ(text(), caption == std::string("Button") ? "" : caption);
        editor().undo->Undo();
        EXPECT_EQ(size(), std::pair(before.x, before.y));
        EXPECT_EQ(text(), caption);
        EXPECT_EQ(button.GetStateAppearance(STATE_NORMAL).imageFile, u"");
        editor().undo->Redo();
        EXPECT_EQ(size(), std::pair(after.x, after.y));
    }
    const Actor& next = *editor().actors->AddActor(ActorTypeCode::Button, {});
    EXPECT_EQ(next.FirstPath()->GetSize(1).x, 100) << "it has the size and picture of the last button";
    EXPECT_EQ(static_cast<const ButtonActor&>(next).GetStateAppearance(STATE_NORMAL).text, u"");
    Pass();
    desktop.fileAnswers.push_back({{NativePath(panorama)}, 0});
    ClickButton(*bars().button, "Select button image file");
    EXPECT_EQ(next.FirstPath()->GetSize(1).x, 800) << "another picture brings its own size";
}

TEST_F(PropertyBarsTest, NewActorsAreLargerOnALargeCanvas) {
    Write("sheet.dxf", fixture::Sheet{3}.AsDxf());
    constexpr struct {
        uint32_t width, height;
        Vector3 button;
        int letters;
        double model;
    } cases[] = {{640, 480, {80, 26, 0}, 12, 100},
                 {800, 600, {80, 26, 0}, 12, 100},
                 {1080, 1920, {108, 35, 0}, 16, 135},
                 {1920, 1080, {144, 47, 0}, 21, 180}};
    PresentationProperties& canvas = editor().presentation->properties;
    for (const auto& each : cases) {
        SCOPED_TRACE(each.width);
        canvas.canvasWidth = each.width;
        canvas.canvasHeight = each.height;
        const Actor& model = *editor().actors->AddActor(ActorTypeCode::Threed, folder + "sheet.dxf");
        EXPECT_EQ(model.FirstPath()->GetSize(1), (Vector3{each.model, each.model, 0}));
        EXPECT_NEAR(model.FirstPath()->GetLocalPosition(1).z,
                    static_cast<const ThreeDeeObject&>(*model.FirstObject())
                        .DistanceToFitModel(each.model, each.model),
                    1e-3);
        const auto& button =
            static_cast<const ButtonActor&>(*editor().actors->AddActor(ActorTypeCode::Button, {}));
        EXPECT_EQ(button.FirstPath()->GetSize(1), each.button);
        const WString& letters = button.GetStateAppearance(STATE_NORMAL).format;
        EXPECT_EQ(GetGlyphInfoFromText(letters, "Arial", 11).style.font->Size(), each.letters);
    }
    bars().OpenPage(Page::States);
    Pass();
    desktop.fileAnswers.push_back({{NativePath(MakePicture())}, 0});
    ClickButton(*bars().button, "Select button image file");
    EXPECT_EQ(editor().selection->CurrentActor()->FirstPath()->GetSize(1), (Vector3{40, 20, 0}));
}

TEST_F(PropertyBarsTest, ANewButtonHasTheSizeOfTheOneThatWasEnlarged) {
    editor().actors->AddActor(ActorTypeCode::Button, {});
    editor().values->EditActorSetW(200);
    const Actor& next = *editor().actors->AddActor(ActorTypeCode::Button, {});
    EXPECT_EQ(next.FirstPath()->GetSize(1), (Vector3{200, 26, 0}));
    editor().values->EditActorSetW(300);
    editor().SetPresentationModified(false);
    editor().files->NewButtonHit();
    EditNewScene("Scene of another presentation");
    Actor& last = *editor().actors->AddActor(ActorTypeCode::Button, {});
    EXPECT_EQ(last.FirstPath()->GetSize(1), (Vector3{300, 26, 0}));

    editor().values->EditActorSetW(2000);
    last.FirstPath()->SetSize(1, {4, 4, 0});
    last.FirstPath()->SetEditedPathPoint(1);
    const Actor& wide = *editor().actors->AddActor(ActorTypeCode::Button, {});
    EXPECT_EQ(wide.FirstPath()->GetSize(1), (Vector3{800, 26, 0}))
        << "the largest size on the path, but not more than the canvas";
}

TEST_F(PropertyBarsTest, AButtonRejectsADamagedPicture) {
    const auto& button = Edit<ButtonActor>(Page::States, ActorTypeCode::Button);
    Write("broken.png", "no picture");
    desktop.fileAnswers.push_back({{native + "/broken.png"}, 0});
    Answer(platform::key::Enter); // closes the message that the picture is damaged
    ClickButton(*bars().button, "Select button image file");
    Pass();
    EXPECT_EQ(button.GetStateAppearance(0).imageFile, u"");
}

TEST_F(PropertyBarsTest, NewButtonsLookLikeTheLastOneInAllStates) {
    auto& inside = Gadget<ColourButtonObject>(*bars().button, 2);
    const auto paint = [&](int state, const Colour& colour) {
        bars().button->SetEditState(state);
        inside.SetColour(colour);
        SendGUIMessage(bars().button.get(), &inside, MSG_COLOURCHANGING);
    };
    Edit<ButtonActor>(Page::States, ActorTypeCode::Button);
    paint(STATE_HIGHLIGHTED, Colour(1, 2, 3));
    auto& last = Edit<ButtonActor>(Page::States, ActorTypeCode::Button);
    last.SetStateAppearance(STATE_HIGHLIGHTED, last.GetStateAppearance(STATE_SELECTED));
    paint(STATE_NORMAL, Colour(7, 8, 9));
    const auto expectSame = [&](const char* when) {
        const auto& next =
            static_cast<const ButtonActor&>(*editor().actors->AddActor(ActorTypeCode::Button, {}));
        for (int state = 0; state < 4; ++state)
            EXPECT_EQ(next.GetStateAppearance(state).insideColour,
                      last.GetStateAppearance(state).insideColour)
                << when << ", state " << state;
    };
    expectSame("changed");
    while (last.GetStateAppearance(STATE_NORMAL).insideColour == Colour(7, 8, 9)) editor().undo->Undo();
    expectSame("taken back");
}

TEST_F(PropertyBarsTest, CancellingTheColourWindowRestoresTheColour) {
    auto& actor = Edit<ButtonActor>(Page::States, ActorTypeCode::Button, "Button");
    UndoHistory& undo = *editor().undo;
    undo.StorePathBeforeChange();
    undo.Undo();
    ASSERT_TRUE(undo.CanRedo());
    const ButtonStateAppearance before = actor.GetStateAppearance(STATE_NORMAL);
    auto& inside = Gadget<ColourButtonObject>(*bars().button, 2);
    const auto choose = [&](std::initializer_list<Colour> tried, bool cancelled) {
        colourPickerHooks.opened();
        for (const Colour& colour : tried) {
            inside.SetColour(colour);
            SendGUIMessage(bars().button.get(), &inside, MSG_COLOURCHANGING);
        }
        colourPickerHooks.closed(cancelled);
        SendGUIMessage(bars().button.get(), &inside, MSG_COLOURCHANGED, cancelled);
    };
    choose({Colour(9, 8, 7), before.insideColour}, true);
    EXPECT_EQ(actor.GetStateAppearance(STATE_NORMAL), before);
    EXPECT_TRUE(undo.CanRedo());
    choose({}, false);
    EXPECT_EQ(actor.GetStateAppearance(STATE_NORMAL), before) << "accepting the same colour changes nothing";
    choose({Colour(9, 8, 7)}, false);
    EXPECT_EQ(actor.GetStateAppearance(STATE_NORMAL).insideColour, Colour(9, 8, 7));
    EXPECT_TRUE(undo.CanUndo());
}

} // namespace
} // namespace ambrel
