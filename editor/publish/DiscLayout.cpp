#include "editor/publish/DiscLayout.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/controls/RequesterClass.h"
#include "engine/host/CallTrace.h"
#include "engine/host/Files.h"
#include "engine/host/Folders.h"
#include "engine/host/Notifier.h"
#include "engine/presentation/Publish.h"
#include "engine/presentation/PublishedFolder.h"
#include "engine/presentation/Vision.h"
#include "platform/Paths.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Names are stored ones; programs may be called otherwise on this machine.
struct DiscFile {
    const char* source; ///< below the folder of the programs
    const char* target; ///< below that of the disc
    const char* problem;
};
constexpr DiscFile StartFiles[] = {
    {"data\\StartLayer", "StartLayer",
     "The StartLayer program layer was not found in the Ambrel Media\\data folder."},
    {"data\\Readme.txt", "Readme.txt", "The Readme.txt file was not found in the Ambrel Media\\data folder."},
    {"data\\Brockie.ico", "Brockie.ico", "The CD icon was not found in the Ambrel Media\\data folder."},
    {"data\\autorun.inf", "autorun.inf", "The Autorun.inf was not found in the Ambrel Media\\data folder."},
    {"data\\DiscStart.inf", "DiscStart.inf",
     "The DiscStart.inf was not found in the Ambrel Media\\data folder."},
    {"data\\DiscStart", "DiscStart", "The DiscStart was not found in the Ambrel Media\\data folder."},
    // Desktops offer to start this one.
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

/// Everything but the presentation itself.
std::vector<DiscFile> FilesFor(const Vision& presentation, const PublishSettings& settings) {
    std::vector<DiscFile> files(std::begin(StartFiles), std::end(StartFiles));
    // The player that needs no plug-ins knows neither models nor passwords.
    const bool needsPlugIns = settings.passworded || HasThreedActors(presentation);
    files.push_back(needsPlugIns ? PlayerWithPlugIns : PlainPlayer);
    if (needsPlugIns)
        for (const char* name : PlugInFiles) files.push_back({name, name, NoPlugIns});
    return files;
}

WString PathOn(const WString& folder, const char* name) {
    const WString path = folder + name;
    return GetPathFolder(path) + WString(platform::ModuleFileName(GetPathFileName(path).View()));
}

WString DiscOf(const PublishSettings& settings) {
    return GetParentFolder(GetPathFolder(settings.fileName));
}

/// Everything around the presentation, which is an edition of its own. The player is what opens the disc.
/// Answers what went wrong.
std::vector<WString> WriteDisc(const WString& disc, const std::vector<DiscFile>& files) {
    std::vector<WString> problems;
    const auto add = [&problems](const WString& problem) {
        if (std::ranges::find(problems, problem) == problems.end()) problems.push_back(problem);
    };
    try {
        PublishedFolder folder(PathOn(disc, PlainPlayer.target));
        for (const DiscFile& file : files) {
            const WString source = PathOn(ProgramFolders().runPath, file.source);
            const WString name = PathOn({}, file.target);
            CreateFolderPath(GetPathFolder(folder.BuildFolder() + name));
            folder.Claim(name);
            std::string reason;
            if (CopyFileOverwrite(source, folder.BuildFolder() + name, &reason)) continue;
            add(FileExists(source)
                    ? MarkupOfPlainText(ShownPath(disc + name)) + ": " + WString::FromUtf8(reason)
                    : WString(file.problem));
        }
        folder.MoveIn();
    } catch (const veltroFileException& error) {
        add(MarkupOfPlainText(ShownPath(disc) + ": " + error.what()));
    }
    return problems;
}

/// Those that somebody else has where the disc's are to stand.
WString FilesInTheWay(const WString& disc, const std::vector<DiscFile>& files) {
    WString names;
    if (!DirExists(disc)) return names;
    try {
        const PublishedFolder folder(PathOn(disc, PlainPlayer.target));
        for (const DiscFile& file : files) {
            const WString name = PathOn({}, file.target);
            if (folder.IsTaken(name, PathOn(ProgramFolders().runPath, file.source)))
                names << "\n" << ShownFileName(name);
        }
    } catch (const veltroFileException&) {
        // Publishing tells why nothing can be written there.
    }
    return names;
}

} // namespace

bool HasThreedActors(const Vision& presentation) {
    return std::ranges::any_of(presentation.Scenes(), [](const auto& scene) {
        return std::ranges::any_of(
            scene->Actors(), [](const Actor* actor) { return actor->TypeCode() == ActorTypeCode::Threed; });
    });
}

std::vector<WString> MissingDiscFiles(const Vision& presentation, const PublishSettings& settings) {
    std::vector<WString> missing;
    for (const DiscFile& file : FilesFor(presentation, settings)) {
        if (!FileExists(PathOn(ProgramFolders().runPath, file.source))) missing.push_back(file.source);
    }
    return missing;
}

bool MayReplaceDiscFiles(const Vision& presentation, const PublishSettings& settings) {
    const WString others = FilesInTheWay(DiscOf(settings), FilesFor(presentation, settings));
    constexpr int Overwrite = 1;
    return others.IsEmpty() ||
           Notifier::Current().Ask("Publish",
                                   "There are already other files by these names\nat this location:" + others,
                                   {"Cancel", "Overwrite"}) == Overwrite;
}

void MakeCDMenuLayout(const Vision& presentation, const PublishSettings& settings) {
    const CallTrace trace("MakeCDMenuLayout()");
    std::vector<WString> problems;
    {
        const WaitCursorGuard waiting;
        problems = WriteDisc(DiscOf(settings), FilesFor(presentation, settings));
    }
    if (problems.empty()) {
        DoRequester("Note", "CD Menu Layout Saved Successfully.");
        return;
    }
    WString text = "The CD Menu Layout has been saved. The following errors were encountered:\n\n";
    for (const WString& problem : problems) text << "  * " << problem << "\n";
    RequesterClass().Requester(text, 0, "&Ok", "Publish Problem", {.width = 550, .height = 230});
}

} // namespace ambrel
