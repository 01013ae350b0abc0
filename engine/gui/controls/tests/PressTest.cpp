/*
 * Presses a control, interrupts the press and checks that nothing stays held and that other
 * controls still work. The first test combines each entry of Kinds() with each interruption and
 * each of three mouse buttons, and compares a later click with an undisturbed one. Controls report
 * to the panel, and Heard() plays events and returns those reports. A second test checks that a
 * release made while the program is busy is handled later.
 */
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/ChoiceButtonObject.h"
#include "engine/gui/controls/ColourButtonObject.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/CropObject.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/controls/RadioObject.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/gui/controls/SliderObject.h"
#include "engine/gui/controls/SpinObject.h"
#include "engine/gui/controls/TimeLineObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/controls/view/ViewObject.h"

using namespace ambrel;
using platform::PointerButton;
using namespace std::literals;

namespace {

/// Presses every kind of control with each mouse button, and interrupts the press in different ways.
class PressTest : public GuiTest {
protected:
    // At is the middle of a control with the default place, 100 + 120 / 2 and 100 + 60 / 2.
    // OnWitness is the middle of the witness button. Beside hits neither, but lies inside the
    // question box when that is shown.
    static constexpr platform::Point At{160, 130}, Beside{500, 400}, OnWitness{330, 110};

    PressTest() {
        panel.Create(screen, {tag::Width(640), tag::Height(480)});
        question.Create(screen,
                        {tag::X(400), tag::Y(300), tag::Width(200), tag::Height(150), tag::Hidden(true)});
        witness =
            NewObject<ButtonObject>(&panel, {tag::X(300), tag::Y(100), tag::Width(60), tag::Height(20)});
    }

    template <class Control>
    GuiPtr<Control> Make(const TagList& tags = {}) {
        return NewObject<Control>(
            &panel, TagList{tag::X(100), tag::Y(100), tag::Width(120), tag::Height(60)}.Add(tags));
    }
    // Holds a function instead of a control, because each combination needs a fresh one that no
    // earlier press has touched.
    struct Kind {
        const char* name;
        std::function<GuiPtr<>()> make;
        /// True if the control sends MSG_RELEASED after a click.
        bool clicks = false;
    };
    // The functions capture the fixture, so the list must not outlive it. A new control belongs
    // here, with clicks set if it reports MSG_RELEASED.
    std::vector<Kind> Kinds() {
        return {
            {"button", [this] { return Make<ButtonObject>(); }, true},
            {"toggle", [this] { return Make<ButtonObject>({ButtonObject::KindOf(ButtonObject::Toggle)}); },
             true},
            {"check box", [this] { return Make<CheckBoxObject>(); }, true},
            {"radio button", [this] { return Make<RadioObject>(); }, true},
            {"colour", [this] { return Make<ColourButtonObject>(); }, true},
            {"slider", [this] { return Make<SliderObject>({SliderObject::Value(50)}); }},
            {"scroll bar", [this] { return Make<ScrollBarObject>(); }},
            {"text",
             [this] {
                 return Make<TextObject>({TextObject::Editable(true), tag::Text("Some text")});
             }},
            {"number", [this] { return Make<SpinObject>(); }},
            {"combo",
             [this] {
                 auto combo = Make<ComboObject>();
                 for (const char* row : {"apple", "cherry"}) combo->AddItem(row);
                 return combo;
             }},
            {"list",
             [this] {
                 auto list = Make<ListViewObject>();
                 for (const char* row : {"apple", "cherry", "plum", "pear"}) list->AddItem(row);
                 return list;
             }},
            {"choice",
             [this] {
                 auto choice = Make<ChoiceButtonObject>();
                 choice->AddChoice({.id = 1, .text = "apple"});
                 return choice;
             }},
            {"time line",
             [this] {
                 auto line = Make<TimeLineObject>({TimeLineObject::Maximum(10)});
                 line->points = {{0}, {5, 1}, {5, 1}};
                 return line;
             }},
            {"crop",
             [this] {
                 auto crop = Make<CropObject>({CropObject::Maximum(1000)});
                 crop->position = 500;
                 return crop;
             }},
            {"keyboard", [this] { return Make<OnScreenKBObject>(); }},
            {"window", [this] { return Make<WindowObject>(); }},
            {"magnifier",
             [this] {
                 auto view = Make<ViewObject>();
                 view->SetZoomMode(true);
                 return view;
             }},
        };
    }

    static Event Move(platform::Point at) { return Event::Pointer(EventKind::PointerMove, at); }
    /// Returns the messages that the panel receives from its controls.
    std::vector<int> Heard(std::vector<Event> events) {
        // The list starts empty, so the result holds just the messages caused by these events and
        // by work that was still pending.
        panel.heard.clear();
        desktop.Script(std::move(events));
        Settle();
        // Drops the messages numbered up to MSG_INTELLIWHEEL, so that mouse input passing through
        // to the panel does not hide whether a control reported something.
        std::erase_if(panel.heard, [](int message) { return message <= MSG_INTELLIWHEEL; });
        return panel.heard;
    }
    /// Clicks and then presses Escape to close menus.
    std::vector<int> ClickOn(platform::Point at, PointerButton button = PointerButton::Left) {
        return Heard({Move(at), Event::Pointer(EventKind::PointerDown, at, button),
                      Event::Pointer(EventKind::PointerUp, at, button),
                      Event::Key(EventKind::KeyUp, platform::key::Escape)});
    }

    TestBox panel, question;
    GuiPtr<ButtonObject> witness;
};

} // namespace

TEST_F(PressTest, EndsCorrectlyAfterAnyInterruption) {
    // Declared outside the loops because the interruptions capture it by reference and must act on
    // the control of the current round.
    GuiPtr<> control;
    struct Interruption {
        const char* name;
        std::function<void()> begin, end;
    };
    const auto activate = [this](bool active) {
        Event event;
        event.kind = EventKind::Activate;
        event.active = active;
        Play({event});
    };
    // Each begin runs between the press and the release, and its end undoes it afterwards. A
    // deleted control cannot be brought back, so its end does nothing.
    const Interruption interruptions[] = {
        {"nothing", [] {}, [] {}},
        {"hidden", [&] { control->Hide(); }, [&] { control->Show(); }},
        {"hidden with its window", [&] { panel.Hide(); }, [&] { panel.Show(); }},
        {"disabled", [&] { control->Disable(); }, [&] { control->Enable(); }},
        {"deleted", [&] { control.reset(); }, [] {}},
        {"a question",
         [&] {
             // The question covers 400 to 600 by 300 to 450, so the release at 500, 400 lands on
             // it and not on the panel.
             question.Show();
             RegisterGObject(&question);
         },
         [&] {
             UnregisterGObject(&question);
             question.Hide();
         }},
        {"another program", [&] { activate(false); }, [&] { activate(true); }},
    };
    for (const Kind& kind : Kinds()) {
        control = kind.make();
        ClickOn(At);
        ClickOn(OnWitness);
        // The second click serves as the measure, because the first one on a new control may cause
        // other messages. The rounds below make the same two clicks first, so the results can be
        // compared.
        const std::vector<int> usual = ClickOn(At);
        for (const Interruption& interruption : interruptions) {
            for (const PointerButton button :
                 {PointerButton::Left, PointerButton::Right, PointerButton::Middle}) {
                SCOPED_TRACE(testing::Message() << kind.name << ", " << interruption.name << ", button "
                                                << static_cast<int>(button));
                control = kind.make();
                ClickOn(At);
                ClickOn(OnWitness);
                Heard({Move(At), Event::Pointer(EventKind::PointerDown, At, button)});
                interruption.begin();
                const std::vector<int> told = Heard({Event::Pointer(EventKind::PointerUp, Beside, button)});
                // The s suffix makes this a comparison of the text. Two plain character pointers
                // would be compared by address.
                const bool isLost = interruption.name != "nothing"s;
                // A control that lost the press must not report a finished click, even though the
                // button does come up later. Without an interruption either result is accepted.
                EXPECT_FALSE(isLost && kind.clicks && std::ranges::count(told, MSG_RELEASED));
                interruption.end();
                Settle();
                // An entry left here would keep the mouse for an object that no longer needs it.
                EXPECT_TRUE(ExclusiveObjects.empty());

                // A deleted control has no place, so an empty one stands in and the comparison
                // below is skipped.
                const Rect place = control ? control->GetPlacement() : Rect();
                // If the control still believed it was held, these moves would drag it or make it
                // report something.
                EXPECT_THAT(Heard({Move({450, 350}), Move(Beside)}), testing::IsEmpty()) << "nothing is held";
                EXPECT_TRUE(!control || control->GetPlacement() == place);
                for (const PointerButton other :
                     {PointerButton::Left, PointerButton::Right, PointerButton::Middle})
                    EXPECT_THAT(ClickOn(OnWitness, other),
                                testing::IsSupersetOf({int(MSG_PRESSED), int(MSG_RELEASED)}));
                // Only a control that was interrupted and still exists is clicked again. In the
                // other cases the expected list is compared with itself.
                EXPECT_EQ(control && isLost ? ClickOn(At) : usual, usual);
            }
        }
    }
}

TEST_F(PressTest, AReleaseIsHandledWhenTheProgramIsNoLongerBusy) {
    SetHostProfile(EditorProfile);
    Heard({Move(OnWitness), Event::Pointer(EventKind::PointerDown, OnWitness, PointerButton::Left)});
    // The wait cursor marks the program as busy. The release is kept back and not lost, so nothing
    // is heard yet.
    PushWaitCursor();
    EXPECT_THAT(Heard({Event::Pointer(EventKind::PointerUp, OnWitness, PointerButton::Left)}),
                testing::IsEmpty());
    PopWaitCursor();
    // No new event is played. The release that was kept back is now handled and is the only
    // message, since the list was cleared after the press.
    EXPECT_THAT(Heard({}), testing::ElementsAre(MSG_RELEASED));
}
