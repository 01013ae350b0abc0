#include "engine/host/RecordContext.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/publishing/MentionedFiles.h"
#include "platform/media/WaveFile.h"

namespace ambrel {

void Vision::RegisterFilesForSearch() {
    RecordContext context;
    context.folder = files.Folder();
    RegisterFilesForSearch(context);
}

void Vision::RegisterFilesForSearch(const RecordContext& context) {
    ProgramFolders().originalNames.Add(files.originalNames);
    for (const auto& scene : scenes_.All()) {
        for (const Actor* actor : scene->Actors()) {
            // For a 3D model, only add the model file. Its textures are found with the model.
            if (actor->TypeCode() == ActorTypeCode::Threed)
                AnnounceNeededFile(actor->GetFileName());
            else
                for (const ActorFile& file : actor->GetFiles()) AnnounceNeededFile(file.name);
        }
    }
    VisitReferencedNames([&context](Names what, const WString& name) {
        if (what == Names::File) AnnounceNeededFile(context.FullFileName(name));
    });
}

void Vision::FindMovedFiles(const RecordContext& context) {
    RegisterFilesForSearch(context);
    for (const auto& scene : scenes_.All())
        for (Actor* actor : scene->Actors()) actor->FindMovedFiles();
    VisitReferencedNames([this, &context](Names what, WString& name) {
        // Only make the name of the other presentation absolute. If the file is missing, it is searched for
        // when it is played.
        if (what == Names::Presentation && !files.IsFromPackage())
            if (const WString whole = context.FullFileName(name); FileExists(whole))
                name = AbsolutePath(whole);
        if (what != Names::File || name.IsEmpty() || name == TemplateName) return;
        // SearchForFile() may change `found` even if it finds nothing, so only use the result after success.
        WString found = context.FullFileName(name);
        if (SearchForFile(found, true)) name = found;
        if (IsWaveExtension(name)) platform::PreloadWaveDecoder(NativePath(name));
    });
}

void Vision::MakeFileNamesAbsolute() {
    RenameFiles(FindRelativeFileNames(*this));
}

void Vision::MakeFileNamesRelative() {
    RecordContext context;
    context.folder = files.Folder();
    ChangeTextsWithFileNames(
        [&context](const WString& text) { return context.ConvertFileNamesInText(text); });
}

void Vision::RenameFiles(const std::unordered_map<WString, WString>& names) {
    RecordContext context;
    context.storedNames = names;
    VisitReferencedNames([&context](Names what, WString& name) {
        if (what == Names::File || what == Names::Presentation) name = context.FileNameToStore(name);
    });
    ChangeTextsWithFileNames(
        [&context](const WString& text) { return context.ConvertFileNamesInText(text); });
}

void Vision::ChangeTextsWithFileNames(const std::function<WString(const WString&)>& change) {
    VisitReferencedNames([&change](Names what, WString& text) {
        if (what == Names::Document) text = change(text);
    });
    for (const auto& [name, text] : scripts) scripts.Set(name, change(text));
    for (int index = 0; index < variables.Count(); ++index) {
        Variable& variable = variables[index];
        if (!variable.IsBuiltIn()) variable.SetInitialValue(change(variable.InitialValue()));
    }
}

} // namespace ambrel
