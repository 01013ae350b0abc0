#include "engine/gui/base/MainLoop.h"
#include "engine/host/VeltroFile.h"
#include "engine/presentation/Vision.h"
#include "platform/ScriptedDesktop.h"

using namespace ambrel;

/// Loads a presentation file and, when that went well, shows its scenes and saves it.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static platform::ScriptedDesktop desktop;
    static platform::DesktopInUse inUse(desktop);
    const MemoryBlock file({data, size});
    {
        Vision presentation;
        try {
            presentation.Load(file.Name(), false);
            for (const auto& scene : presentation.Scenes()) {
                scene->SetPurgeState(false);
                scene->ResetAllActorObjectPositions();
                scene->SetPurgeState(true);
            }
            presentation.Save("c:\\fuzzed.vzn");
        } catch (const veltroFileException&) {
        }
    }
    DeleteAllQueuedObjects();
    return 0;
}
