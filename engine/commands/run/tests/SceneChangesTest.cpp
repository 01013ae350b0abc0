#include "engine/commands/run/tests/Playing.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/host/files/TemporaryFolder.h"

#include <cmath>

using namespace ambrel;

namespace {

/// Examines each picture that the window shows, at many points.
struct SceneChanges : Playing {
    static constexpr int Width = 800, Height = 600; // larger than the window

    void ShowCentredCanvas() override { view->ShowUnzoomedCanvas(CanvasSize::Own); }
    void ShowPlayTime(double) override {
        const int shown = Shown();
        EXPECT_LE(shown, std::exchange(shown_, shown) + 1) << "a picture that nobody has looked at";
        const platform::Snapshot picture = desktop.PictureOf(*screen->Window());
        std::vector<uint32_t> points;
        for (int y = 10; y < picture.height; y += 46)
            for (int x = 10; x < picture.width; x += 62) points.push_back(picture.At(x, y));
        pictures.push_back(points);
    }

    fixture::Actor Picture(const char16_t* name, const Colour& colour, const Vector3& at) const {
        const WString file = folder_.Path() + u"\\" + name + u".png";
        Bitmap picture;
        picture.Create({.width = 200, .height = 200});
        picture.FillRect(Rect(0, 0, 200, 200), colour);
        picture.Write(file);
        return Placed(fixture::Image(name, file.Utf16Text()), at, 200, 200);
    }
    static fixture::Actor Placed(fixture::Actor actor, const Vector3& at, double width, double height) {
        for (fixture::Point& point : actor.path.points)
            point.x = at.x, point.y = at.y, point.z = at.z, point.width = width, point.height = height;
        return actor;
    }
    static fixture::Actor LastPicture(fixture::Program program) {
        fixture::Actor actor =
            Placed(fixture::LastScene(u"Last"), {Width / 2, Height / 2, 30}, Width, Height);
        actor.programs[fixture::Birth] = std::move(program);
        return actor;
    }

    /// The largest change of a colour channel between two pictures, and whether the channel ever changed
    /// back.
    struct Course {
        int largestStep = 0;
        bool goesBack = false;
    };
    Course Watch() const {
        Course course;
        for (size_t point = 0; point < pictures.front().size(); ++point)
            for (int shift = 0; shift < 24; shift += 8) {
                int direction = 0;
                for (size_t i = 1; i < pictures.size(); ++i) {
                    const auto channel = [&](size_t picture) {
                        return static_cast<int>(pictures[picture][point] >> shift & 0xFF);
                    };
                    const int step = channel(i) - channel(i - 1);
                    course.largestStep = std::max(course.largestStep, std::abs(step));
                    // Ignore rounding errors.
                    if (std::abs(step) <= 1) continue;
                    if (direction * step < 0) course.goesBack = true;
                    direction = step;
                }
            }
        return course;
    }

    std::vector<std::vector<uint32_t>> pictures;

private:
    const TemporaryFolder folder_;
    int shown_ = Shown();
};

} // namespace

TEST_F(SceneChanges, NoPictureShowsMoreOrLessThanThoseBesideIt) {
    constexpr int In = FADE_REVERSED, Sharp = FADE_NO_BACKDROP;
    const auto fade = [](const char16_t* actor, int flags, int loops = 1) {
        return fixture::Effect{.actor = actor, .flags = flags, .loops = loops, .time = 1};
    };
    const auto withProgram = [](fixture::Actor actor, fixture::Program program) {
        actor.programs[fixture::Birth] = std::move(program);
        return actor;
    };
    const fixture::Actor first = Picture(u"First", Colour(250, 20, 20), {300, 250, 20});
    const fixture::Actor second = Picture(u"Second", Colour(20, 250, 20), {500, 350, 20});
    fixture::Actor translucent = Picture(u"Staying", Colour(240, 240, 20), {400, 300, 40});
    translucent.persistence = 1;
    for (fixture::Point& point : translucent.path.points) point.look.alpha = 128;
    fixture::Actor background = translucent;
    for (fixture::Point& point : background.path.points) point.z = 10;
    fixture::Actor clearing = second;
    clearing.path.points[1].look.alpha = 1;
    clearing.path.points[2].look.alpha = 255;

    struct Case {
        const char* name;
        std::vector<fixture::Actor> before, after;
        bool soft = true;           ///< expect that no point changes much between two pictures
        bool oneWay = true;         ///< expect that each point only changes towards its final colour
        uint32_t colour = 0x2040F0; ///< background colour of the second scene
    };
    constexpr uint32_t Same = 0xC08040;
    const Case cases[] = {
        {"a cut", {first}, {second}, false},
        {"the last picture fades", {first}, {LastPicture({fade(u"Last", 0)}), second}},
        {"it fades point by point", {first}, {LastPicture({fade(u"Last", Sharp)})}, false},
        {"somebody stays on meanwhile", {first, translucent}, {LastPicture({fade(u"Last", 0)})}},
        {"a background stays on", {first, background}, {LastPicture({fade(u"Last", 0)})}},
        {"a picture fades in", {}, {withProgram(second, {fade(u"Second", In)})}, true, true, Same},
        {"it does so later",
         {},
         {withProgram(second,
                      {fixture::Hide(u"Second"), fixture::Wait(u"Second", 0.3), fade(u"Second", In)})},
         true,
         true,
         Same},
        {"it comes and goes", {}, {withProgram(second, {fade(u"Second", In, 2)})}, true, false, Same},
        {"it becomes clearer on its way", {}, {clearing}, true, true, Same},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        pictures.clear();
        fixture::Presentation show{.width = Width, .height = Height};
        show.scenes = {{.name = u"A", .actors = each.before, .endRule = 0, .colour = Same},
                       {.name = u"B", .actors = each.after, .endRule = 0, .colour = each.colour}};
        if (each.before.empty()) show.scenes.erase(show.scenes.begin());
        Play(show);
        ASSERT_GT(pictures.size(), 50u);
        const Course course = Watch();
        EXPECT_LT(course.largestStep, each.soft ? 20 : 256);
        EXPECT_TRUE(!each.oneWay || !course.goesBack);
        EXPECT_NE(std::ranges::count(pictures, pictures.front()), std::ssize(pictures)) << "nothing happens";
    }
}

TEST_F(SceneChanges, ALastSceneThatStaysOnKeepsItsPictureUntilItEnds) {
    fixture::Actor last = LastPicture({});
    last.persistence = 1;
    const fixture::Actor other = Picture(u"Other", Colour(250, 20, 20), {400, 300, 20});
    fixture::Presentation show{.width = Width, .height = Height};
    show.scenes = {{.name = u"A", .actors = {other}, .endRule = 0, .colour = 0xC08040},
                   {.name = u"B", .actors = {last}, .endRule = 0},
                   {.name = u"C", .actors = {other}, .endRule = 0}};
    Play(show);
    for (const auto& points : pictures) ASSERT_EQ(points, pictures.front());
    const auto* object = static_cast<ImageObject*>(vision.Scenes()[1]->GetActor(0)->FirstObject());
    EXPECT_EQ(object->GetPictureSizeInFile().width, 0) << "albums have hundreds of such pictures";
}

TEST_F(SceneChanges, TheLastPictureIsThatOfTheSceneAlone) {
    TestBox bar(Colour(1, 2, 3));
    bar.Create(screen, {tag::X(0), tag::Y(0), tag::Width(640), tag::Height(480), tag::Z(1e9)});
    fixture::Presentation show{.width = Width, .height = Height};
    show.scenes = {
        {.name = u"A", .actors = {Picture(u"First", Colour(250, 20, 20), {700, 500, 20})}, .endRule = 0}};
    Play(show);
    const std::unique_ptr<Bitmap>& picture = vision.LastScenePicture();
    ASSERT_TRUE(picture);
    const BitmapLock lock(*picture);
    EXPECT_EQ(picture->GetPixelColour(5, 5), Colour(0, 0, 0));
    EXPECT_EQ(picture->GetPixelColour(790, 590), Colour(250, 20, 20)) << "beyond the window";
}
