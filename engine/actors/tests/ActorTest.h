#pragma once

#include "engine/actors/ActorFactory.h"
#include "engine/commands/data/PlayState.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/path/VisionStep.h"
#include "tests/support/Sounds.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace ambrel {

/// A black canvas that draws its child objects.
class Stage : public TestBox {
public:
    Stage() : TestBox(Colour(0, 0, 0)) {}
    void Draw() override {
        TestBox::Draw();
        DrawChildren();
    }
};

/// Provides a scene with one actor on a canvas that fills the window.
class ActorTest : public GuiTest, public SceneHost {
protected:
    ActorTest() {
        std::filesystem::create_directories(folder);
        view.Create(nullptr, {tag::Width(640), tag::Height(480)});
    }
    ~ActorTest() override {
        picture.reset();
        std::filesystem::remove_all(folder);
    }

    /// Creates an actor as if it were read from a presentation file of this version.
    std::unique_ptr<Actor> Read(const fixture::Actor& description, float version = CurrentFileVersion) {
        fixture::Out out(version);
        description.Write(out);
        BufferFile file(out.bytes);
        file.context.version = version;
        file.context.longChunkHeaders = version > 1.02f;
        std::unique_ptr<Actor> actor = ActorFactory::NewActor(file.Read<int32_t>(), *this);
        actor->ReadChunk(file);
        EXPECT_EQ(file.RemainingBytes(), 0u);
        actor->SetPurgeState(false);
        actor->UpdateVisibility(false);
        return actor;
    }
    /// Writes the actor in the current format and reads it again.
    std::unique_ptr<Actor> WriteAndRead(Actor& actor) {
        BufferFile file;
        file.context.longChunkHeaders = true;
        actor.WriteChunk(file);
        file.Seek(0, VeltroFile::FromStart);
        std::unique_ptr<Actor> copy = ActorFactory::NewActor(static_cast<int32_t>(actor.TypeCode()), *this);
        copy->ReadChunk(file);
        EXPECT_EQ(file.RemainingBytes(), 0u);
        return copy;
    }

    /// Returns the stored name of a file in the test's folder.
    WString FileName(const std::string& name) const { return WString::FromUtf8((folder / name).string()); }
    /// Creates a picture with a single colour.
    WString MakePicture(const std::string& name, int width, int height, const Colour& colour) {
        Bitmap bitmap;
        bitmap.Create({.width = width, .height = height, .depth = 24});
        bitmap.FillRect(Rect(0, 0, width, height), colour);
        WString file = FileName(name);
        EXPECT_TRUE(bitmap.Save(file));
        return file;
    }

    /// Creates an animation with its frames in a row or column. Each frame is brighter than the one before.
    WString MakeBank(const std::string& name, int count, bool alongRow) {
        constexpr int size = 8;
        constexpr int cell = size + 2;
        Bitmap bitmap;
        bitmap.Create({.width = alongRow ? cell * count + 2 : cell + 2,
                       .height = alongRow ? cell + 2 : cell * count + 2,
                       .depth = 24});
        const Colour marker(255, 0, 0);
        for (int i = 0; i < count; ++i) {
            const int x = alongRow ? i * cell : 0;
            const int y = alongRow ? 0 : i * cell;
            bitmap.FillRect(Rect(x, y, size + 1, 1), marker);
            bitmap.FillRect(Rect(x, y, 1, size + 1), marker);
            const int grey = 20 * (i + 1);
            bitmap.FillRect(Rect(x + 1, y + 1, size, size), Colour(grey, grey, grey));
        }
        WString file = FileName(name);
        EXPECT_TRUE(bitmap.Save(file));
        return file;
    }
    WString MakeWave(const std::string& name, double seconds, uint32_t formatSize = 16, uint16_t channels = 1,
                     uint32_t rate = 8000) {
        const std::vector<uint8_t> bytes = fixture::Wave(seconds, formatSize, channels, rate);
        std::ofstream(folder / name, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        return FileName(name);
    }

    void StartScene(Actor& actor) {
        playing = true;
        playback.playing = 1;
        actor.BeginScene();
    }
    /// Returns the colour of a pixel after the window was drawn.
    uint32_t Seen(int x, int y) {
        screen->InvalidateTree();
        MainLoopPass();
        MainLoopPass();
        return PixelAt(x, y) & 0xFFFFFF;
    }

    GObject* View() override { return &view; }
    double CanvasWidth() const override { return 640; }
    double CanvasHeight() const override { return 480; }
    PlayState& State() override { return state; }
    PlayMode Mode() const override { return mode; }
    bool IsScenePlaying() const override { return playing; }
    bool IsPresentationPlaying() const override { return playing; }
    void RunScript(const WString& function) override { scripts.push_back(function.ToUtf8()); }
    bool HasScript(const WString& function) const override { return function == existingScript; }
    void WatchMouse(GObject& object, Actor& actor) override {
        watched = &object;
        watcher = &actor;
    }
    std::unique_ptr<Bitmap>& LastScenePicture() override { return picture; }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("ambrel-actors-" + std::to_string(getpid()));
    Stage view;
    Variables variables;
    PlayState state{variables};
    PlayMode mode;
    bool playing = false;
    std::vector<std::string> scripts;
    WString existingScript;
    GObject* watched = nullptr;
    Actor* watcher = nullptr;
    std::unique_ptr<Bitmap> picture;
};

/// Simulates a call from a script with these arguments.
class TestCall : public ABFunction {
public:
    TestCall(const WString& method, std::vector<WString> arguments)
        : ABFunction(method), arguments_(std::move(arguments)) {}
    bool ParseArgument(WString& value) override {
        if (next_ >= arguments_.size()) return false;
        value = arguments_[next_++];
        return true;
    }

private:
    std::vector<WString> arguments_;
    size_t next_ = 0;
};

inline bool Call(Actor& actor, const WString& method, std::vector<WString> arguments = {}) {
    TestCall call(method, std::move(arguments));
    WString value;
    return actor.Talk(call, value);
}

} // namespace ambrel
