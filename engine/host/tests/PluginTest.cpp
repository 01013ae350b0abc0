/*
 * Loads a real plugin library and binds it through three interface types that differ in the name
 * or version they demand. The outcome is read from GetState, and Get gives null where the version
 * is too old.
 */
#include "engine/host/plugins/Plugin.h"

#include "engine/host/files/Files.h"
#include "engine/host/tests/TestPlugin.h"

#include <gtest/gtest.h>

namespace ambrel {

namespace {

// Asks for slightly more than the 2.26 that the plugin reports, so the library is found but counts
// as obsolete.
struct Newer : TestInterface {
    static constexpr double LeastVersion = 2.27;
};
struct Other : TestInterface {
    static constexpr char PluginName[] = "test";
};

} // namespace

TEST(Plugin, BindsTheRightInterfaceOfTheRightVersion) {
    const WString file = StoredPath(AMBREL_TEST_PLUGINS) + "\\TestPlugin.dll";
    const Plugin<TestInterface> plugin(file);
    ASSERT_EQ(plugin.GetState(), Plugin<TestInterface>::State::Ready) << plugin.Error();
    EXPECT_NEAR(plugin.Get()->GetVersion(), 2.26, 1e-6);
    EXPECT_EQ(Plugin<Newer>(file).GetState(), Plugin<Newer>::State::Obsolete);
    EXPECT_EQ(Plugin<Newer>(file).Get(), nullptr);
    EXPECT_EQ(Plugin<Other>(file).GetState(), Plugin<Other>::State::NoInterface);
    const Plugin<TestInterface> missing("none.dll");
    EXPECT_EQ(missing.GetState(), Plugin<TestInterface>::State::Missing);
    EXPECT_FALSE(missing.Error().empty());
}

} // namespace ambrel
