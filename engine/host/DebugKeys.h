#pragma once

#include <cstdint>

namespace ambrel {

/// A function that is called for each key press before any other code, if the setting DebugKeys is on. It
/// returns true if it has handled the key. InitRunTimeDebugKeys also calls it once, with `initialise` set to
/// true.
using RunTimeDebugKeysHook = bool (*)(int key, intptr_t keyData, void* user, bool initialise);

/// Adds a function that is called for each key press. If it was already added, it moves to the end of the
/// list.
void AddRunTimeDebugKeysHook(RunTimeDebugKeysHook hook, void* user);
void RemoveRunTimeDebugKeysHook(RunTimeDebugKeysHook hook);
void InitRunTimeDebugKeys();
bool CheckForTunTimeDebugKeys(int key, intptr_t keyData);

} // namespace ambrel
