#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/windows/FormWindow.h"
#include "editor/windows/Windows.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/controls/RequesterClass.h"
#include "engine/host/Files.h"
#include "engine/host/Registry.h"
#include "platform/Paths.h"

#include <algorithm>
#include <filesystem>

namespace ambrel {

namespace {

struct Kind {
    PublishType type;
    const char* name;
    const char* extension; ///< none for a folder
    const char* ending;    ///< of the name that is offered; the presentation itself must not be replaced
};
constexpr Kind Kinds[] = {
    {PublishType::SingleFile, "Single File", "vzp", ""},
    {PublishType::MultiFile, "Multi File", "vzn", " published"},
    {PublishType::ExeFile, "Exe File", "exe", ""},
    {PublishType::CdMenu, "CD Menu", nullptr, " disc"},
    {PublishType::WebSlides, "Web Slides", nullptr, " web"},
    {PublishType::Template, "Template", nullptr, nullptr},
};

/// The others show pictures of the scenes, or are the author's own.
bool CanBeProtected(PublishType type) {
    return type != PublishType::WebSlides && type != PublishType::Template;
}

int IndexOf(PublishType type) {
    const auto found = std::ranges::find(Kinds, type, &Kind::type);
    return found == std::end(Kinds) ? 0 : static_cast<int>(found - Kinds);
}

void ReadDefaults(PublishSettings& settings) {
    if (!OpenRegistryRoot(0, MakerKey)) return;
    const auto read = [](const char* name, bool& value) {
        if (WString text; GetRegistryValue(name, text)) value = text.ToBool();
    };
    read("Passworded", settings.passworded);
    read("LockPlay", settings.lockPlay);
    read("CustomWatermark", settings.customWatermark);
    GetRegistryValue("WatermarkName", settings.watermarkName);
}

/// All but the password.
void WriteDefaults(const PublishSettings& settings) {
    if (!MakeRegistryRoot(MakerKey)) return;
    const auto write = [](const char* name, bool value) { SetRegistryValue(name, value ? "true" : "false"); };
    write("Passworded", settings.passworded);
    write("LockPlay", settings.lockPlay);
    write("CustomWatermark", settings.customWatermark);
    SetRegistryValue("WatermarkName", settings.watermarkName);
}

void GiveExtension(WString& name, const char* extension) {
    const bool isFile = std::ranges::any_of(
        Kinds, [&](const Kind& kind) { return kind.extension && name.HasExtension(kind.extension); });
    if (!extension) {
        if (isFile) name = GetPathFolder(name);
        return;
    }
    if (isFile) name.RemoveExtension();
    name = platform::ModuleFileName((name + "." + extension).View()); // programs have none here
}

bool NameTheSameFile(const WString& left, const WString& right) {
    const auto place = [](const WString& name) {
        std::error_code error;
        return std::filesystem::weakly_canonical(platform::NativePath(name.View()), error);
    };
    return left.Lowered() == right.Lowered() || (!left.IsEmpty() && place(left) == place(right));
}

/// The current folder may be one of the program's own.
WString OfferedFolder(const FileCommands& files) {
    if (files.HasFileName()) return GetPathFolder(files.currentFileName);
    WString last;
    if (OpenRegistryRoot(0, MakerKey)) GetRegistryValue("LastFile", last);
    const WString folder = GetPathFolder(last);
    return DirExists(folder) ? folder : WString(platform::HomeFolder());
}

WString OfferedName(const FileCommands& files, const Kind& kind) {
    if (!kind.ending) return {};
    WString title = GetPathFileName(files.currentFileName);
    if (files.HasFileName()) title.RemoveExtension();
    const WString name = OfferedFolder(files) + title + kind.ending;
    // The media of a presentation often lie in a folder of its name, and programs have no extension here.
    if (kind.type == PublishType::ExeFile && DirExists(name)) return name + " program";
    // With folders of its own, which nobody wants to have among his files.
    return kind.type == PublishType::MultiFile ? name + "\\" + title : name;
}

/// Nothing but an ending would be a hidden file.
bool HasTitle(WString file) {
    file = GetPathFileName(file);
    file.RemoveExtension();
    return !file.IsEmpty();
}

/// What is still wrong with the choices; null when nothing is.
const char* FindProblem(const PublishSettings& settings, const WString& original) {
    if (settings.type == PublishType::Template) return nullptr;
    const bool isFile = Kinds[IndexOf(settings.type)].extension;
    if (settings.fileName.IsEmpty() || (isFile && !HasTitle(settings.fileName)))
        return "You must specify a file or folder to publish to";
    if (NameTheSameFile(settings.fileName, original))
        return "The published file must not take the place of the presentation itself";
    if (isFile && DirExists(settings.fileName))
        return "There is a folder of this name";
    if (!CanBeProtected(settings.type)) return nullptr;
    if (settings.passworded && settings.password.IsEmpty())
        return "You must specify a password when ticking the password checkbox";
    if (!settings.customWatermark) return nullptr;
    if (settings.watermarkName.IsEmpty()) return "You must specify a watermark to show";
    int width, height;
    return Bitmap::GetBitmapSize(settings.watermarkName, width, height)
               ? nullptr
               : "Watermark file does not exist or cannot be loaded";
}

} // namespace

bool RunPublishWindow(Editor& editor, PublishSettings& settings) {
    ReadDefaults(settings);
    int kind = IndexOf(settings.type);
    settings.fileName = OfferedName(*editor.files, Kinds[kind]);
    std::vector<WString> names;
    for (const Kind& one : Kinds) names.push_back(one.name);

    FormWindow form("Publish Presentation", "Publish", 440);
    form.AddChoice("Type", names, kind);
    form.AddFile("Filename", settings.fileName, [&kind] {
        return FileRequester({.title = "Publish Presentation",
                              .kind = Kinds[kind].extension ? FileRequest::Save : FileRequest::Folder,
                              .requester = "PublishFile"});
    });
    form.AddSwitch("Password Protect", settings.passworded);
    form.Explain("Keeps off the curious only: whoever wants to can read the file all the same");
    form.AddPassword("Password", settings.password);
    form.AddSwitch("Lock Playback", settings.lockPlay);
    form.AddSwitch("Show Personal Watermark", settings.customWatermark);
    form.AddFile("Watermark", settings.watermarkName, [] {
        return FileRequester({.title = "Select watermark", .requester = "PublishWatermark"});
    });
    form.Follow([&, offeredFor = kind]() mutable {
        if (kind != offeredFor && settings.fileName == OfferedName(*editor.files, Kinds[offeredFor])) {
            settings.fileName = OfferedName(*editor.files, Kinds[kind]);
            form.ShowAgain(settings.fileName);
        }
        offeredFor = kind;
        const bool canBeProtected = CanBeProtected(Kinds[kind].type);
        form.Enable(settings.fileName, Kinds[kind].type != PublishType::Template);
        form.Enable(settings.passworded, canBeProtected);
        form.Enable(settings.password, canBeProtected && settings.passworded);
        form.Enable(settings.lockPlay, canBeProtected && settings.passworded);
        form.Enable(settings.customWatermark, canBeProtected);
        form.Enable(settings.watermarkName, canBeProtected && settings.customWatermark);
    });
    const bool accepted = form.Run([&] {
        settings.type = Kinds[kind].type;
        if (!settings.fileName.IsEmpty()) GiveExtension(settings.fileName, Kinds[kind].extension);
        const char* problem = FindProblem(settings, editor.files->currentFileName);
        if (problem) DoRequester("Publish Presentation", problem);
        return !problem;
    });
    if (!accepted) return false;
    WriteDefaults(settings);
    if (!CanBeProtected(settings.type)) settings.passworded = settings.customWatermark = false;
    return true;
}

} // namespace ambrel
