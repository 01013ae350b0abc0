#include "engine/commands/script/ScriptConsole.h"
#include "engine/commands/script/modules/ScriptModule.h"

namespace ambrel {

namespace {

struct Entry {
    const char* call;
    const char* arguments;
    const char* description;
};

constexpr Entry PresentationCalls[] = {
    {"restart", "()", "restarts the presentation"},
    {"stop", "()", "stops the presentation"},
    {"pause", "()", "pauses the presentation"},
    {"resume", "()", "resumes the presentation"},
    {"gotoTime", "(time)", "jumps to the specified time in the presentation"},
};
constexpr Entry SceneCalls[] = {
    {"jumpTo", "(scene)", "runs this scene"},
    {"next", "()", "jumps to the next scene"},
    {"prev", "()", "jumps to the previous scene"},
    {"goSub", "(scene)", "temporarily diverts to the specified scene"},
    {"return", "()", "returns to the scene that 'goSubed' to us"},
};
constexpr Entry ActorCalls[] = {
    {"wait", "(secs)", "makes the actor wait for the specified time on its path (after script has finished)"},
    {"move", "(x,y,z)", "moves the actor"},
    {"rotate", "(x,y,z)", "rotates the actor"},
    {"resize", "(w,h,d)", "resizes the actor"},
    {"pause", "()", "pauses the actor (after script has finished)"},
    {"resume", "()", "resumes the actor after a pause"},
    {"animPlay", "()", "plays the actors animation"},
    {"animPause", "()", "pauses the actors animation (after script has finished)"},
    {"animStop", "()", "stops the actors animation"},
    {"restart", "()", "restarts the actors path (after script has finished)"},
    {"gotoTime", "(time)", "goes to the specified time on the actors path (after script has finished)"},
    {"show", "()", "shows the actor"},
    {"hide", "()", "hides the actor"},
};
constexpr Entry ImageCalls[] = {
    {"flipX", "()", "flips the image in the x direction"},
    {"flipY", "()", "flips the image in the y direction"},
    {"change", "(image)", "changes the image"},
};
constexpr Entry TextCalls[] = {
    {"edit", "()", "turns the text actor into edit mode"},
    {"change", "(text)", "changes the text"},
};
constexpr Entry ButtonCalls[] = {{"change", "(text)", "changes the text of the button"}};
constexpr Entry MediaCalls[] = {
    {"setVol", "(volume)", "sets the medias volume (0-255)"},
    {"getVol", "()", "gets the medias volume"},
    {"setPos", "(pos)", "sets the medias position (in 1/100's of a second, 100=1 second)"},
    {"getPos", "()", "gets the medias position"},
    {"setRate", "(rate)", "sets the medias playback rate (-100-100, 0=normal)"},
    {"getRate", "()", "gets the medias playback rate"},
};

constexpr char Scene[] = "|C006060\"scene\".";
constexpr char Actor[] = "|C006060\"scene\".\"actor\".";

struct Section {
    const char* title;
    const char* receiver;
    std::span<const Entry> entries;
};

constexpr Section Receivers[] = {
    {"Presentations", "|C808000pres.", PresentationCalls},
    {"Scenes", Scene, SceneCalls},
    {"Actors", Actor, ActorCalls},
    {"Image Actor", Actor, ImageCalls},
    {"Text Actor", Actor, TextCalls},
    {"Button Actor", Actor, ButtonCalls},
    {"Media Actor", Actor, MediaCalls},
};

constexpr Entry Directives[] = {
    {"#jscript", "", "Start a block of high-speed jscript"},
    {"#endJscript", "", "End a block of high-speed jscript"},
};
constexpr Entry BuiltIns[] = {
    {"for", "()", ""}, {"foreach", "()", ""}, {"while", "()", ""}, {"if", "()", ""}};

constexpr const char* Introduction[] = {
    ("Ambrel Script allows access to every part of Ambrel Media, from pausing an actor on its path, to "
     "creating a "
     "presentation, to making plugins."),
    "Ambrel Script is broken down into 3 distinct areas:",
    "|d* Built-In commands, such as 'help' ('?'), 'foreach()', or 'if()'",
    ("|d* Presentation commands, such as 'pres.restart', '\"Scene\".restart()' or "
     "'\"Scene\".\"Actor\".rotate()'"),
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

void PrintEntries(const char* receiver, std::span<const Entry> entries) {
    for (const Entry& entry : entries) {
        const size_t length = std::string_view(entry.call).size() + std::string_view(entry.arguments).size();
        WString line = receiver;
        line << u"|C800000|B" << entry.call << u"|b|C000060" << entry.arguments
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
    PrintEntries("", BuiltIns);
    PrintTitle("Presentation Commands");
    for (const Section& section : Receivers) {
        Print(u"|B|C003000" + WString(section.title) + u":|b");
        PrintEntries(section.receiver, section.entries);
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
