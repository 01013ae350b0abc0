#pragma once

#include "engine/commands/script/ABFunction.h"

#include <span>

namespace ambrel {

class Bitmap;

struct ScriptMethod {
    const char* name;
    /// Help text that lists the arguments. It contains "|d" codes for alignment.
    const char* arguments;
    const char* description;
    /// Null if the method is documented, but not implemented yet.
    void (*run)(ABFunction& call, WString& value) = nullptr;
    /// True if the method affects more than the presentation, e.g. if it writes files.
    bool hasOutsideEffects = false;
};

/// A group of methods that scripts call as name.method(arguments).
struct ScriptModule {
    const char* name;
    const char* description;
    /// Heading of the module's help.
    const char* title;
    std::span<const ScriptMethod> methods;
};

/// Returns the modules in the order of the help.
std::span<const ScriptModule* const> ScriptModules();
/// Adds a module that only one program has, e.g. the editor.
void AddScriptModule(const ScriptModule& module);
const ScriptModule* FindScriptModule(const WString& name);
/// Calls a method of a module. Returns false if the method is unknown. If `skipsOutsideEffects` is true,
/// methods that affect more than the presentation do nothing.
bool InvokeScriptModule(const ScriptModule& module, ABFunction& call, WString& value,
                        bool skipsOutsideEffects = false);

/// Prints a description of the whole language on the console.
void ShowScriptHelp();

/// Sets the function that returns the bitmap for the draw module, i.e. the picture of the screen. It may
/// return null.
void SetScriptCanvas(Bitmap* (*canvas)());

extern const ScriptModule SysModule, DosModule, DbgModule, SfxModule, DrawModule, MailModule, DbModule,
    SpeechModule;

} // namespace ambrel
