#include "editor/publish/DiscLayout.h"

#include "editor/publish/Editions.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"
#include "engine/host/log/CallTrace.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/publishing/Publish.h"
#include "platform/files/Paths.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr DiscFile StartFiles[] = {
    {"data\\StartLayer", "StartLayer",
     "The StartLayer program layer was not found in the Ambrel Media\\data folder."},
    {"data\\Readme.txt", "Readme.txt", "The Readme.txt file was not found in the Ambrel Media\\data folder."},
    {"data\\Brockie.ico", "Brockie.ico", "The CD icon was not found in the Ambrel Media\\data folder."},
    {"data\\autorun.inf", "autorun.inf", "The Autorun.inf was not found in the Ambrel Media\\data folder."},
    {"data\\DiscStart.inf", "DiscStart.inf",
     "The DiscStart.inf was not found in the Ambrel Media\\data folder."},
    {"data\\DiscStart", "DiscStart", "The DiscStart was not found in the Ambrel Media\\data folder."},
    // Desktops offer to run a file with this name when the disc is inserted.
    {"data\\DiscStart", "autorun.sh", "The DiscStart was not found in the Ambrel Media\\data folder."},
};

constexpr char NoPlayer[] = "The AmbrelPlay program was not found in the Ambrel Media folder.";
constexpr DiscFile PlainPlayer{"data\\SoloRunner.exe", "AmbrelPlay.exe", NoPlayer};
constexpr DiscFile PlayerWithPlugIns{"AmbrelPlay.exe", "AmbrelPlay.exe", NoPlayer};

constexpr char NoPlugIns[] = "The Plugins Folder was not found in the Ambrel Media folder.";
constexpr const char* PlugInFiles[] = {
    "PlugIns\\PicturePort.dll",
    "PlugIns\\Ambrel3d.dll",
    "PlugIns\\ambrel3d\\shapeimports\\shapeimport_3ds.dll",
    "PlugIns\\ambrel3d\\shapeimports\\shapeimport_cob.dll",
    "PlugIns\\ambrel3d\\shapeimports\\shapeimport_dxf.dll",
    "PlugIns\\ambrel3d\\shapeimports\\shapeimport_lwo.dll",
};

WString PathOn(const WString& folder, const char* name) {
    const WString path = folder + name;
    return GetPathFolder(path) + WString(platform::ModuleFileName(GetPathFileName(path).View()));
}

} // namespace

bool HasThreedActors(const Vision& presentation) {
    return std::ranges::any_of(presentation.Scenes(), [](const auto& scene) {
        return std::ranges::any_of(
            scene->Actors(), [](const Actor* actor) { return actor->TypeCode() == ActorTypeCode::Threed; });
    });
}

bool MayShowThreedModels(const Vision& presentation) {
    bool playsOthers = false;
    presentation.ForEachProgram([&playsOthers](const Program& program) {
        for (const Command& command : program) playsOthers |= command.Is(command::PlayPresentation);
    });
    return playsOthers || HasThreedActors(presentation);
}

DiscLayout::DiscLayout(const Vision& presentation, const PublishSettings& settings)
    : disc_(GetParentFolder(GetPathFolder(settings.fileName))),
      files_(std::begin(StartFiles), std::end(StartFiles)) {
    // Passwords and 3D models need the player with plug-ins.
    const bool needsPlugIns = settings.passworded || MayShowThreedModels(presentation);
    files_.push_back(needsPlugIns ? PlayerWithPlugIns : PlainPlayer);
    if (needsPlugIns)
        for (const char* name : PlugInFiles) files_.push_back({name, name, NoPlugIns});
}

/// Returns the folder to which the disc is published. Throws veltroFileException if it is not writable.
PublishedFolder& DiscLayout::Folder() {
    return folder_ ? *folder_ : folder_.emplace(PathOn(disc_, PlainPlayer.target));
}

std::vector<WString> DiscLayout::MissingFiles() const {
    std::vector<WString> missing;
    for (const DiscFile& file : files_) {
        if (!FileExists(PathOn(ProgramFolders().runPath, file.source))) missing.push_back(file.source);
    }
    return missing;
}

bool DiscLayout::ConfirmReplacingFiles() {
    WString others;
    try {
        for (const DiscFile& file : files_) {
            const WString name = PathOn({}, file.target);
            if (Folder().IsNameTaken(name, PathOn(ProgramFolders().runPath, file.source)))
                others << "\n" << PathOrNameForDisplay(name);
        }
    } catch (const veltroFileException&) {
        // Ignore the error here. It is reported when the files are written.
    }
    return others.IsEmpty() ||
           ConfirmOverwriting("There are already other files by these names\nat this location:" + others);
}

void DiscLayout::WriteDiscFiles(std::vector<WString>& problems) {
    PublishedFolder& folder = Folder();
    for (const DiscFile& file : files_) {
        const WString source = PathOn(ProgramFolders().runPath, file.source);
        const WString name = PathOn({}, file.target);
        CreateFolderPath(GetPathFolder(folder.TemporaryBuildFolder() + name));
        folder.AllowReplacingFile(name);
        std::string reason;
        if (CopyFileOverwrite(source, folder.TemporaryBuildFolder() + name, &reason)) continue;
        folder.PreventDeletion(name);
        const WString problem = FileExists(source) ? PlainTextToMarkup(PathForDisplay(disc_ + name)) + ": " +
                                                         WString::FromUtf8(reason)
                                                   : WString(file.problem);
        if (std::ranges::find(problems, problem) == problems.end()) problems.push_back(problem);
    }
    folder.MoveFilesIntoPlace();
}

void DiscLayout::Write() {
    const CallTrace trace("DiscLayout::Write()", this);
    std::vector<WString> problems;
    WString text = "The CD Menu Layout has been saved. The following errors were encountered:";
    try {
        const WaitCursorGuard waiting;
        WriteDiscFiles(problems);
    } catch (const veltroFileException& error) {
        text = "The CD Menu Layout is incomplete, because the start files could not be copied.";
        problems.push_back(PlainTextToMarkup(PathForDisplay(disc_) + ": " + error.what()));
    }
    if (problems.empty()) {
        DoRequester("Note", "CD Menu Layout Saved Successfully.\nIt is in the folder\n" +
                                PlainTextToMarkup(PathForDisplay(disc_)));
        return;
    }
    text << "\n\n";
    for (const WString& problem : problems) text << "  * " << problem << "\n";
    RequesterClass().Requester(text, 0, "&Ok", "Publish Problem", {.width = 550, .height = 230});
}

} // namespace ambrel
