// Tests that small files which claim to contain huge pictures, films or models do not use up the memory.

#include "engine/display/Bitmap.h"
#include "engine/display/files/PictureFilters.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/plugins/Plugin.h"
#include "engine/host/plugins/Veltro3D.h"
#include "engine/host/tests/TempFolder.h"
#include "platform/files/Paths.h"
#include "platform/media/MediaDecoder.h"
#include "platform/media/WaveFile.h"
#include "tests/support/PeakMemory.h"
#include "tests/support/TestFilm.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace ambrel {
namespace {

namespace fs = std::filesystem;

class HostileFilesTest : public TempFolder {
protected:
    HostileFilesTest() {
        EXPECT_TRUE(pictures.Get()) << pictures.Error();
        EXPECT_TRUE(models.Get()) << models.Error();
        SetPictureFormatPlugIn(pictures.Get());
        models.Get()->Initialise(pictures.Get(), {}, plugins);
    }
    ~HostileFilesTest() override {
        models.Get()->Shutdown();
        SetPictureFormatPlugIn(nullptr);
    }

    /// Reads a file with all functions that a program uses for this file extension.
    void ReadFile(const std::string& name) {
        const WString file = folder + name;
        if (IsImageExtension(file)) {
            Bitmap bitmap;
            bitmap.Create({.width = 1, .height = 1, .depth = 32});
            bitmap.Load(file, true);
            int width, height;
            Bitmap::GetBitmapSize(file, width, height);
        }
        if (Is3DModelExtension(file)) models.Get()->ReleaseMesh(models.Get()->LoadMesh(file));
        if (IsInFileGroup(file, filegroup::Media)) {
            const std::string native = platform::NativePath(file.View());
            std::string error;
            for (const auto& media :
                 {platform::MediaDecoder::Open(native, error), platform::OpenWave(native, error)}) {
                if (!media) continue;
                platform::MediaFrame frame;
                platform::MediaSound sound;
                media->DecodeNextPicture(frame);
                media->DecodeNextSound(sound);
            }
        }
    }

    /// Returns a small file of this kind, or an empty string if the suite cannot write such files.
    std::string Sample(const FileKind& kind) {
        const std::string name = std::string("sample.") + kind.extension;
        const fs::path corpus = fs::path(AMBREL_SOURCE "/fuzz/corpus") / kind.extension;
        if (kind.groups & filegroup::Model && fs::exists(corpus)) {
            std::ifstream file(fs::directory_iterator(corpus)->path(), std::ios::binary);
            return {std::istreambuf_iterator<char>(file), {}};
        }
        if (kind.groups & filegroup::Picture) {
            Bitmap bitmap;
            bitmap.Create({.width = Width, .height = Height, .depth = 32});
            WString file = folder + name;
            return bitmap.Save(file) ? Read(name) : "";
        }
        try {
            fixture::TestFilm::Write(platform::NativePath((folder + name).View()),
                                     {.pictures = kind.groups & filegroup::Movie ? 3 : 0,
                                      .width = Width,
                                      .height = Height,
                                      .soundSeconds = 0.2,
                                      .usual = true});
            return Read(name);
        } catch (const std::exception&) {
            return "";
        }
    }

    static constexpr int Width = 144, Height = 112;
    const WString plugins = WString(platform::StoredPath(AMBREL_SUITE "/PlugIns/"));
    Plugin<PicturePort> pictures{plugins + PicturePort::ModuleName};
    Plugin<Veltro3D> models{plugins + Veltro3D::ModuleName};
};

/// Replaces all numbers that could be the width or height of the sample by the largest possible one.
std::string Enlarge(std::string file, std::initializer_list<int> sizes) {
    constexpr size_t longestHeader = 4096;
    for (size_t i = 0; i + 1 < std::min(file.size(), longestHeader); ++i)
        for (const int size : sizes) {
            const char low = static_cast<char>(size), high = static_cast<char>(size >> 8);
            if (file[i] == low && file[i + 1] == high) file.replace(i, 2, "\xFF\x7F");
            if (file[i] == high && file[i + 1] == low) file.replace(i, 2, "\x7F\xFF");
        }
    return file;
}

TEST_F(HostileFilesTest, NoSmallFileFillsTheMemory) {
    constexpr size_t most = 400 << 20;
    int tried = 0;
    for (const FileKind& kind : FileKinds()) {
        const std::string sample = Sample(kind);
        if (sample.empty()) continue;
        ++tried;
        std::vector<std::string> files{sample, Enlarge(sample, {Width, Height})};
        // Other sizes may be anywhere in the header, so replace each number there.
        for (size_t i = 0; i + 4 <= std::min<size_t>(sample.size(), 64); i += 2)
            for (const char* number : {"\x7F\xFF\xFF\xFF", "\xFF\xFF\xFF\x7F"})
                files.push_back(std::string(sample).replace(i, 4, number, 4));
        for (size_t i = 0; i < files.size(); ++i) {
            const std::string name = std::string("hostile.") + kind.extension;
            Write(name, files[i]);
            const fixture::PeakMemory memory;
            ReadFile(name);
            EXPECT_LT(memory.Taken(), most) << kind.extension << ", number " << i;
        }
    }
    EXPECT_GT(tried, 30);
}

} // namespace
} // namespace ambrel
