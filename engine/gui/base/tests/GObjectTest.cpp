#include "engine/gui/base/tests/GuiFixture.h"

#include "engine/gui/base/input/MouseTracking.h"

#include <gmock/gmock.h>

namespace ambrel {

using ::testing::ElementsAre;

class GObjectTest : public GuiFixture {
protected:
    GuiPtr<> Child(TagList tags = {}) { return NewObject<GObject>(&root, tags); }
};

TEST_F(GObjectTest, ChildrenLieInTheOrderOfTheirDepth) {
    const auto first = Child(), second = Child(), third = Child({tag::Z(0)}), deep = Child({tag::Z(5)});
    EXPECT_EQ(first->GetZ(), 22);
    EXPECT_EQ(second->GetZ(), 24);
    EXPECT_EQ(third->GetZ(), 26);
    EXPECT_THAT(root.GetChildren(), ElementsAre(deep.get(), first.get(), second.get(), third.get()));

    // Depths that differ by less than the tolerance count as equal. The older object is behind the other.
    const auto a = Child({tag::Z(30.000000001)}), b = Child({tag::Z(30)});
    EXPECT_THAT(root.GetChildren(),
                ElementsAre(deep.get(), first.get(), second.get(), third.get(), a.get(), b.get()));
    first->SetPosition(COORD_UNSET, COORD_UNSET, 1);
    EXPECT_EQ(root.GetChildren().front(), first.get());
}

TEST_F(GObjectTest, LivesOnWithoutItsParent) {
    GObject child, grandchild;
    GuiRef<> handle;
    {
        GObject parent;
        parent.Create(&root);
        child.Create(&parent);
        grandchild.Create(&child);
        EXPECT_EQ(grandchild.GetAncestorWithBitmap(), &root);
        handle = &parent;
        GOver = &parent;
    }
    EXPECT_FALSE(handle);
    EXPECT_FALSE(GOver);
    EXPECT_EQ(child.GetParent(), nullptr);
    EXPECT_TRUE(root.GetChildren().empty());
    child.SetParent(&root);
    EXPECT_THAT(root.GetChildren(), ElementsAre(&child));
    child.Uninitialise();
    child.Uninitialise();
    EXPECT_EQ(grandchild.GetParent(), nullptr);
}

TEST_F(GObjectTest, DescendsFromParentsHostsAndDelegates) {
    GObject parent, child, host, stranger;
    parent.Create(&root);
    child.Create(&parent);
    host.Create(&root);
    EXPECT_TRUE(child.IsDescendantOf(&root));
    EXPECT_FALSE(child.IsDescendantOf(&child));
    EXPECT_FALSE(child.IsDescendantOf(&stranger));
    parent.SetMessageReceiver(&stranger);
    EXPECT_TRUE(child.IsDescendantOf(&stranger));
    child.SetHost(&host);
    EXPECT_FALSE(child.IsDescendantOf(&parent));
    // Two objects that are displayed on each other must not cause an endless loop.
    host.SetHost(&child);
    EXPECT_FALSE(child.IsDescendantOf(&parent));
}

TEST_F(GObjectTest, FallsBackToTheNextBestLook) {
    GObject object;
    EXPECT_EQ(object.GetFX(STATE_SELECTED), nullptr);
    object.SetFX(STATE_NORMAL, FX());
    EXPECT_EQ(object.GetFX(STATE_SELECTED), object.FindFX(STATE_NORMAL));
    object.SetFX(STATE_HIGHLIGHTED, FX());
    EXPECT_EQ(object.GetFX(STATE_SELECTED), object.FindFX(STATE_HIGHLIGHTED));
    EXPECT_EQ(object.GetFX(STATE_DISABLED), object.FindFX(STATE_NORMAL));
}

// --- Options ---

struct Listener : GObject {
    void ParseTag(const TagItem& item) override { seen.push_back(item.id); }
    std::vector<int> seen;
};

TEST_F(GObjectTest, AppliesOptionsInTheirOrder) {
    const auto shared = std::make_shared<const TagList>(TagList{tag::Y(7), tag::X(2)});
    const auto object = NewObject<Listener>(
        &root,
        {tag::X(1), tag::Include(shared), tag::Text(u"a"), tag::Text(u""), {12345, 1}, tag::Topmost(false)});
    EXPECT_THAT(object->seen, ElementsAre(13, 208, 17, 13, 45, 45, 12345, 34));
    EXPECT_EQ(object->GetX(), 2);
    EXPECT_EQ(object->GetY(), 7);
    EXPECT_TRUE(object->GetText().IsEmpty());
    EXPECT_FALSE(object->TestFlags(FLAG_TOPMOST));

    const auto next = Child({tag::Id(77)}), last = Child();
    EXPECT_EQ(next->GetId(), 77);
    EXPECT_EQ(last->GetId(), object->GetId() + 1);
}

TEST_F(GObjectTest, OptionsChangeTheLooksThatExistThen) {
    struct TwoLooks : GObject {
        TwoLooks() { SetFX(STATE_SELECTED, FX()); }
    };
    const auto object = NewObject<TwoLooks>(&root, {tag::SourceKey(255, 0, 256 + 9), tag::UseSourceKey(1)});
    for (const int state : {STATE_NORMAL, STATE_SELECTED}) {
        EXPECT_EQ(object->FindFX(state)->GetSrcKey(), Colour(255, 0, 9));
        EXPECT_TRUE(object->FindFX(state)->TestFXFlag(LOOK_SRCKEY));
    }
    EXPECT_EQ(object->FindFX(STATE_HIGHLIGHTED), nullptr);
}

TEST_F(GObjectTest, DisabledAtCreationIgnoresMessages) {
    const auto object = Child({tag::Disabled(true), tag::Vertical(false)});
    EXPECT_EQ(object->GetState(), STATE_DISABLED);
    EXPECT_FALSE(object->TestFlags(FLAG_DISABLED));
    EXPECT_TRUE(object->TestFlags(FLAG_HORIZONTAL));
    EXPECT_FALSE(object->TestFlags(FLAG_VERTICAL));
    int calls = 0;
    object->AddMessHandler(
        [](GObject*, GObject*, int, MessParam, MessParam, void* n) { ++*static_cast<int*>(n); }, &calls);
    object->SendMess(nullptr, MSG_PRESSED);
    EXPECT_EQ(calls, 0);
    object->Enable();
    object->SendMess(nullptr, MSG_PRESSED);
    EXPECT_EQ(calls, 1);
}

// --- Messages ---

std::string heard;
void HookA(GObject*, GObject*, int, MessParam p1, MessParam, void* value) {
    heard += "A" + std::to_string(p1) + std::to_string(reinterpret_cast<intptr_t>(value)) + " ";
}
void HookB(GObject* object, GObject*, int, MessParam, MessParam, void*) {
    heard += "B ";
    object->RemoveMessHandler(HookA);
}
void HookDelete(GObject* object, GObject*, int, MessParam, MessParam, void*) {
    heard += "D ";
    delete object;
}

TEST_F(GObjectTest, CallsHooksInTheOrderOfAttachment) {
    GObject object;
    heard.clear();
    object.AddMessHandler(HookA, reinterpret_cast<void*>(1));
    object.AddMessHandler(HookB);
    object.AddMessHandler(HookA, reinterpret_cast<void*>(2));
    // Handler B removes handler A before A is called.
    object.SendMess(nullptr, MSG_USER, 5);
    EXPECT_EQ(heard, "B ");
    object.AddMessHandler(HookA, reinterpret_cast<void*>(3));
    object.RemoveMessHandler(HookB);
    object.RemoveMessHandler(HookB);
    object.SendMess(nullptr, MSG_USER, 6);
    EXPECT_EQ(heard, "B A63 ");
}

TEST_F(GObjectTest, SurvivesItsDeletionInAHook) {
    heard.clear();
    auto* object = new GObject;
    object->Create(&root);
    object->AddMessHandler(HookDelete);
    object->AddMessHandler(HookA);
    object->SendMess(object, MSG_USER);
    EXPECT_EQ(heard, "D ");
    EXPECT_TRUE(root.GetChildren().empty());
}

TEST_F(GObjectTest, FollowsDelegatesToTheEnd) {
    GObject a, b, c;
    EXPECT_EQ(a.FinalDelegate(), &a);
    a.Create(&root, {tag::Delegate(&b)});
    b.Create(&root, {tag::Delegate(&c)});
    c.Create(&root);
    EXPECT_EQ(a.FinalDelegate(), &c);
    c.SetMessageReceiver(&b);
    // Two objects that pass their messages to each other must not cause an endless loop.
    a.FinalDelegate();
}

TEST(MessageNames, MatchTheirNumbers) {
    EXPECT_STREQ(MessageName(MSG_HOTKEY), "MSG_HOTKEY");
    EXPECT_EQ(MSG_HOTKEY, 52);
    EXPECT_EQ(MSG_SCREENREMADE, 70);
    EXPECT_EQ(MSG_LOCAL, 79);
    EXPECT_STREQ(MessageName(80), "MSG_?");
}

} // namespace ambrel
