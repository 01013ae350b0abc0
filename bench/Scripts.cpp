#include "bench/Compare.h"
#include "engine/commands/script/ScriptHost.h"

#include <duktape.h>
#include <string_view>

namespace ambrel {

namespace {

/// Compares running a script statement in a presentation with passing the same text directly to the script
/// engine Duktape.
void Statement(benchmark::State& state, const WString& statement) {
    ScriptHost& host = ScriptHost::Get();
    const std::string text = statement.ToUtf8();
    duk_context* context = duk_create_heap_default();
    WString value;
    host.Run(u"var x = 1, list = [1, 2, 3];");
    duk_peval_string_noresult(context, "var x = 1, list = [1, 2, 3];");
    CompareSpeed(
        state, [&] { host.Evaluate(statement, value); },
        [&] {
            duk_peval_lstring(context, text.data(), text.size());
            benchmark::DoNotOptimize(duk_safe_to_string(context, -1));
            duk_pop(context);
        },
        2000);
    duk_destroy_heap(context);
}

BENCHMARK_CAPTURE(Statement, Sum, u"x = x + 1");
BENCHMARK_CAPTURE(Statement, Argument, u"10");
BENCHMARK_CAPTURE(Statement, Loop, u"for (var i = 0; i < list.length; i++) { x += list[i]; } x");

} // namespace

} // namespace ambrel
