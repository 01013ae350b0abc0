#include "engine/commands/script/ScriptInterpreter.h"
#include "engine/commands/script/ScriptWorld.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"

using namespace ambrel;

namespace {

/// Pretends that every scene and actor named in a script exists. They accept all calls from scripts, but do
/// nothing.
struct Listener : ScriptWorld, ScriptReceiver, Notifier {
    ScriptReceiver* PresentationReceiver() override { return this; }
    ScriptReceiver* FindScene(const WString&) override { return this; }
    ScriptReceiver* FindSceneActor(const WString&, const WString&) override { return this; }
    bool Talk(ABFunction& call, WString& value) override {
        while (call.ParseArgument(value)) {
        }
        return true;
    }
    void Tell(const WString&, const WString&) override {}
};

} // namespace

/// Runs a script that can contain calls of actors and scenes as well as JavaScript.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static Listener listener;
    LoggingEnabled = false;
    Notifier::Use(&listener);
    const WString text = WString::FromUtf8({reinterpret_cast<const char*>(data), size});
    ScriptInterpreter script(&listener, u"\"Scene\".\"Actor\".\"Birth\"", text);
    script.skipsOutsideEffects = true;
    const ScriptHost::WholeScript oneTime;
    WString value;
    script.Run(value);
    return 0;
}
