#include "engine/host/RecordContext.h"

#include "engine/host/Files.h"

namespace ambrel {

WString RenameFilesIn(const WString& text, const std::function<WString(const WString& name)>& newName) {
    if (const WString whole = newName(text); whole != text) return whole;
    constexpr std::u16string_view Quotes = u"\"'";
    std::u16string_view left = text.View();
    std::u16string renamed;
    while (left.find_first_of(Quotes) != left.npos) {
        const std::u16string_view part = left.substr(0, left.find_first_of(Quotes));
        // Scripts put a backslash before a quote within quotes.
        const std::u16string_view name = part.substr(0, part.find_last_not_of(u'\\') + 1);
        renamed += newName(name).View();
        renamed += left.substr(name.size(), part.size() - name.size() + 1);
        left.remove_prefix(part.size() + 1);
    }
    if (renamed.empty()) return text;
    return renamed += left;
}

WString RecordContext::FullName(const WString& name) const {
    // No folder belongs to a kind's own placeholder and to data built into programs.
    const bool isFile = !name.IsEmpty() && !name.StartsWith(u"@") && !name.StartsWith(u"::");
    return isFile && !IsAbsolutePath(name) ? folder + name : name;
}

WString RecordContext::FromFolder(const WString& name) const {
    if (folder.IsEmpty() || !WithBackslashes(name).StartsWith(folder.View())) return name;
    if (HasStepsBack(name)) return WholePath(name); // the folders on the way may get other names
    const WString inside = name.Substring(folder.Length());
    return FullName(inside) == inside ? name : inside; // that would be read as something else
}

WString RecordContext::StoredName(const WString& name) const {
    const auto published = publishedNames.find(name);
    return published == publishedNames.end() ? FromFolder(name) : published->second;
}

WString RecordContext::StoredText(const WString& text) const {
    if (publishedNames.empty() && folder.IsEmpty()) return text;
    return RenameFilesIn(text, [this](const WString& name) {
        const WString stored = StoredName(name);
        // A backslash means something else in some scripts.
        return stored == name ? name : WithSlashes(stored);
    });
}

} // namespace ambrel
