#include "engine/host/settings/StartOptions.h"

#include "engine/host/Format.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/CallTrace.h"
#include "engine/host/settings/HostProfile.h"

namespace ambrel {

namespace {

WString Usage();

struct Word {
    const char* name;
    void (*apply)(StartOptions& options);
    const char* purpose = nullptr; ///< shown in the help; null for options that are not listed there
};

constexpr Word optionWords[] = {
    {"--help", [](StartOptions& o) { o.answer = Usage(); }, "prints these lines"},
    {"--version", [](StartOptions& o) { o.answer = Host().versionText + WString("\n"); },
     "prints the version"},
    {"version", [](StartOptions& o) { o.showVersion = true; }, "shows the version in a window"},
    {"prefwin", [](StartOptions& o) { o.hardwareWizard = true; },
     "checks the computer as on the first start"},
    {"headers", [](StartOptions& o) { o.logHeaders = true; }, "describes the machine in the log"},
    {"trace", [](StartOptions&) { TraceEcho = true; }, "writes each step into the log"},
    {"debug", [](StartOptions& o) { o.logHeaders = true; }},
    {"debugall", [](StartOptions& o) { o.logHeaders = TraceEcho = true; }},
    // These options have no effect. They are accepted because old desktop links contain them.
    {"log", [](StartOptions&) {}},
    {"profile", [](StartOptions&) {}},
    {"exitonerror", [](StartOptions&) {}},
    {"assertonerror", [](StartOptions&) {}},
    {"nohardware", [](StartOptions&) {}},
    {"popup", [](StartOptions&) {}},
    {"windowed", [](StartOptions&) {}},
    {"640x480", [](StartOptions&) {}},
};

struct TextOption {
    const char* name;
    WString StartOptions::*value;
    const char* usage;
    const char* purpose;
};

constexpr TextOption textOptions[] = {
    {"prefs", &StartOptions::preferenceFile, "prefs FILE", "stores the preferences in FILE"},
    {"runpath", &StartOptions::runPath, "runpath FOLDER", "looks for the files of the programs in FOLDER"},
};

WString Usage() {
    WString text = Format("%hs [OPTION]... [FILE]\n\n", Host().name);
    const auto add = [&text](const char* usage, const char* purpose) {
        text += Format("  %-16hs%hs\n", usage, purpose);
    };
    for (const Word& word : optionWords)
        if (word.purpose) add(word.name, word.purpose);
    for (const TextOption& option : textOptions) add(option.usage, option.purpose);
    return text;
}

template <typename Table>
auto FindWord(const Table& table, const WString& word) {
    const WString name = word.Lowered();
    for (const auto& entry : table)
        if (name == entry.name) return &entry;
    return decltype(&table[0])(nullptr);
}

void ReadFileNames(const std::vector<WString>& words, size_t first, StartOptions& options) {
    WString all = words[first];
    for (size_t i = first + 1; i < words.size(); ++i) all += " " + words[i];
    if (!FileExists(words[first]) && FileExists(all)) {
        options.fileToOpen = all;
        return;
    }
    options.fileToOpen = words[first];
    for (size_t i = first + 1; i < words.size(); ++i)
        if (!IsNameFree(words[i])) options.moreFiles.push_back(words[i]);
}

// Contents of a new preference file. If a key is missing in an existing file, its default may differ from the
// value given here.
constexpr std::string_view defaultPreferences = R"(//
// BrockLabs Ambrel Media Preference File
//
// When Ambrel Media starts, it checks the directory where
// its executable resides for a "ambrel.prf" file.
// If one is not found, all defaults are used.
// You can override the default prf file by specifying
// the -prf parameter on the editor executable.
//
// note that the labels are case insensitive.
//

[System]

Resolution="800x600x16"				// Resolution for Display, can be any valid screen res, use 'Prompt' for a requester
Location="Windowed"					// Can be Custom or Windowed
Monitor="1"							// The monitor to output to, only valid for Custom mode
Buffers="1"							// The number of video buffers for Custom mode
SafeMode="On"				        // SafeMode turns off all hardware rendering

VZNPath="gfx"

[Editor]

GridX="5"
GridY="5"
CanvasWidth="800"
CanvasHeight="600"
PathRed="255"
PathGreen="255"
PathBlue="255"
PathHighRed="255"
PathHighGreen="255"
PathHighBlue="0"
PathShadowRed="90"
PathShadowGreen="90"
PathShadowBlue="90"
ScrollSpeed="15"
MaxPathPoints="1024"
UseGrid="false"
ShowGrid="false"
ShowBounds="true"
ScrollOnBounds="true"
HideEndPoints="true"

[Debug]

DebugKeys="Off"						// Activates the Debug Hot keys (ctrl+shft+Function keys)
)";

} // namespace

StartOptions& Options() {
    static StartOptions options;
    return options;
}

void ProcessCommandLine(const std::vector<WString>& words) {
    StartOptions& options = Options();
    for (size_t i = 0; i < words.size() && !options.showVersion && options.answer.IsEmpty(); ++i) {
        if (const Word* word = FindWord(optionWords, words[i])) {
            word->apply(options);
        } else if (const TextOption* text = FindWord(textOptions, words[i])) {
            // The next word is the value of this option. If it is the name of a presentation, the user has
            // forgotten the value, so do not use it.
            if (i + 1 < words.size() && !IsPresentationExtension(words[i + 1])) {
                ++i;
                options.*text->value = FileExists(words[i]) ? AbsolutePath(words[i]) : words[i];
            }
        } else {
            ReadFileNames(words, i, options);
            break;
        }
    }
}

void ProcessCommandLine(int count, char** arguments) {
    std::vector<WString> words;
    for (int i = 1; i < count; ++i) {
        const WString word = WString::FromUtf8(arguments[i]);
        WString drive;
        words.push_back(word.GetDrive(drive) ? word : StoredPath(arguments[i]));
    }
    ProcessCommandLine(words);
}

void LoadPreferences(Settings& preferences, const WString& fileName) {
    if (preferences.ReadSettings(fileName)) return;
    for (std::string_view text = defaultPreferences; !text.empty();) {
        const size_t end = text.find('\n');
        // Write a blank into empty lines. Otherwise, they would be removed when the file is saved.
        preferences.AddItem(end == 0 ? " " : std::string(text.substr(0, end)));
        text.remove_prefix(end + 1);
    }
    preferences.WriteSettings(fileName);
}

void ReadDebugSettings(const Settings& preferences) {
    constexpr char section[] = "Debug";
    StartOptions& options = Options();
    const std::pair<const char*, bool*> switches[] = {
        {"DebugKeys", &options.debugKeys},
        {"Trace", &TraceEcho},
        {"DebugHeaders", &options.logHeaders},
    };
    for (const auto& [key, value] : switches) preferences.GetItemBool(section, key, *value);
}

} // namespace ambrel
