/*
 * Covers preference files, the registry and the command line, which all end in text that users or
 * other programs may change too. A Settings object keeps the lines it has read and remembers what
 * was set since, so that writing merges those changes into the file as it is then. The fixture's
 * Value and Rewritten show the two sides, memory and disk. Options is global, so the test of
 * command lines empties it before each case and at the end.
 */
#include "engine/host/settings/Settings.h"

#include "engine/host/settings/PropertySet.h"
#include "engine/host/settings/Registry.h"
#include "engine/host/settings/StartOptions.h"
#include "engine/host/tests/TempFolder.h"
#include "tests/support/OtherUser.h"

#include <sys/stat.h>

namespace ambrel {

class SettingsTest : public TempFolder {
protected:
    WString Value(const WString& section, const WString& key) const {
        const WString* value = settings.FindItem(section, key);
        return value ? *value : "none";
    }
    // Writes to a.prf and returns the text without carriage returns. If that file exists, its
    // present contents take part in the result.
    std::string Rewritten() {
        EXPECT_TRUE(settings.WriteSettings(folder + "a.prf"));
        std::string text = Read("a.prf");
        std::erase(text, '\r');
        return text;
    }

    Settings settings;
};

TEST_F(SettingsTest, ReadsTheFormat) {
    Write("a.prf", "free=\"1\"\r\n  [One\r\nSpeed=\"15\"  // scroll speed\r\nName = \"x\"\r\n/ note=\"1\"\r\n"
                   "Open=\"never closed\r\nYes=\"YES\"\r\nOne=\"1\"\r\n");
    // The file is found although its name is written in capitals.
    ASSERT_TRUE(settings.ReadSettings(folder + "A.PRF"));
    EXPECT_EQ(Value("One", "sPEED"), "15");
    // FindItem ignores the case of letters in keys, but not in sections.
    EXPECT_EQ(Value("one", "Speed"), "none");
    EXPECT_EQ(Value("One", "Name"), "none");
    // The blank before the equals sign belongs to the key.
    EXPECT_EQ(Value("One", "Name "), "x");
    EXPECT_EQ(Value("One", "Open"), "never closed");
    EXPECT_EQ(Value("One", "free"), "none");
    bool flag = false;
    EXPECT_TRUE(settings.GetItemBool("One", "Yes", flag) && flag);
    // The item is found, so the call succeeds, but "1" does not count as true.
    EXPECT_TRUE(settings.GetItemBool("One", "One", flag) && !flag);
}

TEST_F(SettingsTest, ChangesOnlyWhatChanged) {
    Write("a.prf",
          "// mine\n[A]\nodd=  \"1\"   //x\n\n \nSpeed=\"15\"  // fast\n// end of A\n[B]\nb=\"1\"\n");
    ASSERT_TRUE(settings.ReadSettings(folder + "a.prf"));
    EXPECT_TRUE(settings.SetItemInt("A", "speed", 16));
    // Quotes become single quotes and the line break a blank, since either would end the value
    // early and [C] could start a section.
    EXPECT_TRUE(settings.SetItem("a", "New", "say \"hi\"\n[C]", "why", false));
    // In these calls, false at the end means that a missing key is added just when it brings a
    // comment, as the one above does. This one and the next leave no trace in the text.
    EXPECT_FALSE(settings.SetItem("B", "New", "2", {}, false));
    EXPECT_FALSE(settings.SetItem("C", "New", "2", {}, false));
    EXPECT_TRUE(settings.SetItemBool("B", "New", true));
    EXPECT_TRUE(settings.SetItem("C", "c", "3"));
    // The new key goes behind the last item of its section, before the closing comment. Untouched
    // lines keep their odd spacing, but the completely empty one is dropped.
    EXPECT_EQ(Rewritten(),
              "// mine\n[A]\nodd=  \"1\"   //x\n \nSpeed=\"16\"  // fast\nNew=\"say 'hi' [C]\"  // why\n"
              "// end of A\n[B]\nb=\"1\"\nNew=\"On\"\n \n[C]\n\nc=\"3\"\n");
    EXPECT_TRUE(Read("a.bak").starts_with("// mine\n[A]\nodd"));
}

TEST_F(SettingsTest, ANewKeyStaysOutOfAnEmptyLastSection) {
    settings.AddItem("[A]");
    settings.AddItem("a=\"1\"");
    settings.AddItem("[B]");
    EXPECT_TRUE(settings.SetItem("A", "b", "2"));
    EXPECT_EQ(Value("A", "b"), "2");
    EXPECT_EQ(Rewritten(), "[A]\na=\"1\"\nb=\"2\"\n[B]\n");
}

TEST_F(SettingsTest, OldEightBitFilesAndNewOnesKeepTheirLetters) {
    // The letter e is written as \x65 because the compiler would read it as another digit of \xDF.
    Write("old.prf", "[A]\nPath=\"Gr\xFC\xDF\x65\"\n");
    ASSERT_TRUE(settings.ReadSettings(folder + "old.prf"));
    EXPECT_EQ(Value("A", "Path"), WString(u"Grüße"));
    Settings again;
    Rewritten();
    ASSERT_TRUE(again.ReadSettings(folder + "a.prf"));
    EXPECT_EQ(*again.FindItem("A", "Path"), WString(u"Grüße"));
}

TEST_F(SettingsTest, ProgramsThatShareAFileKeepEachOthersChanges) {
    Write("a.prf", "[A]\nGrid=\"5\"\nSound=\"On\"\n");
    Settings other;
    ASSERT_TRUE(settings.ReadSettings(folder + "a.prf") && other.ReadSettings(folder + "a.prf"));
    other.SetItemInt("A", "Grid", 9);
    other.SetItemInt("A", "New", 1);
    ASSERT_TRUE(other.WriteSettings(folder + "a.prf"));
    settings.SetItemBool("A", "Sound", false);
    // Grid and New come from the file, where the other program has put them, and Sound from this
    // object.
    EXPECT_EQ(Rewritten(), "[A]\nGrid=\"9\"\nSound=\"Off\"\nNew=\"1\"\n");
    other.SetItemInt("A", "New", 2);
    ASSERT_TRUE(other.WriteSettings(folder + "a.prf"));
    // Sound was already written once and is not set again, and the older New="1" does not replace
    // the newer value.
    EXPECT_EQ(Rewritten(), "[A]\nGrid=\"9\"\nSound=\"Off\"\nNew=\"2\"\n") << "said once";
    // A new file has nothing to merge with, so it gets everything that is known.
    settings.WriteSettings(folder + "b.prf");
    EXPECT_NE(Read("b.prf").find("Sound=\"Off\""), std::string::npos);
}

TEST_F(SettingsTest, WhatCannotBeReadForAMomentStays) {
    Write("data/ambrel/ambrel.prf", "[System]\nGrid=\"5\"\n");
    ASSERT_TRUE(MakeRegistryRoot(MakerKey) && SetRegistryValue("Status", "Finished") &&
                SetRegistryValue("Version", "2"));
    const fixture::OtherUser somebody(native);
    ASSERT_TRUE(somebody.IsReady());
    // An assertion that fails in here leaves just the lambda, and the test goes on.
    const auto setRights = [this](mode_t rights) {
        for (const char* file : {"/data/ambrel/ambrel.prf", "/config/ambrel/settings"})
            ASSERT_EQ(chmod((native + file).c_str(), rights), 0) << file;
    };
    // The files can be written but not read, so a careless program could still replace them with
    // defaults.
    setRights(0200);
    LoadPreferences(settings, "ambrel.prf");
    EXPECT_EQ(Value("System", "Resolution"), "800x600x16") << "the program goes on with the defaults";
    settings.SetItemInt("System", "New", 1);
    // Writing is refused because the lines that are in the file, and would be lost, are unknown.
    EXPECT_FALSE(settings.WriteSettings("ambrel.prf"));
    WString value;
    EXPECT_TRUE(OpenRegistryRoot(0, MakerKey)) << "the editor starts, too";
    EXPECT_TRUE(MayHaveRegistryValue("Status")) << "it is not the first time";
    EXPECT_FALSE(GetRegistryValue("Version", value));
    // Storing one value means rewriting the file with the others, so it fails while they cannot be
    // read.
    EXPECT_FALSE(SetRegistryValue("Version", "3"));
    EXPECT_FALSE(ChangeRegistrySection("Recent Files", [](auto& values) { values["Recent0"] = "a"; }));

    setRights(0600);
    EXPECT_EQ(Read("data/ambrel/ambrel.prf"), "[System]\nGrid=\"5\"\n");
    ASSERT_TRUE(settings.WriteSettings("ambrel.prf"));
    // The defaults that were used in the meantime do not get into the file.
    EXPECT_EQ(Read("data/ambrel/ambrel.prf"), "[System]\r\nGrid=\"5\"\r\nNew=\"1\"\r\n")
        << "only what was set since";
    EXPECT_TRUE(GetRegistryValue("Version", value));
    EXPECT_EQ(value, "2");
}

TEST_F(SettingsTest, AnUnwritableFolderLeavesTheFile) {
    EXPECT_FALSE(settings.WriteSettings("\\proc\\a.prf"));
    EXPECT_FALSE(settings.ReadSettings(folder + "none.prf"));
}

TEST_F(SettingsTest, AFreshStartGetsCommentedDefaults) {
    LoadPreferences(settings, "ambrel.prf");
    EXPECT_EQ(Value("System", "Resolution"), "800x600x16");
    ReadDebugSettings(settings);
    EXPECT_FALSE(Options().debugKeys);
    EXPECT_NE(Read("data/ambrel/ambrel.prf").find("// Can be Custom or Windowed\r\n"), std::string::npos);
    Settings again;
    ASSERT_TRUE(again.ReadSettings("ambrel.prf"));
    EXPECT_TRUE(again.FindItem("Debug", "DebugKeys"));
}

TEST_F(SettingsTest, CommandLines) {
    Write("My Files/show.vzn", "x");
    const WString unquoted = folder + "My Files\\show.vzn";
    const size_t blank = unquoted.Find(u' ');
    Options() = {};
    // The path was typed without quotes and arrives in two pieces, which have to be joined at the
    // blank.
    ProcessCommandLine(
        {"PREFWIN", "runpath", "c:\\run", unquoted.Substring(0, blank), unquoted.Substring(blank + 1)});
    EXPECT_TRUE(Options().hardwareWizard);
    EXPECT_EQ(Options().runPath, "c:\\run");
    EXPECT_EQ(Options().fileToOpen, unquoted);
    Options() = {};
    ProcessCommandLine({"none.vzn", "debug", "prefs"});
    // The first file is kept even if it does not exist, and "prefs" without a name behind it does
    // no harm.
    EXPECT_EQ(Options().fileToOpen, "none.vzn");
    Options() = {};
    ProcessCommandLine({"profile", "prefs", "mine.prf", "version", "a.vzn"});
    // The name stays as it is because the current folder has no such file. Further down there is
    // one, and the full path is used.
    EXPECT_EQ(Options().preferenceFile, "mine.prf");
    EXPECT_TRUE(Options().showVersion);
    EXPECT_TRUE(Options().fileToOpen.IsEmpty());
    Options() = {};
    ProcessCommandLine({"--help", "a.vzn"});
    EXPECT_NE(Options().answer.Find(u"prefs FILE"), WString::npos);
    EXPECT_TRUE(Options().fileToOpen.IsEmpty());
    Options() = {};
    Write("mine.prf", "");
    std::filesystem::current_path(native);
    ProcessCommandLine({"prefs", "mine.prf"});
    EXPECT_EQ(Options().preferenceFile, folder + "mine.prf") << "beside whoever types it";
    Options() = {};
    ProcessCommandLine({"prefs", "work.vzn"});
    EXPECT_TRUE(Options().preferenceFile.IsEmpty()) << "settings would replace it";
    EXPECT_EQ(Options().fileToOpen, "work.vzn");
    Options() = {};
    ProcessCommandLine({unquoted, "none.mp4", folder + "My Files"});
    EXPECT_EQ(Options().fileToOpen, unquoted);
    // Of the further files, the missing one is left out and the existing folder is kept.
    EXPECT_EQ(Options().moreFiles, std::vector<WString>{folder + "My Files"});
    Options() = {};
}

TEST_F(SettingsTest, SharedSettingsNeedTheirKey) {
    WString value = "unchanged";
    EXPECT_FALSE(OpenRegistryRoot(0, "Nobody"));
    ASSERT_TRUE(MakeRegistryRoot(MakerKey));
    EXPECT_FALSE(OpenRegistryRoot(2, MakerKey));
    EXPECT_TRUE(SetRegistryValue("Long", std::u16string(300, u'x')));
    // A value of 300 characters can be stored but not read back, and the caller's variable keeps
    // its contents.
    EXPECT_FALSE(GetRegistryValue("Long", value));
    EXPECT_EQ(value, "unchanged");
    EXPECT_TRUE(SetRegistryValue("a.b.W", "120"));
    Rect rect;
    // The width alone is enough for success, and the sides that are not stored stay unset.
    EXPECT_TRUE(LoadWindowRect("a", "b", rect));
    EXPECT_EQ(rect.width, 120);
    EXPECT_TRUE(IsUnset(rect.x));

    PropertySet set("Toolbar");
    set.AddProperty("x", "", "", 0, "1");
    set.AddProperty("x", "", "", 0, "2");
    // Two properties share a name: GetValue finds the first, while the registry holds the value of
    // the second after Save.
    EXPECT_EQ(set.GetValue("x"), "1");
    EXPECT_TRUE(set.Save());
    EXPECT_TRUE(GetRegistrySectionValue("properties", "Toolbar.x", value));
    EXPECT_EQ(value, "2");
    EXPECT_TRUE(FixRegistrySettings("c:\\suite\\"));
    EXPECT_TRUE(GetRegistryValue("PluginPath", value));
    EXPECT_EQ(value, "c:\\suite\\Plugins\\");
    EXPECT_TRUE(DeleteRegistrySection("Properties"));
    // With nothing stored, loading succeeds and leaves the values as they were.
    EXPECT_TRUE(set.Load());
    EXPECT_EQ(set.GetValue("x"), "1");
}

} // namespace ambrel
