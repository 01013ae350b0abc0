/*
 * Stresses the GUI with random actions that can be repeated, because the choices are drawn from
 * one seeded generator. Live seeds it and runs 1500 steps of Act; at one step in ten it also runs
 * a main loop pass, draws the screen and stores a checksum of the picture. Messages, timers and
 * hooks lead back into Act through React, so an action can start further actions while it is still
 * at work. The shared depth counter limits this nesting and tells Destroy whether an object may be
 * deleted directly.
 */
#include "engine/gui/base/tests/GuiTest.h"

#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/input/KeyFocus.h"

#include <random>
#include <set>

namespace ambrel {

/// Creates, moves and deletes objects at random, even within their own messages, handlers, timers and nested
/// passes. Finds invalid memory accesses when run with the sanitizer. The displayed pictures must be the same
/// in each run.
class RandomLife : public GuiTest {
public:
    // GoogleTest leaves TestBody pure virtual, so without this the test below could not create
    // RandomLife objects itself.
    void TestBody() override {}

    struct Being : GObject {
        explicit Being(RandomLife& life) : life(life) {}
        void OnMess(GObject*, int message, MessParam, MessParam, MessParam) override { life.React(message); }
        void TimerProc() override { life.React(MSG_TIMER); }
        RandomLife& life;
    };

    int Dice(int sides) { return static_cast<int>(random() % sides); }
    Being* Any() { return beings.empty() ? nullptr : beings[Dice(static_cast<int>(beings.size()))].get(); }

    static void Hook(GObject*, GObject*, int message, MessParam, MessParam, void* life) {
        static_cast<RandomLife*>(life)->React(message);
    }

    void React(int message) {
        // Reacts to one message in four, as Dice(4) gives 0 to 3 and only 0 goes on. From depth 3
        // on nothing happens, which ends the recursion.
        if (depth >= 3 || message == MSG_MOUSEEXIT || Dice(4)) return;
        ++depth;
        Act();
        --depth;
    }

    void Create() {
        if (beings.size() > 150) return;
        GuiPtr<Being> being(new Being(*this));
        const int width = 5 + Dice(80), height = 5 + Dice(60);
        if (Dice(3)) {
            auto bitmap = std::make_shared<Bitmap>();
            bitmap->Create({.width = width, .height = height});
            bitmap->FillRect(Rect(0, 0, width, height), Colour(Dice(256), Dice(256), Dice(256)));
            being->SetBitmap(bitmap);
        }
        GObject* parent = Dice(3) ? Any() : nullptr;
        TagList tags{tag::X(Dice(500)),          tag::Y(Dice(400)),           tag::Width(width),
                     tag::Height(height),        tag::Alpha(Dice(256)),       tag::Shadow(Dice(2)),
                     tag::Hidden(Dice(10) == 0), tag::Disabled(Dice(10) == 0)};
        if (GObject* anchor = Any(); anchor && !Dice(3)) {
            tags.Add(tag::Align(align::X(static_cast<Edge>(Dice(3)), static_cast<Edge>(Dice(3))), anchor));
        }
        if (GObject* delegate = Any(); delegate && !Dice(5)) tags.Add(tag::Delegate(delegate));
        if (!Dice(5)) tags.Add(tag::HotKey(static_cast<char16_t>(u'a' + Dice(26))));
        being->Create(parent, tags);
        if (!Dice(4)) being->AddMessHandler(Hook, this);
        if (!Dice(6)) being->GetOrCreateTimer().Start(20 + Dice(50));
        if (!Dice(6)) AddMessageListener(being.get(), MSG_MOUSEMOVE);
        if (!Dice(6)) SetKeyboardFocus(being.get());
        // Added last, so that actions set off by the calls above can neither pick this object
        // through Any nor take it out in Destroy.
        beings.push_back(std::move(being));
    }

    void Destroy() {
        if (beings.size() < 60) return;
        const auto at = beings.begin() + Dice(static_cast<int>(beings.size()));
        // Taken out of the list before it dies, so that reactions to its deletion find neither it
        // nor an empty pointer there.
        GuiPtr<Being> gone = std::move(*at);
        beings.erase(at);
        // Outside of all message handlers, objects may be deleted directly.
        if (!depth && Dice(2)) delete gone.release();
    }

    void Act() {
        GObject* one = Any();
        GObject* other = Any();
        // An empty list leads to case 0, which creates an object. From case 5 on, both pointers
        // are set, but they may be equal.
        switch (one ? Dice(15) : 0) {
        case 0:
        case 1:
        case 2: return Create();
        case 3:
        case 4: return Destroy();
        case 5: return one->SetPosition(Dice(500), Dice(400), Dice(5) ? COORD_UNSET : Dice(100));
        case 6:
            return one->Resize(
                {COORD_UNSET, COORD_UNSET, COORD_UNSET, 5.0 + Dice(90), 5.0 + Dice(90), COORD_UNSET});
        case 7: return one->Hide();
        case 8: return one->Show();
        case 9: return one->SendMess(other, MSG_USER);
        case 10: return PostGUIMessage(one, other, MSG_USER);
        case 11:
            // A parent below its own child would close the tree to a ring.
            if (one != other && !other->IsDescendantOf(one)) one->SetParent(other);
            return;
        case 12: return one->GetState() == STATE_DISABLED ? one->Enable() : one->Disable();
        case 13: return Dice(2) ? RegisterGObject(one) : UnregisterGObject(one);
        case 14: {
            const ModalLoop modal;
            if (depth < 3) Passes(1 + Dice(4));
            return;
        }
        }
    }

    void Passes(int count) {
        // Counts as a level of nesting, so Destroy does not delete objects directly while a main
        // loop pass is running.
        ++depth;
        for (int i = 0; i < count; ++i) {
            clock.Advance(std::chrono::milliseconds(16));
            desktop.Script(Event::Pointer(EventKind::PointerMove, {Dice(640), Dice(480)}));
            MainLoopPass();
        }
        --depth;
    }

    uint32_t Fingerprint() {
        Bitmap& picture = *screen->GetBitmap();
        const BitmapLock lock(picture);
        uint32_t sum = 2166136261u;
        for (int y = 0; y < picture.GetHeight(); y += 3) {
            // Samples every third pixel of every third row. The order of the pixels counts, and
            // the unsigned product may wrap.
            for (int x = 0; x < picture.GetWidth(); x += 3) sum = (sum ^ picture.GetPixel(x, y)) * 16777619u;
        }
        return sum;
    }

    std::vector<uint32_t> Live(int seed) {
        random.seed(seed);
        const size_t before = GObject::All().size();
        std::vector<uint32_t> pictures;
        for (int step = 0; step < 1500; ++step) {
            Act();
            if (step % 10) continue;
            Passes(1);
            screen->Invalidate();
            vscreen.Draw();
            pictures.push_back(Fingerprint());
        }
        // With this depth, objects no longer react to messages.
        depth = 3;
        beings.clear();
        Settle();
        EXPECT_EQ(GObject::All().size(), before);
        return pictures;
    }

    std::mt19937 random;
    std::vector<GuiPtr<Being>> beings;
    int depth = 0;
};

TEST(RandomLifeTest, LeavesNoTraceAndPaintsTheSamePictures) {
    Preferences().SetDefaults();
    for (const int seed : {1, 2, 3}) {
        // Each run needs a fresh object, since Live leaves depth at 3.
        const auto pictures = RandomLife().Live(seed);
        EXPECT_EQ(pictures, RandomLife().Live(seed)) << seed;
        // A run yields 150 pictures, one per ten steps, of which more than 75 must differ. A
        // screen that stays blank would fail here.
        EXPECT_GT(std::set<uint32_t>(pictures.begin(), pictures.end()).size(), pictures.size() / 2);
    }
}

} // namespace ambrel
