#pragma once

#include "bench/Home.h"
#include "engine/display/Bitmap.h"
#include "engine/host/files/Folders.h"
#include "platform/files/Paths.h"
#include "players/common/PlugIns.h"

#include <filesystem>
#include <random>

namespace ambrel {

/// Creates a photograph of 12 megapixels in the temporary folder. All photographs are links to one file,
/// which makes no difference for the measured programs.
inline void SavePhotograph(const WString& name) {
    static const std::string original = [] {
        ProgramFolders().pluginFolder = platform::StoredPath(AMBREL_SUITE "/PlugIns/");
        PlugIns plugIns;
        plugIns.LoadRequiredPlugIns(SmallPlayerProfile);
        Bitmap photo;
        photo.Create({.width = 4000, .height = 3000, .depth = 32});
        {
            const BitmapLock lock(photo);
            std::minstd_rand grain; // noise like that of a camera, so that the file becomes large
            for (int y = 0; y < 3000; ++y)
                for (int x = 0; x < 4000; ++x) {
                    const int noise = static_cast<int>(grain() % 25);
                    photo.SetPixelColour(x, y, {x / 20 + noise, y / 15 + noise, (x + y) / 40 + noise});
                }
        }
        const std::string file = Home::Folder() + "/photograph.jpg";
        photo.Write(platform::StoredPath(file));
        return file;
    }();
    const std::string file = Home::Folder() + "/" + name.ToUtf8();
    std::filesystem::remove(file);
    std::filesystem::create_hard_link(original, file);
}

} // namespace ambrel
