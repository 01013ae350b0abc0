/* Compiles the Duktape script engine with additional checks of the time limit: between statements, in calls and
   regular expressions, and where texts are searched, compared and sorted. */
#include "platform/ScriptWatch.h"

#define DUK_COMPILING_DUKTAPE
#include <duk_config.h>
#include <stdarg.h>
#include <stddef.h>
#include <stdio.h>
#include <string.h>

struct duk_hthread;
static int EndsInside(struct duk_hthread* thread);
static int CompareWatched(const void* a, const void* b, size_t size);
static int PrintMessage(char* text, size_t size, const char* format, va_list values);
static int PushWrittenDate(struct duk_hthread* thread, const char* text);

#undef DUK_USE_INTERRUPT_COUNTER
#define DUK_USE_INTERRUPT_COUNTER
#undef DUK_USE_EXEC_TIMEOUT_CHECK
#define DUK_USE_EXEC_TIMEOUT_CHECK(heapData) ScriptHasToEnd(heapData)
/* `thr` is an argument of the functions in which Duktape uses this macro. */
#undef DUK_USE_NATIVE_STACK_CHECK
#define DUK_USE_NATIVE_STACK_CHECK() EndsInside(thr)
/* With a lower limit, the garbage collector would go through deeply nested arrays many times. */
#undef DUK_USE_MARK_AND_SWEEP_RECLIMIT
#define DUK_USE_MARK_AND_SWEEP_RECLIMIT 10000
#undef DUK_MEMCMP
#define DUK_MEMCMP CompareWatched
#undef DUK_VSNPRINTF
#define DUK_VSNPRINTF PrintMessage
#undef DUK_USE_DATE_PARSE_STRING
#define DUK_USE_DATE_PARSE_STRING PushWrittenDate

#include <duktape.c>

static const char* stackStart;

static int EndsInside(duk_hthread* thread) {
    /* Most threads have a stack of 8 MB. The engine's own limit counts only calls, not their size. */
    const ptrdiff_t mostStack = 5 << 20;
    if (stackStart && stackStart - (const char*)__builtin_frame_address(0) > mostStack) return 1;
    if (!ScriptHasToEnd(thread->heap->heap_udata)) return 0;
    thread->interrupt_counter = 0; /* if the script catches the error, it is stopped again at its next statement */
    return 1;
}

static duk_heap* watched;

static int CompareWatched(const void* a, const void* b, size_t size) {
    /* Check the time only after 64 KB, because checking takes longer than a short comparison. The call itself
       counts as 64 bytes. */
    static size_t compared;
    compared += size + 64;
    if (watched && compared > 1 << 16) {
        compared = 0;
        duk_hthread* thread = watched->curr_thread;
        if (thread && !watched->creating_error && EndsInside(thread))
            duk_error_raw(thread, DUK_ERR_RANGE_ERROR, NULL, 0, "stopped");
    }
    return memcmp(a, b, size);
}

static int PrintMessage(char* text, size_t size, const char* format, va_list values) {
    /* Without this, some errors would report an earlier line. */
    if (watched && watched->curr_thread) duk_hthread_sync_currpc(watched->curr_thread);
    return vsnprintf(text, size, format, values);
}

static int PushWrittenDate(duk_hthread* thread, const char* text) {
    double milliseconds;
    if (!ParseDateText(text, &milliseconds)) return 0;
    duk_push_number(thread, milliseconds);
    return 1;
}

void AllowScriptInterruption(duk_hthread* context) {
    watched = context->heap;
    stackStart = __builtin_frame_address(0);
}

void DisallowScriptInterruption(duk_hthread* context) {
    watched = NULL;
    stackStart = NULL;
    context->heap->ms_prevent_count = 0;
}

int MayStoppedScriptAllocate(duk_hthread* context) {
    context->heap->ms_prevent_count = 1; /* garbage collection could take seconds */
    return context->heap->creating_error;
}
