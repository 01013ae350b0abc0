#include "engine/commands/data/VariableFiles.h"

#include "engine/commands/data/PlayState.h"
#include "engine/commands/data/Program.h"
#include "engine/commands/data/Variables.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "platform/AppendFile.h"
#include "platform/NewFile.h"
#include "platform/ReadFile.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <map>
#include <optional>
#include <sys/stat.h>

namespace ambrel {

namespace {

/// A quote inside a value. Without a delimiter, two quotes in a row end one value and begin the next, so
/// there something invisible stands between them.
std::string_view QuoteInside(uint16_t delimiter) {
    return delimiter == VariableFiles::None ? "\"\u2060\"" : "\"\"";
}

std::string Separator(uint16_t delimiter) {
    if (delimiter == VariableFiles::LineEnd) return "\r\n";
    return delimiter == VariableFiles::None ? "" : std::string(1, static_cast<char>(delimiter));
}

/// Answers 0, or an error number of the system. A file that is there, or has come meanwhile, stays.
int CopyUnlessThere(const std::string& from, const std::string& to) {
    if (struct stat status; lstat(to.c_str(), &status) == 0) return 0;
    int error = 0;
    const auto bytes = platform::ReadFile(from, [&error](int reason) { error = reason; });
    if (!bytes) return error;
    platform::NewFile copy(to);
    copy.ShareAsFolder();
    const bool isDone = copy.Write(bytes->data(), bytes->size()) && copy.CommitUnlessThere();
    return isDone || copy.Error() == EEXIST ? 0 : copy.Error();
}

/// What files held when they were last read or replaced: their folder may be gone with its disk since. Empty
/// where nothing was found.
std::map<std::string, std::string> lastSeen;

/// What a file is to take.
struct Entry {
    std::string bytes{};
    std::string separator{}; ///< from what somebody has typed there
    std::string origin{};    ///< of what a new file begins with
    bool replaces = false;
    /// What a file held when it could not be replaced. If that has changed since, it is newer than this.
    std::optional<std::string> former{};

    bool IsOutdated(const std::string& path) const {
        const auto held = former ? platform::ReadFile(path, platform::GoOnWithNothing) : std::nullopt;
        return held && !held->empty() && held != former;
    }
    /// 0, or an error number of the system.
    int Write(const std::string& path, std::chrono::milliseconds patience) const {
        if (!replaces) {
            const int error = origin.empty() ? 0 : CopyUnlessThere(origin, path);
            return error ? error : platform::AppendEntry(path, bytes, separator, patience);
        }
        platform::NewFile file(path);
        file.ShareAsFolder();
        if (!file.Write(bytes.data(), bytes.size()) || !file.Commit()) return file.Error();
        lastSeen[path] = bytes;
        return 0;
    }
};

/// By the paths of files that were locked, or on a full disk. Presentations end before there is room again.
std::map<std::string, Entry> waiting;

/// Other players may have saved a better score since.
void DropOutdated() {
    std::erase_if(waiting, [](const auto& file) {
        const bool isOutdated = file.second.IsOutdated(file.first);
        if (isOutdated)
            LogPrintfLn("somebody else has saved to \"%hs\" what replaces this: %hs", file.first,
                        file.second.bytes);
        return isOutdated;
    });
}

bool IsOneOf(std::string_view letters, const std::string& bytes, size_t position) {
    return position < bytes.size() && letters.find(bytes[position]) != letters.npos;
}

/// Where a cell of a row ends: at a tab or a line's end. Office programs may put commas or semicolons between
/// the columns instead, and quote only those that need it; what stands in these quotes ends nothing.
size_t EndOfRowCell(const std::string& bytes, size_t position) {
    for (; position < bytes.size() && !IsOneOf("\t\n", bytes, position); ++position) {
        if (!IsOneOf(",;", bytes, position) || !IsOneOf("\"", bytes, position + 1)) continue;
        size_t quote = bytes.find('"', position + 2);
        while (quote != bytes.npos && IsOneOf("\"", bytes, quote + 1)) quote = bytes.find('"', quote + 2);
        if (quote == bytes.npos) continue;
        // Any other quote is a letter, as in words that somebody says.
        if (quote + 1 == bytes.size() || IsOneOf(",;\t\r\n", bytes, quote + 1)) position = quote;
    }
    return position;
}

/// Goes on to what ends the cell.
std::string ReadCell(const std::string& bytes, size_t& position, uint16_t delimiter) {
    const std::string_view quoteInside = QuoteInside(delimiter);
    std::string value;
    const size_t start = position;
    bool quoted = IsOneOf("\"", bytes, position);
    if (quoted) {
        // A delimiter inside the quotes belongs to the value.
        while (++position < bytes.size()) {
            if (bytes.compare(position, quoteInside.size(), quoteInside) == 0)
                position += quoteInside.size() - 1;
            else if (bytes[position] == '"')
                break;
            value += bytes[position];
        }
        position = std::min(position + 1, bytes.size());
        // Here only the first column is quoted, not the row.
        const bool isColumn = IsOneOf(",;", bytes, position) ||
                              (IsOneOf(" .:-_/\\|", bytes, position) && IsOneOf("\"", bytes, position + 1));
        if (delimiter == VariableFiles::LineEnd && isColumn) quoted = false;
    }
    // The end of a row ends its last field.
    const std::string ends = delimiter == VariableFiles::None ? "\"" : Separator(delimiter) + '\n';
    const size_t end = delimiter == VariableFiles::LineEnd
                           ? EndOfRowCell(bytes, position)
                           : std::min(bytes.find_first_of(ends, position), bytes.size());
    if (!quoted) {
        value = bytes.substr(start, end - start);
        while (value.ends_with('\r') || value.ends_with('\n')) value.pop_back();
    }
    position = end;
    return value;
}

/// Office programs save a table with letters of all languages so.
std::string FromUtf16(std::string_view bytes, bool isBigEndian) {
    WString text;
    for (size_t i = 0; i + 1 < bytes.size(); i += 2) {
        const auto first = static_cast<uint8_t>(bytes[i]), second = static_cast<uint8_t>(bytes[i + 1]);
        text << static_cast<char16_t>(isBigEndian ? first << 8 | second : second << 8 | first);
    }
    return text.ToUtf8();
}

bool NameSameFile(const Command& one, const Command& other) {
    const auto isEqual = [&](CommandField field) { return one.Text(field) == other.Text(field); };
    return isEqual(CommandField::FileName) && isEqual(CommandField::FileVariable) &&
           isEqual(CommandField::SourceVariable);
}

/// As the cells of a row in one file.
bool AreLoadedTogether(const Program& program, const WString& first, const WString& second) {
    const auto isLoad = [](const Command& command, const WString& name) {
        return command.Is(command::Load) && command.Text(CommandField::VariableName) == name;
    };
    for (const Command& one : program) {
        if (!isLoad(one, first)) continue;
        for (const Command& other : program)
            if (isLoad(other, second) && NameSameFile(one, other)) return true;
    }
    return false;
}

/// Who asks whether the loaded value is empty waits for the end of a list. But where each run loads the whole
/// file, as with scores, he may only ask whether there is one yet, unless he restarts until it is empty. Of
/// other cells in the row he may ask whether this one has them.
bool AsksForEnd(const Program& program, const WString& variableName, bool takesSeveralRuns) {
    return std::any_of(program.begin(), program.end(), [&](const Command& command) {
        const Expression& asked = command.expression;
        const bool asksForEmpty = command.conditionMode != ConditionMode::None &&
                                  command.conditionKind == ConditionKind::Expression &&
                                  !asked.rightIsVariable && asked.right.IsEmpty();
        if (!asksForEmpty) return false;
        const bool isThis = asked.left == variableName;
        const bool restarts = command.Is(command::RestartScene) || command.Is(command::RestartPath);
        if (restarts && asked.op == Expression::NotEqual)
            return isThis || AreLoadedTogether(program, asked.left, variableName);
        return isThis && takesSeveralRuns;
    });
}

constexpr std::string_view EmptyRow = "\"\"\r\n";

std::optional<std::string> HeldBy(const std::string& path) {
    std::optional<std::string> bytes = platform::ReadFile(path, platform::GoOnWithNothing);
    if (const auto seen = lastSeen.find(path); !bytes && seen != lastSeen.end()) bytes = seen->second;
    return bytes;
}

/// What somebody goes on with, such as a number that is counted up, although it waits for room on the disk.
std::optional<std::string> ReadLatest(const VariableFiles::File& file, const IfUnreadable& ifUnreadable) {
    const std::string native = NativePath(file.path);
    DropOutdated();
    const auto entry = waiting.find(native);
    if (entry != waiting.end() && entry->second.replaces) return entry->second.bytes;
    std::optional<std::string> bytes = platform::ReadFile(native, ifUnreadable);
    if (bytes) return lastSeen[native] = *bytes;
    const std::string& seen = lastSeen[native];
    return file.isAway && !seen.empty() ? std::optional(seen) : std::nullopt;
}

WString KeyOf(const VariableFiles::File& file) {
    return WithBackslashes(file.name).Lowered();
}

/// What the viewer reads of it.
WString NoteNotSaved(const WString& path, const std::string& reason) {
    LogPrintfLn("failed to create the file \"%s\" for saving variable: %hs", ShownPath(path), reason);
    return u"\n'" + ShownPath(path, 40) + u"'\n" + WString::FromUtf8(reason);
}

bool TellNotSaved(const WString& files) {
    PlayState::Current().ReportError(u"Can not save to" + files);
    return false;
}

constexpr std::chrono::milliseconds Patience = std::chrono::seconds(2);

void WriteWaiting(std::chrono::milliseconds patience) {
    DropOutdated();
    std::erase_if(waiting, [patience](const auto& file) {
        const bool written = file.second.Write(file.first, patience) == 0;
        if (written) LogPrintfLn("what waited for the file \"%hs\" is saved", file.first);
        return written;
    });
}

} // namespace

bool VariableFiles::SaveVariable(Variables& variables, const File& file, const WString& variableName,
                                 uint16_t delimiter, bool overwrite) {
    return GatherVariable(variables, file, variableName, delimiter, overwrite) && WriteGathered();
}

bool VariableFiles::GatherVariable(Variables& variables, const File& file, const WString& variableName,
                                   uint16_t delimiter, bool overwrite) {
    if (file.path == path_) Close();
    const Variable* variable = variables.FindVariableByName(variableName);
    if (!variable) {
        LogPrintfLn("failed to find the variable \"%s\"", variableName);
        return false;
    }
    if (overwrite && unread_.contains(KeyOf(file)))
        return TellNotSaved(NoteNotSaved(file.path, "What it holds could not be read, and would be lost"));
    std::string entry = "\"";
    // A number that is loaded again is a text like any other, and shown as it stands there.
    for (const char unit : variable->ShownValue().ToUtf8()) {
        if (unit == '"')
            entry += QuoteInside(delimiter);
        else
            entry += unit;
    }
    const std::string separator = Separator(delimiter);
    entry += '"' + separator;
    const std::string path = NativePath(file.path);
    DropOutdated();
    Entry& all = waiting[path];
    if (overwrite) all = {.replaces = true};
    // What ends a row of fields is what the row before it lacks.
    if (!separator.empty()) all.separator = separator;
    if (!file.origin.IsEmpty()) all.origin = NativePath(file.origin);
    all.bytes += entry;
    if (std::ranges::find(gathered_, file.path) == gathered_.end()) gathered_.push_back(file.path);
    return true;
}

bool VariableFiles::WriteGathered() {
    WString notSaved;
    bool hasRoom = false;
    for (const WString& path : std::exchange(gathered_, {})) {
        const auto entry = waiting.find(NativePath(path));
        if (entry == waiting.end()) continue;
        if (const int error = entry->second.Write(entry->first, Patience)) {
            if (entry->second.replaces) entry->second.former = HeldBy(entry->first);
            notSaved << NoteNotSaved(path, platform::ErrorText(error));
            LogPrintfLn("the value is kept until something can be saved again");
        } else {
            waiting.erase(entry);
            hasRoom = true;
        }
    }
    if (hasRoom) WriteWaiting({});
    return notSaved.IsEmpty() || TellNotSaved(notSaved);
}

void VariableFiles::TakeTurn(const WString& path, const Command& last) {
    lastOfTurn_ = std::max(lastOfTurn_, &last);
    const std::string folder = NativePath(GetPathFolder(path));
    if (turns_.contains(folder)) return;
    // Others need milliseconds, unless they hang, or wait for a folder that this one has.
    const bool isBrief = hasWaitedInVain_ || !turns_.empty();
    const auto turn = turns_.try_emplace(folder, folder, isBrief ? std::chrono::milliseconds(100) : Patience);
    hasWaitedInVain_ = turn.first->second.IsWithOther();
}

void VariableFiles::GoOnTo(const Command& next) {
    WriteGathered();
    if (&next > lastOfTurn_) turns_.clear();
}

void VariableFiles::ProgramRests() {
    WriteGathered();
    turns_.clear();
    lastOfTurn_ = nullptr;
}

void VariableFiles::ForgetPlaceIn(const WString& path) {
    std::error_code notThere;
    if (path == path_ || std::filesystem::equivalent(NativePath(path), NativePath(path_), notThere)) Close();
}

void VariableFiles::SaveWaiting() {
    WriteWaiting(Patience);
    for (const auto& [path, file] : waiting)
        LogPrintfLn("the file \"%hs\" could not be saved. It lacks:\n%hs", path, file.bytes);
}

void VariableFiles::SaveWaiting(
    const std::function<WString(const WString& file, const std::string& reason)>& askWhere) {
    DropOutdated();
    std::erase_if(waiting, [&askWhere](const auto& file) {
        const auto& [path, entry] = file;
        Entry added = entry;
        added.replaces = false; // what another file holds stays
        std::string target = path;
        while (const int error = (target == path ? entry : added).Write(target, Patience)) {
            const WString next = askWhere(StoredPath(target), platform::ErrorText(error));
            if (next.IsEmpty()) return false;
            target = NativePath(next);
        }
        LogPrintfLn("what waited for the file \"%hs\" is saved to \"%hs\"", path, target);
        return true;
    });
}

bool VariableFiles::LoadVariable(Variables& variables, const File& file, const WString& variableName,
                                 uint16_t delimiter, const Program* reader, int64_t pass) {
    Variable* variable = variables.FindVariableByName(variableName);
    if (!variable) {
        LogPrintfLn("variable not found");
        return false;
    }
    const bool isOpen = !file.path.IsEmpty() && file.path == path_;
    const bool isAtEnd = isOpen && !HasFieldLeft(delimiter);
    WString value;
    if (isAtEnd && TellsEnd(variableName, delimiter, reader, pass)) {
        bytes_.clear();
    } else {
        if (!isOpen || isAtEnd) {
            if (!Open(file, pass)) return false;
            if (reader && BeginsBelowEmptyRow(*reader, variableName))
                bytes_.erase(position_, EmptyRow.size());
        }
        lastReader_ = reader;
        value = ReadField(delimiter);
    }
    lastPass_ = pass;
    variable->SetValue(value);
    variable->SetInitialValue(value);
    return true;
}

void VariableFiles::Close() {
    path_.Clear();
    bytes_.clear();
    position_ = 0;
    lastPass_ = 0;
    lastReader_ = nullptr;
}

bool VariableFiles::Open(const File& file, int64_t pass) {
    Close();
    const WString key = KeyOf(file);
    const auto unread = unread_.find(key);
    const bool isTried = pass != 0 && unread != unread_.end() && unread->second == pass;
    if (!isTried) unread_.erase(key);
    auto bytes = isTried ? std::nullopt : ReadLatest(file, [&](int) { unread_[key] = pass; });
    if (!bytes) {
        LogPrintfLn("failed to load variable from file");
        return false;
    }
    bytes_ = std::move(*bytes);
    if (bytes_.starts_with("\xFF\xFE") || bytes_.starts_with("\xFE\xFF"))
        bytes_ = FromUtf16(bytes_, bytes_.front() == '\xFE');
    if (constexpr std::string_view mark = "\xEF\xBB\xBF"; bytes_.starts_with(mark)) position_ = mark.size();
    path_ = file.path;
    return true;
}

bool VariableFiles::TellsEnd(const WString& variableName, uint16_t delimiter, const Program* reader,
                             int64_t pass) {
    const bool isSamePass = pass != 0 && pass == lastPass_;
    if (bytes_.empty()) return isSamePass; // it was told already
    ptrdiff_t fields = 0;
    for (position_ = 0; HasFieldLeft(delimiter); ++fields) ReadField(delimiter);
    // A single value may be wanted in several places: one shows the best score, and one compares it.
    if (isSamePass && fields > 1) return true;
    if (lastReader_) return reader == lastReader_;
    if (!reader) return false;
    const auto loads =
        std::ranges::count_if(*reader, [](const Command& each) { return each.Is(command::Load); });
    return AsksForEnd(*reader, variableName, fields > loads);
}

bool VariableFiles::BeginsBelowEmptyRow(const Program& reader, const WString& variableName) {
    if (bytes_.compare(position_, EmptyRow.size(), EmptyRow) != 0) return false;
    const Command* first = nullptr;
    ptrdiff_t rowsOfRun = 0, rowsBelow = 0;
    for (const Command& each : reader) {
        if (!each.Is(command::Load)) continue;
        if (!first) first = &each;
        if (!NameSameFile(*first, each)) return false;
        if (static_cast<uint16_t>(each.Number(CommandField::Delimiter)) == LineEnd) ++rowsOfRun;
    }
    const size_t start = position_;
    for (ReadField(LineEnd); HasFieldLeft(LineEnd); ++rowsBelow) ReadField(LineEnd);
    position_ = start;
    const bool isAnswer = rowsOfRun > 1 && (rowsBelow + 1) % rowsOfRun == 0;
    return rowsBelow > 0 && !isAnswer && AsksForEnd(reader, variableName, false);
}

bool VariableFiles::HasFieldLeft(uint16_t delimiter) const {
    // Empty lines at the end are nobody's entries.
    return delimiter == LineEnd ? bytes_.find_first_not_of("\r\n", position_) != std::string::npos
                                : position_ < bytes_.size();
}

WString VariableFiles::ReadField(uint16_t delimiter) {
    std::string value = ReadCell(bytes_, position_, delimiter);
    // Whole rows of a table that another program has written.
    while (delimiter == LineEnd && position_ < bytes_.size() && bytes_[position_] == '\t')
        value += '\t' + ReadCell(bytes_, ++position_, delimiter);
    if (delimiter != None && position_ < bytes_.size()) ++position_;
    return DecodeText(value);
}

} // namespace ambrel
