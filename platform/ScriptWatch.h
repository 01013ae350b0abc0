#pragma once

// Functions that both the script engine, which is written in C, and the class ScriptEngine use.

struct duk_hthread;

#ifdef __cplusplus
extern "C" {
#endif

/// Called repeatedly while a script runs. Returns 1 if the script must stop. `heapData` is the pointer that
/// was passed when the heap was created.
int ScriptHasToEnd(void* heapData);

/// Between AllowScriptInterruption and DisallowScriptInterruption, a script can also be stopped while the
/// engine searches or compares text.
void AllowScriptInterruption(struct duk_hthread* context);
void DisallowScriptInterruption(struct duk_hthread* context);

/// Returns 1 if a stopped script may still allocate memory, which it needs to create the error object. Also
/// stops garbage collection until DisallowScriptInterruption is called, because it could take seconds.
int MayStoppedScriptAllocate(struct duk_hthread* context);

/// Parses dates such as "12/31/02" and "December 31, 2002 10:00:00". Stores milliseconds since 1970 and
/// returns 1, or returns 0 for any other text.
int ParseDateText(const char* text, double* milliseconds);

#ifdef __cplusplus
}
#endif
