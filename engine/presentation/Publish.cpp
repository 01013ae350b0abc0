#include "engine/presentation/Publish.h"

#include "engine/gui/base/FileRequester.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/ScreenEffects.h"
#include "engine/gui/controls/LongWork.h"
#include "engine/host/Files.h"
#include "engine/host/Folders.h"
#include "engine/host/Log.h"
#include "engine/host/Notifier.h"
#include "engine/host/PackedFolder.h"
#include "engine/host/TemporaryFolder.h"
#include "engine/host/VeltroFile.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/PackageFiles.h"
#include "engine/presentation/PublishedProgram.h"
#include "engine/presentation/Vision.h"
#include "platform/Paths.h"

#include <algorithm>
#include <optional>

namespace ambrel {

namespace {

/// Asks before a file is replaced, until the name is settled. False when the user gives up.
bool SettleName(WString& name, const PublishOutput& output) {
    enum Answer { Overwrite = 1, Rename = 2 };
    std::vector<WString> answers{"Cancel", "Overwrite", "Rename"};
    // In a folder, others look for the file of this name.
    if (!output.extension) answers.pop_back();
    std::vector<FileRequest::Filter> filters;
    if (output.extension && output.type != PublishType::ExeFile) // programs have no extension here
        filters = {{"Ambrel Media Files", WString("*.") + output.extension}};
    while (FileExists(name)) {
        const int answer = Notifier::Current().Ask(
            "Publish", "There is already a presentation file by this name\nat this location.", answers);
        if (answer == Overwrite) {
            return true;
        }
        if (answer != Rename) {
            return false;
        }
        name = FileRequester({.title = "Select Ambrel Media file",
                              .folder = GetPathFolder(name),
                              .kind = FileRequest::Save,
                              .filters = filters,
                              .requester = "PublishFile"});
        if (name.IsEmpty()) {
            return false;
        }
    }
    return true;
}

void AddFiles(PackageFiles& files, const Program& program) {
    for (const Command& command : program) {
        files.Add(command.FileToPublish(), command.Kind().publishFolder);
        if (command.Is(command::PlayPresentation)) files.AddPlayed(command.Text(CommandField::FileName));
    }
}

void AddFiles(PackageFiles& files, const ProgramMap& programs) {
    for (const auto& [code, program] : programs) AddFiles(files, program);
}

void AddFiles(PackageFiles& files, const Actor& actor) {
    for (const ActorFile& file : actor.GetFiles()) {
        file.hasOwnFolder ? files.AddWithOwnFolder(file.name, file.companions, file.folder)
                          : files.Add(file.name, file.folder, file.Key());
    }
    const StepPath* path = actor.FirstPath();
    for (int point = 0; path && point < path->PointCount(); ++point) {
        AddFiles(files, path->GetPointEvent(point)->program);
    }
    AddFiles(files, actor.Programs());
}

void AddFiles(PackageFiles& files, const VisionChapter& scene) {
    for (Actor* actor : scene.Actors()) {
        // Models know their pictures only while they are loaded.
        const bool mustLoad = scene.IsPurged() && actor->TypeCode() == ActorTypeCode::Threed;
        if (mustLoad) actor->SetPurgeState(false);
        AddFiles(files, *actor);
        if (mustLoad) actor->SetPurgeState(true);
    }
    AddFiles(files, scene.programs);
    files.Add(GetEffectFile(scene.backgroundEffect), u"Effects");
}

/// False when the user has had enough.
bool AddFiles(PackageFiles& files, const std::vector<std::unique_ptr<VisionChapter>>& scenes) {
    LongWork progress("Publishing...", scenes.size());
    for (const auto& scene : scenes) {
        AddFiles(files, *scene);
        if (!progress.Step()) return false;
    }
    return true;
}

/// Nothing when there are no names.
WString List(const char* heading, const std::vector<WString>& names) {
    constexpr size_t Most = 10;
    if (names.empty()) return {};
    WString text = heading;
    for (size_t index = 0; index < names.size() && index < Most; ++index) {
        text << "\n" << names[index];
    }
    return names.size() > Most ? text + "\n..." : text;
}

PublishResult Report(const WString& title, const WString& text) {
    Notifier::Current().Tell(title, text);
    return PublishResult::Reported;
}

/// Packs the folder into the published file or program, which appears only when it is complete.
PublishResult Pack(const PublishSettings& settings, const WString& folder) {
    const TemporaryFolder packedFolder;
    const WString packed = packedFolder.Path() + "\\package.vzp";
    std::optional<LongWork> progress;
    bool goesOn = true;
    const bool isPacked = PackFolder(folder, packed, [&](size_t count) {
        if (!progress) progress.emplace("Packing...", count);
        return goesOn = progress->Step();
    });
    if (!goesOn) return PublishResult::Cancelled;
    if (!isPacked) {
        LogPrintfLn("failed to compress published file");
        return PublishResult::PackingFailed;
    }
    if (settings.type != PublishType::ExeFile) {
        return CopyFileOverwrite(packed, settings.fileName) ? PublishResult::Done
                                                            : PublishResult::PackingFailed;
    }
    const WString player =
        ProgramFolders().runPath + "data\\" + WString(platform::ModuleFileName(u"SoloRunner.exe"));
    try {
        MakeProgram(player, packed, settings.fileName);
        return PublishResult::Done;
    } catch (const veltroFileException& error) {
        LogPrintfLn("%s", error.what());
        return PublishResult::PackingFailed;
    }
}

} // namespace

const PublishOutput& OutputOf(PublishType type) {
    const auto found = std::ranges::find(PublishOutputs, type, &PublishOutput::type);
    return found == std::end(PublishOutputs) ? PublishOutputs[0] : *found;
}

PublishResult CreatePackage(PublishSettings& settings, Vision& presentation) {
    const CallTrace trace("CreatePackage()");
    const PublishOutput& output = OutputOf(settings.type);
    if (DirExists(settings.fileName)) {
        LogPrintfLn("specified 'publish name' already exists as a folder");
        return PublishResult::UnusableName;
    }
    if (!SettleName(settings.fileName, output)) {
        return PublishResult::Cancelled;
    }
    const WaitCursorGuard waiting;
    std::optional<TemporaryFolder> temporary;
    WString folder = GetPathFolder(settings.fileName);
    if (output.isPacked) {
        temporary.emplace();
        folder = temporary->Path() + "\\";
    } else if (!CreateFolderPath(folder)) {
        return Report("Publishing Error",
                      "There was an error publishing the presentation.\nCan't make directory.");
    }

    PackageFiles files(folder, output.convertsPictures);
    if (!AddFiles(files, presentation.Scenes())) return PublishResult::Cancelled;
    AddFiles(files, presentation.programs);
    if (settings.customWatermark) {
        files.Add(settings.watermarkName, {});
    }
    WString problems;
    for (const WString& list :
         {List("These files are missing:", files.Missing()), List("These files are empty:", files.Empty()),
          List("These files cannot be copied:", files.Failed())}) {
        if (!list.IsEmpty()) problems << "\n" << list;
    }
    if (!problems.IsEmpty()) {
        return Report("Publishing Error", "There was an error publishing the presentation." + problems);
    }

    WString presentationName = GetPathFileName(settings.fileName);
    if (output.isPacked) {
        presentationName.RemoveExtension();
        presentationName += ".vzn";
    }
    try {
        presentation.SaveForPublish(folder + presentationName, settings, files.Names());
    } catch (const veltroFileException& error) {
        LogPrintfLn("There was an error Publishing the file %s: %s", settings.fileName, error.what());
        return Report("I/O Error", "There was an error saving the presentation.");
    }
    const PublishResult result = output.isPacked ? Pack(settings, folder) : PublishResult::Done;
    if (result == PublishResult::Done && !files.Played().empty())
        Report("Publish",
               List("These presentations are played from this one. Put them beside it:", files.Played()));
    return result;
}

} // namespace ambrel
