#include "engine/host/RecordContext.h"

#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "platform/files/SharedFolders.h"

#include <algorithm>
#include <filesystem>

namespace ambrel {

namespace {

using NewName = std::function<WString(const WString& name)>;

/// Converts a file name, or each name in a list separated by commas or spaces. Words without a dot are not
/// file names and stay unchanged.
WString RenameListed(std::u16string_view text, const NewName& newName) {
    const WString whole(text), renamed = newName(whole);
    const char16_t between = text.find(u',') != text.npos ? u',' : u' ';
    if (renamed != whole || text.find(between) == text.npos || text.find(u'.') == text.npos) return renamed;
    std::u16string list;
    for (size_t from = 0; from <= text.size();) {
        const size_t end = std::min(text.find(between, from), text.size());
        const size_t begin = std::min(text.find_first_not_of(u' ', from), end);
        const std::u16string_view part = text.substr(begin, end - begin);
        list += text.substr(from, begin - from);
        list += part.find(u'.') == part.npos ? part : RenameListed(part, newName).View();
        if (end < text.size()) list += between;
        from = end + 1;
    }
    return list;
}

/// True if a file in a neighbouring folder belongs to another presentation, i.e. if that folder also contains
/// a presentation. `seen` is the path of the file relative to this presentation, e.g. "..\music\song.ogg".
/// `around` is the folder that contains both folders.
bool IsOfAnotherWork(const WString& seen, const WString& around) {
    constexpr size_t name = std::u16string_view(u"..\\").size();
    const size_t end = seen.Find(u'\\', name);
    if (end == WString::npos) return false;
    const WString beside = around + seen.Substring(name, end + 1 - name);
    return std::ranges::any_of(ListFolderEntries(beside + "*.vz?", TreatAsEmpty),
                               [](const FolderEntry& entry) { return IsPresentationExtension(entry.name); });
}

} // namespace

WString ReplaceFileNamesInText(const WString& text, const NewName& newName) {
    if (const WString whole = newName(text); whole != text) return whole;
    constexpr std::u16string_view Quotes = u"\"'";
    std::u16string_view left = text.View();
    std::u16string renamed;
    while (left.find_first_of(Quotes) != left.npos) {
        const std::u16string_view part = left.substr(0, left.find_first_of(Quotes));
        // Ignore backslashes at the end of the name. They belong to the quote that follows: inside a text,
        // scripts write a quote as \".
        const std::u16string_view name = part.substr(0, part.find_last_not_of(u'\\') + 1);
        renamed += RenameListed(name, newName).View();
        renamed += left.substr(name.size(), part.size() - name.size() + 1);
        const char16_t quote = left[part.size()];
        left.remove_prefix(part.size() + 1);
        // The name ends at the next quote of the same kind. Quotes of the other kind belong to the name, e.g.
        // the apostrophe in "Anna's cat.png".
        const std::u16string_view quoted = left.substr(0, left.find(quote));
        if (quoted.size() == left.size() || quoted.find_first_of(Quotes) == quoted.npos) continue;
        if (const WString whole(quoted), changed = newName(whole); changed != whole) {
            renamed += changed.View();
            left.remove_prefix(quoted.size());
        }
    }
    if (renamed.empty()) return text;
    return renamed += left;
}

WString RecordContext::FullFileName(const WString& name) const {
    // True if this is the name of a file on disk. Names that begin with "@" are placeholders, and "::" means
    // data built into the program.
    const bool isFile = !name.IsEmpty() && !name.StartsWith(u"@") && !name.StartsWith(u"::");
    return isFile && !IsAbsolutePath(name) ? folder + name : name;
}

WString RecordContext::RelativeToFolder(const WString& name) const {
    if (folder.IsEmpty() || !WithBackslashes(name).StartsWith(folder.View())) return name;
    if (HasDotDotPart(name))
        // The path contains "..", so the file is outside the folder. Store its absolute path. A relative one
        // would become invalid if the folder is renamed.
        return AbsolutePath(name);
    const WString inside = name.Substring(folder.Length());
    // Usually, store the name relative to the folder. If it would then be taken for a placeholder or built-in
    // data, store the complete name.
    return FullFileName(inside) == inside ? name : inside;
}

WString RecordContext::FileNameToStore(const WString& name) const {
    const auto published = storedNames.find(name);
    return published == storedNames.end() ? RelativeToFolder(name) : published->second;
}

WString RecordContext::PresentationNameToStore(const WString& name) const {
    const WString stored = FileNameToStore(name), around = GetParentFolder(folder);
    const bool isAround =
        !around.IsEmpty() && WithBackslashes(stored).StartsWith(around.View()) && !HasDotDotPart(stored);
    return isAround ? "..\\" + stored.Substring(around.Length()) : stored;
}

WString RecordContext::VariablesFileNameToStore(const WString& name) const {
    const WString seen = WithBackslashes(PresentationNameToStore(name)), around = GetParentFolder(folder);
    const auto isAround = [&around](const std::string& shared) {
        std::error_code error;
        return std::filesystem::equivalent(shared, NativePath(around), error);
    };
    const bool isOfWork = seen.StartsWith(u"..\\") &&
                          std::ranges::none_of(platform::SharedFolders(), isAround) &&
                          !IsOfAnotherWork(seen, around);
    return isOfWork ? seen : ConvertFileNamesInText(name);
}

WString RecordContext::ConvertFileNamesInText(const WString& text) const {
    if (storedNames.empty() && folder.IsEmpty()) return text;
    return ReplaceFileNamesInText(text, [this](const WString& name) {
        const WString stored = FileNameToStore(name);
        // Use slashes. In scripts, a backslash has a special meaning, e.g. "\n" is a line break.
        return stored == name ? name : WithSlashes(stored);
    });
}

} // namespace ambrel
