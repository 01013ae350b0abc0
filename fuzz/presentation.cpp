#include "engine/gui/base/MainLoop.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/presentation/Vision.h"
#include "platform/desktop/ScriptedDesktop.h"

using namespace ambrel;

namespace {

/// Ends the presentation after a few passes of the main loop.
class ShortAttention : public ClientHandler {
public:
    bool RunMainLoopPass() override {
        constexpr int Passes = 6;
        DeleteQueuedObjects();
        RunDeferredCalls();
        return ++passes_ < Passes;
    }

private:
    int passes_ = 0;
};

void Play(Vision& presentation) {
    ShortAttention client;
    SetClientHandler(&client);
    AppActive = ProgramRunning = true;
    presentation.Play();
    SetClientHandler(nullptr);
}

} // namespace

/// Loads a presentation file. If that works, plays its beginning and saves it.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static platform::ScriptedDesktop desktop;
    static platform::DesktopInUse inUse(desktop);
    const MemoryBlock file({data, size});
    {
        Vision presentation;
        try {
            presentation.Load(file.Name(), false);
            Play(presentation);
            presentation.Save("c:\\fuzzed.vzn");
        } catch (const veltroFileException&) {
        }
    }
    DeleteAllQueuedObjects();
    return 0;
}
