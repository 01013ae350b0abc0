#include "engine/display/Bitmap.h"
#include "engine/gui/base/GuiState.h"
#include "platform/desktop/ScriptedDesktop.h"
#include "platform/files/Paths.h"
#include "samples/gallery/Gallery.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>
#include <string>
#include <unistd.h>

void AddProgramResources();

using namespace ambrel;
namespace fs = std::filesystem;

namespace {

constexpr int Block = 8;
constexpr int Columns = Gallery::Width / Block, Rows = Gallery::Height / Block;

WString NameOf(const fs::path& file) {
    return platform::StoredPath(file.string());
}

/// Reduces a page to a small picture in which each pixel is the average colour of a block. This shows the
/// layout, but hardly depends on the version of the fonts.
void Shrink(const fs::path& page, Bitmap& small) {
    Bitmap whole;
    ASSERT_TRUE(whole.Create({.width = Gallery::Width, .height = Gallery::Height, .depth = 32}));
    ASSERT_TRUE(whole.Load(NameOf(page), true)) << page;
    ASSERT_TRUE(small.Create({.width = Columns, .height = Rows, .depth = 32}));
    small.CopyConverted(whole, {}, {}, true);
}

/// Returns the number of blocks that look different.
int CountDifferences(Bitmap& a, Bitmap& b) {
    constexpr int tolerance = 24;
    const BitmapLock lockA(a), lockB(b);
    int count = 0;
    for (int y = 0; y < Rows; ++y) {
        for (int x = 0; x < Columns; ++x) {
            const Colour one = a.GetPixelColour(x, y), other = b.GetPixelColour(x, y);
            count += std::abs(one.Red() - other.Red()) > tolerance ||
                     std::abs(one.Green() - other.Green()) > tolerance ||
                     std::abs(one.Blue() - other.Blue()) > tolerance;
        }
    }
    return count;
}

class GalleryPages : public testing::Test {
protected:
    GalleryPages() { AddProgramResources(); }
    ~GalleryPages() override { GuiState::Reset(); }

    platform::ManualClock clock;
    const platform::ClockInUse clockInUse{clock};
    platform::ScriptedDesktop desktop;
    const platform::DesktopInUse desktopInUse{desktop};
};

} // namespace

TEST_F(GalleryPages, AreAllTurnedByTheKeys) {
    using platform::Event;
    Gallery gallery;
    const auto press = [this](int second, int key) {
        desktop.ScriptAt(std::chrono::seconds(second), Event::Key(platform::EventKind::KeyDown, key));
    };
    const int count = static_cast<int>(Gallery::PageCount());
    for (int i = 0; i < count; ++i) press(10 + i, platform::key::PageDown);
    press(10 + count, platform::key::PageUp);
    press(11 + count, platform::key::PageDown);
    Event close;
    close.kind = platform::EventKind::CloseRequest;
    desktop.ScriptAt(std::chrono::seconds(20 + count), close);
    gallery.Run();
    EXPECT_EQ(gallery.PageNumber(), 0u) << "after the last page, the first one follows";
}

/// Compares the pages with saved pictures. If AMBREL_NEW_PICTURES is set, replaces those that look different
/// instead.
TEST_F(GalleryPages, LookAsTheyDid) {
    const fs::path folder = fs::temp_directory_path() / ("gallery-test" + std::to_string(getpid()));
    const fs::path known = AMBREL_SOURCE "/samples/gallery/tests/pictures";
    fs::remove_all(folder);
    EXPECT_GT(Gallery().SavePagePictures(folder.string()), 0);

    for (const auto& entry : fs::directory_iterator(folder)) {
        const fs::path expected = known / entry.path().filename();
        Bitmap now, before;
        Shrink(entry.path(), now);
        ASSERT_TRUE(before.Create({.width = Columns, .height = Rows, .depth = 32}));
        const bool isKnown = before.Load(NameOf(expected), true);
        if (std::getenv("AMBREL_NEW_PICTURES")) {
            if (isKnown && CountDifferences(now, before) == 0) continue;
            WString name = NameOf(expected);
            ASSERT_TRUE(now.Save(name));
            continue;
        }
        ASSERT_TRUE(isKnown) << "no picture yet; run with AMBREL_NEW_PICTURES=1";
        constexpr int few = 20;
        EXPECT_LE(CountDifferences(now, before), few) << "compare " << entry.path() << " with " << expected;
    }
    if (!HasFailure()) fs::remove_all(folder);
}
