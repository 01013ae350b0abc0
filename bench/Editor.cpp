// Measures how long the editor takes for typical actions. "frames" is the time in frames at 60 Hz. Actions
// that follow the mouse must stay well below 1; other delays are noticeable above 6.

#include "bench/LivelyScene.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/menus/FileCommands.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/ScriptedEditor.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/controls/SliderObject.h"
#include "engine/host/files/Folders.h"
#include "platform/files/Paths.h"
#include "tests/support/PresentationWriter.h"

namespace ambrel {

namespace {

using platform::Event;
using platform::EventKind;
using platform::Point;
using platform::PointerButton;

/// An editor with a window of the usual size, controlled by simulated input.
class Author : public ScriptedEditor {
public:
    Author() : ScriptedEditor({1280, 1024}) {
        Home::Folder();
        ProgramFolders().pluginFolder = platform::StoredPath(AMBREL_SUITE "/PlugIns/");
        Start();
        editor().prefs.useGrid = false;
        editor().prefs.autoSave = false;
    }
    ~Author() {
        app.reset();
        ProgramRunning = true;
    }

    Selection& Selected() { return *editor().selection; }
    void Move(Point to) {
        desktop.Script(Event::Pointer(EventKind::PointerMove, to));
        Pass(1);
    }
    void Press(Point at) {
        Move(at);
        desktop.Script(Event::Pointer(EventKind::PointerDown, at, PointerButton::Left));
        Pass(1);
    }
    /// Creates a scene with this number of buttons.
    void MakeScene(int actors) {
        EditNewScene(u"Scene");
        constexpr int Columns = 25;
        for (int i = 0; i < actors; ++i)
            AddButton({20.0 + i % Columns * 30, 20.0 + i / Columns * 25, 25, 20});
        Pass();
    }
};

/// Saves a presentation with this number of scenes, each with 20 actors and a thumbnail.
WString SaveScenes(int count) {
    fixture::Presentation show;
    for (int scene = 0; scene < count; ++scene) {
        fixture::SceneRecord record{.name = u"Scene " + WString(scene).Utf16Text()};
        for (int i = 0; i < 20; ++i) {
            const fixture::Str name = u"Actor " + WString(i).Utf16Text();
            record.actors.push_back(i % 3 == 0   ? fixture::Button(name, u"Go on")
                                    : i % 3 == 1 ? fixture::Text(name, u"Some words")
                                                 : fixture::Image(name, u"@Template"));
            for (fixture::Point& point : record.actors.back().path.points) {
                point.x = 100 + i % 5 * 150;
                point.y = 100 + i / 5 * 120;
            }
        }
        record.thumbnail = true;
        show.scenes.push_back(std::move(record));
    }
    const std::string path = Home::Folder() + "/show.vzn";
    show.Save(path);
    return platform::StoredPath(path);
}

void OpenPresentation(benchmark::State& state) {
    Author author;
    const WString file = SaveScenes(200);
    const FrameCount frames(state);
    for (auto _ : state) {
        author.editor().requests.load = file;
        author.Pass(2);
        if (author.editor().presentation->Scenes().size() != 200) state.SkipWithError("nothing was opened");
    }
}
BENCHMARK(OpenPresentation)->Unit(benchmark::kMillisecond);

void OpenScene(benchmark::State& state) {
    Author author;
    const WString file = SaveScenes(200);
    author.editor().requests.load = file;
    author.Pass(2);
    size_t next = 0;
    const FrameCount frames(state);
    for (auto _ : state) {
        author.editor().scenes->EditChapter(author.editor().presentation->Scenes()[++next % 200].get());
        author.Pass(1);
    }
}
BENCHMARK(OpenScene)->Unit(benchmark::kMillisecond);

/// Measures renaming an actor or a scene in a presentation with 500 scenes.
void Rename(benchmark::State& state) {
    Author author;
    Editor& editor = author.editor();
    editor.requests.load = SaveScenes(500);
    author.Pass(2);
    VisionChapter& scene = *editor.presentation->Scenes().front();
    editor.scenes->EditChapter(&scene);
    bool other = false;
    const FrameCount frames(state);
    for (auto _ : state) {
        const char* name = (other = !other) ? "Bridge" : "Boat";
        if (state.range(0) == 0)
            editor.actors->ChangeActorName(name, scene.GetFirstActor());
        else
            editor.scenes->ChangeChapterName(name, &scene);
        author.Pass(1);
    }
}
BENCHMARK(Rename)->ArgName("scene")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

/// Measures one second in which the editor only shows a text with a blinking caret.
void WaitingCaret(benchmark::State& state) {
    Author author;
    author.EditNewScene(u"Scene");
    auto& actor = static_cast<TextActor&>(*author.editor().actors->AddActor(ActorTypeCode::Text, "Lake"));
    author.Pass();
    actor.GetTextObject()->EnterEditFocus();
    author.Pass();
    for (auto _ : state) {
        for (int i = 0; i < 50; ++i) {
            author.clock.Advance(std::chrono::milliseconds(20));
            author.Pass(1);
        }
    }
}
BENCHMARK(WaitingCaret)->Unit(benchmark::kMillisecond);

void Select(benchmark::State& state) {
    Author author;
    author.MakeScene(static_cast<int>(state.range(0)));
    const FrameCount frames(state);
    for (auto _ : state) {
        author.Selected().SelectNoActors();
        author.Selected().SelectAllActors();
        author.Pass(1);
    }
}
BENCHMARK(Select)->Arg(1)->Arg(500)->Unit(benchmark::kMillisecond);

/// Measures dragging one of 500 actors, or all of them.
void MoveActors(benchmark::State& state) {
    Author author;
    author.MakeScene(500);
    Actor& actor = *author.editor().currentChapter->GetActor(262);
    author.Selected().EditActor(&actor);
    if (state.range(0) > 1) author.Selected().SelectAllActors();
    const Point start = author.OnScreen(actor.FirstObject()->GetX() + 5, actor.FirstObject()->GetY() + 5);
    author.Press(start);
    int step = 0;
    const FrameCount frames(state);
    for (auto _ : state) {
        ++step;
        author.Move({start.x + 10 + step % 50, start.y + 10 + step % 30});
    }
    if (!author.editor().undo->CanUndo()) state.SkipWithError("nothing was moved");
}
BENCHMARK(MoveActors)->Arg(1)->Arg(500)->Unit(benchmark::kMillisecond);

void DragPathPoint(benchmark::State& state) {
    Author author;
    author.MakeScene(1);
    Actor& actor = *author.editor().currentChapter->GetActor(0);
    StepPath& path = *actor.FirstPath();
    const int points = static_cast<int>(state.range(0));
    while (path.PointCount() < points + 2) path.AppendPoint();
    path.SetSizeRange(0, points + 1, {40, 20, 0});
    for (int i = 0; i < path.PointCount(); ++i) {
        path.SetPosition(i, {30.0 + i % 40 * 18, 30.0 + i / 40 * 20, 0});
        path.GetPointEvent(i)->keyed = property::Position;
    }
    author.editor().pathView->Show();
    author.Selected().EditActor(&actor);
    author.editor().pathView->SetSelectedPoint(points / 2);
    author.Pass();
    const Vector3 place = path.GetPosition(points / 2);
    const Point start = author.OnScreen(place.x, place.y);
    author.Press(start);
    int step = 0;
    const FrameCount frames(state);
    for (auto _ : state) {
        ++step;
        author.Move({start.x + 10 + step % 50, start.y + 10 + step % 30});
    }
    if (path.GetPosition(points / 2) == place) state.SkipWithError("nothing was moved");
}
BENCHMARK(DragPathPoint)->Arg(10)->Arg(1000)->Unit(benchmark::kMillisecond);

/// Measures moving the slider of the time line to the end of a scene of one minute and back. The scene
/// contains 50 moving actors.
void JumpInTime(benchmark::State& state) {
    Author author;
    author.MakeScene(50);
    for (Actor* actor : author.editor().currentChapter->Actors()) {
        StepPath& path = *actor->FirstPath();
        while (path.PointCount() < 8) path.AppendPoint();
        for (int i = 0; i < path.PointCount(); ++i) path.SetPosition(i, {100.0 * i, 50.0 * (i % 3), 0});
        path.SetPathTime(60);
    }
    author.Selected().SelectAllActors();
    TimeLineBar& bar = *author.editor().bars->timeLine;
    author.editor().bars->OpenPage(Page::TimeLine);
    author.Pass();
    SliderObject* slider = nullptr;
    for (GObject* child : bar.GetChildren())
        if (auto* found = dynamic_cast<SliderObject*>(child); found && !slider) slider = found;
    const int left = static_cast<int>(slider->ScreenX()), width = static_cast<int>(slider->GetWidth());
    const int middle = static_cast<int>(slider->ScreenY() + slider->GetHeight() / 2);
    author.Press({left + 20, middle});
    author.Pass();
    const GObject& object = *author.editor().currentChapter->GetActor(0)->FirstObject();
    const double start = object.GetX();
    bool atEnd = false;
    const FrameCount frames(state);
    for (auto _ : state) {
        atEnd = !atEnd;
        author.Move({left + (atEnd ? width - 20 : 20), middle});
        author.Pass(1);
        if ((std::abs(object.GetX() - start) > 100) != atEnd) state.SkipWithError("the scene has not moved");
    }
}
BENCHMARK(JumpInTime)->Unit(benchmark::kMillisecond);

/// Measures undoing and redoing a change of the position of all actors.
void UndoAndRedo(benchmark::State& state) {
    Author author;
    author.MakeScene(static_cast<int>(state.range(0)));
    author.Selected().SelectAllActors();
    author.editor().undo->FreeUndoList();
    author.editor().values->EditActorSetX(300);
    author.Pass();
    if (!author.editor().undo->CanUndo()) state.SkipWithError("there is nothing to take back");
    const FrameCount frames(state);
    for (auto _ : state) {
        author.editor().undo->Undo();
        author.Pass(1);
        author.editor().undo->Redo();
        author.Pass(1);
    }
}
BENCHMARK(UndoAndRedo)->Arg(1)->Arg(500)->Unit(benchmark::kMillisecond);

void TypeIntoText(benchmark::State& state) {
    Author author;
    author.MakeScene(0);
    author.editor().actors->AddActor(ActorTypeCode::Text, u"Text");
    auto& actor = static_cast<TextActor&>(*author.Selected().CurrentActor());
    std::string& text = author.desktop.clipboardText;
    for (int line = 0; line < state.range(0) / 50; ++line)
        text += "Fifty letters, with the blanks and the line's end\n";
    TextObject& object = *actor.GetTextObject();
    object.EnterEditFocus();
    object.SelectAll();
    object.PasteFromClipboard();
    author.Pass();
    const FrameCount frames(state);
    for (auto _ : state) {
        author.desktop.Script(Event::Text(u'a'));
        author.Pass(1);
    }
}
BENCHMARK(TypeIntoText)->Arg(50)->Arg(18000)->Unit(benchmark::kMillisecond);

/// Measures the total time for a growing number of items, e.g. scenes. The time per item ("us per item")
/// should stay about the same.
class WholeWork {
public:
    explicit WholeWork(benchmark::State& state) : state_(state) {}
    ~WholeWork() {
        const auto runs = static_cast<double>(state_.iterations());
        state_.counters["us per item"] = seconds_ * 1e6 / runs / static_cast<double>(state_.range(0));
    }
    WholeWork(const WholeWork&) = delete;
    WholeWork& operator=(const WholeWork&) = delete;

    template <class Work>
    void Run(Work&& work) {
        const std::clock_t start = std::clock();
        work();
        const double seconds = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
        state_.SetIterationTime(seconds);
        seconds_ += seconds;
    }

private:
    benchmark::State& state_;
    double seconds_ = 0;
};

void Grow(benchmark::internal::Benchmark* bench) {
    bench->Arg(200)->Arg(1000)->Arg(5000)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);
}

void Open(Author& author, const fixture::Presentation& show) {
    const std::string path = Home::Folder() + "/growing.vzn";
    show.Save(path);
    author.editor().requests.load = platform::StoredPath(path);
    author.Pass(2);
}

void PasteActors(benchmark::State& state) {
    Author author;
    fixture::SceneRecord scene{.name = u"Scene"};
    for (int i = 0; i < state.range(0); ++i)
        scene.actors.push_back(fixture::Button(u"Actor" + WString(i).Utf16Text(), u"Go on"));
    Open(author, {.scenes = {scene}});
    author.editor().scenes->EditChapter(author.editor().presentation->Scenes()[0].get());
    author.editor().scenes->EnterEditActorView();
    author.Selected().SelectAllActors();
    author.editor().clipboard->Copy();
    WholeWork work(state);
    for (auto _ : state) work.Run([&] { author.editor().clipboard->Paste(); });
    if (author.editor().currentChapter->GetActorCount() != 2 * state.range(0))
        state.SkipWithError("nothing was pasted");
}
BENCHMARK(PasteActors)->Apply(Grow);

/// Creates scenes that each have a script and a command with file names, and a link to the previous scene.
fixture::Presentation Pages(int64_t count) {
    fixture::Presentation show;
    for (int64_t i = 0; i < count; ++i) {
        const fixture::Str name = u"Page " + WString(i).Utf16Text(),
                           before = u"Page " + WString(i - 1).Utf16Text();
        const fixture::Str text = u"notes " + name + u".txt";
        const fixture::Str script = u"\"" + name + u"\".\"Birth\"";
        show.scripts[script] = u"ABFunction " + script + u"\n\"" + before + u"\".jumpTo(\"" + text + u"\")";
        show.scenes.push_back({.name = name,
                               .actors = {fixture::Button(u"Back", u"Back")},
                               .programs = {{fixture::Birth,
                                             {fixture::Variable(6, u"Notes", u"", u"(From TextBox)", text),
                                              fixture::Scene(2, before)}}}});
    }
    return show;
}

/// Measures copying a scene. It must take the same time, whatever the size of the presentation.
void CopyScene(benchmark::State& state) {
    Author author;
    Open(author, Pages(state.range(0)));
    WholeWork work(state);
    for (auto _ : state) work.Run([&] { author.editor().clipboard->Copy(); });
    if (!author.editor().clipboard->HasScenes()) state.SkipWithError("nothing was copied");
}
BENCHMARK(CopyScene)->Apply(Grow);

void JoinScenesOfEqualNames(benchmark::State& state) {
    Author author;
    Open(author, Pages(state.range(0)));
    author.Answer(u's'); // shares the variables
    // Closes the message about renamed scenes.
    author.desktop.ScriptAt(author.clock.Now() + std::chrono::seconds(3),
                            platform::Event::Text(platform::key::Enter));
    WholeWork work(state);
    for (auto _ : state)
        work.Run([&] {
            author.editor().presentation->Merge(platform::StoredPath(Home::Folder() + "/growing.vzn"));
        });
    if (author.editor().presentation->GetChapterCount() != 2 * state.range(0))
        state.SkipWithError("nothing was joined");
}
BENCHMARK(JoinScenesOfEqualNames)->Apply(Grow);

void OpenScenesOfOneName(benchmark::State& state) {
    Author author;
    WholeWork work(state);
    const std::vector<fixture::SceneRecord> scenes(static_cast<size_t>(state.range(0)), {.name = u"Scene"});
    author.Answer(platform::key::Enter); // closes the message about renamed scenes
    for (auto _ : state) work.Run([&] { Open(author, {.scenes = scenes}); });
}
BENCHMARK(OpenScenesOfOneName)->Apply(Grow);

void LeaveScenes(benchmark::State& state) {
    Author author;
    fixture::Presentation show;
    for (int i = 0; i < state.range(0); ++i)
        show.scenes.push_back({.name = u"Scene" + WString(i).Utf16Text(), .thumbnail = true});
    Open(author, show);
    WholeWork work(state);
    for (auto _ : state) {
        work.Run([&] {
            author.editor().files->NewButtonHit();
            author.Pass(3);
        });
    }
    if (author.editor().presentation->GetChapterCount() > 1)
        state.SkipWithError("the scenes are still there");
}
BENCHMARK(LeaveScenes)->Apply(Grow);

void PublishPictures(benchmark::State& state) {
    Author author;
    fixture::SceneRecord scene{.name = u"Scene"};
    for (int i = 0; i < state.range(0); ++i) {
        const std::string name = "small" + std::to_string(i) + ".png";
        SavePicture(name.c_str(), 8, 8);
        scene.actors.push_back(fixture::Image(u"Actor" + WString(i).Utf16Text(), WString(name).Utf16Text()));
    }
    Open(author, {.scenes = {scene}});
    WholeWork work(state);
    for (auto _ : state) {
        work.Run([&] {
            PublishSettings settings{.type = PublishType::MultiFile,
                                     .fileName =
                                         platform::StoredPath(Home::Folder() + "/published" +
                                                              std::to_string(state.range(0)) + "/show.vzn")};
            if (CreatePackage(settings, *author.editor().presentation) != PublishResult::Done)
                state.SkipWithError("nothing was published");
        });
    }
}
BENCHMARK(PublishPictures)->Apply(Grow);

} // namespace

} // namespace ambrel
