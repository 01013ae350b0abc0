#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/publishing/MentionedFiles.h"
#include "engine/presentation/publishing/Publish.h"

namespace ambrel {

void Vision::Save(const WString& name, bool withThumbnails,
                  const std::unordered_map<WString, WString>& renamed) const {
    Save(name, SaveChoices{.withThumbnails = withThumbnails, .password = password, .storedNames = renamed});
}

WString Vision::SaveRescueCopy(const WString& name) const {
    const WString original = files.Folder().IsEmpty() ? files.title : files.Folder() + files.title + ".vzn";
    return Save(name, SaveChoices{.title = original, .isRescueCopy = true, .password = password});
}

void Vision::SaveScene(const WString& name, int index) const {
    const VisionChapter& scene = *Scenes().at(index);
    const PresentationPart part = SceneWithDependencies(scene, programs);
    SaveChoices choices{.part = &part, .isAnother = true, .password = password};
    if (GetPathFolder(AbsolutePath(name)) != files.Folder())
        choices.storedNames = FindRelativeFileNames(*this, &part);
    choices.storedNames.merge(MarkedNameByOutputFile(*this));
    Save(name, choices);
}

void Vision::SaveForPublish(const WString& name, const PublishSettings& settings,
                            const std::unordered_map<WString, WString>& storedNames,
                            const OriginalNames& originalNames) const {
    SaveChoices choices{.originalNames = &originalNames};
    // Normally, the title is the name of the file. On published discs, all presentation files are called
    // "menu", so keep the present title.
    choices.title =
        settings.type == PublishType::CdMenu ? files.title : GetPathWithoutExtension(GetPathFileName(name));
    const PublishOutput& output = OutputFormatOf(settings.type);
    choices.withThumbnails = output.hasThumbnails;
    choices.isAnother = settings.type == PublishType::Template;
    choices.password.Set(settings.passworded && output.canBeProtected ? settings.password : WString(),
                         // A published program always requires its password for playing, not only for
                         // editing.
                         settings.lockPlay || settings.type == PublishType::ExeFile ? PasswordMode::ToPlay
                                                                                    : PasswordMode::ToEdit);
    if (settings.customWatermark) {
        const auto watermark = storedNames.find(settings.watermarkName);
        if (watermark != storedNames.end()) choices.watermark = watermark->second;
    }
    choices.storedNames = storedNames;
    Save(name, choices);
}

WString Vision::Save(const WString& name, const SaveChoices& choices) const {
    DiskFile file(name, VeltroFile::Writing);
    file.context.storedNames = choices.storedNames;
    file.context.cutsLongTexts = choices.isRescueCopy;
    // Save relative names of files in the presentation's folder, so that the folder can be moved. A copy for
    // restoring after a crash is in another folder, so it needs absolute names.
    if (!choices.isRescueCopy)
        file.context.folder = choices.originalNames ? files.Folder() : GetPathFolder(AbsolutePath(name));
    WriteToFile(file, choices);
    file.Close();
    return file.context.cutTextPlace;
}

} // namespace ambrel
