#include "engine/host/files/Files.h"

#include "platform/Unicode.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

/// Returns the position after the last separator, or 0 if there is none. Accepts slashes as well as
/// backslashes.
size_t BehindLastSeparator(const WString& path) {
    return path.View().find_last_of(u"\\/") + 1;
}

bool StartsWithFolded(std::u16string_view text, std::u16string_view start) {
    return text.size() >= start.size() && std::ranges::equal(text.substr(0, start.size()), start, {},
                                                             platform::FoldCase, platform::FoldCase);
}

} // namespace

WString RemoveTrailingSeparators(const WString& path) {
    return path.Substring(0, path.View().find_last_not_of(u"\\/") + 1);
}

WString GetPathFolder(const WString& path) {
    const size_t end = BehindLastSeparator(path);
    return path.Substring(0, end != 0 ? end : path.FindLast(u':') + 1);
}

WString GetPathFileName(const WString& path) {
    return path.Substring(GetPathFolder(path).Length());
}

WString GetPathExtension(const WString& path) {
    const size_t dot = path.FindLast(u'.');
    return dot == WString::npos ? WString() : path.Substring(dot);
}

WString GetPathWithoutExtension(const WString& path) {
    return path.Substring(0, path.Length() - GetPathExtension(path).Length());
}

WString GetLastPathPart(const WString& path) {
    const WString trimmed = RemoveTrailingSeparators(path);
    const size_t start = BehindLastSeparator(trimmed);
    return start == 0 ? WString() : trimmed.Substring(start);
}

WString GetParentFolder(const WString& path) {
    return path.Substring(0, BehindLastSeparator(RemoveTrailingSeparators(path)));
}

WString GetTrailingDigits(const WString& text) {
    size_t start = text.Length();
    while (start > 0 && text[start - 1] >= u'0' && text[start - 1] <= u'9') --start;
    return text.Substring(start);
}

WString GetRelativePath(const WString& path, const WString& base) {
    WString folder = base;
    folder.AddBackslash();
    const bool inside =
        !base.IsEmpty() && IsAbsolutePath(path) && StartsWithFolded(path.View(), folder.View());
    return inside ? path.Substring(folder.Length()) : path;
}

bool IsAbsolutePath(const WString& path) {
    return platform::IsAbsolutePath(path.View());
}

bool HasDotDotPart(const WString& path) {
    return (u"\\" + WithBackslashes(path) + u"\\").Find(u"\\..\\") != WString::npos;
}

WString WithoutQuotes(const WString& name) {
    const bool quoted = name.Length() >= 2 && name.StartsWith(u"\"") && name.EndsWith(u"\"");
    return quoted ? name.Substring(1, name.Length() - 2) : name;
}

WString ToValidFileName(WString text) {
    for (size_t i = 0; i < text.Length(); ++i)
        if (text[i] < u' ' || std::u16string_view(u"\\/:*?\"<>|").find(text[i]) != std::u16string_view::npos)
            text.SetAt(i, u'_');
    return text;
}

std::string NativePath(const WString& path) {
    return platform::NativePath(path.View());
}

WString StoredPath(const std::string& nativePath) {
    return platform::StoredPath(nativePath);
}

WString WithBackslashes(WString path) {
    path.ReplaceAll(u"/", u"\\");
    return path;
}

WString WithSlashes(WString path) {
    path.ReplaceAll(u"\\", u"/");
    return path;
}

WString PathForDisplay(const WString& path, int32_t mostLetters) {
    WString shown = StoredPath(NativePath(path));
    if (mostLetters > 0) shown = shown.AbbreviatePath(mostLetters);
    return WithSlashes(std::move(shown));
}

WString PathOrNameForDisplay(const WString& name) {
    WString drive;
    // Names with a drive letter usually stay unchanged. Templates that the author has made are an exception:
    // their stored name begins with "c:", but they are always on this machine.
    const bool isTemplate = StartsWithFolded(name.View(), u"c:\\templates\\");
    return name.GetDrive(drive) && !isTemplate ? name : PathForDisplay(name);
}

} // namespace ambrel
