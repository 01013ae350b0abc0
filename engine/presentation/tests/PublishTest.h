#pragma once

#include "engine/gui/base/screen/ScreenEffects.h"
#include "engine/host/files/Folders.h"
#include "engine/host/log/Notifier.h"
#include "engine/presentation/publishing/Publish.h"
#include "engine/presentation/tests/PresentationTest.h"

namespace ambrel {

using testing::ElementsAre;
using testing::HasSubstr;

/// Provides a presentation with files in several folders. Records messages and answers questions.
class PublishTest : public PresentationTest, protected Notifier {
protected:
    PublishTest() {
        Notifier::Use(this);
        for (const char* folder : {"a", "b", "out", "data"})
            std::filesystem::create_directory(native + "/" + folder);
        SavePicture("a/lake.bmp", Colour(0, 0, 255));
        SavePicture("b/lake.png", Colour(0, 255, 0));
        SavePicture("b/water (2).png", Colour(128, 128, 128));
        std::string wave(
            "RIFF\x24\x0A\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1F\0\0\x40\x1F\0\0\1\0\x08\0data\0\x0A\0\0", 44);
        wave.append(0xA00, 'x');
        Write("a/hum.wav", Bytes(wave.begin(), wave.end()));
        Write("data/" + WString(platform::ModuleFileName(u"SoloRunner.exe")).ToUtf8(),
              Bytes{0x7F, 'E', 'L', 'F', 1});
        runPath_ = std::exchange(ProgramFolders().runPath, Name(""));

        using namespace fixture;
        SceneRecord scene{.name = u"A", .effect = u"Displace(" + Path("b/water (2).png") + u")"};
        scene.actors = {Image(u"Blue", Path("a/lake.bmp")), Image(u"Blue again", Path("a/lake.bmp")),
                        Image(u"Green", Path("b/lake.png")), Image(u"None", u"@Template")};
        scene.programs[Birth] = {Sound(0, Path("a/hum.wav")), ChangeImage(u"Blue", Path("b/lake.png"))};
        presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
    }
    ~PublishTest() override {
        ProgramFolders().runPath = runPath_;
        Notifier::Use(nullptr);
    }

    fixture::Str Path(const std::string& file) const { return Name(file).Utf16Text(); }
    void SavePicture(const std::string& file, const Colour& colour) const {
        Bitmap picture;
        picture.Create({.width = 20, .height = 10, .depth = 24});
        picture.FillRect({0, 0, 20, 10}, colour);
        WString name = Name("picture.png");
        ASSERT_TRUE(picture.Save(name));
        // Readers detect the format by the contents, so any extension works.
        std::filesystem::rename(native + "/picture.png", native + "/" + file);
    }
    PublishResult Publish(PublishType type, const std::string& file) {
        PublishSettings settings{.type = type, .fileName = Name(file)};
        return CreatePackage(settings, presentation);
    }
    /// Returns the files in a folder, except for the lists of published files.
    std::vector<std::string> FilesIn(const std::string& folder) const {
        std::vector<std::string> files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(native + "/" + folder)) {
            if (entry.is_regular_file() && entry.path().extension() != ".published")
                files.push_back(std::filesystem::relative(entry.path(), native + "/" + folder).string());
        }
        std::sort(files.begin(), files.end());
        return files;
    }
    /// Deletes the author's files and checks that the published presentation is complete.
    void ExpectCompletePackage(const std::string& file) {
        for (const char* folder : {"a", "b"}) std::filesystem::remove_all(native + "/" + folder);
        Vision published;
        published.Load(Name(file));
        const VisionChapter& scene = *published.Scenes().at(0);
        EXPECT_EQ(MiddleOf(scene.GetActor(0)->GetFileName()), Colour(0, 0, 255));
        EXPECT_EQ(scene.GetActor(1)->GetFileName(), scene.GetActor(0)->GetFileName());
        EXPECT_EQ(MiddleOf(scene.GetActor(2)->GetFileName()), Colour(0, 255, 0));
        EXPECT_EQ(scene.GetActor(3)->GetFileName(), "@Template");
        const Program& birth = *scene.programs.FindProgram(event::Birth);
        EXPECT_TRUE(FileExists(birth.GetCommandPtr(0)->Text(CommandField::FileName)));
        EXPECT_EQ(MiddleOf(GetEffectPictureFile(scene.backgroundEffect)), Colour(128, 128, 128));
    }
    static Colour MiddleOf(const WString& name) {
        Bitmap picture;
        if (!picture.Load(name, true)) return Colour(1, 2, 3);
        const BitmapLock lock(picture);
        return picture.GetPixelColour(10, 5);
    }

    void Tell(const WString& title, const WString& text) override {
        told.push_back((title + "|" + text).ToUtf8());
    }
    int Ask(const WString&, const WString& text, const std::vector<WString>&) override {
        asked = text.ToUtf8();
        return answer;
    }

    Vision presentation;
    std::vector<std::string> told;
    std::string asked;
    // Answer to all questions: overwrite existing files.
    int answer = 1;

private:
    WString runPath_;
};

} // namespace ambrel
