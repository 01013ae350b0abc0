#pragma once

#include "engine/commands/script/ABFunction.h"

#include <span>

namespace ambrel {

class Bitmap;

struct ScriptMethod {
    const char* name;
    /// For the help: the arguments and the tabs behind them, and what the method does.
    const char* arguments;
    const char* description;
    /// Null for a method that is announced and does not exist yet.
    void (*run)(ABFunction& call, WString& value) = nullptr;
    /// It does something beyond the presentation.
    bool reachesOut = false;
};

/// A group of methods that scripts call as name.method(arguments).
struct ScriptModule {
    const char* name;
    const char* description;
    const char* title; ///< above its own help
    std::span<const ScriptMethod> methods;
};

/// In the order of the help.
std::span<const ScriptModule* const> ScriptModules();
/// For modules of a program of its own, such as the editor's.
void AddScriptModule(const ScriptModule& module);
const ScriptModule* FindScriptModule(const WString& name);
/// False for an unknown method. Those that reach out do nothing for a script that stays inside.
bool InvokeScriptModule(const ScriptModule& module, ABFunction& call, WString& value,
                        bool staysInside = false);

/// Lists the whole language on the console.
void ShowScriptHelp();

/// What the draw module paints on: the picture of the screen. Null while there is none.
void SetScriptCanvas(Bitmap* (*canvas)());

extern const ScriptModule SysModule, DosModule, DbgModule, SfxModule, DrawModule, MailModule, DbModule,
    SpeechModule;

} // namespace ambrel
