/*
 * Drives the editor's context menu with scripted mouse clicks and checks which entries it offers
 * and what choosing them changes in the editor. Each test starts with one selected button on a new
 * scene. A helper puts its own client handler in front of the application's, so it can watch for
 * menus on every main loop pass and click through them. The tests then compare the entries of the
 * last menu, or look at the selection, path, bars and text afterwards.
 */
#include "editor/shell/ContextMenu.h"

#include "editor/bars/PropertyBars.h"
#include "editor/shell/Desk.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/controls/menus/MenuObject.h"

namespace ambrel {
namespace {

using testing::ElementsAre;

class ContextMenuTest : public EditorTest {
protected:
    ContextMenuTest() {
        Start();
        EditNewScene(u"Scene");
        editor().view->SetOffset({0, -100, 0});
        actor = &AddButton({100, 100, 80, 40});
        editor().selection->EditActor(actor);
    }

    using Texts = std::vector<std::string>;

    // Labels are compared without their format codes. An item without a button yields an empty
    // string, so it can't match a named entry.
    static std::string TextOf(const MenuItem& item) {
        return item.button ? StripFormatCodes(item.button->GetText()).ToUtf8() : "";
    }

    /// Opens the context menu, chooses the entries in `way` one after the other, and returns the entries of
    /// the last menu.
    Texts Choose(int point, Texts way) {
        struct Author : ClientHandler {
            std::function<void()> look;
            ClientHandler* program;
            // Looks for a menu first, then forwards to the application so that its own loop work
            // still happens.
            bool RunMainLoopPass() override {
                look();
                return program->RunMainLoopPass();
            }
        } author;
        author.program = app.get();
        Texts seen;
        MenuObject* last = nullptr;
        size_t step = 0;
        author.look = [&] {
            MenuObject* menu = MenuObject::OpenMenu();
            // An open menu is seen on many passes. Comparing it with the last one handled makes
            // each menu use up just one step of the way.
            if (!menu || menu == last) return;
            last = menu;
            seen.clear();
            for (const auto& item : menu->GetItems())
                if (item->button) seen.push_back(TextOf(*item));
            // With way {"Tools"}, the first menu has step 0 and gets a click on Tools. The submenu
            // then finds step 1 equal to the size, so its entries stay in seen and everything
            // closes.
            if (step == way.size()) return MenuObject::CloseAll();
            const auto item = std::ranges::find(menu->GetItems(), way[step++],
                                                [](const auto& each) { return TextOf(*each); });
            if (item == menu->GetItems().end()) {
                ADD_FAILURE() << "there is no " << way[step - 1];
                return MenuObject::CloseAll();
            }
            PressAndRelease(*(*item)->button);
        };
        SetClientHandler(&author);
        // The menu is opened from a deferred call, when the watching handler is already installed.
        QueueDeferredCall([this, point] { ShowContextMenu(editor(), point); });
        Pass(5);
        // The handler lives on this stack frame, so the application's must be back in place before
        // returning.
        SetClientHandler(app.get());
        return seen;
    }
    void PressAndRelease(const GObject& object) {
        using platform::Event;
        using platform::EventKind;
        // Aims 20 right of and 5 below the button's top left corner, so a button must be larger
        // than that to be hit.
        const platform::Point at{static_cast<int>(object.ScreenX()) + 20,
                                 static_cast<int>(object.ScreenY()) + 5};
        desktop.Script({Event::Pointer(EventKind::PointerMove, at),
                        Event::Pointer(EventKind::PointerDown, at, PointerButton::Left),
                        Event::Pointer(EventKind::PointerUp, at, PointerButton::Left)});
    }

    Actor* actor;
};

TEST_F(ContextMenuTest, OffersWhatSuitsTheSelection) {
    EXPECT_THAT(Choose(1, {}), ElementsAre("Preview", "Play", "New", "Events", "Script Events", "Paths",
                                           "Edit", "View", "Properties", "Tools"));
    // Point -1 drops Events, Script Events, Paths and Tools, though the button is still selected.
    EXPECT_THAT(Choose(-1, {}), ElementsAre("Preview", "Play", "New", "Edit", "View", "Properties"));
    EXPECT_THAT(Choose(1, {"Tools"}), ElementsAre("Save Button as Image...", "Convert to Image Actor...",
                                                  "Clone as Image Actor..."));
    editor().selection->EditActor(nullptr);
    EXPECT_THAT(Choose(-1, {"Properties"}), ElementsAre("Presentation Properties", "Scene Properties"));
}

TEST_F(ContextMenuTest, DoesWhatIsChosen) {
    Choose(1, {"View", "Hide ToolBars"});
    EXPECT_FALSE(editor().desk->guiShown);
    Choose(1, {"Properties", "Size and Position..."});
    // Choosing a property page must also bring back the interface hidden by the step before.
    EXPECT_TRUE(editor().desk->guiShown);
    EXPECT_TRUE(editor().bars->IsPageOpen(Page::Size));
    Choose(1, {"Events", "Mouse Event"});
    EXPECT_TRUE(editor().bars->IsPageOpen(Page::Actions));
    AddButton({300, 100, 80, 40});
    Choose(1, {"Edit", "Select All"});
    EXPECT_EQ(editor().selection->editActors.size(), 2u);
}

TEST_F(ContextMenuTest, EditsThePath) {
    StepPath& path = *actor->FirstPath();
    EXPECT_THAT(Choose(2, {"Paths"}), testing::Contains("Add Segment (After)"));
    editor().selection->EditActorPathClicked(1, 0);
    EXPECT_THAT(Choose(1, {"Paths"}),
                ElementsAre("Reverse", "Snapshot Point", "Split Segment", "Edit Tweens...", "Tweens"));
    Choose(1, {"Paths", "Split Segment"});
    // Stops the test on a wrong count, because the lines below read point 2.
    ASSERT_EQ(path.PointCount(), 5);
    EXPECT_EQ(editor().selection->Current().GetEditPointIndex(), 2);
    EXPECT_THAT(Choose(2, {"Paths"}), testing::Contains("Delete Point"));

    const uint32_t before = path.GetPointEvent(2)->keyed;
    Choose(2, {"Paths", "Tweens", "Alpha"});
    // The xor expects the Alpha bit to flip, whether it was set or clear before, and the other
    // bits to stay as they were.
    EXPECT_EQ(path.GetPointEvent(2)->keyed, before ^ property::Alpha);
    Choose(2, {"Paths", "Snapshot Point"});
    EXPECT_EQ(actor->GetSnapshotPathPoint(), 2);
}

TEST_F(ContextMenuTest, ATextThatIsEditedHasItsOwnCommands) {
    Actor& text = *editor().currentChapter->AddActor(ActorTypeCode::Text, u"Lake");
    editor().selection->EditActor(&text);
    EXPECT_THAT(Choose(1, {"Edit"}), ElementsAre("Cut Actor", "Copy Actor", "Delete Actor", "Paste Actor",
                                                 "Edit Text", "Select All", "Select None"));
    Choose(1, {"Edit", "Edit Text"});
    const TextObject& object = *static_cast<TextActor&>(text).GetTextObject();
    EXPECT_TRUE(object.IsEditing());
    // Select All Text and Delete Text are chosen only once editing has begun, and the deletion
    // relies on the selection made here.
    Choose(1, {"Edit", "Select All Text"});
    EXPECT_TRUE(object.GetEditor().HasSelection());
    Choose(1, {"Edit", "Delete Text"});
    EXPECT_EQ(object.GetText(), u"");
}

} // namespace
} // namespace ambrel
