#include "editor/publish/DiscLayout.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/controls/RequesterClass.h"
#include "engine/host/CallTrace.h"
#include "engine/host/Files.h"
#include "engine/host/Folders.h"
#include "engine/presentation/Publish.h"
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

class DiscWriter {
public:
    explicit DiscWriter(const WString& disc) : disc_(disc) {}

    void Add(const DiscFile& file) {
        const WString source = PathOn(ProgramFolders().runPath, file.source);
        const WString target = PathOn(disc_, file.target);
        CreateFolderPath(GetPathFolder(target));
        std::string reason;
        if (CopyFileOverwrite(source, target, &reason)) return;
        const WString problem = FileExists(source)
                                    ? MarkupOfPlainText(ShownPath(target)) + ": " + WString::FromUtf8(reason)
                                    : WString(file.problem);
        if (std::ranges::find(problems_, problem) == problems_.end()) problems_.push_back(problem);
    }
    const std::vector<WString>& Problems() const { return problems_; }

private:
    const WString disc_;
    std::vector<WString> problems_;
};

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

void MakeCDMenuLayout(const Vision& presentation, const PublishSettings& settings) {
    const CallTrace trace("MakeCDMenuLayout()");
    DiscWriter disc(GetParentFolder(GetPathFolder(settings.fileName)));
    {
        const WaitCursorGuard waiting;
        for (const DiscFile& file : FilesFor(presentation, settings)) disc.Add(file);
    }
    if (disc.Problems().empty()) {
        DoRequester("Note", "CD Menu Layout Saved Successfully.");
        return;
    }
    WString text = "The CD Menu Layout has been saved. The following errors were encountered:\n\n";
    for (const WString& problem : disc.Problems()) text << "  * " << problem << "\n";
    RequesterClass().Requester(text, 0, "&Ok", "Publish Problem", {.width = 550, .height = 230});
}

} // namespace ambrel
