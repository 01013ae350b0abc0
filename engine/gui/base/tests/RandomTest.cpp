/*
 * Drives TestBox objects through 3000 random steps per run, including nested main loops and steps
 * started from their own message handlers. Step picks the action, Add supplies the boxes, and Run
 * takes one picture at the end. As the generator is seeded, a second run must give the same
 * pixels, provided that state outside the boxes, such as the mouse, is reset in between.
 */
#include "engine/gui/base/tests/GuiTest.h"

#include "engine/gui/base/ObjectTimer.h"

#include <random>

using namespace ambrel;
using namespace std::chrono_literals;

namespace {

/// Does anything at any time, also from inside its own handlers.
class RandomTest : public GuiTest {
protected:
    // Clears the boxes while this object is still whole, because their onMessage handlers call
    // back into it.
    ~RandomTest() override { boxes.clear(); }

    int Random(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }
    TestBox* Any() { return boxes.empty() ? nullptr : boxes[Random(static_cast<int>(boxes.size()))].get(); }

    void Step() {
        TestBox* box = Any();
        // Below 50 boxes the only action is to add one, so in the other cases box is set and
        // Random does not get a limit of 0.
        const int action = boxes.size() < 50 ? 0 : Random(14);
        switch (action) {
        case 0:
        case 1: Add(); break;
        case 2: box->Resize(Rect(Random(600), Random(400), Random(200), Random(200))); break;
        case 3: box->SetPosition(Random(600), Random(400), Random(100)); break;
        case 4: box->Hide(); break;
        case 5: box->Show(); break;
        case 6: PostGUIMessage(box, Any(), MSG_USER); break;
        case 7: SendGUIMessage(box, Any(), MSG_USER); break;
        case 8: boxes.erase(boxes.begin() + Random(static_cast<int>(boxes.size()))); break;
        case 9:
            if (TestBox* parent = Any(); parent != box && !parent->IsDescendantOf(box))
                box->SetParent(parent);
            break;
        case 10: box->Timer().Start(1 + Random(200)); break;
        case 11: desktop.Script(Event::Pointer(EventKind::PointerMove, {Random(640), Random(480)})); break;
        // At depth 3 a single pass takes the place of another loop, or the nesting could go on
        // without end.
        case 12: depth < 3 ? RunLoop() : MainLoopPass(); break;
        case 13: Random(2) ? RegisterGObject(box) : UnregisterGObject(box); break;
        }
    }

    void Add() {
        GuiPtr<TestBox> box(new TestBox(Colour(Random(256), Random(256), Random(256))));
        TestBox* parent = Random(3) ? Any() : nullptr;
        box->Create(parent, {tag::X(Random(400)), tag::Y(Random(300)), tag::Width(Random(200)),
                             tag::Height(Random(200))});
        if (Random(4) == 0)
            if (TestBox* anchor = Any()) box->SetDelegate(anchor);
        // One MSG_USER in four starts another step, which may even erase the box that is handling
        // the message.
        box->onMessage = [this](int message) {
            if (message == MSG_USER && Random(4) == 0) Step();
        };
        boxes.push_back(std::move(box));
    }

    void RunLoop() {
        const ModalLoop loop;
        ++depth;
        for (int i = Random(4); i >= 0; --i) {
            Step();
            MainLoopPass();
        }
        --depth;
    }

    std::vector<uint32_t> Run(unsigned seed) {
        random.seed(seed);
        for (int i = 0; i < 3000; ++i) {
            Step();
            if (i % 10 == 0) MainLoopPass();
        }
        ExclusiveObjects.clear();
        screen->Invalidate();
        Settle();
        std::vector<uint32_t> picture = desktop.PictureOf(*screen->Window()).pixels;
        boxes.clear();
        Settle();
        return picture;
    }

    std::minstd_rand random;
    std::vector<GuiPtr<TestBox>> boxes;
    int depth = 0;
};

} // namespace

TEST_F(RandomTest, ObjectsSurviveEverythingAndPicturesRepeat) {
    const size_t before = GObject::All().size();
    for (const unsigned seed : {1u, 2u, 3u}) {
        const std::vector<uint32_t> first = Run(seed);
        // Both outlive a run and would carry the pointer state of the first run into the second.
        mouse = {};
        GOver = nullptr;
        EXPECT_EQ(first, Run(seed)) << seed;
        mouse = {};
        GOver = nullptr;
    }
    EXPECT_EQ(GObject::All().size(), before);
}
