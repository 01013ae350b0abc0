#pragma once

#include <cstdint>

namespace ambrel {

/// Sees each key press before anything else does; true when it took the key. Called once with `initialise`.
using RunTimeDebugKeysHook = bool (*)(int key, intptr_t keyData, void* user, bool initialise);

/// A hook that is there already moves to the end.
void AddRunTimeDebugKeysHook(RunTimeDebugKeysHook hook, void* user);
void RemoveRunTimeDebugKeysHook(RunTimeDebugKeysHook hook);
void InitRunTimeDebugKeys();
bool CheckForTunTimeDebugKeys(int key, intptr_t keyData);

} // namespace ambrel
