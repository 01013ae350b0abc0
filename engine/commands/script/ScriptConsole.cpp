#include "engine/commands/script/ScriptConsole.h"

namespace ambrel {

namespace {
ScriptConsole silence;
ScriptConsole* installed = &silence;
} // namespace

ScriptConsole& ScriptConsole::Current() {
    return *installed;
}
void ScriptConsole::Install(ScriptConsole* console) {
    installed = console ? console : &silence;
}

} // namespace ambrel
