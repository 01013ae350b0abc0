#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/SpinObject.h"
#include "engine/gui/graphic/TextObject.h"

using namespace ambrel;

namespace {

class SpinTest : public GuiTest {
protected:
    SpinTest() {
        parent.Create(screen, {tag::Width(640), tag::Height(480)});
        parent.onMessage = [this](int message) {
            if (message == MSG_VALUECHANGED || message == MSG_VALUENOTCHANGED)
                reports.push_back({message, *PointerFromMessageParam<double>(parent.last[0])});
        };
    }
    GuiPtr<SpinObject> MakeSpin(const TagList& tags) {
        auto spin = NewObject<SpinObject>(
            &parent, TagList{tag::X(100), tag::Y(100), tag::Width(64), tag::Height(18)}.Add(tags));
        reports.clear();
        return spin;
    }

    struct Report {
        int message;
        double value;
        bool operator==(const Report&) const = default;
    };
    TestBox parent;
    std::vector<Report> reports;
};

TEST_F(SpinTest, ArrowsStepWithinTheLimitsAndAlwaysTell) {
    const auto spin = MakeSpin({SpinObject::Step(30), SpinObject::Value(60)});
    Play({Event::Pointer(EventKind::PointerMove, {150, 104})});
    Click(150, 104);
    Click(150, 104);
    Click(150, 104);
    EXPECT_EQ(reports, std::vector<Report>(
                           {{MSG_VALUECHANGED, 90}, {MSG_VALUECHANGED, 100}, {MSG_VALUECHANGED, 100}}));
    Play({Event::Pointer(EventKind::PointerMove, {150, 114})});
    Click(150, 114);
    EXPECT_EQ(spin->GetValue(), 70);
    reports.clear();
    spin->SetValue(70);
    EXPECT_EQ(reports, std::vector<Report>({{MSG_VALUENOTCHANGED, 70}}));
}

TEST_F(SpinTest, TypingContinuesAfterTheNumberWasApplied) {
    const auto spin = MakeSpin({SpinObject::Minimum(0), SpinObject::Maximum(1000), SpinObject::Value(5)});
    Click(110, 108);
    Play({Event::Text(u'1'), Event::Text(u'2')});
    static_cast<TextObject*>(GetEditedObject())->ApplyFieldInput(); // e.g. because the author has saved
    Play({Event::Text(u'3'), Event::Text(platform::key::Enter)});
    EXPECT_EQ(spin->GetValue(), 123);
}

TEST_F(SpinTest, ATypedNumberCountsWhenEditingEnds) {
    const auto spin = MakeSpin({SpinObject::Minimum(-10), SpinObject::Value(5)});
    Click(110, 108);
    for (const char16_t character : u"-2.5") {
        if (character) Play({Event::Text(character)});
    }
    EXPECT_EQ(spin->GetValue(), 5);
    Play({Event::Text(platform::key::Enter)});
    EXPECT_EQ(spin->GetValue(), -2.5);
    EXPECT_EQ(reports.back().value, -2.5);
}

TEST_F(SpinTest, LookingAtARoundedNumberDoesNotRoundIt) {
    const auto spin = MakeSpin({SpinObject::Value(5.25)});
    spin->SetPrecision(0);
    Click(110, 108);
    Play({Event::Text(platform::key::Enter)});
    EXPECT_EQ(spin->GetValue(), 5.25);
}

TEST_F(SpinTest, LookingAtANumberFromOutsideTheLimitsLeavesItThere) {
    const auto spin = MakeSpin({SpinObject::Value(5)});
    spin->ShowUnlimitedValue(6000);
    Click(110, 108);
    Play({Event::Text(platform::key::Enter)});
    // Setting the same range again must not change the value.
    spin->SetRange(0, 100, 1);
    EXPECT_EQ(spin->GetValue(), 6000);
    EXPECT_TRUE(reports.empty());
    Click(150, 104);
    EXPECT_EQ(spin->GetValue(), 6001) << "the arrows continue from this value";
    Click(110, 108);
    Play({Event::Text(u'7'), Event::Text(u'0'), Event::Text(u'0'), Event::Text(platform::key::Enter)});
    EXPECT_EQ(spin->GetValue(), 100) << "typed numbers are limited to the range";
}

TEST_F(SpinTest, EscapeGivesBackTheNumberBefore) {
    const auto spin = MakeSpin({SpinObject::Value(5)});
    Click(110, 108);
    Play({Event::Text(u'7'), Event::Key(EventKind::KeyUp, platform::key::Escape)});
    EXPECT_EQ(spin->GetValue(), 5);
    EXPECT_TRUE(reports.empty());
    // The cancelled text must not be used at the next Enter.
    Click(110, 108);
    Play({Event::Text(platform::key::Enter)});
    EXPECT_EQ(spin->GetValue(), 5);
}

TEST_F(SpinTest, TheWheelGoesOnFromWhatIsTyped) {
    const auto spin = MakeSpin({SpinObject::Step(1), SpinObject::Value(71)});
    Click(110, 108);
    Event turn;
    turn.kind = EventKind::Wheel;
    turn.wheel = 120;
    Play({Event::Text(u'3'), Event::Text(u'0'), turn});
    EXPECT_EQ(spin->GetValue(), 31);
    Play({Event::Text(u'5'), Event::Text(platform::key::Enter)});
    EXPECT_EQ(spin->GetValue(), 5) << "the next digit replaces the number";
}

TEST_F(SpinTest, ADoubleClickSelectsAllOfTheNumber) {
    const auto spin = MakeSpin({SpinObject::Minimum(-100), SpinObject::Value(-12.5)});
    spin->SetPrecision(2);
    Click(110, 108);
    const auto left = platform::PointerButton::Left;
    Play({Event::Pointer(EventKind::DoubleClick, {106, 108}, left),
          Event::Pointer(EventKind::PointerUp, {106, 108}, left), Event::Text(u'3'),
          Event::Text(platform::key::Enter)});
    EXPECT_EQ(spin->GetValue(), 3);
}

TEST_F(SpinTest, MultiplyingStepsMeetAtTheCentre) {
    const auto spin = MakeSpin({SpinObject::Step(0.1), SpinObject::Value(10), SpinObject::Multiplies(true)});
    Play({Event::Pointer(EventKind::PointerMove, {150, 104})});
    Click(150, 104);
    EXPECT_DOUBLE_EQ(spin->GetValue(), 11);
    Play({Event::Pointer(EventKind::PointerMove, {150, 114})});
    Click(150, 114);
    EXPECT_DOUBLE_EQ(spin->GetValue(), 10);

    const auto zoom =
        MakeSpin({SpinObject::Step(0.2), SpinObject::Multiplies(true), SpinObject::SnapCentre(1)});
    zoom->SetValue(1.05);
    EXPECT_EQ(zoom->GetValue(), 1);
    zoom->SetValue(1.2);
    EXPECT_EQ(zoom->GetValue(), 1.2);
}

TEST_F(SpinTest, LimitsComeInEitherOrder) {
    const auto spin = MakeSpin({SpinObject::Value(50)});
    spin->SetRange(10, 0, 1);
    EXPECT_EQ(spin->GetMinimum(), 0);
    EXPECT_EQ(spin->GetValue(), 10);
}

} // namespace
