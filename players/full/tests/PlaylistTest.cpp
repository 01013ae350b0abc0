#include "players/full/Playlist.h"
#include "players/full/PlayFiles.h"

#include "engine/host/tests/TempFolder.h"

#include <set>

namespace ambrel {
namespace {

class PlaylistTest : public TempFolder {
protected:
    WString File(const std::string& name, const std::string& text) {
        Write(name, text);
        return folder + name;
    }
    PlaylistStack Open(const std::string& name, const std::string& text) {
        PlaylistStack lists;
        Push(lists, name, text);
        return lists;
    }
    void Push(PlaylistStack& lists, const std::string& name, const std::string& text) {
        Playlist list;
        ASSERT_TRUE(list.ReadFile(File(name, text)));
        lists.Push(std::move(list));
    }
    std::string FolderNames(const WString& name, bool recurse) {
        Playlist list;
        list.ScanFolder(name, recurse);
        PlaylistStack lists;
        lists.Push(std::move(list));
        return Names(lists);
    }
    /// Returns the names of the next entries, at most `most`.
    static std::string Names(PlaylistStack& lists, int most = 9) {
        std::string names;
        for (int i = 0; i < most; ++i) {
            const auto entry = lists.Next();
            if (!entry) break;
            names += GetPathFileName(*entry).ToUtf8() + ' ';
        }
        return names;
    }
};

TEST(PlayFiles, FollowTheExtension) {
    const struct {
        const char* name;
        PlayFileKind kind;
        bool inFolder;
    } cases[] = {
        {"", PlayFileKind::None, false},
        {"Show.VZN", PlayFileKind::Presentation, true},
        {"packed.vzp", PlayFileKind::Presentation, true},
        {"list.vzu", PlayFileKind::Playlist, false},
        {"film.Avi", PlayFileKind::Media, true},
        {"film.mp4", PlayFileKind::Media, true},
        {"cover.gif", PlayFileKind::Media, false},
        {"a.vzn.txt", PlayFileKind::Unplayable, false},
        {"mp3", PlayFileKind::Unplayable, false},
        {"only names others.asx", PlayFileKind::Unplayable, false},
    };
    for (const auto& [name, kind, inFolder] : cases) {
        EXPECT_EQ(GetPlayFileKind(name), kind) << name;
        EXPECT_EQ(IsFolderPlayable(name), inFolder) << name;
    }
}

TEST_F(PlaylistTest, ReadsOptionsAndQuotedNames) {
    Write("The \"Nine\", live.mp3", "");
    const WString file = File("list.vzu", "Random, Repeat\r\n\"C:\\a.avi\"\r\nplain text\n\"\n"
                                          "\"sub/beside.wav\n\"The \"Nine\", live.mp3\"\n"
                                          "\"short.mp3\" \"A title\"\n\"last.mp3");
    Playlist list;
    ASSERT_TRUE(list.ReadFile(file));
    EXPECT_TRUE(list.random);
    EXPECT_TRUE(list.repeat);
    const std::vector<WString> expected{"C:\\a.avi", folder + "sub\\beside.wav",
                                        folder + "The \"Nine\", live.mp3", folder + "short.mp3",
                                        folder + "last.mp3"};
    EXPECT_EQ(list.Entries(), expected);

    EXPECT_FALSE(list.ReadFile(folder + "missing.vzu"));
    PlaylistStack lists = Open("quoted.vzu", "\"first.avi\"\n");
    EXPECT_EQ(Names(lists), "") << "the first line holds options only";
}

TEST_F(PlaylistTest, GoesOnWithTheListBelow) {
    PlaylistStack lists = Open("outer.vzu", "\n\"1.avi\"\n\"2.avi\"\n\"3.avi\"");
    EXPECT_EQ(Names(lists, 2), "1.avi 2.avi ");
    EXPECT_EQ(GetPathFileName(*lists.Previous()), "1.avi");
    Push(lists, "inner.vzu", "Repeat\n\"x.avi\"");
    EXPECT_EQ(Names(lists), "x.avi 2.avi 3.avi ") << "a list on top of another does not repeat";
    lists.Top()->repeat = true;
    EXPECT_EQ(Names(lists, 4), "1.avi 2.avi 3.avi 1.avi ");
}

TEST_F(PlaylistTest, NeverRepeatsAnEntryAtRandom) {
    PlaylistStack lists = Open("list.vzu", "Random\n\"1.avi\"\n\"2.avi\"\n\"3.avi\"");
    std::set<WString> seen;
    WString last;
    for (int i = 0; i < 100; ++i) {
        const WString entry = lists.Next().value();
        EXPECT_NE(entry, last);
        seen.insert(last = entry);
    }
    EXPECT_EQ(seen.size(), 3);
}

TEST_F(PlaylistTest, KnowsWhatPlaysWhileTheOrderChanges) {
    PlaylistStack lists = Open("list.vzu", "Random, Repeat\n\"0\"\n\"1\"\n\"2\"\n\"3\"\n\"4\"");
    const auto numberOf = [](const std::optional<WString>& entry) { return GetPathFileName(*entry).ToInt(); };
    std::vector<int> played;
    for (int i = 0; i < 150; ++i) played.push_back(numberOf(lists.Next()));
    for (int i = 0; i < 100; ++i) {
        played.pop_back();
        EXPECT_EQ(numberOf(lists.Previous()), played.back()) << i;
    }
    EXPECT_EQ(numberOf(lists.Previous()), played.back()) << "what played before is forgotten";
    lists.Top()->random = false;
    EXPECT_EQ(numberOf(lists.Next()), (played.back() + 1) % 5);
    EXPECT_EQ(numberOf(lists.Next()), (played.back() + 2) % 5);
}

TEST_F(PlaylistTest, GoesBackAtRandomThroughWhatPlayedInOrder) {
    PlaylistStack lists = Open("list.vzu", "\n\"0\"\n\"1\"\n\"2\"\n\"3\"");
    Names(lists, 4);
    lists.Previous();
    lists.Top()->random = true;
    lists.Next();
    std::string names;
    for (int i = 0; i < 3; ++i) names += GetPathFileName(*lists.Previous()).ToUtf8();
    EXPECT_EQ(names, "210");
}

TEST_F(PlaylistTest, TakesWhatAFolderHolds) {
    for (const char* name : {"b.mp3", "a.avi", "cover.gif", "notes.txt", "sub/c.wav"}) Write(name, "");
    std::filesystem::create_directory_symlink(native, native + "/sub/loop");
    EXPECT_EQ(FolderNames(folder, false), "a.avi b.mp3 ");
    EXPECT_EQ(FolderNames(folder, true), "a.avi b.mp3 c.wav ");
    EXPECT_EQ(FolderNames(folder + "missing\\", true), "");
    for (const char* name : {"Song10.mp3", "song2.mp3", "Song 3.mp3", "Song.mp3"})
        Write("songs/" + std::string(name), "");
    EXPECT_EQ(FolderNames(folder + "songs\\", false), "Song.mp3 Song 3.mp3 song2.mp3 Song10.mp3 ");
}

} // namespace
} // namespace ambrel
