/*
 * Plays scripted mouse and keyboard events against menu titles on a bar and checks which menus
 * open, where they stand and which choice the bar is told about. The fixture builds the menus,
 * attaches them to their titles and leaves the pointer away from both titles. A choice reaches the
 * bar as MSG_SELECTED, which the tests count in bar.heard or read from bar.last. The open menu,
 * the current item button and the keyboard focus are shared between menus, so several tests check
 * that they are empty again after a choice or a cancel.
 */
#include "engine/display/Bank.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/ChoiceButtonObject.h"
#include "engine/gui/controls/menus/MenuObject.h"

#include <numeric>

using namespace ambrel;
namespace key = platform::key;
using testing::ElementsAre;

namespace {

/// Tests for two menus side by side. The first one has a submenu.
class MenuTest : public GuiTest {
protected:
    MenuTest() {
        bar.Create(screen, {tag::Width(640), tag::Height(480)});
        file = MakeMenu({1, 2, 3});
        more = MakeMenu({21, 22});
        edit = MakeMenu({11, 12});
        // Item 3 is the last item, so a test that wraps around with the Up key lands on the item
        // with the submenu.
        file->AttachSubMenu(3, more.get());
        fileTitle = MakeTitle(0, file);
        editTitle = MakeTitle(60, edit);
        // The two titles form a ring, so going left from the first one arrives at the second.
        fileTitle->LinkNext(editTitle.get());
        editTitle->LinkNext(fileTitle.get());
        // The pointer starts on an empty place, so that the first move of a test really enters a
        // title.
        Play({Move(600, 400)});
    }

    // The menu has no parent. It is linked to the bar through its title, which gets a plain
    // pointer, so the caller keeps the owning one.
    GuiPtr<MenuObject> MakeMenu(const std::vector<int>& ids, const TagList& tags = {}) {
        auto menu = NewObject<MenuObject>(nullptr, tags);
        for (const int id : ids) menu->AddItem({.id = id, .text = WString("item ") + WString(id)});
        return menu;
    }
    GuiPtr<MenuButtonObject> MakeTitle(int x, const GuiPtr<MenuObject>& menu, int y = 0) {
        auto title =
            NewObject<MenuButtonObject>(&bar, {tag::X(x), tag::Y(y), tag::Width(60), tag::Height(20)});
        title->AttachMenu(menu.get());
        return title;
    }

    static Event Move(int x, int y) { return Event::Pointer(EventKind::PointerMove, {x, y}); }
    /// Presses and releases a key. Enter and Escape also produce a character.
    void Press(int number) {
        std::vector<Event> events{Event::Key(EventKind::KeyDown, number)};
        // The character comes between the press and the release. Other keys produce no character
        // here, so a hot key has to be played as a text event instead.
        if (number == key::Enter || number == key::Escape) events.push_back(Event::Text(char16_t(number)));
        events.push_back(Event::Key(EventKind::KeyUp, number));
        Play(std::move(events));
    }
    /// Moves the mouse to the item and clicks it.
    void ClickItem(const MenuObject& menu, int id) {
        // The position is worked out before any event is played. The menu is not used after that,
        // so the click may destroy it.
        const Vector3 at = menu.GetItemButton(id)->LocalToGlobal(5, 5);
        Play({Move(int(at.x), int(at.y))});
        Click(int(at.x), int(at.y));
    }
    // Counts since the fixture was built or since the last bar.heard.clear(), so a second choice
    // in the same test gives 2.
    int Count(int message) const { return int(std::ranges::count(bar.heard, message)); }

    // Members are destroyed in reverse order: first the titles, then the menus attached to them,
    // and the bar last.
    TestBox bar;
    GuiPtr<MenuObject> file, more, edit;
    GuiPtr<MenuButtonObject> fileTitle, editTitle;
};

// Collects the top edge of each item, separators included, in the order in which the menu keeps
// them.
std::vector<int> PlacesOf(const MenuObject& menu) {
    std::vector<int> places;
    for (const auto& item : menu.GetItems()) places.push_back(int(item->GetPlacement().y));
    return places;
}

} // namespace

TEST_F(MenuTest, ReleasingTheRightButtonOnAnItemChoosesNothing) {
    // The right button opens the menu on the press, and the test then drags to an item before
    // letting go.
    Play({Move(10, 10), Event::Pointer(EventKind::PointerDown, {10, 10}, platform::PointerButton::Right)});
    EXPECT_TRUE(file->IsVisible());
    const Vector3 item = file->GetItemButton(1)->LocalToGlobal(5, 5);
    const platform::Point at{int(item.x), int(item.y)};
    Play({Move(at.x, at.y), Event::Pointer(EventKind::PointerUp, at, platform::PointerButton::Right)});
    // The release must end the hold on the mouse although it chooses nothing. Otherwise the click
    // at 500, 300 could not close the menu.
    EXPECT_TRUE(ExclusiveObjects.empty());
    Play({Move(500, 300)});
    Click(500, 300);
    EXPECT_FALSE(file->IsVisible());
    EXPECT_EQ(Count(MSG_SELECTED), 0);
}

TEST_F(MenuTest, ItemsStandBelowEachOther) {
    // Three text items of 17 each, with a margin of 7 above and below: 7 + 3 * 17 + 7 = 65.
    EXPECT_EQ(file->GetHeight(), 65);
    edit->AddBeforeItem(12, {.kind = MenuEntry::Separator, .id = 5});
    // The separator takes the place of item 12 at 7 + 17 = 24. It is 8 high, so item 12 moves to
    // 32 and the menu ends at 32 + 17 + 7 = 56.
    EXPECT_THAT(PlacesOf(*edit), ElementsAre(7, 24, 32));
    EXPECT_EQ(edit->GetHeight(), 56);
    EXPECT_TRUE(edit->RemoveItem(11));
    // Without item 11 the separator moves up to 7 and item 12 to 7 + 8 = 15, which gives a height
    // of 15 + 17 + 7 = 39.
    EXPECT_THAT(PlacesOf(*edit), ElementsAre(7, 15));
    EXPECT_EQ(edit->GetHeight(), 39);
    // The item is already gone, so a second removal reports failure.
    EXPECT_FALSE(edit->RemoveItem(11));
    EXPECT_FALSE(edit->AddItem({.kind = MenuEntry::Image, .id = 6})) << "without a picture";
}

TEST_F(MenuTest, AClickOnThePictureChoosesTheItem) {
    Bank bank;
    edit->AddItem({.id = 14, .text = "with room", .icon = MenuIcon::EmptyIcon(&bank)});
    Play({Move(70, 10)});
    Click(70, 10);
    const Vector3 text = edit->GetItemButton(14)->LocalToGlobal(0, 5);
    // Local x 0 is the left edge of the item button, so 12 to the left of it is outside the
    // button, in the column for icons. The item must still become current and take the click.
    Play({Move(int(text.x) - 12, int(text.y))});
    EXPECT_EQ(MenuButtonObject::CurrentButton(), edit->GetItemButton(14));
    Click(int(text.x) - 12, int(text.y));
    EXPECT_EQ(Count(MSG_SELECTED), 1);
}

TEST_F(MenuTest, OneIconIndentsAllItems) {
    Bank bank;
    edit->AddItem({.kind = MenuEntry::Image, .id = 13, .icon = {&bank, 0, 0}});
    edit->AddItem({.id = 14, .text = "with room", .icon = MenuIcon::EmptyIcon(&bank)});
    // Item 11 has no icon, 13 is a picture and 14 only reserves room for one. They share the same
    // left edge, so the texts stay aligned.
    for (const int id : {11, 13, 14}) EXPECT_EQ(edit->GetItemButton(id)->GetX(), 27) << id;
}

TEST_F(MenuTest, OnlyItemsWithTextCanBeTicked) {
    file->AddItem({.kind = MenuEntry::Separator, .id = 9});
    EXPECT_TRUE(file->ToggleTickItem(2, nullptr));
    // The item was ticked by the toggle before. Setting the tick again succeeds and leaves it on,
    // unlike a second toggle.
    EXPECT_TRUE(file->SetTickItem(2, true, nullptr));
    EXPECT_TRUE(file->IsItemTicked(2));
    EXPECT_TRUE(file->ToggleTickItem(2, nullptr));
    EXPECT_FALSE(file->IsItemTicked(2));
    EXPECT_FALSE(file->SetTickItem(9, true, nullptr));
}

TEST_F(MenuTest, AClickOnATitleOpensOrClosesItsMenu) {
    Play({Move(10, 10)});
    Click(10, 10);
    EXPECT_TRUE(file->IsOpen());
    // The menu hangs directly below its title, which stands at 0 and is 20 high.
    EXPECT_EQ(file->GetY(), 20);
    Click(10, 10);
    EXPECT_FALSE(file->IsOpen());
}

TEST_F(MenuTest, TheMouseMovesFromMenuToMenu) {
    Play({Move(10, 10)});
    Click(10, 10);
    // While a menu is open, merely moving onto the other title at 60 to 120 switches menus. No
    // click is needed.
    Play({Move(70, 10)});
    EXPECT_FALSE(file->IsVisible());
    EXPECT_TRUE(edit->IsOpen());
    ClickItem(*edit, 12);
    EXPECT_EQ(Count(MSG_SELECTED), 1);
    EXPECT_EQ(MenuObject::OpenMenu(), nullptr);
}

TEST_F(MenuTest, AMenuReceivesKeysAfterAnEarlierChoice) {
    // The second round fails if the first choice leaves the keyboard focus or the current button
    // behind.
    for (int round = 0; round < 2; ++round) {
        Play({Move(10, 10)});
        Click(10, 10);
        EXPECT_EQ(GetKeyboardFocus(), fileTitle.get()) << round;
        ClickItem(*file, 1);
        EXPECT_EQ(GetKeyboardFocus(), nullptr) << round;
        EXPECT_EQ(MenuButtonObject::CurrentButton(), nullptr) << round;
    }
}

TEST_F(MenuTest, AChoiceInASubmenuReportsBothItems) {
    std::vector<std::pair<MessParam, MessParam>> answers;
    bar.onMessage = [&](int message) {
        if (message == MSG_SELECTED) answers.emplace_back(bar.last[0], bar.last[1]);
    };
    Play({Move(10, 10)});
    Click(10, 10);
    const Vector3 entry = file->GetItemButton(3)->LocalToGlobal(5, 5);
    // Resting the mouse on item 3 opens the submenu without a click.
    Play({Move(int(entry.x), int(entry.y))});
    ASSERT_TRUE(more->IsOpen());
    ClickItem(*more, 22);
    ASSERT_EQ(answers.size(), 1u);
    // The first parameter holds the item of the first menu in its lower 16 bits and the chosen
    // item above them: 3 + 22 * 65536 = 1441795. The second parameter is the chosen item alone.
    EXPECT_EQ(answers[0], std::pair(MessParam(3 | 22 << 16), MessParam(22)));
    EXPECT_FALSE(file->IsVisible());
    EXPECT_FALSE(more->IsVisible());
}

TEST_F(MenuTest, APressElsewhereClosesEverything) {
    Play({Move(10, 10)});
    Click(10, 10);
    Play({Move(600, 400)});
    Click(600, 400);
    EXPECT_EQ(MenuObject::OpenMenu(), nullptr);
    EXPECT_EQ(Count(MSG_SELECTED), 0);
    EXPECT_EQ(fileTitle->GetState(), STATE_NORMAL);
}

TEST_F(MenuTest, AClickBetweenItemsKeepsTheKeyboardFocus) {
    Play({Move(10, 10)});
    Click(10, 10);
    // One pixel inside the corner is still in the margin, since the first item begins at 7. The
    // click hits the menu but no item.
    Play({Move(int(file->GetX()) + 1, int(file->GetY()) + 1)});
    Click(int(file->GetX()) + 1, int(file->GetY()) + 1);
    ASSERT_TRUE(MenuObject::OpenMenu());
    EXPECT_TRUE(GetKeyboardFocus());
}

TEST_F(MenuTest, AReleaseOnAnotherItemChoosesOnlyThat) {
    Play({Move(10, 10)});
    Click(10, 10);
    const Vector3 first = file->GetItemButton(1)->LocalToGlobal(5, 5);
    const Vector3 second = file->GetItemButton(2)->LocalToGlobal(5, 5);
    std::vector<MessParam> chosen;
    bar.onMessage = [&](int message) {
        // The second parameter is the chosen item. Collecting the items instead of counting them
        // shows that item 1, where the press began, was not reported as well.
        if (message == MSG_SELECTED) chosen.push_back(bar.last[1]);
    };
    using platform::PointerButton;
    Play({Event::Pointer(EventKind::PointerDown, {int(first.x), int(first.y)}, PointerButton::Left),
          Move(int(second.x), int(second.y)),
          Event::Pointer(EventKind::PointerUp, {int(second.x), int(second.y)}, PointerButton::Left)});
    EXPECT_THAT(chosen, ElementsAre(2));
}

TEST_F(MenuTest, ArrowKeysSelectItemsAndSubmenus) {
    file->DisableItem(1);
    // The message opens the menu as its hot key would. The first item that can be chosen becomes
    // current, which is 2 because 1 is disabled.
    fileTitle->OnMess(nullptr, MSG_HOTKEY, 0, 0, 0);
    EXPECT_EQ(MenuButtonObject::CurrentButton(), file->GetItemButton(2));
    Press(key::Up); // goes from the first to the last item, which has the submenu
    EXPECT_EQ(MenuButtonObject::CurrentButton(), file->GetItemButton(3));
    EXPECT_TRUE(more->IsOpen());
    // Up has already opened the submenu, but the current button is still item 3. Right moves into
    // the submenu, to its first item.
    Press(key::Right);
    EXPECT_EQ(MenuButtonObject::CurrentButton(), more->GetItemButton(21));
    // Each Escape closes one level: first the submenu, then the menu itself.
    Press(key::Escape);
    EXPECT_FALSE(more->IsVisible());
    EXPECT_TRUE(file->IsOpen());
    Press(key::Escape);
    EXPECT_FALSE(file->IsOpen());
    EXPECT_EQ(GetKeyboardFocus(), nullptr) << "menus no longer have the keyboard focus";
}

TEST_F(MenuTest, HotKeysWorkOnlyInVisibleMenus) {
    // Items in both menus get the same character, so the submenu's item would compete for it if
    // hidden menus listened too.
    file->GetItemButton(2)->SetHotKeyCharacter(u'm');
    more->GetItemButton(22)->SetHotKeyCharacter(u'm');
    file->DisableItem(1);
    // The flag also serves as the number of earlier choices. In the first round the count goes
    // from 0 to 1, in the second from 1 to 2.
    for (const bool opened : {false, true}) {
        fileTitle->OnMess(nullptr, MSG_HOTKEY, 0, 0, 0);
        // Making item 3 current directly does not open its submenu, unlike reaching it with the
        // arrow keys.
        MenuButtonObject::SetCurrentButton(file->GetItemButton(3));
        if (opened) Press(key::Enter);
        EXPECT_EQ(more->IsOpen(), opened);
        EXPECT_EQ(Count(MSG_SELECTED), opened) << "Enter only opens the submenu";
        Play({Event::Text(u'm')});
        ASSERT_EQ(Count(MSG_SELECTED), opened + 1);
        EXPECT_EQ(MenuObject::OpenMenu(), nullptr);
    }
}

TEST_F(MenuTest, KeysMoveFromTitleToTitle) {
    fileTitle->OnMess(nullptr, MSG_HOTKEY, 0, 0, 0);
    Press(key::Left);
    EXPECT_TRUE(edit->IsOpen());
    EXPECT_FALSE(file->IsOpen());
    // Item 11 is already current when the menu opens by key, so a single Down reaches 12.
    Press(key::Down);
    Press(key::Enter);
    EXPECT_EQ(Count(MSG_SELECTED), 1);
    EXPECT_EQ(bar.last[1], 12);
}

TEST_F(MenuTest, AModalMenuReturnsTheChosenItem) {
    const auto answer = [&](std::vector<Event> events) {
        // DoMenu returns only when the menu is finished, so its events have to be waiting before
        // the call.
        desktop.Script(events);
        return edit->DoMenu(100, 100);
    };
    desktop.Script(Move(110, 130));
    // The menu stands at 100, 100. Item 12 covers 24 to 41 inside it, so y 130 hits it. An item of
    // the first menu fills both halves of the answer, 12 + 12 * 65536, and 0 means that nothing
    // was chosen.
    EXPECT_EQ(answer({Event::Pointer(EventKind::PointerDown, {110, 130}, platform::PointerButton::Left),
                      Event::Pointer(EventKind::PointerUp, {110, 130}, platform::PointerButton::Left)}),
              uint32_t(12 | 12 << 16));
    EXPECT_EQ(answer({Event::Key(EventKind::KeyDown, key::Escape), Event::Text(key::Escape),
                      Event::Key(EventKind::KeyUp, key::Escape)}),
              0u);
    // Forgets the messages of the earlier runs, so that the count below covers this press alone.
    bar.heard.clear();
    EXPECT_EQ(answer({Event::Pointer(EventKind::PointerDown, {600, 400}, platform::PointerButton::Left)}),
              0u);
    EXPECT_EQ(Count(MSG_MBUTTON1DOWN), 0) << "the click only closes the menu";
    EXPECT_FALSE(edit->IsVisible());

    // All menus and submenus close when the user switches to another program.
    const platform::Point third{110, 100 + static_cast<int>(file->GetItemButton(3)->GetY()) + 5};
    Event leave;
    leave.kind = EventKind::Activate;
    desktop.Script({Event::Pointer(EventKind::PointerMove, third),
                    Event::Pointer(EventKind::PointerDown, third, platform::PointerButton::Left),
                    Event::Pointer(EventKind::PointerUp, third, platform::PointerButton::Left), leave});
    // The hook is what closes the menus when the program loses the focus. It is set for this one
    // call and cleared straight after.
    windowEventHooks.closePopUps = MenuObject::CloseAll;
    EXPECT_EQ(file->DoMenu(100, 100), 0u);
    windowEventHooks.closePopUps = nullptr;
    AppActive = true;
}

TEST_F(MenuTest, AMenuStaysOnTheScreen) {
    // The menu is moved back until its edges meet the screen's. With two items it is 7 + 2 * 17 +
    // 7 = 48 high, so it ends up at y 432.
    edit->ShowMenu(630, 470);
    EXPECT_EQ(edit->GetX() + edit->GetWidth(), 640);
    EXPECT_EQ(edit->GetY() + edit->GetHeight(), 480);
    edit->ShowMenu(-30, -5);
    EXPECT_EQ(edit->GetX(), 0);
    EXPECT_EQ(edit->GetY(), 0);
}

TEST_F(MenuTest, AMenuOpensBesideItsTitleIfThereIsNoRoomBelow) {
    constexpr int tooMany = 40;
    struct Case {
        int x, y, items;
        bool right;
    };
    // In the first case the menu would reach 440 + 20 + 65 = 525, below the 480 of the screen, so
    // it opens to the right at 160. The title at 560 ends at 620 and leaves only 20 there, so the
    // menu goes to the left. Forty items need 7 + 40 * 17 + 7 = 694 and fit nowhere below a title.
    for (const auto& [x, y, items, right] :
         {Case{100, 440, 3, true}, Case{560, 440, 3, false}, Case{100, 0, tooMany, true}}) {
        SCOPED_TRACE(testing::Message() << x << ", " << y << ", " << items);
        std::vector<int> ids(items);
        std::iota(ids.begin(), ids.end(), 1);
        const auto menu = MakeMenu(ids);
        const auto title = MakeTitle(x, menu, y);
        Play({Move(x + 10, y + 10)});
        Click(x + 10, y + 10);
        EXPECT_TRUE(menu->IsOpen());
        EXPECT_EQ(menu->GetX(), right ? x + 60 : x - menu->GetWidth());
        // If the menu is higher than the screen, it scrolls with the mouse.
        Play({Move(x + 12, y + 12)});
        Click(x + 12, y + 12);
        EXPECT_FALSE(menu->IsOpen()) << "a second click on the title";
        EXPECT_EQ(Count(MSG_SELECTED), 0);
    }
}

TEST_F(MenuTest, MenusOfAModalWindowCanBeUsed) {
    // While the bar is registered it is the exclusive object for input. The menus are not its
    // children, so they have to be let through separately. It must be unregistered before the
    // fixture destroys it.
    RegisterGObject(&bar);
    Play({Move(10, 10)});
    Click(10, 10);
    ClickItem(*file, 2);
    EXPECT_EQ(Count(MSG_SELECTED), 1);
    UnregisterGObject(&bar);
}

TEST_F(MenuTest, AMenuMayBeDestroyedByItsOwnMessage) {
    bar.onMessage = [&](int message) {
        // The menu, its title and its submenu vanish while the click on the item is still being
        // handled, so the code that sends the message must not touch them afterwards.
        if (message == MSG_SELECTED) file.reset(), fileTitle.reset(), more.reset();
    };
    Play({Move(10, 10)});
    Click(10, 10);
    ClickItem(*file, 1);
    Settle();
    EXPECT_EQ(Count(MSG_SELECTED), 1);
    EXPECT_EQ(MenuObject::OpenMenu(), nullptr);
}

TEST_F(MenuTest, AChoiceButtonShowsTheChoice) {
    const auto button = NewObject<ChoiceButtonObject>(&bar, {tag::X(200), tag::Width(80), tag::Height(20)});
    EXPECT_FALSE(button->SelectChoice(1));
    button->AddChoice({.id = 1, .text = "One"});
    button->AddChoice({.id = 2, .text = "More"});
    // The last argument is a short text that the button shows instead of "Three".
    button->AddChoice({.id = 3, .text = "Three"}, {.parentId = 2}, "3");
    button->AddChoice({.id = 4, .text = "Four"}, {.parentId = 2});
    // Puts choice 5 in front of choice 1.
    button->AddChoice({.id = 5, .text = "Zero"}, {.nextTo = 1});
    button->DisableChoice(4);

    // The button's parent gets the same message as for a choice from the menu.
    std::vector<int> visited, told;
    bar.onMessage = [&](int message) {
        if (message == MSG_SELECTED) told.push_back(static_cast<int>(bar.last[1]));
    };
    for (int i = 0; i < 4; ++i) {
        button->SelectNextChoice(true);
        visited.push_back(button->GetCurrentChoice());
    }
    // The order is 5, 1, 2, 3, 4. Choice 2 is skipped because it only holds a submenu and 4
    // because it is disabled, so the fourth step wraps around to 5.
    EXPECT_THAT(visited, ElementsAre(5, 1, 3, 5));
    EXPECT_EQ(told, visited);
    // Choice 5 is the first one, and without wrapping there is nothing before it.
    button->SelectPrevChoice(false);
    EXPECT_EQ(button->GetCurrentChoice(), 5) << "without wrapping around";

    Play({Move(210, 10)});
    Click(210, 10);
    ClickItem(*MenuObject::OpenMenu(), 1);
    EXPECT_EQ(button->GetCurrentChoice(), 1);
    EXPECT_TRUE(button->FindFX(STATE_NORMAL)->GetText().EndsWith(u"One"));
    EXPECT_TRUE(button->SelectChoice(3));
    EXPECT_EQ(button->FindFX(STATE_NORMAL)->GetText(), WString("3"));
}
