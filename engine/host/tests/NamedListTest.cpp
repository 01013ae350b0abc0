/*
 * Drives a small list through 3000 random edits and, after each one, holds two of its answers
 * against plain loops over the same items. The generator starts from a fixed seed, so a failing
 * step shows up again at the same number on the next run.
 */
#include "engine/host/NamedList.h"

#include "engine/host/UniqueName.h"

#include <gtest/gtest.h>

#include <random>

namespace ambrel {
namespace {

struct Thing : Named {
    explicit Thing(const WString& name) : Named(name) {}
};

/// Adds, removes and renames items at random, and compares Find with a linear search.
TEST(NamedList, FindsWhatASearchWouldFind) {
    NamedList<Thing> list;
    std::minstd_rand random(1);
    const auto someName = [&random] {
        WString name = "A";
        // Gives A, A01 and so on up to A11. That is twelve names for up to fifteen items, so
        // duplicates come up and Find has to return the first of them.
        for (uint32_t steps = random() % 12; steps > 0; --steps) MakeUniqueName(name);
        return name;
    };
    const auto search = [&list](const WString& name) {
        const auto found = std::ranges::find_if(
            list.All(), [&name](const std::unique_ptr<Thing>& thing) { return thing->Name() == name; });
        return found == list.All().end() ? nullptr : found->get();
    };
    for (int step = 0; step < 3000; ++step) {
        const int count = list.Count(), place = count ? static_cast<int>(random() % count) : 0;
        // With fewer than four items it always inserts, so the other two branches have an item at
        // place.
        if (count < 4 || (count < 15 && random() % 3 == 0))
            list.Insert(place, std::make_unique<Thing>(someName()));
        else if (random() % 3 == 0)
            list.Take(place)->SetName("A"); // Renaming an item that was removed must not affect the list.
        else
            list.All()[place]->SetName(someName());

        const WString name = someName();
        ASSERT_EQ(list.Find(name), search(name)) << step;
        WString free = name;
        while (search(free)) MakeUniqueName(free);
        ASSERT_EQ(list.UnusedName(name), free) << step;
    }
}

} // namespace
} // namespace ambrel
