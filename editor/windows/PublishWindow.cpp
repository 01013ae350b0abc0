#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/publish/Editions.h"
#include "editor/publish/WebSlides.h"
#include "editor/windows/FormWindow.h"
#include "editor/windows/Windows.h"
#include "engine/actors/Placeholder.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/files/FileContents.h"
#include "engine/host/files/Files.h"
#include "engine/host/settings/Registry.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/publishing/PublishedProgram.h"
#include "platform/files/Paths.h"

#include <algorithm>

namespace ambrel {

namespace {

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

/// A check box that is sometimes gray, and then shows what applies instead of the author's choice. The choice
/// is kept.
class ConditionalSwitch {
public:
    explicit ConditionalSwitch(bool& shown) : shown_(shown), chosen_(shown) {}
    /// Must be called in each update of the window. `otherwise` is shown if the author cannot choose.
    void Update(FormWindow& form, bool canChoose, bool otherwise) {
        if (couldChoose_) chosen_ = shown_;
        couldChoose_ = canChoose;
        shown_ = canChoose ? chosen_ : otherwise;
        form.RefreshControl(shown_);
        form.Enable(shown_, canChoose);
    }
    bool Choice() const { return chosen_; }

private:
    bool& shown_;
    bool chosen_;
    bool couldChoose_ = false;
};

/// Stores the choices as defaults for the next time, except the password.
void WriteDefaults(const PublishSettings& settings) {
    if (!MakeRegistryRoot(MakerKey)) return;
    const auto write = [](const char* name, bool value) { SetRegistryValue(name, value ? "true" : "false"); };
    write("Passworded", settings.passworded);
    write("LockPlay", settings.lockPlay);
    write("CustomWatermark", settings.customWatermark);
    SetRegistryValue("WatermarkName", settings.watermarkName);
}

void GiveExtension(WString& name, const char* extension) {
    const bool isFile = std::ranges::any_of(PublishOutputs, [&](const PublishOutput& output) {
        return output.extension && name.HasExtension(output.extension);
    });
    if (!extension) {
        if (isFile) name = GetPathFolder(name);
        return;
    }
    if (isFile) name.RemoveExtension();
    name = platform::ModuleFileName((name + "." + extension).View()); // programs have no extension on Linux
}

/// Returns the folder that is suggested for a published copy: the folder of the open presentation, or
/// otherwise the last used one.
WString OfferedFolder(const FileCommands& files) {
    if (files.HasFileName()) return GetPathFolder(files.currentFileName);
    WString last;
    if (OpenRegistryRoot(0, MakerKey)) GetRegistryValue("LastFile", last);
    const WString folder = GetPathFolder(last);
    return DirExists(folder) ? folder : WString(platform::HomeFolder());
}

WString OfferedName(const Editor& editor, const PublishOutput& output) {
    const FileCommands& files = *editor.files;
    if (!output.ending) return {};
    const WString last = LastPublishedName(editor, output.type);
    // Suggest the same file name as the last time. But if this published file is open now, suggest another
    // name, because the open file cannot be replaced.
    if (!last.IsEmpty() && !IsSameFile(last, files.currentFileName)) return last;
    WString title = GetPathFileName(files.currentFileName);
    if (files.HasFileName()) title.RemoveExtension();
    const WString name = OfferedFolder(files) + title + output.ending;
    // A program has no file extension on Linux, so there may already be a folder with its name, e.g. for the
    // media files. In this case, add an ending to the name.
    if (output.type == PublishType::ExeFile && DirExists(name)) return name + BesideFolder;
    // A presentation of the type MultiFile is published as several files and folders. Put them into a new
    // folder.
    return output.type == PublishType::MultiFile ? name + "\\" + title : name;
}

/// Lets the author choose a file or folder to publish to. `offered` is the present name in the window. For
/// web slides, returns a new folder in the chosen one if that contains other files.
WString ChooseName(const Editor& editor, const PublishOutput& output, const WString& offered) {
    // Folder in which the file chooser begins. The folder of the new file may not exist before publishing. In
    // this case, use the nearest existing folder above it.
    WString folder = GetPathFolder(offered);
    while (!folder.IsEmpty() && !DirExists(folder)) folder = GetParentFolder(folder);
    const WString chosen = FileRequester({.title = "Publish Presentation",
                                          .folder = folder,
                                          .name = GetPathFileName(offered),
                                          .kind = output.extension ? FileRequest::Save : FileRequest::Folder,
                                          .requester = "PublishFile"});
    if (output.type != PublishType::WebSlides || chosen.IsEmpty() || IsFolderForWebSlides(chosen))
        return chosen;
    return chosen + ToValidFileName(TitleOfFile(editor.files->currentFileName)) + output.ending;
}

/// True if there is a name before the extension. A file named only ".vzn" would be hidden.
bool HasTitle(WString file) {
    file = GetPathFileName(file);
    file.RemoveExtension();
    return !file.IsEmpty();
}

/// Returns a message about the first wrong choice, or null if all choices are valid.
const char* FindProblem(const PublishSettings& settings, const WString& original) {
    const PublishOutput& output = OutputFormatOf(settings.type);
    if (!output.ending) return nullptr;
    const bool isFile = output.extension;
    if (settings.fileName.IsEmpty() || (isFile && !HasTitle(settings.fileName)))
        return "You must specify a file or folder to publish to";
    if (IsSameFile(settings.fileName, original)) return WouldReplaceWork;
    if (isFile && DirExists(settings.fileName)) return "There is a folder with this name";
    if (!output.canBeProtected) return nullptr;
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
    int kind = static_cast<int>(&OutputFormatOf(settings.type) - PublishOutputs);
    settings.fileName = OfferedName(editor, PublishOutputs[kind]);
    std::vector<WString> names;
    for (const PublishOutput& output : PublishOutputs) names.push_back(output.name);

    FormWindow form("Publish Presentation", "Publish", 440);
    form.AddChoice("Type", names, kind);
    form.AddFile("Filename", settings.fileName,
                 [&] { return ChooseName(editor, PublishOutputs[kind], settings.fileName); });
    form.AddSwitch("Password Protect", settings.passworded);
    form.SetLastToolTip("The password does not encrypt the file: experts can still read it");
    form.AddPassword("Password", settings.password);
    form.AddSwitch("Lock Playback", settings.lockPlay);
    form.SetLastToolTip("Players ask for the password, too. Otherwise, only the editor does");
    form.AddSwitch("Show Personal Watermark", settings.customWatermark);
    form.AddFile("Watermark", settings.watermarkName, [] {
        return FileRequester({.title = "Select watermark", .requester = "PublishWatermark"});
    });
    ConditionalSwitch passworded(settings.passworded), lockPlay(settings.lockPlay);
    form.SetUpdateFunction([&, offeredFor = kind]() mutable {
        if (kind != offeredFor && settings.fileName == OfferedName(editor, PublishOutputs[offeredFor])) {
            settings.fileName = OfferedName(editor, PublishOutputs[kind]);
            form.RefreshControl(settings.fileName);
        }
        offeredFor = kind;
        const bool canBeProtected = PublishOutputs[kind].canBeProtected;
        const bool isProgram = PublishOutputs[kind].type == PublishType::ExeFile;
        form.Enable(settings.fileName, PublishOutputs[kind].ending != nullptr);
        passworded.Update(form, canBeProtected, false);
        form.Enable(settings.password, settings.passworded);
        // A program always asks for its password.
        lockPlay.Update(form, settings.passworded && !isProgram, settings.passworded);
        form.Enable(settings.customWatermark, canBeProtected);
        form.Enable(settings.watermarkName, canBeProtected && settings.customWatermark);
    });
    const bool accepted = form.Run([&] {
        settings.type = PublishOutputs[kind].type;
        if (!settings.fileName.IsEmpty()) {
            // If the author typed a name without a folder, use the suggested folder.
            if (!IsAbsolutePath(settings.fileName))
                settings.fileName =
                    GetPathFolder(OfferedName(editor, PublishOutputs[kind])) + settings.fileName;
            GiveExtension(settings.fileName, PublishOutputs[kind].extension);
        }
        const char* problem = FindProblem(settings, editor.files->currentFileName);
        if (problem) DoRequester("Publish Presentation", problem);
        return !problem;
    });
    if (!accepted) return false;
    PublishSettings defaults = settings;
    defaults.passworded = passworded.Choice();
    defaults.lockPlay = lockPlay.Choice();
    WriteDefaults(defaults);
    if (!PublishOutputs[kind].canBeProtected) settings.customWatermark = false;
    return true;
}

} // namespace ambrel
