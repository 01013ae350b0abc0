/*
 * Packs folders into archives, unpacks them and compares the files byte by byte, then feeds the
 * unpacker archives that are damaged, dishonest or too large. PackFolder makes the ordinary
 * archives, ExtractEntry writes an archive by hand to get headers that PackFolder would not
 * produce, and Zip makes zip files. The results end up in the folder "out", so its absence shows
 * that nothing was unpacked.
 */
#include "engine/host/files/PackedFolder.h"

#include "engine/host/files/BackgroundUnpacking.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/tests/TempFolder.h"

#include <minizip/zip.h>
#include <random>
#include <zlib.h>

namespace ambrel {

class PackedFolderTest : public TempFolder {
protected:
    PackedFolderTest() { WriteRandom(); }

    // Fills noise with bytes that hardly compress. The fixed seed makes them the same in every
    // run.
    void WriteRandom() {
        std::mt19937 random(1);
        for (int i = 0; i < 700'000; ++i) noise += static_cast<char>(random());
    }
    // Writes the names as they are given, so a test can put in paths that point outside. A name
    // that ends in a slash, with empty text, is a folder entry.
    void Zip(const std::vector<std::pair<std::string, std::string>>& entries) const {
        const zipFile zip = zipOpen((native + "/a.zip").c_str(), APPEND_STATUS_CREATE);
        for (const auto& [name, text] : entries) {
            zipOpenNewFileInZip(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, 6);
            zipWriteInFileInZip(zip, text.data(), text.size());
            zipCloseFileInZip(zip);
        }
        zipClose(zip, nullptr);
    }
    bool Extract(const WString& archive) const {
        return ExtractPackedFolder(folder + archive, folder + "out");
    }
    /// Extracts an archive with a single entry whose header is written by hand.
    bool ExtractEntry(const WString& name, const std::string& stored, uint64_t size,
                      uint64_t storedSize) const {
        BufferFile file;
        file.Write(ChunkId("ABCP"));
        file.Write(uint16_t{1});
        file.Write(uint16_t{2});
        file.WriteString(name);
        file.Write(size);
        file.Write(storedSize);
        // The checksum covers the stored bytes, not the unpacked ones. It is right even when a
        // test lies about the sizes, so a refusal must come from the sizes or the name.
        file.Write(
            static_cast<uint32_t>(crc32(0, reinterpret_cast<const Bytef*>(stored.data()), stored.size())));
        file.WriteExact(stored.data(), stored.size());
        // A zero where the next entry would begin ends the archive.
        file.Write(uint16_t{0});
        Write("hand.vzp", {file.Bytes().begin(), file.Bytes().end()});
        return Extract("hand.vzp");
    }

    std::string noise;
};

TEST_F(PackedFolderTest, LongSoundsFollowLater) {
    // The length is given because the text contains zero bytes. It describes 16-bit stereo sound
    // at 44100 Hz, and together with the 12 bytes that "even" puts before it, it makes a wave
    // header of 44 bytes.
    const std::string format("fmt \x10\0\0\0\1\0\2\0\x44\xAC\0\0\x10\xB1\2\0\4\0\x10\0data\0\0\0\x02", 32);
    const std::string even =
        "RIFF" + std::string("\0\0\0\x02", 4) + "WAVE" + format + std::string(20'000'000, 'x');
    // Has the same header as "even", but its samples do not compress, so both ways of storing a
    // sound are covered.
    std::string wave = even.substr(0, 44);
    while (wave.size() < 20'000'000) wave += noise;
    Write("in/a.wav", wave);
    Write("in/b.wav", even);
    Write("in/c.wav", std::string(20'000'000, 'x'));
    Write("in/d.txt", wave);
    ASSERT_TRUE(PackFolder(folder + "in", folder + "a.vzp"));
    const auto size = [this](const char* name) { return GetFileSize64(folder + "out\\" + name); };
    const auto mayFollow = [](const WString& name) { return name.HasExtension("wav"); };
    {
        BackgroundUnpacking following;
        EXPECT_TRUE(ExtractPackedFolder(folder + "a.vzp", folder + "out",
                                        {.following = &following, .mayFollow = mayFollow}));
        // The archive loses its name before the rest has been unpacked, so the background work
        // cannot open it again by its path.
        std::filesystem::remove(native + "/a.vzp");
        // Before Start is called, a long sound has just its first 2 MB (2,097,152 bytes) on disk.
        EXPECT_EQ(size("a.wav"), 2 << 20);
        EXPECT_EQ(size("c.wav"), 20'000'000) << "this file does not contain a wave sound";
        // It has the same bytes as a.wav, but mayFollow turns the name down, so it is complete at
        // once.
        EXPECT_EQ(size("d.txt"), wave.size());
        following.Start();
        // Reading the whole file waits until it is complete.
        DiskFile file(folder + "out\\b.wav", VeltroFile::Reading);
        EXPECT_EQ(file.GetSize(), even.size());
        BackgroundUnpacking::WaitUntilUnpacked(native + "/out/a.wav");
        EXPECT_TRUE(Read("out/a.wav") == wave);
        EXPECT_FALSE(BackgroundUnpacking::IsBeingUnpacked(native + "/out/a.wav"));
    }
}

TEST_F(PackedFolderTest, HasTheLayoutOfPublishedFiles) {
    Write("in/a.txt", std::string(100, 'x'));
    ASSERT_TRUE(PackFolder(folder + "in", folder + "a.vzp"));
    const std::string block = Read("a.vzp");
    // The marker ABCP appears reversed in the file. The name is stored as a 32-bit count of 5 and
    // five 16-bit characters, and the letter d is the size, 100, in the lowest of eight bytes.
    EXPECT_EQ(block.substr(0, 30), std::string("PCBA\1\0\x0A\0\5\0\0\0a\0.\0t\0x\0t\0d\0\0\0\0\0\0\0", 30));
    EXPECT_TRUE(block.ends_with(std::string(2, '\0')));
    EXPECT_LT(block.size(), 100u);
}

TEST_F(PackedFolderTest, BringsEveryFileBack) {
    Write("in/show.vzn", std::string(2'000'000, 'a') + noise);
    Write("in/media/clips/Grüße.bin", noise);
    Write("in/media/tiny", "x");
    // The link leads back to the folder being packed. Following it would never come to an end, so
    // links are left out of the archive.
    std::filesystem::create_directory_symlink(native + "/in", native + "/in/media/loop");
    ASSERT_TRUE(PackFolder(folder + "in\\", folder + "a.vzp"));
    ASSERT_TRUE(Extract("a.vzp"));
    for (const char* name : {"/show.vzn", "/media/clips/Grüße.bin", "/media/tiny"})
        EXPECT_EQ(Read(std::string("out") + name), Read(std::string("in") + name)) << name;
    EXPECT_FALSE(DirExists(folder + "out\\media\\loop"));
}

TEST_F(PackedFolderTest, LongFilesAreStoredAsTheyAreWhenTheyDoNotGetShorter) {
    std::string film;
    while (film.size() < 5'000'000) film += noise;
    // The film has 5.6 million bytes (8 times 700,000), and the other file has the same behind 5
    // million equal letters. The archive may have twice the film and 100,000 bytes more, so the
    // letters must shrink to almost nothing while the noise must not grow much.
    Write("in/film", film);
    // Only the beginning of this file can be compressed.
    Write("in/text", std::string(5'000'000, 'x') + film);
    size_t calls = 0, pieces = 0;
    BufferFile archive;
    ASSERT_TRUE(PackFolder(folder + "in", archive, [&](size_t count) {
        pieces = count;
        // The result is always true here, which lets the packing go on.
        return ++calls > 0;
    }));
    EXPECT_GT(pieces, 40u);
    EXPECT_NEAR(double(calls), double(pieces), 4);
    EXPECT_LT(archive.Bytes().size(), 2 * film.size() + 100'000);
    Write("a.vzp", {archive.Bytes().begin(), archive.Bytes().end()});
    ASSERT_TRUE(Extract("a.vzp"));
    for (const char* name : {"/film", "/text"})
        EXPECT_TRUE(Read(std::string("out") + name) == Read(std::string("in") + name)) << name;
    calls = 0;
    // Returning false at the third call stops the packing: there is no fourth call, and PackFolder
    // reports failure.
    EXPECT_FALSE(PackFolder(folder + "in", archive, [&](size_t) { return ++calls < 3; }));
    EXPECT_EQ(calls, 3u);
}

TEST_F(PackedFolderTest, EmptyFilesAreReported) {
    Write("in/a", "text");
    Write("in/b", "");
    // The result is false because of the empty file, yet the archive is written and the other file
    // can be unpacked from it.
    EXPECT_FALSE(PackFolder(folder + "in", folder + "a.vzp"));
    EXPECT_TRUE(Extract("a.vzp"));
    EXPECT_EQ(Read("out/a"), "text");
    EXPECT_FALSE(PackFolder(folder + "in", folder + "none\\a.vzp"));
}

TEST_F(PackedFolderTest, ADamagedEntryCostsOnlyItself) {
    Write("in/a", "first");
    Write("in/b", "second");
    ASSERT_TRUE(PackFolder(folder + "in", folder + "a.vzp"));
    std::string block = Read("a.vzp");
    // A text this short is stored uncompressed, so it can be found and changed in the archive. Its
    // checksum no longer fits, and the file is not left in the destination.
    block[block.find("first")] = 'F';
    Write("a.vzp", block);
    EXPECT_FALSE(Extract("a.vzp"));
    EXPECT_FALSE(FileExists(folder + "out\\a"));
    EXPECT_EQ(Read("out/b"), "second");
    Write("a.vzp", block.substr(0, block.size() - 4));
    EXPECT_FALSE(Extract("a.vzp"));
}

TEST_F(PackedFolderTest, OtherFilesAreLeftAlone) {
    Write("plain.vzn", "SIV plain");
    // A file without an archive's marker counts as success with nothing to do, while a missing
    // file is a failure.
    EXPECT_TRUE(Extract("plain.vzn"));
    EXPECT_FALSE(Extract("none"));
    EXPECT_FALSE(DirExists(folder + "out"));
}

TEST_F(PackedFolderTest, SizesThatAreLiesAreRefused) {
    std::string stored(compressBound(1000), '\0');
    uLongf length = stored.size();
    compress(reinterpret_cast<Bytef*>(stored.data()), &length, reinterpret_cast<const Bytef*>(noise.data()),
             1000);
    stored.resize(length);
    // The true sizes work, which shows that the refusals below are due to the changed sizes and
    // not to the handwritten header.
    EXPECT_TRUE(ExtractEntry("a", stored, 1000, length));
    EXPECT_FALSE(ExtractEntry("b", stored, 999, length));
    EXPECT_FALSE(ExtractEntry("b", stored, 1001, length));
    // A size this large has to end in a plain false: an exception, such as one from a failed
    // allocation, would fail the test.
    EXPECT_FALSE(ExtractEntry("b", stored, 1ull << 60, length));
    EXPECT_FALSE(ExtractEntry("b", stored, 1000, 1ull << 60));
    EXPECT_FALSE(FileExists(folder + "out\\b"));
}

TEST_F(PackedFolderTest, NothingIsUnpackedThatWouldFillTheDisk) {
    const uint64_t size = std::filesystem::space(native).capacity;
    BufferFile head;
    head.Write(ChunkId("ABCP"));
    head.Write(uint16_t{1});
    for (const auto& [name, length] : {std::pair<const char*, uint64_t>{"a", 1}, {"b", size}}) {
        head.Write(uint16_t{2});
        head.WriteString(name);
        head.Write(length);
        head.Write(length);
        head.Write(static_cast<uint32_t>(crc32(0, reinterpret_cast<const Bytef*>("x"), 1)));
        if (length == 1) head.Write('x');
    }
    Write("full.vzp", {head.Bytes().begin(), head.Bytes().end()});
    // Lengthens the file without writing the bytes, so that the archive really is as long as its
    // header says. On file systems with sparse files this takes hardly any space.
    std::filesystem::resize_file(native + "/full.vzp", head.Bytes().size() + size);
    try {
        Extract("full.vzp");
        FAIL();
    } catch (const veltroNoRoomException& error) {
        EXPECT_EQ(error.what(), "There is not enough space for temporary files.\n" + native + "/");
    }
    // Even the first entry, which needs a single byte, is not unpacked: the room for the whole
    // archive is checked before anything is written.
    EXPECT_FALSE(DirExists(folder + "out"));
}

TEST_F(PackedFolderTest, NothingLeavesTheDestination) {
    Write("elsewhere/keep", "kept");
    std::filesystem::create_directories(native + "/out");
    std::filesystem::create_symlink(native + "/elsewhere", native + "/out/link");
    std::filesystem::create_symlink(native + "/elsewhere/keep", native + "/out/file");
    // The names try parent folders with both kinds of slash, absolute paths, a drive letter and
    // links that already exist in the destination. The last three do not name a file at all.
    const char* names[] = {"..\\evil",  "../evil",  "a\\..\\..\\evil",
                           "\\evil",    "c:\\evil", "link\\evil",
                           "link/keep", "file",     "a\\",
                           "",          "."};
    for (const char* name : names) EXPECT_FALSE(ExtractEntry(name, "evil", 4, 4)) << name;
    // In a zip file the bad entries are skipped and the good ones still arrive, but the result is
    // false.
    Zip({{"../evil", "x"},
         {"/evil", "x"},
         {"link/keep", "x"},
         {"file", "x"},
         {"good/", ""},
         {"good/a", "x"}});
    EXPECT_FALSE(Extract("a.zip"));
    EXPECT_EQ(Read("out/good/a"), "x");
    EXPECT_EQ(Read("elsewhere/keep"), "kept");
    // The second path shows that an absolute name is refused and not turned into one inside the
    // destination.
    for (const char* name : {"evil", "out\\evil", "elsewhere\\evil"}) EXPECT_FALSE(FileExists(folder + name));
}

TEST_F(PackedFolderTest, ZipArchivesUnpackToo) {
    // The folders of the last entry have no entries of their own, so the unpacker has to manage
    // without them.
    Zip({{"media/", ""}, {"Media/a.png", noise}, {"deep/er/b.txt", "new"}});
    Write("out/deep/er/b.txt", "old");
    const WString current = CurrentFolder();
    EXPECT_TRUE(Extract("a.zip"));
    EXPECT_EQ(CurrentFolder(), current);
    EXPECT_EQ(Read("out/media/a.png"), noise) << "one folder, whatever its letter case";
    EXPECT_EQ(Read("out/deep/er/b.txt"), "new");
    std::string damaged = Read("a.zip");
    // Byte 1000 lies within the 700,000 bytes of noise, so the headers stay intact and the damage
    // is in the contents.
    damaged[1000] ^= 1;
    Write("a.zip", damaged);
    EXPECT_FALSE(Extract("a.zip"));
    // The beginning marks it as a zip file, so unlike a plain file it is a failure when it cannot
    // be opened.
    Write("a.zip", "PK\3\4 and nothing else");
    EXPECT_FALSE(Extract("a.zip"));
}

} // namespace ambrel
