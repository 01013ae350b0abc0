#include "engine/commands/script/ScriptConsole.h"
#include "engine/commands/script/ScriptLanguage.h"
#include "engine/commands/script/modules/ScriptModule.h"

namespace ambrel {

namespace {

constexpr ScriptCall Directives[] = {
    {"#jscript", "", "Start a block of high-speed jscript"},
    {"#endJscript", "", "End a block of high-speed jscript"},
};

constexpr const char* Introduction[] = {
    ("Ambrel Script allows access to every part of Ambrel Media, from pausing an actor on its path, to "
     "creating a "
     "presentation, to making plugins."),
    "Ambrel Script is broken down into 3 distinct areas:",
    "|d* Built-In commands, such as 'help' ('?'), 'for()', or 'if()'",
    ("|d* Presentation commands, such as 'pres.restart()', '\"Scene\".restart()' or "
     "'\"Scene\".\"Actor\".hide()'"),
    "|d* Module commands, such as 'dbg.log()', 'speech.say()' or 'db.query()'",
    "",
};
constexpr const char* AboutVariables[] = {
    ("Ambrel Script shares variables with the rest of Ambrel Media, and also with JScript. They are declared "
     "with the "
     "'var' statement."),
    "",
    "",
};
constexpr const char* AboutScopes[] = {
    ("Ambrel Script accesses scenes and actors by the use of their name surrounded by quotes, for example; "
     "to "
     "issue a "
     "'next scene' command"),
    ("you would type \"MyScene\".next(). If you are editing a script for an event that is already in that "
     "scene, you do "
     "not have to type in the scene name"),
    "as Ambrel Script knows that it is 'In Scope'. Typing just 'next' will do the same thing.",
    ("The same applies for actors; if you were editing a script for the 'Mouse Over' event of an actor to "
     "pause the "
     "path, you could type either:"),
    "\"MyScene\".\"MyActor\".pause()",
    "or just:",
    "pause()",
    ("If you are in an event script like the above, to access other actors in the script, you don't need to "
     "enter the "
     "scene, but do enter the \"Actor\"."),
    "",
    "",
};

void Print(const WString& line) {
    ScriptConsole::Current().Print(line);
}

void PrintTitle(const char* what) {
    Print(u"|BAmbrel Script " + WString(what) + u":|b");
    Print({});
}

void PrintLines(std::span<const char* const> lines) {
    for (const char* line : lines) Print(line);
}

void PrintEntries(const char* receiver, std::span<const ScriptCall> entries) {
    for (const ScriptCall& entry : entries) {
        const size_t length = std::string_view(entry.name).size() + std::string_view(entry.arguments).size();
        WString line = receiver;
        line << u"|C800000|B" << entry.name << u"|b|C000060" << entry.arguments
             << (length < 8    ? u"|d|d|d"
                 : length < 14 ? u"|d|d"
                               : u"|d")
             << u"|C000010- " << entry.description;
        Print(line);
    }
    Print({});
}

} // namespace

void ShowScriptHelp() {
    ScriptConsole& console = ScriptConsole::Current();
    console.BeginOutput();
    PrintTitle("Command List");
    PrintLines(Introduction);
    PrintTitle("Pre-Processor Commands");
    PrintEntries("", Directives);
    PrintTitle("Built-In Commands");
    PrintEntries("", ScriptStatements());
    PrintTitle("Presentation Commands");
    for (const ScriptReceiverCalls& section : ScriptCalls()) {
        Print(u"|B|C003000" + WString(section.title) + u":|b");
        PrintEntries(section.receiver, section.calls);
    }
    Print(u"|BAmbrel Script Modules: (type 'module.help()' to get further help)|b");
    for (const ScriptModule* module : ScriptModules()) {
        WString line = u"|C808000|B";
        line << module->name << (std::string_view(module->name).size() < 5 ? u"|d" : u"") << u"|b|d|C000010- "
             << module->description;
        Print(line);
    }
    Print({});
    PrintTitle("Variables");
    PrintLines(AboutVariables);
    PrintTitle("Scopes");
    PrintLines(AboutScopes);
    console.EndOutput();
}

} // namespace ambrel
