#pragma once

#include "editor/tests/ScriptedEditor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/host/files/Folders.h"
#include "engine/host/tests/TempFolder.h"
#include "engine/path/VisionStep.h"
#include "tests/support/PresentationWriter.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <fstream>

void AddProgramResources();

namespace ambrel {

/// Provides an editor on a simulated desktop. Each test has its own settings and files.
class EditorTest : public TempFolder, protected ScriptedEditor {
protected:
    EditorTest() : ScriptedEditor({800, 600}) {
        AddProgramResources();
        ProgramFolders().pluginFolder = StoredPath(AMBREL_SUITE "/PlugIns/");
    }
    ~EditorTest() override {
        app.reset();
        Options() = {};
        GuiState::Reset();
    }

    /// Saves a presentation and returns its name, like the file dialog.
    WString Save(const fixture::Presentation& show, const std::string& name = "show.vzn") const {
        show.Save(native + "/" + name);
        return platform::StoredPath(native + "/" + name);
    }

    /// Creates a picture for actors.
    WString MakePicture(const char* name = "picture.bmp") {
        Bitmap picture;
        picture.Create({.width = 40, .height = 20});
        picture.FillRect({0, 0, 40, 20}, Colour(200, 100, 0));
        WString file = folder + name;
        EXPECT_TRUE(picture.Save(file));
        return file;
    }
    /// Creates a picture bank with its frames in one row.
    WString MakeAnimation(int count) {
        constexpr int size = 8, cell = size + 2;
        Bitmap bitmap;
        bitmap.Create({.width = cell * count + 2, .height = cell + 2, .depth = 24});
        for (int i = 0; i < count; ++i) {
            const double x = i * cell;
            bitmap.FillRect({x, 0, size + 1, 1}, Colour(255, 0, 0));
            bitmap.FillRect({x, 0, 1, size + 1}, Colour(255, 0, 0));
            bitmap.FillRect({x + 1, 1, size, size}, Colour(0, 20 * i, 0));
        }
        WString file = folder + "walk.bnk.png";
        EXPECT_TRUE(bitmap.Save(file));
        return file;
    }

    /// If the environment variable AMBREL_PICTURES contains a folder, saves a screenshot as NAME.ppm there.
    void Photograph(const std::string& name) {
        const char* folder = std::getenv("AMBREL_PICTURES");
        if (!folder) return;
        Pass();
        const platform::Snapshot picture = desktop.PictureOf(*desktop.MainWindow());
        std::ofstream file(std::string(folder) + "/" + name + ".ppm", std::ios::binary);
        file << "P6 " << picture.width << ' ' << picture.height << " 255\n";
        for (const uint32_t pixel : picture.pixels)
            for (const int shift : {16, 8, 0}) file.put(static_cast<char>(pixel >> shift));
    }
};

} // namespace ambrel
