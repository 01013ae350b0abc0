#include "engine/host/DebugKeys.h"

#include "engine/host/log/CallTrace.h"

#include <algorithm>
#include <vector>

namespace ambrel {

namespace {

struct Hook {
    RunTimeDebugKeysHook call;
    void* user;
};
std::vector<Hook> hooks;

} // namespace

void AddRunTimeDebugKeysHook(RunTimeDebugKeysHook hook, void* user) {
    CallTrace trace("AddRunTimeDebugKeysHook()");
    RemoveRunTimeDebugKeysHook(hook);
    hooks.push_back({hook, user});
}

void RemoveRunTimeDebugKeysHook(RunTimeDebugKeysHook hook) {
    CallTrace trace("RemoveRunTimeDebugKeysHook()");
    std::erase_if(hooks, [&](const Hook& h) { return h.call == hook; });
}

void InitRunTimeDebugKeys() {
    CallTrace trace("InitRunTimeDebugKeys()");
    for (const Hook& hook : std::vector(hooks)) hook.call(0, 0, hook.user, true);
}

bool CheckForTunTimeDebugKeys(int key, intptr_t keyData) {
    CallTrace trace("CheckForTunTimeDebugKeys()");
    // Iterate over a copy, because a hook may add or remove hooks.
    return std::ranges::any_of(std::vector(hooks),
                               [&](const Hook& hook) { return hook.call(key, keyData, hook.user, false); });
}

} // namespace ambrel
