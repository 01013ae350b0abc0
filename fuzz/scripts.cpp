#include "platform/ScriptEngine.h"

#include <cstdlib>
#include <string>

using namespace ambrel::platform;

/// Runs a script. It must not block the program, fill its memory or disturb later scripts.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    ScriptEngine engine;
    engine.timeLimit = std::chrono::milliseconds(50);
    engine.memoryLimit = 16 << 20;
    engine.Evaluate(std::u16string(data, data + size));
    engine.timeLimit = std::chrono::seconds(5);
    if (engine.Evaluate(u"6 * 7").number != 42) std::abort();
    return 0;
}
