#include "engine/display/Bank.h"
#include "tools/makebank/Bank.h"
#include "tools/makebank/Manifest.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

using namespace ambrel;
namespace fs = std::filesystem;

namespace {

struct Item {
    int x, y, width, height;
    bool operator==(const Item&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Item& item) {
        return out << item.x << ',' << item.y << ' ' << item.width << 'x' << item.height;
    }
};

Item ItemOf(const ambrel::Bank& bank, int row, int column) {
    PixelRect area;
    bank.GetItemRect(area, row, column);
    return {area.left, area.top, area.Width(), area.Height()};
}

void ExpectCellsOfManifest(const fs::path& manifestFile, const fs::path& bankFile) {
    SCOPED_TRACE(manifestFile.string());
    const Manifest manifest = Manifest::Read(manifestFile);
    ambrel::Bank bank;
    ASSERT_TRUE(bank.Load(bankFile.c_str())) << bankFile;
    EXPECT_EQ(bank.GetRowCount(), manifest.cells.back().row + 1);
    for (const Cell& cell : manifest.cells) {
        const Item item = ItemOf(bank, cell.row, cell.column);
        EXPECT_EQ(std::pair(item.width, item.height), std::pair(cell.width, cell.height))
            << "row " << cell.row << ", column " << cell.column;
    }
}

TEST(MakeBank, EngineFindsEveryCellOfEveryBank) {
    int banks = 0;
    const fs::path folder = AMBREL_SOURCE "/assets/banks";
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (entry.path().extension() != ".txt") continue;
        const fs::path name = fs::relative(entry.path(), folder).replace_extension(".png");
        ExpectCellsOfManifest(entry.path(), fs::path(AMBREL_PICTURES) / name);
        ++banks;
    }
    EXPECT_GT(banks, 0);
}

class MakeBankFile : public testing::Test {
protected:
    ~MakeBankFile() override { fs::remove_all(folder_); }

    Manifest Read(const std::string& text) {
        std::ofstream(manifest_) << text;
        return Manifest::Read(manifest_);
    }

    const fs::path folder_ = fs::temp_directory_path() / ("makebank" + std::to_string(getpid()));
    const bool made_ = fs::create_directories(folder_);
    const fs::path manifest_ = folder_ / "Test.txt";
};

TEST_F(MakeBankFile, MarksCellsWhereReadersLookForThem) {
    std::ofstream(folder_ / "dot.svg") << "<svg xmlns='http://www.w3.org/2000/svg' width='4' height='4'/>";
    Read("wide 0 0 10x12 dot\nnarrow 0 1 6x12 dot\nlow 1 0 4x4 dot\n");
    DrawPictureBank(folder_, manifest_, folder_ / "Test.png");
    ambrel::Bank bank;
    ASSERT_TRUE(bank.Load((folder_ / "Test.png").c_str()));
    EXPECT_EQ(bank.GetBitmap()->GetWidth(), 20);
    EXPECT_EQ(bank.GetBitmap()->GetHeight(), 20);
    EXPECT_EQ(ItemOf(bank, 0, 0), (Item{1, 1, 10, 12}));
    EXPECT_EQ(ItemOf(bank, 0, 1), (Item{13, 1, 6, 12}));
    EXPECT_EQ(ItemOf(bank, 1, 0), (Item{1, 15, 4, 4}));
}

TEST_F(MakeBankFile, RefusesWhatReadersWouldMisplace) {
    EXPECT_THROW(Read("low 0 0 4x4 dot\nhigh 0 1 4x5 dot\n"), std::runtime_error);
    EXPECT_THROW(Read("one 0 0 4x4 dot columns\ntwo 0 2 4x4 dot\n"), std::runtime_error);
    EXPECT_THROW(Read("one 0 0 4x4 dot purple\n"), std::runtime_error);
    EXPECT_THROW(Read("one 0 0 4 dot\n"), std::runtime_error);
}

TEST_F(MakeBankFile, TakesOverThePicturesOfAnotherBank) {
    std::ofstream(folder_ / "Base.txt") << "one 0 0 4x4 dot\ntwo 0 1 4x4 dot\n";
    const Manifest manifest = Read("like Base\ntwo 0 1 3x3 dot\n");
    ASSERT_EQ(manifest.cells.size(), 2u);
    EXPECT_EQ(manifest.cells[0].width, 4);
    EXPECT_EQ(manifest.cells[1].width, 3);
}

} // namespace
