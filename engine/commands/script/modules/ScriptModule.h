#pragma once

#include "engine/commands/script/ABFunction.h"

#include <span>

namespace ambrel {

class Bitmap;

struct ScriptMethod {
    const char* name;
    /// Arguments of the function as the help shows them. The code "|d" aligns them in columns.
    const char* arguments;
    const char* description;
    /// Executes the function. Null if the help already describes the function, but it does not exist yet.
    void (*run)(ABFunction& call, WString& value) = nullptr;
    /// True if the function has effects outside of the presentation, e.g. writes files.
    bool hasOutsideEffects = false;
};

/// A group of functions that scripts call with the name of the group, e.g. dbg.log(x).
struct ScriptModule {
    const char* name;
    const char* description;
    /// Heading above this group in the help.
    const char* title;
    std::span<const ScriptMethod> methods;
};

/// Returns all groups of functions, in the order of the help.
std::span<const ScriptModule* const> ScriptModules();
/// Adds a group of functions that only exists in this program, e.g. in the editor.
void AddScriptModule(const ScriptModule& module);
const ScriptModule* FindScriptModule(const WString& name);
/// Calls a function of the module. Returns false if there is no such function. If `skipsOutsideEffects` is
/// true, functions with effects outside of the presentation do nothing.
bool InvokeScriptModule(const ScriptModule& module, ABFunction& call, WString& value,
                        bool skipsOutsideEffects = false);

/// Prints a description of the script language in the window of the script editor.
void ShowScriptHelp();

/// Sets a function that returns the bitmap on which scripts draw, or null if they cannot draw now.
void SetScriptCanvas(Bitmap* (*canvas)());

extern const ScriptModule SysModule, DosModule, DbgModule, SfxModule, DrawModule, MailModule, DbModule,
    SpeechModule;

} // namespace ambrel
