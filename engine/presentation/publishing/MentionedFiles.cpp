#include "engine/presentation/publishing/MentionedFiles.h"

#include "engine/commands/data/TableText.h"
#include "engine/host/RecordContext.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/files/WholeFile.h"
#include "engine/presentation/MediaFolder.h"
#include "engine/presentation/StoredScriptNames.h"
#include "engine/presentation/Vision.h"
#include "platform/files/FolderIndex.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <iterator>
#include <map>

namespace ambrel {

namespace {

/// Returns the file of a Save or Load command. If its name is in a variable, the initial value counts.
WString DataFileOf(const Command& command, const Vision& presentation) {
    const Variable* variable =
        presentation.variables.FindVariableByName(command.Text(CommandField::SourceVariable));
    return WithoutQuotes(variable ? variable->InitialValue() : command.Text(CommandField::FileName));
}

/// Returns the files that the presentation's Save commands write.
std::set<WString> FilesWrittenBy(const Vision& presentation) {
    std::set<WString> written;
    presentation.ForEachProgram([&](const Program& program) {
        for (const Command& command : program) {
            if (!command.Is(command::Save)) continue;
            written.insert(WithoutQuotes(command.Text(CommandField::FileName)));
            written.insert(DataFileOf(command, presentation));
        }
    });
    return written;
}

/// True if a text looks like a relative file name, i.e. has an extension and does not begin with a drive or
/// "/".
bool IsNameBeside(const WString& name) {
    return !GetPathExtension(name).IsEmpty() && !IsAbsolutePath(name);
}

struct Findings {
    std::vector<MentionedFile> files;
    std::vector<WString> lost;
};

class Finder {
public:
    explicit Finder(const Vision& presentation) : presentation_(presentation) {}
    void AddProgram(const Program& program) {
        for (const Command& command : program) Add(command);
    }
    void AddText(const WString& text, MentionedFile::Use use = MentionedFile::Use::Text) {
        ReplaceFileNamesInText(text, [&](const WString& name) {
            AddIfThere(name, use);
            return name;
        });
    }
    void AddScript(const WString& name, const WString& text) {
        VisitStoredScriptNames(presentation_, name, text, [this](NameInScript& named) {
            if (named.what == NameInScript::Of::File) AddIfThere(named.name, MentionedFile::Use::Text);
        });
    }

    Findings Take() {
        const std::set<WString> written = FilesWrittenBy(presentation_);
        for (const auto& [name, delimiters] : tables_)
            if (!written.contains(name)) AddMediaInTable(name, delimiters);
        for (MentionedFile& file : found_.files) file.isTable = tables_.contains(file.name);
        std::erase_if(found_.files, [&](const MentionedFile& file) { return written.contains(file.name); });
        std::ranges::set_difference(lost_, written, std::back_inserter(found_.lost));
        return std::move(found_);
    }

private:
    void Add(const Command& command) {
        if (command.Is(command::Save)) return;
        const WString& file = command.Text(CommandField::FileName);
        if (command.Is(command::PlayPresentation)) {
            const WString found = presentation_.files.FindPresentation(file);
            return Add({file, found.IsEmpty() ? file : found, MentionedFile::Use::Played});
        }
        for (const WString& needed : command.FilesToPublish())
            Add({needed, needed, MentionedFile::Use::OfCommand, command.Kind().publishFolder});
        if (command.Is(command::Load)) AddTable(command);
        const bool opensFiles = command.Is(command::Load) || command.Is(command::Execute);
        for (const CommandFieldInfo& field : command.Kind().fields) {
            if (!field.MayMentionFiles()) continue;
            if (field.field == CommandField::Path && command.Text(field.field) != field.text)
                AddFolder(WithoutQuotes(command.Text(field.field)));
            AddText(command.Text(field.field),
                    opensFiles ? MentionedFile::Use::Document : MentionedFile::Use::Text);
        }
    }

    void AddTable(const Command& load) {
        const WString name = WithoutQuotes(load.Text(CommandField::FileName));
        if (Find(name).IsEmpty()) {
            AddLost(name);
            // If the folder in an absolute name exists, do not report the file as missing, because another
            // program may still save it there.
            if (IsAbsolutePath(name) && !DirExists(GetPathFolder(name))) lost_.insert(name);
        }
        tables_[DataFileOf(load, presentation_)].insert(
            static_cast<uint16_t>(load.Number(CommandField::Delimiter)));
    }
    /// Adds the pictures, sounds and films whose names are in the cells of a table. Other files are not
    /// added, because they may be private.
    void AddMediaInTable(const WString& name, std::set<uint16_t> delimiters) {
        const WString path = Find(name);
        const auto bytes = path.IsEmpty() ? std::nullopt : ReadWholeFile(path);
        if (!bytes) return;
        // If the presentation loads whole rows or the whole table, scripts may divide them into their cells.
        if (delimiters.contains(TableText::LineEnd) || delimiters.contains(TableText::None))
            delimiters.insert({u',', u';', u'\t'});
        for (const uint16_t delimiter : delimiters) {
            TableText table({bytes->begin(), bytes->end()});
            while (table.HasField(delimiter)) {
                const WString cell = table.ReadField(delimiter);
                if (!IsInFileGroup(cell, filegroup::Picture | filegroup::Media)) continue;
                if (const WString media = Find(cell); !media.IsEmpty())
                    Add({cell, media, MentionedFile::Use::Cell});
            }
        }
    }

    void AddIfThere(const WString& name, MentionedFile::Use use) {
        if (IsPresentationExtension(name)) use = MentionedFile::Use::Played;
        if (const WString path = Find(name); !path.IsEmpty())
            Add({name, path, use});
        else if (FindFileKind(name))
            AddLost(name);
    }
    void AddFolder(const WString& name) {
        if (const WString path = presentation_.files.Find(name); DirExists(path))
            Add({name, RemoveTrailingSeparators(AbsolutePath(path)), MentionedFile::Use::Folder});
    }
    void AddLost(const WString& name) {
        if (IsNameBeside(name)) lost_.insert(name);
    }
    void Add(MentionedFile file) {
        if (file.name.IsEmpty() || !seen_.insert(file.name).second) return;
        // Authors may type paths with slashes. Stored folders, with which the path is compared, have
        // backslashes.
        file.path = WithBackslashes(file.path);
        found_.files.push_back(std::move(file));
    }

    /// Returns the path of the file, or an empty text if there is no such file.
    WString Find(const WString& name) {
        // Remember the result for each name, because searching for a missing file is slow, and many actions
        // may name the same file.
        const auto [known, isNew] = paths_.try_emplace(name);
        if (isNew) known->second = Search(name);
        return known->second;
    }
    WString Search(const WString& name) const {
        if (name.Length() > LongestFileName || name.Find(u'\n') != WString::npos) return {};
        WString found = presentation_.files.Find(name);
        const bool isThere = FileExists(found) || (FindFileKind(name) && SearchForFile(found, false));
        return isThere ? WString(platform::JoinPath(CurrentFolder().View(), found.View())) : WString();
    }

    const Vision& presentation_;
    Findings found_;
    std::unordered_map<WString, WString> paths_;
    std::set<WString> seen_;
    std::set<WString> lost_;
    /// Tables that are loaded. The key is the name, the value contains the delimiters of the cells.
    std::map<WString, std::set<uint16_t>> tables_;
};

/// When a scene is saved to a separate file, this mark is put before the names of files that the presentation
/// writes. It means that these files are always in the folder of the presentation in which the scene plays.
/// The mark is not simply "./", because authors may type this themselves.
constexpr std::u16string_view ResultMark = u"././";

Findings LookThrough(const Vision& presentation, const PresentationPart* part = nullptr) {
    const platform::FolderSnapshot folders;
    Finder finder(presentation);
    const auto add = [&finder](const Program& program) { finder.AddProgram(program); };
    if (part) {
        part->scene.ForEachProgram(add);
        for (const auto& [code, program] : part->programs) add(program);
    } else {
        presentation.ForEachProgram(add);
    }
    for (const auto& [name, text] : presentation.scripts)
        if (!part || part->scripts.contains(name)) finder.AddScript(name, text);
    for (int index = 0; index < presentation.variables.Count(); ++index) {
        const Variable& variable = presentation.variables[index];
        if (!variable.IsBuiltIn() && (!part || part->variables.contains(variable.Name())))
            finder.AddText(variable.InitialValue());
    }
    return finder.Take();
}

/// While this object exists, presentations are loaded without asking for passwords and without their media
/// files. Used to search presentations for file names.
class QuietHost : public PlaybackHost {
public:
    QuietHost() : before_(Installed()) { Install(this); }
    ~QuietHost() override { Install(&before_); }
    QuietHost(const QuietHost&) = delete;
    QuietHost& operator=(const QuietHost&) = delete;

    bool AsksPassword(PasswordMode) const override { return false; }
    bool NeedsMediaFiles() const override { return false; }

private:
    PlaybackHost& before_;
};

/// Loads the presentation from `file`. Returns false if the file cannot be read.
bool LookInto(Vision& presentation, const WString& file) {
    const QuietHost host;
    try {
        presentation.Load(file, false);
        return true;
    } catch (const veltroFileException&) {
        return false;
    }
}

bool IsPlayed(const MentionedFile& file) {
    return file.use == MentionedFile::Use::Played;
}

struct OtherPresentation {
    WString file;
    /// If true, this presentation is ignored unless it plays other presentations, as a menu does.
    bool countsAsMenu = false;
};

/// Returns the files that the presentations `others` save. If these presentations play further ones, the
/// files that those save are included, too.
TruePaths ResultsOf(std::vector<OtherPresentation> others, const Vision& caller,
                    const std::function<void()>& step) {
    const MediaFolder own;
    const ScopedValue noQuestions(searchAnswers.noToAll, true);
    TruePaths read{ResolvedPath(caller.files.OpenedFile())}, results;
    while (!others.empty()) {
        const OtherPresentation next = others.back();
        others.pop_back();
        const auto [place, isNew] = read.insert(ResolvedPath(next.file));
        if (!isNew || !FileExists(next.file)) continue;
        step();
        Vision other;
        if (!LookInto(other, next.file)) continue;
        const std::vector<MentionedFile> mentioned = FindMentionedFiles(other);
        if (next.countsAsMenu && std::ranges::none_of(mentioned, IsPlayed)) {
            // This presentation does not play others, so ignore it. Remove it from the list of read
            // presentations, because a menu that is read later may play it. It must then be read again.
            read.erase(place);
            continue;
        }
        for (const WString& name : FilesWrittenBy(other))
            if (!name.IsEmpty())
                results.insert(
                    ResolvedPath(platform::JoinPath(other.files.OpenedFolder().View(), name.View())));
        for (const MentionedFile& file : mentioned)
            if (IsPlayed(file)) others.push_back({file.path});
    }
    return results;
}

TruePaths ResultsOfOthers(const Vision& presentation, const std::vector<MentionedFile>& files,
                          const std::function<void()>& step) {
    std::vector<OtherPresentation> others;
    // Other presentations may write files that this presentation reads, e.g. a menu that passes data to its
    // lessons. Therefore, search for presentations in the folders of these files. In the presentation's own
    // folder `home`, only those that play others count.
    const WString home = presentation.files.OpenedFolder();
    std::set<WString> folders;
    for (const MentionedFile& file : files) {
        const WString place = GetPathFolder(AbsolutePath(file.path));
        const bool isOwn = place.StartsWith(home.View());
        const WString& folder = isOwn ? home : place;
        if (!file.IsReadByPresentation() || folder.IsEmpty() || !folders.insert(folder).second) continue;
        for (const FolderEntry& beside : ListFolderEntries(folder + "*.vz?", TreatAsEmpty))
            if (IsPresentationExtension(beside.name)) others.push_back({folder + beside.name, isOwn});
    }
    for (const MentionedFile& file : files)
        if (IsPlayed(file)) others.push_back({file.path});
    return ResultsOf(std::move(others), presentation, step);
}

} // namespace

std::vector<MentionedFile> FindMentionedFiles(const Vision& presentation, std::vector<WString>* lost) {
    Findings found = LookThrough(presentation);
    if (lost) *lost = std::move(found.lost);
    return std::move(found.files);
}

std::vector<WString> FindMissingMentionedFiles(const Vision& presentation) {
    return LookThrough(presentation).lost;
}

std::vector<WString> FindExtendedTables(const Vision& presentation) {
    std::set<WString> loaded, extended;
    presentation.ForEachProgram([&](const Program& program) {
        std::set<WString> replaced;
        for (const Command& command : program) {
            const WString file = DataFileOf(command, presentation);
            if (command.Is(command::Load)) loaded.insert(file);
            if (!command.Is(command::Save)) continue;
            // A high score may consist of several values. Only the first one is saved with "OverWrite".
            if (command.Flag(CommandField::Overwrite))
                replaced.insert(file);
            else if (!replaced.contains(file))
                extended.insert(file);
        }
    });
    std::vector<WString> found;
    for (const WString& file : extended)
        if (loaded.contains(file) && GetFileSize64(presentation.files.Find(file)) > 0) found.push_back(file);
    return found;
}

std::vector<MentionedFile> FindFilesToPublish(const Vision& presentation, const std::function<void()>& step,
                                              std::vector<WString>* lost) {
    std::vector<MentionedFile> files = FindMentionedFiles(presentation, lost);
    const TruePaths results = ResultsOfOthers(presentation, files, step);
    for (MentionedFile& file : files)
        if (file.IsReadByPresentation() && results.contains(ResolvedPath(file.path)))
            file.use = MentionedFile::Use::Result;
    return files;
}

TruePaths FindFilesSavedBy(const Vision& caller, const std::vector<WString>& played) {
    std::vector<OtherPresentation> others;
    for (const WString& file : played) others.push_back({file});
    return ResultsOf(std::move(others), caller, [] {});
}

std::unordered_map<WString, WString> FindRelativeFileNames(const Vision& presentation,
                                                           const PresentationPart* part) {
    std::unordered_map<WString, WString> names;
    for (const MentionedFile& file : LookThrough(presentation, part).files) {
        const bool isResult = file.name.StartsWith(ResultMark);
        const bool isBeside = file.use == MentionedFile::Use::Played ||
                              file.path.StartsWith(presentation.files.Folder().View());
        if (!isResult && isBeside && IsNameBeside(file.name)) names[file.name] = file.path;
    }
    // If the presentation writes a file to a parent folder, e.g. a table that several presentations share,
    // make its name absolute. The scene can then still find the file when it is copied to another folder.
    for (const WString& name : FilesWrittenBy(presentation))
        if (HasDotDotPart(name) && !IsAbsolutePath(name))
            names[name] = AbsolutePath(platform::JoinPath(presentation.files.Folder().View(), name.View()));
    return names;
}

std::unordered_map<WString, WString> MarkedNameByOutputFile(const Vision& presentation) {
    std::unordered_map<WString, WString> names;
    for (const WString& name : FilesWrittenBy(presentation))
        if (IsNameBeside(name)) names[name] = WString(ResultMark) + name;
    return names;
}

WString WithoutOutputFileMarks(const WString& text) {
    return ReplaceFileNamesInText(text, [](const WString& name) {
        return name.StartsWith(ResultMark) ? name.Substring(ResultMark.size()) : name;
    });
}

} // namespace ambrel
