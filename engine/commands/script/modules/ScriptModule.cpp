#include "engine/commands/script/modules/ScriptModule.h"

#include "engine/commands/script/ScriptConsole.h"

#include <algorithm>
#include <vector>

namespace ambrel {

namespace {

std::vector<const ScriptModule*>& Modules() {
    static std::vector<const ScriptModule*> modules = {&SysModule,  &DosModule,  &DbgModule, &SfxModule,
                                                       &DrawModule, &MailModule, &DbModule,  &SpeechModule};
    return modules;
}

void ShowModuleHelp(const ScriptModule& module) {
    ScriptConsole& console = ScriptConsole::Current();
    console.BeginOutput();
    console.Print(module.title);
    for (const ScriptMethod& method : module.methods) {
        WString line = u"|C808000|B";
        line << module.name << u".|C800000" << method.name
             << (&module == &DrawModule ? u"|b |C000060" : u"|b|C000060") << method.arguments << u"|C000010- "
             << method.description;
        console.Print(line);
    }
    console.Print({});
    console.EndOutput();
}

} // namespace

std::span<const ScriptModule* const> ScriptModules() {
    return Modules();
}
void AddScriptModule(const ScriptModule& module) {
    Modules().push_back(&module);
}

const ScriptModule* FindScriptModule(const WString& name) {
    const auto found =
        std::ranges::find_if(Modules(), [&](const ScriptModule* module) { return name == module->name; });
    return found == Modules().end() ? nullptr : *found;
}

bool InvokeScriptModule(const ScriptModule& module, ABFunction& call, WString& value,
                        bool skipsOutsideEffects) {
    if (call.Method() == u"help") {
        ShowModuleHelp(module);
        return true;
    }
    const auto method =
        std::ranges::find_if(module.methods, [&](const ScriptMethod& m) { return call.Method() == m.name; });
    if (method == module.methods.end()) return false;
    if (skipsOutsideEffects && method->hasOutsideEffects) return true;
    if (method->run)
        method->run(call, value);
    else
        ScriptConsole::Current().Print(u"sorry, this command is not implimented yet");
    return true;
}

} // namespace ambrel
