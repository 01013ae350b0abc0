#include "platform/ScriptEngine.h"

#include "platform/Processes.h"
#include "platform/ScriptWatch.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <duktape.h>
#include <exception>
#include <new>
#include <utility>

namespace ambrel::platform {

namespace {

// Defines objects that older scripts use, but that the script engine Duktape does not contain.
constexpr char Prelude[] = R"js(
(function (global) {
    // Remove objects that the older engine did not have. Some could run for a long time and not be stopped.
    ["Duktape", "CBOR", "TextEncoder", "TextDecoder", "Buffer", "ArrayBuffer", "DataView", "Int8Array", "Uint8Array",
     "Uint8ClampedArray", "Int16Array", "Uint16Array", "Int32Array", "Uint32Array", "Float32Array", "Float64Array"
    ].forEach(function (name) { delete global[name]; });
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
    // Entries that compare as equal keep their order, e.g. equal scores in a high-score table.
    var sort = Array.prototype.sort, map = Array.prototype.map;
    Array.prototype.sort = function (order) {
        if (typeof order !== "function") return sort.call(this, order);
        var entries = map.call(this, function (value, place) { return { value: value, place: place }; });
        sort.call(entries, function (a, b) {
            var missing = (a.value === undefined) - (b.value === undefined);
            return missing || (a.value !== undefined && order(a.value, b.value)) || a.place - b.place;
        });
        for (var i = 0; i < entries.length; i++)
            if (i in entries) this[i] = entries[i].value; else delete this[i];
        return this;
    };
})(this);
)js";

constexpr std::u16string_view Endless = u"This script did not finish and was stopped.";

/// Returns the number of a month from 1 to 12, or 0 for an unknown name. The first three letters are enough.
int MonthNamed(const char* name) {
    const size_t length = std::strlen(name);
    int month = 0;
    for (const char* whole : {"January", "February", "March", "April", "May", "June", "July", "August",
                              "September", "October", "November", "December"}) {
        ++month;
        if (length >= 3 && strncasecmp(whole, name, length) == 0) return month;
    }
    return 0;
}

// Converts UTF-16 to the encoding of the script engine Duktape. It is like UTF-8, but the two halves of a
// surrogate pair are stored separately. Otherwise, length and charCodeAt would give other results than in web
// browsers.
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

std::chrono::nanoseconds ReadClock(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

/// Returns the CPU time of this thread. Unlike real time, it does not pass while other programs use the
/// processor. Measuring it is slow, so it is only measured when a fast clock has changed. This happens a few
/// hundred times per second.
std::chrono::nanoseconds TimeWorked() {
    thread_local std::chrono::nanoseconds lastLook{}, worked{};
    const std::chrono::nanoseconds now = ReadClock(CLOCK_MONOTONIC_COARSE);
    if (std::exchange(lastLook, now) != now) worked = ReadClock(CLOCK_THREAD_CPUTIME_ID);
    return worked;
}

// Space in front of each memory block of the script engine. It contains the size of the block.
constexpr size_t SizeRoom = alignof(std::max_align_t);

size_t& SizeOf(void* block) {
    return *reinterpret_cast<size_t*>(static_cast<char*>(block) - SizeRoom);
}

void* Resize(void* udata, void* block, duk_size_t size) {
    auto& watch = *static_cast<ScriptEngine::Watch*>(udata);
    const size_t before = block ? SizeOf(block) : 0;
    // Stop a script that has exceeded its time limit when it requests memory. Some built-in functions, e.g.
    // joining a long array, run for minutes without checking the time limit.
    if (size > before && watch.context && watch.MustStopScript() && !MayStoppedScriptAllocate(watch.context))
        return nullptr;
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

// Replaces the thrown value on the stack by three values: message, script name and line. Must run in a
// protected call (one that catches errors), because reading the properties of a thrown object may run script
// code.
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
        // Remove the line number from syntax errors, because it is reported separately.
        const size_t line = result.text.rfind(u" (line ");
        if (line != result.text.npos && result.text.ends_with(u')')) result.text.erase(line);
    } else {
        result.text = u"error";
    }
    duk_pop_3(context);
    return result;
}

// CompileSource and DefineVariable must run in protected calls, which catch errors. Otherwise, the script
// engine would end the program if memory runs out.

struct Source {
    std::string_view text;
    std::string_view name;
};

duk_ret_t CompileSource(duk_context* context, void* source) {
    const auto& [text, name] = *static_cast<const Source*>(source);
    duk_push_lstring(context, text.data(), text.size());
    duk_push_lstring(context, name.data(), name.size());
    duk_compile(context, DUK_COMPILE_EVAL);
    return 1;
}

struct Variable {
    std::string_view name;
    const double* number; ///< null if the value is a text
    std::string text;
};

duk_ret_t DefineVariable(duk_context* context, void* defined) {
    const auto& [name, number, text] = *static_cast<const Variable*>(defined);
    duk_push_global_object(context);
    duk_push_lstring(context, name.data(), name.size());
    if (number)
        duk_push_number(context, *number);
    else
        duk_push_lstring(context, text.data(), text.size());
    duk_def_prop(context, -3, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_SET_WEC | DUK_DEFPROP_FORCE);
    return 0;
}

ScriptResult TakeValue(duk_context* context) {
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
        constexpr double exact = 9007199254740992; // up to this value, every whole number is exact
        const bool whole = std::fabs(result.number) <= exact && result.number == std::floor(result.number);
        result.kind = whole ? Kind::Integer : Kind::Double;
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

bool ScriptEngine::Watch::MustStopScript() {
    return over = over || TimeWorked() > end || IsEndRequested();
}

extern "C" int ScriptHasToEnd(void* heapData) {
    return heapData && static_cast<ScriptEngine::Watch*>(heapData)->MustStopScript();
}

extern "C" int ParseDateText(const char* text, double* milliseconds) {
    int month = 0, day = 0, year = 0, end = 0;
    char name[10] = "";
    if (std::sscanf(text, " %2d/%2d/%4d%n", &month, &day, &year, &end) != 3) {
        if (std::sscanf(text, " %9[A-Za-z]%*[. ]%2d%*[, ]%4d%n", name, &day, &year, &end) != 3 &&
            std::sscanf(text, " %2d%*[. ]%9[A-Za-z]%*[., ]%4d%n", &day, name, &year, &end) != 3)
            return 0;
        month = MonthNamed(name);
    }
    int hour = 0, minute = 0, second = 0, length = 0;
    text += end;
    std::sscanf(text, "%*[, ]%2d:%2d%n:%2d%n", &hour, &minute, &length, &second, &length);
    if (text[length + std::strspn(text + length, " ")] != '\0' || month < 1 || month > 12 || day < 1 ||
        day > 31)
        return 0;
    std::tm date{};
    date.tm_year = year < 50 ? year + 100 : year < 100 ? year : year - 1900;
    date.tm_mon = month - 1;
    date.tm_mday = day;
    date.tm_hour = hour;
    date.tm_min = minute;
    date.tm_sec = second;
    date.tm_isdst = -1;
    *milliseconds = 1000.0 * static_cast<double>(std::mktime(&date));
    return 1;
}

ScriptEngine::ScriptEngine() {
    watch_.memoryLimit = memoryLimit;
    context_ = duk_create_heap(Allocate, Resize, Free, &watch_, OnFatalError);
    if (!context_) throw std::bad_alloc();
    duk_peval_string_noresult(context_, Prelude);
}

ScriptEngine::~ScriptEngine() {
    duk_destroy_heap(context_);
}

void ScriptEngine::DefineScriptVariable(std::string_view name,
                                        const std::variant<double, std::u16string>& value) {
    Variable variable{name, std::get_if<double>(&value), {}};
    if (!variable.number) AppendUnits(variable.text, std::get<std::u16string>(value));
    duk_safe_call(context_, DefineVariable, &variable, 0, 1);
    duk_pop(context_);
}

// Starts the time limit for a script. Also makes sure that the script can use some memory, even if variables
// of earlier scripts already fill the allowed amount.
void ScriptEngine::StartScriptTimeLimit(std::chrono::nanoseconds limit) {
    constexpr size_t room = size_t{32} << 20;
    if (watch_.refused) duk_gc(context_, 0);
    watch_.refused = watch_.over = false;
    watch_.memoryLimit = std::min(std::max(memoryLimit, watch_.memory + room), 2 * memoryLimit);
    watch_.end = TimeWorked() + limit;
}

void ScriptEngine::BeginSharedTimeLimit() {
    if (runs_++ == 0) timeOfRun_ = {};
}

void ScriptEngine::BeginTimedLoop() {
    if (loops_++ == 0) loopBegan_ = TimeWorked();
}

void ScriptEngine::EndScriptTimeLimit() {
    DisallowScriptInterruption(context_);
    watch_.context = nullptr;
    watch_.over = false;
    watch_.end = std::chrono::nanoseconds::max();
}

ScriptResult ScriptEngine::ResultOfFailedScript() {
    const bool wasOver = watch_.over, refused = watch_.refused;
    // Set a new, short time limit, because converting a thrown object to text may run script code.
    StartScriptTimeLimit(timeLimit / 20);
    ScriptResult result = TakeError(context_);
    result.endless = wasOver || watch_.over;
    if (result.endless)
        result.text = Endless;
    else if (refused && (result.text.find(u"alloc failed") != result.text.npos ||
                         result.text.starts_with(u"DoubleError")))
        result.text = u"This script used too much memory and was stopped.";
    return result;
}

// Puts the compiled code on the stack of the script engine. If the code has a syntax error, puts the error
// there and returns false.
bool ScriptEngine::PushCompiled(std::u16string_view source, std::u16string_view script, int firstLine) {
    const std::tuple key(firstLine, std::u16string(source), std::u16string(script));
    if (const auto known = compiled_.find(key); known != compiled_.end()) {
        duk_dup(context_, known->second);
        return true;
    }
    // Remove the stored code before it takes memory that scripts need for their variables.
    constexpr size_t most = 5000;
    if (compiled_.size() == most || watch_.memory > memoryLimit / 2) {
        compiled_.clear();
        duk_set_top(context_, 0);
    }
    // Insert `firstLine` empty lines, so that the engine counts from the start of the whole script, also for
    // later errors in functions defined here. It counts from 1, so TakeError() subtracts 1.
    std::string text(static_cast<size_t>(std::max(firstLine, 0)), '\n');
    text.reserve(text.size() + source.size() + 16);
    AppendUnits(text, source);
    std::string name;
    AppendUnits(name, script);
    Source whole{text, name};
    if (duk_safe_call(context_, CompileSource, &whole, 0, 1) != DUK_EXEC_SUCCESS) return false;
    // The compiled code stays on the stack, because loops and the scripts of moving actors run it again.
    if (duk_check_stack(context_, DUK_API_ENTRY_STACK)) {
        compiled_.emplace(key, duk_get_top_index(context_));
        duk_dup_top(context_);
    }
    return true;
}

ScriptResult ScriptEngine::Evaluate(std::u16string_view source, std::u16string_view script, int firstLine) {
    if (loops_ > 0 && TimeWorked() - loopBegan_ > timeLimit)
        return {.kind = ScriptResult::Kind::Error,
                .text = std::u16string(Endless),
                .script = std::u16string(script),
                .line = firstLine,
                .endless = true};
    const std::chrono::nanoseconds limit = runs_ > 0 ? timeLimit - timeOfRun_ : timeLimit;
    StartScriptTimeLimit(limit);
    watch_.context = context_;
    AllowScriptInterruption(context_);
    bool succeeds = PushCompiled(source, script, firstLine);
    if (succeeds) {
        duk_push_global_object(context_); // the global object becomes `this` in the evaluated code
        succeeds = duk_pcall_method(context_, 0) == DUK_EXEC_SUCCESS;
    }
    if (runs_ > 0) timeOfRun_ += TimeWorked() - (watch_.end - limit);
    ScriptResult result = succeeds ? TakeValue(context_) : ResultOfFailedScript();
    EndScriptTimeLimit();
    return result;
}

} // namespace ambrel::platform
