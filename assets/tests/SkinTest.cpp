#include "engine/display/Bank.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/host/files/Folders.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/host/settings/Registry.h"
#include "engine/host/tests/TempFolder.h"

namespace ambrel {

namespace {

class SkinTest : public TempFolder {
protected:
    SkinTest() {
        SetHostProfile(FullPlayerProfile);
        ProgramFolders().runPath = platform::StoredPath(AMBREL_SUITE "/");
        MakeRegistryRoot(MakerKey);
    }
    ~SkinTest() override { SetHostProfile(EditorProfile); }

    const WString skin = "Skins/Forest";
};

TEST_F(SkinTest, ReplacesPicturesAndLooks) {
    ASSERT_TRUE(SetRegistryValue("Skins", skin));
    const Bank* menus = LoadSkinBank("MenuBank.png");
    ASSERT_TRUE(menus);
    EXPECT_EQ(menus->GetName(), ProgramFolders().runPath + skin + "\\MenuBank.png");
    EXPECT_EQ(menus->GetItemWidth(0, 0), 64);
    EXPECT_TRUE(FindSkinFile("MenuItemBank.png").IsEmpty())
        << "files that the skin does not contain come from the program";

    Preferences().SetDefaults();
    ASSERT_TRUE(RunStyleScripts());
    SetDefaultGUI();
    EXPECT_EQ(GetDefaultStyle(style::Button)->GetBackColour(), Colour(46, 107, 78));
    EXPECT_EQ(GetDefaultStyle(style::Button)->GetForeColour(), Colour(255, 255, 255))
        << "not named by the skin";
}

TEST_F(SkinTest, IsNotAskedForByPlayersWithoutSkins) {
    ASSERT_TRUE(SetRegistryValue("Skins", skin));
    SetHostProfile(SmallPlayerProfile);
    EXPECT_TRUE(FindSkinFile("MenuBank.png").IsEmpty());
}

} // namespace

} // namespace ambrel
