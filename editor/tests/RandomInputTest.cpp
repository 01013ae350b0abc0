#include "editor/tests/EditorTest.h"

#include <random>

namespace ambrel {
namespace {

using platform::Event;
using platform::EventKind;
using platform::Point;
using platform::PointerButton;
namespace key = platform::key;

unsigned Setting(const char* name, unsigned otherwise) {
    const char* text = std::getenv(name);
    return text ? static_cast<unsigned>(std::atoi(text)) : otherwise;
}

class Chance {
public:
    int operator()(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
    template <class List>
    const auto& Of(const List& list) {
        return list[static_cast<size_t>((*this)(static_cast<int>(std::size(list))))];
    }

private:
    std::mt19937 random_{Setting("AMBREL_SEED", 1)};
};

/// Answers questions and file dialogs at random.
class CarelessUser : public platform::Dialogs {
public:
    CarelessUser(Chance& chance, std::string folder, std::vector<std::string> files)
        : chance_(chance), folder_(std::move(folder)), files_(std::move(files)) {}
    int Ask(const platform::Question& question) override {
        return chance_(int(question.buttons.size()) + 1) - 1;
    }
    platform::FileAnswer AskFile(const platform::FileQuestion& question) override {
        if (chance_(4) == 0) return {};
        const int filter = question.filters.empty() ? 0 : chance_(int(question.filters.size()));
        if (question.kind == platform::FileQuestion::Kind::Folder) return {{folder_}, 0};
        if (question.kind == platform::FileQuestion::Kind::Save)
            return {{folder_ + "/saved" + std::to_string(chance_(5))}, filter};
        return {{chance_.Of(files_)}, filter};
    }

private:
    Chance& chance_;
    const std::string folder_;
    const std::vector<std::string> files_;
};

/// Clicks, drags and types at random. The environment variables AMBREL_INPUTS and AMBREL_SEED set the number
/// of inputs and the random seed.
class RandomInputTest : public EditorTest {
protected:
    RandomInputTest() {
        // Prevents the test from starting printers, browsers or mail programs.
        setenv("PATH", native.c_str(), 1);
        std::filesystem::copy(AMBREL_SUITE "/samples", native + "/samples",
                              std::filesystem::copy_options::recursive);
        for (const auto& entry : std::filesystem::recursive_directory_iterator(native + "/samples"))
            if (entry.is_regular_file()) files_.push_back(entry.path().string());
        std::ranges::sort(files_);
        desktop.UseDialogs(std::make_unique<CarelessUser>(chance_, native, files_));
    }
    ~RandomInputTest() override { setenv("PATH", path_.c_str(), 1); }

    void Add(Event event) {
        moment_ += std::chrono::milliseconds(chance_(100));
        desktop.ScriptAt(moment_, std::move(event));
    }
    void AddKey(int number) {
        Add(Event::Key(EventKind::KeyDown, number));
        Add(Event::Key(EventKind::KeyUp, number));
    }

    Point SomePlace() {
        switch (chance_(4)) {
        // Click on the menus.
        case 0: return place_ = {chance_(450), chance_(350)};
        // Click on the bars below the menus.
        case 1: return place_ = {chance_(800), chance_(160)};
        case 2: return {place_.x + chance_(80) - 40, place_.y + chance_(80) - 40};
        default: return place_ = {chance_(800), chance_(600)};
        }
    }

    void AddPointer() {
        constexpr PointerButton buttons[] = {PointerButton::Left, PointerButton::Left, PointerButton::Left,
                                             PointerButton::Right, PointerButton::Middle};
        const PointerButton button = chance_.Of(buttons);
        Point at = SomePlace();
        Add(Event::Pointer(EventKind::PointerMove, at));
        Add(Event::Pointer(chance_(6) ? EventKind::PointerDown : EventKind::DoubleClick, at, button));
        for (int moves = std::max(0, chance_(8) - 4); moves > 0; --moves)
            Add(Event::Pointer(EventKind::PointerMove, at = SomePlace()));
        Add(Event::Pointer(EventKind::PointerUp, at, button));
    }

    void AddKeys() {
        constexpr int named[] = {key::Enter,  key::Escape, key::Tab,      key::Delete, key::Backspace,
                                 key::Left,   key::Right,  key::Up,       key::Down,   key::Home,
                                 key::End,    key::PageUp, key::PageDown, key::F1 + 2, key::F1 + 4,
                                 key::F1 + 5, key::F1 + 6, key::F1 + 7,   key::F1 + 8, key::F1 + 9};
        constexpr int modifiers[] = {0, 0, 0, key::Shift, key::Control, key::Control};
        const int modifier = chance_.Of(modifiers);
        if (modifier) Add(Event::Key(EventKind::KeyDown, modifier));
        for (int count = chance_(5); count >= 0; --count) {
            if (chance_(2)) {
                const int number = chance_.Of(named);
                AddKey(number);
                if (number <= key::Escape) Add(Event::Text(static_cast<char16_t>(number)));
            } else {
                Add(Event::Text(static_cast<char16_t>(' ' + chance_(95))));
            }
        }
        if (modifier) Add(Event::Key(EventKind::KeyUp, modifier));
    }

    void AddSomethingElse() {
        Event event;
        switch (chance_(12)) {
        case 0:
            event.kind = EventKind::Resize;
            event.area = {0, 0, 640 + chance_(600), 480 + chance_(400)};
            break;
        case 1: event.kind = EventKind::CloseRequest; break;
        case 2:
            event.kind = EventKind::Drop;
            event.position = SomePlace();
            event.names = {chance_.Of(files_)};
            break;
        case 3:
            event.kind = EventKind::Activate;
            Add(event);
            event.active = true;
            break;
        default:
            event.kind = EventKind::Wheel;
            event.position = SomePlace();
            event.wheel = chance_(2) ? 120 : -120;
            break;
        }
        Add(event);
    }

    void Restart() {
        app.reset();
        Options() = {};
        GuiState::Reset();
        Start();
    }

    const std::string path_ = std::getenv("PATH");
    Chance chance_;
    std::vector<std::string> files_;
    Point place_{};
    platform::Clock::Duration moment_{};
};

TEST_F(RandomInputTest, NothingThatAUserDoesEndsBadly) {
    Start(StoredPath(native + "/samples/lake.vzn"));
    moment_ = clock.Now();
    for (unsigned left = Setting("AMBREL_INPUTS", 300); left > 0; --left) {
        const int choice = chance_(20);
        choice < 12 ? AddPointer() : choice < 18 ? AddKeys() : AddSomethingElse();
    }
    const auto end = moment_;
    // Close windows that are still waiting for an answer.
    for (int i = 0; i < 200; ++i) {
        AddKey(key::Escape);
        Add(Event::Text(key::Escape));
    }
    while (clock.Now() < end) {
        if (!ProgramRunning) Restart();
        Pass(1);
    }
}

} // namespace
} // namespace ambrel
