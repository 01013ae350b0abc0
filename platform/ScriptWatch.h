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

/// A date in the forms of "12/31/02" and "December 31, 2002 10:00:00", in milliseconds since 1970. 0 for any
/// other text.
int ReadWrittenDate(const char* text, double* milliseconds);

#ifdef __cplusplus
}
#endif
