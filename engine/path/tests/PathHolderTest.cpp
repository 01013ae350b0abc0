#include "engine/path/PathHolder.h"

#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"

#include <gtest/gtest.h>

using namespace ambrel;

TEST(PathHolder, ADamagedFileLeavesTheActorsPathAlone) {
    const WString name = MakeTempFileName();
    StepPath path(6);
    path.SetPosition(1, {7, 8, 9});
    PathHolder holder;
    holder.Borrow(&path);
    holder.SavePath(name);

    StepPath other(6);
    other.AppendPoint();
    PathHolder actors;
    actors.Borrow(&other);
    const auto file = OpenFileByName(name, VeltroFile::Reading);
    std::vector<uint8_t> bytes = file->ReadBlock(file->GetSize());
    const MemoryBlock cut({bytes.data(), bytes.size() - 1});
    EXPECT_FALSE(actors.LoadPath(cut.Name()));
    EXPECT_EQ(other.PointCount(), 5);
    EXPECT_TRUE(actors.LoadPath(name));
    EXPECT_EQ(other.GetPosition(1), (Vector3{7, 8, 9}));
    DeleteFileForced(name);
}
