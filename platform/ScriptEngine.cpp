#include "platform/ScriptEngine.h"

#include "platform/ScriptLoops.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <duktape.h>
#include <exception>
#include <new>
#include <utility>

namespace ambrel::platform {

namespace {

// What scripts written for the older engine call and this one lacks.
constexpr char Prelude[] = R"js(
(function (global) {
    function refuse(name) { throw new Error("Automation server can't create object '" + name + "'"); }
    function define(name, value) {
        Object.defineProperty(global, name, { value: value, writable: true, configurable: true });
    }
    define("ActiveXObject", function (name) { refuse(name); });
    define("GetObject", function (name) { refuse(name); });
    define("ScriptEngine", function () { return "JScript"; });
    define("ScriptEngineMajorVersion", function () { return 5; });
    define("ScriptEngineMinorVersion", function () { return 6; });
    define("ScriptEngineBuildVersion", function () { return 0; });
    Object.defineProperty(Error.prototype, "description", {
        get: function () { return this.message; }, set: function (text) { this.message = text; } });
    Error.prototype.number = 0;
    Date.prototype.getYear = function () {
        var year = this.getFullYear();
        return year >= 1900 && year < 2000 ? year - 1900 : year;
    };
})(this);
)js";

// What each turn of a loop calls, and each function when it begins.
constexpr char CheckName[] = "__checkTime";

constexpr char Endless[] = "This script did not come to an end and was stopped.";

// The engine's strings hold each 16-bit unit as UTF-8 of its own, halves of surrogate pairs too: only so do
// length and charCodeAt count units.
void AppendUnits(std::string& out, std::u16string_view text) {
    for (const char16_t unit : text) {
        if (unit < 0x80) {
            out += static_cast<char>(unit);
        } else if (unit < 0x800) {
            out += static_cast<char>(0xC0 | unit >> 6);
            out += static_cast<char>(0x80 | (unit & 0x3F));
        } else {
            out += static_cast<char>(0xE0 | unit >> 12);
            out += static_cast<char>(0x80 | (unit >> 6 & 0x3F));
            out += static_cast<char>(0x80 | (unit & 0x3F));
        }
    }
}

std::u16string ToUnits(std::string_view bytes) {
    std::u16string text;
    text.reserve(bytes.size());
    for (size_t i = 0; i < bytes.size();) {
        const auto first = static_cast<unsigned char>(bytes[i++]);
        const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
        uint32_t code = more == 3 ? first & 7 : more == 2 ? first & 15 : more == 1 ? first & 31 : first;
        for (int n = 0; n < more && i < bytes.size(); n++) code = code << 6 | (bytes[i++] & 0x3F);
        if (code > 0xFFFF) {
            text += static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10 & 0x3FF));
            text += static_cast<char16_t>(0xDC00 + (code & 0x3FF));
        } else {
            text += static_cast<char16_t>(code);
        }
    }
    return text;
}

/// What the scripts' thread has worked: on a busy machine, time goes by without it.
std::chrono::nanoseconds TimeWorked() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

/// Looks at the clock in a few of its calls only.
bool IsOver(std::chrono::nanoseconds end, unsigned& calls) {
    constexpr unsigned callsPerLook = 256;
    return ++calls % callsPerLook == 0 && TimeWorked() > end;
}

// The heap's memory. In front of each block stands its size.
constexpr size_t SizeRoom = alignof(std::max_align_t);

size_t& SizeOf(void* block) {
    return *reinterpret_cast<size_t*>(static_cast<char*>(block) - SizeRoom);
}

void* Resize(void* udata, void* block, duk_size_t size) {
    auto& watch = *static_cast<ScriptEngine::Watch*>(udata);
    const size_t before = block ? SizeOf(block) : 0;
    // The engine's own functions call nothing else, and may take minutes to join or sort a long array.
    watch.late = watch.late || IsOver(watch.lastEnd, watch.allocations);
    if (size > before && watch.late) return nullptr;
    if (size > before &&
        (watch.memory >= watch.memoryLimit || size - before > watch.memoryLimit - watch.memory)) {
        watch.refused = true;
        return nullptr;
    }
    void* start = block ? static_cast<char*>(block) - SizeRoom : nullptr;
    if (size == 0) {
        std::free(start);
        watch.memory -= before;
        return nullptr;
    }
    auto* moved = static_cast<char*>(std::realloc(start, size + SizeRoom));
    if (!moved) return nullptr;
    watch.memory += size - before;
    SizeOf(moved + SizeRoom) = size;
    return moved + SizeRoom;
}
void* Allocate(void* udata, duk_size_t size) {
    return Resize(udata, nullptr, size);
}
void Free(void* udata, void* block) {
    Resize(udata, block, 0);
}

[[noreturn]] void OnFatalError(void*, const char* message) {
    std::fprintf(stderr, "script engine: %s\n", message ? message : "fatal error");
    std::terminate();
}

// Turns the thrown value on the stack into [message, script, line]. Protected: reading the properties of an
// object that a script threw may run more script.
duk_ret_t DescribeError(duk_context* context, void*) {
    if (duk_is_error(context, -1)) {
        duk_get_prop_string(context, -1, "fileName");
        duk_get_prop_string(context, -2, "lineNumber");
    } else {
        duk_push_undefined(context);
        duk_push_undefined(context);
    }
    duk_dup(context, -3);
    duk_safe_to_string(context, -1);
    duk_replace(context, -4);
    return 3;
}

ScriptResult TakeError(duk_context* context) {
    ScriptResult result;
    result.kind = ScriptResult::Kind::Error;
    if (duk_safe_call(context, DescribeError, nullptr, 1, 3) == DUK_EXEC_SUCCESS) {
        size_t size = 0;
        if (const char* text = duk_get_lstring(context, -3, &size)) result.text = ToUnits({text, size});
        if (const char* text = duk_get_lstring(context, -2, &size)) result.script = ToUnits({text, size});
        if (duk_is_number(context, -1)) result.line = duk_get_int(context, -1) - 1;
        // Messages about syntax name the line, too; not everybody counts as the engine does.
        const size_t line = result.text.rfind(u" (line ");
        if (line != result.text.npos && result.text.ends_with(u')')) result.text.erase(line);
    } else {
        result.text = u"error";
    }
    duk_pop_3(context);
    return result;
}

// A loop or a recursion without end would hold up the whole program.
duk_ret_t CheckTime(duk_context* context) {
    duk_memory_functions heap;
    duk_get_memory_functions(context, &heap);
    auto& watch = *static_cast<ScriptEngine::Watch*>(heap.udata);
    if (watch.endless || watch.late || IsOver(watch.end, watch.turns)) {
        watch.endless = true; // the next turn ends, too: the script may catch this error within another loop
        watch.late = false;   // there has to be room for the error
        watch.allocations = 0;
        duk_error_raw(context, DUK_ERR_ERROR, nullptr, 0, Endless);
    }
    return 0;
}

ScriptResult TakeValue(duk_context* context, std::u16string_view source) {
    using Kind = ScriptResult::Kind;
    ScriptResult result;
    switch (duk_get_type(context, -1)) {
    case DUK_TYPE_UNDEFINED: break;
    case DUK_TYPE_BOOLEAN:
        result.kind = Kind::Boolean;
        result.number = duk_get_boolean(context, -1);
        break;
    case DUK_TYPE_NUMBER: {
        result.number = duk_get_number(context, -1);
        const bool whole = result.number >= -2147483648.0 && result.number <= 2147483647.0 &&
                           result.number == std::floor(result.number);
        result.kind = whole && !HasFractionLiteral(source) ? Kind::Integer : Kind::Double;
        break;
    }
    case DUK_TYPE_STRING: {
        size_t size = 0;
        const char* text = duk_get_lstring(context, -1, &size);
        result.kind = duk_is_symbol(context, -1) ? Kind::Other : Kind::Text;
        if (result.kind == Kind::Text) result.text = ToUnits({text, size});
        break;
    }
    default: result.kind = Kind::Other;
    }
    duk_pop(context);
    return result;
}

} // namespace

ScriptEngine::ScriptEngine() {
    watch_.memoryLimit = memoryLimit;
    context_ = duk_create_heap(Allocate, Resize, Free, &watch_, OnFatalError);
    if (!context_) throw std::bad_alloc();
    duk_peval_string_noresult(context_, Prelude);
    duk_push_global_object(context_);
    duk_push_string(context_, CheckName);
    duk_push_c_function(context_, CheckTime, 0);
    duk_def_prop(context_, -3, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_FORCE);
    duk_pop(context_);
}

ScriptEngine::~ScriptEngine() {
    duk_destroy_heap(context_);
}

void ScriptEngine::Define(std::string_view name, const std::variant<double, std::u16string>& value) {
    duk_push_global_object(context_);
    duk_push_lstring(context_, name.data(), name.size());
    if (const double* number = std::get_if<double>(&value)) {
        duk_push_number(context_, *number);
    } else {
        std::string text;
        AppendUnits(text, std::get<std::u16string>(value));
        duk_push_lstring(context_, text.data(), text.size());
    }
    duk_def_prop(context_, -3, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_SET_WEC | DUK_DEFPROP_FORCE);
    duk_pop(context_);
}

// What a script has taken beyond measure may stay in its variables. Others still have room to work then.
void ScriptEngine::BeginWatch() {
    constexpr size_t room = size_t{32} << 20;
    if (watch_.refused) duk_gc(context_, 0);
    watch_.refused = watch_.endless = watch_.late = false;
    watch_.memoryLimit = std::min(std::max(memoryLimit, watch_.memory + room), 2 * memoryLimit);
    watch_.end = TimeWorked() + timeLimit;
    watch_.lastEnd = watch_.end + timeLimit / 4;
}

ScriptResult ScriptEngine::FailedResult() {
    if (watch_.refused) watch_.memoryLimit += size_t{1} << 20; // to tell of it
    ScriptResult result = TakeError(context_);
    result.endless = watch_.endless;
    const bool refused =
        result.text.find(u"alloc failed") != result.text.npos || result.text.starts_with(u"DoubleError");
    if (refused && watch_.endless)
        result.text = ToUnits(Endless);
    else if (refused && watch_.refused)
        result.text = u"This script took too much memory and was stopped.";
    return result;
}

ScriptResult ScriptEngine::Evaluate(std::u16string_view source, std::u16string_view script, int firstLine) {
    // Empty lines in front give every line its true number, also in errors of functions that outlive this
    // call.
    std::string text(static_cast<size_t>(std::max(firstLine, 0)), '\n');
    text.reserve(text.size() + source.size() + 16);
    AppendUnits(text, CheckTurns(source, ToUnits(CheckName)));
    std::string name;
    AppendUnits(name, script);

    BeginWatch();
    duk_push_lstring(context_, text.data(), text.size());
    duk_push_lstring(context_, name.data(), name.size());
    bool succeeds = duk_pcompile(context_, DUK_COMPILE_EVAL) == 0;
    if (succeeds) {
        duk_push_global_object(context_); // "this" of the evaluated code
        succeeds = duk_pcall_method(context_, 0) == DUK_EXEC_SUCCESS;
    }
    watch_.lastEnd = std::chrono::nanoseconds::max();
    if (std::exchange(watch_.late, false)) watch_.endless = true;
    return succeeds ? TakeValue(context_, source) : FailedResult();
}

} // namespace ambrel::platform
