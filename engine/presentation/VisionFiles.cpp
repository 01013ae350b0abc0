#include "engine/host/FileSearch.h"
#include "engine/host/FileTypes.h"
#include "engine/host/Files.h"
#include "engine/host/Folders.h"
#include "engine/host/RecordContext.h"
#include "engine/presentation/MentionedFiles.h"
#include "engine/presentation/Vision.h"
#include "platform/WaveFile.h"

namespace ambrel {

void Vision::ExpectFiles() {
    RecordContext context;
    context.folder = folder_;
    ExpectFiles(context);
}

void Vision::ExpectFiles(const RecordContext& context) {
    ProgramFolders().homeNames.Add(homeNames_);
    for (const auto& scene : scenes_.All()) {
        for (const Actor* actor : scene->Actors()) {
            // Nobody searches for textures, which only their models know.
            if (actor->TypeCode() == ActorTypeCode::Threed)
                ExpectFile(actor->GetFileName());
            else
                for (const ActorFile& file : actor->GetFiles()) ExpectFile(file.name);
        }
    }
    VisitNames([&context](Names what, const WString& name) {
        if (what == Names::File) ExpectFile(context.FullName(name));
    });
}

void Vision::FindFiles(const RecordContext& context) {
    ExpectFiles(context);
    for (const auto& scene : scenes_.All())
        for (Actor* actor : scene->Actors()) actor->FindFiles();
    VisitNames([&context](Names what, WString& name) {
        const bool isNeeded = what == Names::File;
        if ((!isNeeded && what != Names::Presentation) || name.IsEmpty() || name == TemplateName) return;
        // One that is missing today keeps its name, whatever the search makes of it.
        WString found = context.FullName(name);
        if (SearchForFile(found, isNeeded)) name = found;
        if (IsWaveExtension(name)) platform::PrepareWave(NativePath(name));
    });
}

void Vision::MakeFileNamesWhole() {
    const std::unordered_map<WString, WString> names = FindNamesBeside(*this);
    if (names.empty()) return;
    RecordContext context;
    context.publishedNames = names;
    ChangeTexts([&context](const WString& text) { return context.StoredText(text); });
}

void Vision::LeaveOutFolder() {
    RecordContext context;
    context.folder = folder_;
    ChangeTexts([&context](const WString& text) { return context.StoredText(text); });
}

void Vision::RenameFiles(const std::unordered_map<WString, WString>& names) {
    RecordContext context;
    context.publishedNames = names;
    VisitNames([&context](Names what, WString& name) {
        if (what == Names::File || what == Names::Presentation) name = context.StoredName(name);
    });
    ChangeTexts([&context](const WString& text) { return context.StoredText(text); });
}

void Vision::ChangeTexts(const std::function<WString(const WString&)>& change) {
    VisitNames([&change](Names what, WString& text) {
        if (what == Names::Document) text = change(text);
    });
    for (const auto& [name, text] : scripts) scripts.Set(name, change(text));
    for (int index = 0; index < variables.Count(); ++index) {
        Variable& variable = variables[index];
        if (!variable.IsBuiltIn()) variable.SetInitialValue(change(variable.InitialValue()));
    }
}

} // namespace ambrel
