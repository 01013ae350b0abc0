#include "engine/presentation/MentionedFiles.h"

#include "engine/host/FileSearch.h"
#include "engine/host/FileTypes.h"
#include "engine/host/Files.h"
#include "engine/host/RecordContext.h"
#include "engine/presentation/ScriptCalls.h"
#include "engine/presentation/Vision.h"
#include "platform/Paths.h"

#include <set>

namespace ambrel {

namespace {

class Finder {
public:
    explicit Finder(const Vision& presentation) : presentation_(presentation) {
        presentation.ForEachProgram([this](const Program& program) {
            for (const Command& command : program) Add(command);
        });
    }
    void AddText(const WString& text, MentionedFile::Use use = MentionedFile::Use::Text) {
        RenameFilesIn(text, [&](const WString& name) {
            AddIfThere(name, use);
            return name;
        });
    }
    void AddScript(const WString& name, const WString& text) {
        VisitScript(presentation_, name, text, [this](NameInScript& named) {
            if (named.what == NameInScript::Of::File) AddIfThere(named.name, MentionedFile::Use::Text);
        });
    }

    /// By the presentation itself.
    const std::set<WString>& Written() const { return written_; }
    std::vector<MentionedFile> Files() {
        std::erase_if(files_, [this](const MentionedFile& file) { return written_.contains(file.name); });
        return std::move(files_);
    }

private:
    void Add(const Command& command) {
        const WString& file = command.Text(CommandField::FileName);
        if (command.Is(command::Save)) {
            written_.insert(WithoutQuotes(file));
            const Variable* source =
                presentation_.variables.FindVariableByName(command.Text(CommandField::SourceVariable));
            if (source) written_.insert(WithoutQuotes(source->InitialValue()));
            return;
        }
        if (command.Is(command::PlayPresentation)) return Add({file, file, MentionedFile::Use::Played});
        const WString needed = command.FileToPublish();
        Add({needed, needed, MentionedFile::Use::OfCommand, command.Kind().publishFolder});
        const bool opensFiles = command.Is(command::Load) || command.Is(command::Execute);
        for (const CommandFieldInfo& field : command.Kind().fields) {
            if (!field.MayMentionFiles()) continue;
            AddText(command.Text(field.field),
                    opensFiles ? MentionedFile::Use::Document : MentionedFile::Use::Text);
        }
    }

    void AddIfThere(const WString& name, MentionedFile::Use use) {
        if (const WString path = Find(name); !path.IsEmpty()) Add({name, path, use});
    }
    void Add(MentionedFile file) {
        if (!file.name.IsEmpty() && seen_.insert(file.name).second) files_.push_back(std::move(file));
    }

    /// Empty for a text that names no file.
    WString Find(const WString& name) const {
        if (name.Length() > LongestFileName || name.View().find_first_of(u"\n|") != WString::npos) return {};
        WString found = presentation_.FindFile(name);
        const bool isThere = FileExists(found) || (FindFileKind(name) && SearchForFile(found, false));
        return isThere ? WString(platform::JoinPath(CurrentFolder().View(), found.View())) : WString();
    }

    const Vision& presentation_;
    std::vector<MentionedFile> files_;
    std::set<WString> seen_;
    std::set<WString> written_;
};

/// A scene that only reads results does not tell that they are some. In a file of its own, these steps do,
/// which lead nowhere and which nobody else writes.
constexpr std::u16string_view ResultMark = u"././";

/// A word means no file only because one of that name lies there.
bool IsNameBeside(const WString& name) {
    return !GetPathExtension(name).IsEmpty() && !IsAbsolutePath(name);
}

} // namespace

std::vector<MentionedFile> FindMentionedFiles(const Vision& presentation) {
    Finder finder(presentation);
    for (const auto& [name, text] : presentation.scripts) finder.AddScript(name, text);
    for (int index = 0; index < presentation.variables.Count(); ++index) {
        const Variable& variable = presentation.variables[index];
        if (!variable.IsBuiltIn()) finder.AddText(variable.InitialValue());
    }
    return finder.Files();
}

std::unordered_map<WString, WString> FindNamesBeside(const Vision& presentation) {
    std::unordered_map<WString, WString> names;
    for (const MentionedFile& file : FindMentionedFiles(presentation)) {
        const bool isResult = file.name.StartsWith(ResultMark);
        if (!isResult && IsNameBeside(file.name) && file.path.StartsWith(presentation.GetFolder().View()))
            names[file.name] = file.path;
    }
    return names;
}

std::unordered_map<WString, WString> MarkedResults(const Vision& presentation) {
    const Finder finder(presentation);
    std::unordered_map<WString, WString> names;
    for (const WString& name : finder.Written())
        if (IsNameBeside(name)) names[name] = WString(ResultMark) + name;
    return names;
}

WString WithoutResultMarks(const WString& text) {
    return RenameFilesIn(text, [](const WString& name) {
        return name.StartsWith(ResultMark) ? name.Substring(ResultMark.size()) : name;
    });
}

} // namespace ambrel
