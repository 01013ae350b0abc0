#pragma once

// Between the script engine, which is C, and ScriptEngine, which says how long its scripts may work.

struct duk_hthread;

#ifdef __cplusplus
extern "C" {
#endif

/// Asked again and again while scripts work, with what their heap was given.
int ScriptHasToEnd(void* heapData);

/// Between these, scripts are also stopped while they search and compare texts.
void BeginWatching(struct duk_hthread* context);
void EndWatching(struct duk_hthread* context);

/// Scripts that have to end get memory for the error alone.
int MayTakeMemoryAfterEnd(struct duk_hthread* context);

#ifdef __cplusplus
}
#endif
