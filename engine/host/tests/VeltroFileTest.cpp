#include "engine/host/files/VeltroFile.h"

#include "engine/host/tests/TempFolder.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <fstream>
#include <grp.h>
#include <spawn.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

/// Simulates a network share that does not support permissions.
static bool refusesRights = false;

// Replaces the C library's function.
extern "C" int fchmod(int file, mode_t mode) noexcept {
    if (!refusesRights) return static_cast<int>(syscall(SYS_fchmod, file, mode));
    errno = EOPNOTSUPP;
    return -1;
}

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
    try {
        const DiskFile file(folder + std::u16string(260, u'a'), VeltroFile::Writing);
        ADD_FAILURE();
    } catch (const veltroFileException& error) {
        EXPECT_NE(std::string(error.what()).find("259 letters"), std::string::npos);
    }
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
    EXPECT_TRUE(ListFolderEntries(folder + ".*", TreatAsEmpty).empty()) << "nothing else remains";
}

/// Some network shares support neither permissions nor writing after a read.
TEST_F(VeltroFileTest, FilesCanBeSavedOnSharesOfOtherSystems) {
    Write("a", "old");
    const std::string path = NativePath(folder + "a");
    struct stat old, now;
    ASSERT_EQ(chmod(path.c_str(), 0600) + stat(path.c_str(), &old), 0);
    const auto bytesRead = [] {
        std::string name;
        size_t count = 0;
        std::ifstream("/proc/self/io") >> name >> count;
        return count;
    };
    refusesRights = true;
    DiskFile file(folder + "a", VeltroFile::Writing);
    const size_t before = bytesRead();
    for (int i = 0; i < 100; ++i) {
        file.StartNewChunk(ChunkId("TRAN"));
        file.EndChunk();
    }
    EXPECT_LT(bytesRead() - before, 1000u);
    file.Close();
    refusesRights = false;
    ASSERT_EQ(stat(path.c_str(), &now), 0);
    EXPECT_NE(now.st_ino, old.st_ino) << "the file must be replaced, not written in place";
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
        EXPECT_STREQ(error.what(), "No space left on device");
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

TEST_F(VeltroFileTest, FilesThatOthersUseStayTheSameFile) {
    Write("guests", "old");
    std::filesystem::create_hard_link(native + "/guests", native + "/further name");
    const auto file = OpenFileByName(folder + "guests", VeltroFile::Writing);
    file->WriteExact("longer than before", 18);
    EXPECT_EQ(Read("further name"), "old");
    file->Close();
    EXPECT_EQ(Read("further name"), "longer than before");
    EXPECT_EQ(std::filesystem::hard_link_count(native + "/guests"), 2u);

    std::filesystem::create_symlink("away/file", native + "/link");
    EXPECT_FALSE(OpenFileByName(folder + "link", VeltroFile::Writing));
    EXPECT_TRUE(std::filesystem::is_symlink(native + "/link"))
        << "a link to a missing file must not be replaced";
    EXPECT_EQ(ListFolderEntries(folder + "*", TreatAsEmpty).size(), 3u) << "nothing else remains";
}

/// Other users save into a folder of their group, or replace a file that they do not own.
TEST_F(VeltroFileTest, OwnersKeepTheirFiles) {
    if (getuid() != 0) GTEST_SKIP() << "only the administrator can act as another user";
    constexpr uid_t Owner = 1234, Colleague = 1235;
    constexpr gid_t Group = 1236;
    const struct {
        const char* name;
        mode_t folderRights;
        bool isRunning = false; ///< the file is a running program, to which the system allows no writing
    } cases[] = {{"shared", 0777}, {"closed", 0755}, {"running", 0777, true}};
    chmod(native.c_str(), 0755);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const std::string place = native + "/" + c.name, path = place + "/file";
        std::filesystem::create_directory(place);
        chmod(place.c_str(), c.folderRights);
        std::filesystem::copy_file("/bin/sleep", path);
        pid_t program = 0;
        char* const arguments[] = {const_cast<char*>("file"), const_cast<char*>("60"), nullptr};
        if (c.isRunning) {
            ASSERT_EQ(posix_spawn(&program, path.c_str(), nullptr, nullptr, arguments, nullptr), 0);
        }
        ASSERT_EQ(chown(path.c_str(), Owner, Group), 0);
        chmod(path.c_str(), 0664);
        const pid_t colleague = fork();
        if (colleague == 0) {
            setenv("TMPDIR", "/tmp", 1);
            if (setgroups(1, &Group) != 0 || setgid(Colleague) != 0 || setuid(Colleague) != 0) _exit(2);
            try {
                const auto file = OpenFileByName(folder + c.name + "\\file", VeltroFile::Writing);
                if (!file) _exit(3);
                file->WriteExact("new", 3);
                file->Close();
            } catch (const veltroFileException&) {
                _exit(4);
            }
            _exit(0);
        }
        int status = -1;
        waitpid(colleague, &status, 0);
        EXPECT_EQ(status, 0);
        if (c.isRunning) kill(program, SIGKILL);
        struct stat now;
        ASSERT_EQ(stat(path.c_str(), &now), 0);
        EXPECT_EQ(Read(std::string(c.name) + "/file"), "new");
        EXPECT_EQ(now.st_uid, c.isRunning ? Colleague : Owner);
        EXPECT_EQ(now.st_gid, Group);
        EXPECT_EQ(now.st_mode & 0777, 0664u);
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(place), {}), 1);
    }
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

TEST(Chunks, OptionalChunksCanBeSkipped) {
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
    EXPECT_FALSE(file.ReadChunkHeader(header, true))
        << "this is the end of the file, after a chunk that can be skipped";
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
