#include "engine/host/VeltroFile.h"

#include "engine/host/tests/TempFolder.h"

#include <fcntl.h>
#include <unistd.h>

namespace ambrel {

class VeltroFileTest : public TempFolder {};

TEST_F(VeltroFileTest, ReadersSeeWhatIsThereAndNoMore) {
    Write("a", "0123456789");
    const auto file = OpenFileByName(folder + "A", VeltroFile::Reading);
    ASSERT_TRUE(file);
    file->Seek(6, VeltroFile::FromStart);
    char buffer[10];
    EXPECT_EQ(file->ReadBytes(buffer, 10), 4u);
    EXPECT_FALSE(file->IsEOF());
    EXPECT_EQ(file->ReadBytes(buffer, 10), 0u);
    file->Seek(-2, VeltroFile::FromEnd);
    EXPECT_THROW(file->Read<uint32_t>(), veltroFileException);
    file->Close();
    EXPECT_THROW(file->Tell(), veltroFileException);
}

TEST_F(VeltroFileTest, NamesThatOpenNothing) {
    Write("file", "x");
    for (const WString& name : {WString(), WString("::EXE:a"), WString("::RESOURCE:0"), WString("::MEMORY:0"),
                                folder, folder + "none", folder + std::u16string(260, u'a')})
        EXPECT_FALSE(OpenFileByName(name, VeltroFile::Reading)) << name;
    EXPECT_FALSE(OpenFileByName(folder + "file", 1));
}

TEST_F(VeltroFileTest, AFileIsReplacedOnlyByAWholeOne) {
    Write("a", "old");
    {
        const auto file = OpenFileByName(folder + "a", VeltroFile::Writing);
        file->WriteExact("new and longer", 14);
        EXPECT_EQ(Read("a"), "old");
        file->Close();
    }
    EXPECT_EQ(Read("a"), "new and longer");
    {
        const auto file = OpenFileByName(folder + "a", VeltroFile::Writing);
        file->WriteExact("half", 4);
        EXPECT_THROW(file->WriteString(std::u16string(20000, u'a')), veltroFileException);
    }
    EXPECT_EQ(Read("a"), "new and longer");
    {
        const auto file = OpenFileByName(folder + "a", VeltroFile::Writing | VeltroFile::Appending);
        file->WriteExact("!", 1);
    }
    EXPECT_EQ(Read("a"), "new and longer!");
    EXPECT_TRUE(FolderScan(folder + ".*").empty()) << "nothing else remains";
}

TEST_F(VeltroFileTest, AFullDiskIsAnError) {
    const int full = open("/dev/full", O_WRONLY);
    if (full < 0) GTEST_SKIP();
    close(full);
    const auto file = OpenFileByName("\\dev\\full", VeltroFile::Writing);
    ASSERT_TRUE(file);
    try {
        file->WriteExact("x", 1);
        file->Close();
        FAIL();
    } catch (const veltroFileException& error) {
        EXPECT_STREQ(error.what(), "Failed to WriteBytes : No space left on device");
    }
}

TEST_F(VeltroFileTest, LinksAndPermissionsSurviveAWrite) {
    Write("target", "old");
    chmod((native + "/target").c_str(), 0640);
    std::filesystem::create_symlink("target", native + "/link");
    OpenFileByName(folder + "link", VeltroFile::Writing)->Close();
    EXPECT_TRUE(std::filesystem::is_symlink(native + "/link"));
    EXPECT_EQ(Read("target"), "");
    EXPECT_EQ(static_cast<int>(std::filesystem::status(native + "/target").permissions()), 0640);
}

TEST_F(VeltroFileTest, MemoryHasNames) {
    const uint8_t bytes[] = {1, 2, 3, 4, 5, 6};
    WString name;
    {
        const MemoryBlock block(bytes);
        name = block.Name();
        const auto file = OpenFileByName(name, VeltroFile::Reading);
        ASSERT_TRUE(file);
        file->Seek(2, VeltroFile::FromStart);
        char buffer[10];
        EXPECT_EQ(file->ReadBytes(buffer, 10), 4u);
        EXPECT_TRUE(file->IsEOF());
    }
    EXPECT_FALSE(OpenFileByName(name, VeltroFile::Reading));
    AddResource(7, bytes);
    EXPECT_EQ(OpenFileByName("::RESOURCE:7", VeltroFile::Reading)->GetSize(), 6u);
}

TEST(Chunks, HaveTheLayoutOfStoredFiles) {
    for (const bool longHeaders : {false, true}) {
        BufferFile file;
        file.context.longChunkHeaders = longHeaders;
        file.StartNewChunk(ChunkId("ACTR"));
        file.WriteExact("0123456789", 10);
        file.EndChunk();
        std::string expected = longHeaders ? std::string("RTCA\x16\0\0\0\0\0\0\0", 12) + std::string(12, '\0')
                                           : std::string("RTCA\x0A\0\0\0\0\0\0\0", 12);
        expected += "0123456789";
        EXPECT_EQ(std::string(file.Bytes().begin(), file.Bytes().end()), expected);
    }
}

TEST(Chunks, ReadersPassOverWhatAllowsIt) {
    BufferFile file;
    file.context.longChunkHeaders = true;
    file.StartNewChunk(ChunkId("NEW1"), ChunkHeader::Skippable);
    file.WriteString("text");
    file.EndChunk();
    file.StartNewChunk(ChunkId("CHAP"));
    file.EndChunk();
    file.StartNewChunk(ChunkId("NEW2"));
    file.EndChunk();
    file.StartNewChunk(ChunkId("NEW3"), ChunkHeader::Skippable);
    file.EndChunk();
    file.Seek(0, VeltroFile::FromStart);
    ChunkHeader header;
    EXPECT_FALSE(file.PeekChunkId(ChunkId("CHAP")));
    EXPECT_TRUE(file.ReadChunkHeader(header, true));
    EXPECT_EQ(header.id, ChunkId("CHAP"));
    EXPECT_TRUE(file.PeekChunkId(ChunkId("NEW2")));
    EXPECT_FALSE(file.ReadChunkHeader(header, true));
    EXPECT_EQ(header.id, ChunkId("NEW2"));
    EXPECT_FALSE(file.ReadChunkHeader(header, true)) << "the end after a last chunk that may be skipped";
    EXPECT_EQ(header.id, 0u);
}

TEST(Chunks, SizesBeyondTheFileAreRefused) {
    for (const uint64_t size : {uint64_t{3}, uint64_t{13}, ~uint64_t{0}}) {
        BufferFile file;
        file.context.longChunkHeaders = true;
        file.Write(ChunkId("NEW1"));
        file.Write(size);
        for (const uint32_t word : {0u, 1u, 0u}) file.Write(word);
        file.Seek(0, VeltroFile::FromStart);
        ChunkHeader header;
        EXPECT_THROW(file.ReadChunkHeader(header, true), veltroFileException) << size;
    }
}

TEST(Records, TextsAndCountsAreBounded) {
    BufferFile file;
    file.WriteString(std::u16string(18000, u'x'));
    EXPECT_THROW(file.WriteString(std::u16string(18001, u'x')), veltroFileException);
    file.WriteString(std::u16string(u"ab\0cd", 5));
    file.Write(uint32_t{18001});
    file.Write(uint32_t{3});
    file.Write(uint32_t{0});
    file.Seek(0, VeltroFile::FromStart);
    EXPECT_EQ(file.ReadString().Length(), 18000u);
    EXPECT_EQ(file.ReadString(), "ab");
    EXPECT_THROW(file.ReadString(), veltroFileException);
    EXPECT_THROW(file.ReadCount(2), veltroFileException);
}

} // namespace ambrel
