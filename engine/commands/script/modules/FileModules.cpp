#include "engine/commands/script/ScriptConsole.h"
#include "engine/commands/script/modules/ScriptModule.h"
#include "engine/host/CycleStopwatch.h"
#include "engine/host/files/Files.h"
#include "engine/host/settings/Permission.h"

namespace ambrel {

namespace {

void Print(const WString& line) {
    ScriptConsole::Current().Print(line);
}

// Returns the folder that the script has given as an argument. If there is no argument, returns the current
// folder.
WString FolderArgument(ABFunction& call) {
    WString folder;
    call.ParseArgument(folder);
    if (folder.IsEmpty()) folder = CurrentFolder();
    folder.AddBackslash();
    return folder;
}

void ListFolder(ABFunction& call, WString&) {
    const WString folder = FolderArgument(call);
    Print(u"contents of '" + folder + u"'...");
    for (const FolderEntry& entry : ListFolderEntries(folder + u"*.*", TreatAsEmpty))
        if (!entry.isFolder) Print(entry.name);
    Print(u" ");
}

void ChangeFolder(ABFunction& call, WString&) {
    SetCurrentFolder(FolderArgument(call));
}

void Rename(ABFunction& call, WString&) {
    WString names[2];
    if (!call.ParseArguments(names) || !MayChangeFile(names[0]) || !MayChangeFile(names[1])) return;
    RenameFile(names[0], names[1]);
}

void Delete(ABFunction& call, WString&) {
    WString name;
    if (call.ParseArgument(name) && MayChangeFile(name)) DeleteFileForced(name);
}

CycleStopwatch stopwatch;

constexpr ScriptMethod SysMethods[] = {
    {"exe", "(file)|d|d|d", "runs the file via windows"},
    {"printScreen", "()|d|d", "prints the screen to the printer"},
    {"saveScreen", "(file)|d|d", "saves a copy of the screen to an image file"},
};

constexpr ScriptMethod DosMethods[] = {
    {"dir", "()|d|d|d|d|d", "displays the current folders contents", ListFolder},
    {"cd", "(path)|d|d|d|d", "changes the current folder to that specified between the quotes", ChangeFolder,
     true},
    {"rename", "(orig,new)|d|d", "renames the file", Rename, true},
    {"delete", "(file)|d|d|d|d", "deletes the file", Delete, true},
    {"attrib", "(file,attributes)|d|d", "changes the files attributes"},
    {"move", "(file,newpath)|d|d", "moves the file", Rename, true},
    {"findFirst", "(file)|d|d|d", "finds the first file in a folder"},
    {"findNext", "(id)|d|d|d", "finds the next file in the folder"},
    {"findClose", "(id)|d|d|d", "closes the findFile data"},
    {"open", "(file,opentype)|d|d", "opens the file for reading or writing"},
    {"read", "(id,bytes)|d|d|d", "reads x amount of bytes from the file"},
    {"write", "(id,data)|d|d|d", "writes the data to the file"},
    {"close", "(id)|d|d|d|d", "closes the file"},
    {"getLoadFile", "(title,fltrs,path)|d", "opens a LoadFile Dialog"},
    {"getSaveFile", "(title,fltrs,path)|d", "opens a SaveFile Dialog"},
};

constexpr ScriptMethod DbgMethods[] = {
    {"log", "(text)|d|d|d", "displays the text in the quotes in the script window console frame",
     [](ABFunction& call, WString&) {
         if (WString text; call.ParseArgument(text)) Print(text);
     }},
    {"updateOff", "()|d|d", "turns off the console drawing (speeds up large amounts of logging)",
     [](ABFunction&, WString&) { ScriptConsole::Current().BeginOutput(); }},
    {"updateOn", "()|d|d", "restarts the console drawing",
     [](ABFunction&, WString&) { ScriptConsole::Current().EndOutput(); }},
    {"cls", "()|d|d|d|d", "clears the console",
     [](ABFunction&, WString&) { ScriptConsole::Current().Clear(); }},
    {"startCycles", "()|d|d", "resets the cycle count to 0",
     [](ABFunction&, WString&) { stopwatch.Start(); }},
    {"readCycles", "()|d|d", "displays the number of cycles since startCycles was called",
     [](ABFunction&, WString& value) {
         value = WString(static_cast<int64_t>(stopwatch.Elapsed()));
         Print(value);
     }},
};

} // namespace

const ScriptModule SysModule = {"sys", "System command Class (eg the Execute command)",
                                "|B|C003000System Methods:|b", SysMethods};
const ScriptModule DosModule = {"dos", "DOS related functions", "|B|C003000Dos Methods:|b", DosMethods};
const ScriptModule DbgModule = {"dbg", "functions to assist in debugging", "|B|C003000Debugging Methods:|b",
                                DbgMethods};

} // namespace ambrel
