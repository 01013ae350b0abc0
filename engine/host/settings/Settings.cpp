#include "engine/host/settings/Settings.h"

#include "engine/host/Format.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"

#include "platform/Unicode.h"
#include "platform/files/Paths.h"

#include <algorithm>

namespace ambrel {

namespace {

bool EqualsFolded(const WString& a, const WString& b) {
    return std::ranges::equal(a.View(), b.View(), {}, platform::FoldCase, platform::FoldCase);
}

/// Replaces double quotes by single ones and line breaks by blanks, because a settings file cannot contain
/// them in values.
WString Storable(WString text) {
    for (size_t i = 0; i < text.Length(); ++i) {
        if (text[i] == u'"')
            text.SetAt(i, u'\'');
        else if (text[i] == u'\n' || text[i] == u'\r')
            text.SetAt(i, u' ');
    }
    return text;
}

WString UsersCopy(const WString& fileName) {
    return platform::JoinPath(u"c:\\", fileName.View());
}

/// Reads the lines of a settings file. Returns false if the file does not exist or cannot be read.
bool AddLines(Settings& settings, const WString& path, const IfUnreadable& ifUnreadable) {
    const auto bytes = platform::ReadFile(NativePath(path), ifUnreadable);
    if (!bytes) return false;
    const WString text = DecodeText(*bytes);
    for (size_t start = 0; start < text.Length();) {
        const size_t end = std::min(text.Find(u'\n', start), text.Length());
        const bool hasReturn = end > start && text[end - 1] == u'\r';
        settings.AddItem(text.Substring(start, end - start - hasReturn));
        start = end + 1;
    }
    return true;
}

} // namespace

bool Settings::Line::IsInSection(const WString& name) const {
    return inSection && EqualsFolded(section, name);
}

void Settings::Line::Format() {
    text = ambrel::Format("%s=\"%s\"", key, value);
    if (!comment.IsEmpty()) text += (comment[0] == u' ' ? "  //" : "  // ") + comment;
    changed = false;
}

const WString* Settings::FindItem(const WString& section, const WString& key) const {
    auto line = std::ranges::find_if(lines_, [&](const Line& l) { return l.IsInSection(section); });
    while (line != lines_.end() && line->IsInSection(section) &&
           !(line->hasKey && EqualsFolded(line->key, key)))
        ++line;
    return line != lines_.end() && line->inSection && line->section == section ? &line->value : nullptr;
}

bool Settings::GetItemBool(const WString& section, const WString& key, bool& out) const {
    const WString* value = FindItem(section, key);
    if (!value) return false;
    const WString word = value->Lowered();
    out = word == "on" || word == "true" || word == "yes";
    return true;
}

bool Settings::GetItemInt(const WString& section, const WString& key, int& out) const {
    const WString* value = FindItem(section, key);
    if (value) out = value->ToInt();
    return value;
}

bool Settings::GetItemString(const WString& section, const WString& key, WString& out) const {
    const WString* value = FindItem(section, key);
    if (value) out = *value;
    return value;
}

bool Settings::SetItem(const WString& section, const WString& key, const WString& value,
                       const WString& comment, bool create) {
    changed_ = true;
    changes_.push_back({section, key, value, comment, create});
    Line line;
    line.key = key;
    line.value = Storable(value);
    line.comment = Storable(comment);
    line.Format();

    const auto first = std::ranges::find_if(lines_, [&](const Line& l) { return l.IsInSection(section); });
    if (first == lines_.end()) {
        if (!create) return false;
        AddItem(" ");
        AddItem("[" + section + "]\n");
        AddItem(line.text);
        return true;
    }
    auto last = first;
    auto next = first;
    for (; next != lines_.end() && (!next->inSection || next->IsInSection(section)); ++next) {
        if (!next->hasKey) continue;
        if (EqualsFolded(next->key, key)) {
            next->value = line.value;
            if (!comment.IsEmpty()) next->comment = line.comment;
            next->changed = true;
            return true;
        }
        last = next;
    }
    if (next == lines_.end() && !create) return false;
    if (next == lines_.end() && EqualsFolded(currentSection_, section)) {
        AddItem(line.text);
        return true;
    }
    line.hasKey = line.inSection = true;
    line.section = last->section;
    lines_.insert(last + 1, line);
    return true;
}

Settings::Line Settings::ParseSettingsLine(const WString& text) {
    Line line;
    line.text = text;
    std::u16string_view rest = text.View();
    rest.remove_prefix(std::min(rest.find_first_not_of(u' '), rest.size()));
    if (rest.starts_with(u'[')) {
        currentSection_ = WString(rest.substr(1, rest.find(u']') - 1));
        inSection_ = true;
        return line;
    }
    line.section = currentSection_;
    line.inSection = inSection_;
    if (!rest.empty() && rest[0] != u'/') ParseKeyAndValue(line, rest);
    return line;
}

void Settings::ParseKeyAndValue(Line& line, std::u16string_view text) {
    line.hasKey = true;
    const size_t equals = std::min(text.find(u'='), text.size());
    line.key = WString(text.substr(0, equals));
    const size_t open = text.find(u'"', equals);
    if (open == text.npos) return;
    const size_t close = std::min(text.find(u'"', open + 1), text.size());
    line.value = WString(text.substr(open + 1, close - open - 1));
    const size_t slash = text.find(u'/', close);
    if (slash != text.npos && slash + 2 < text.size()) line.comment = WString(text.substr(slash + 2));
}

bool Settings::ReadSettings(const WString& fileName) {
    // Store the name even if the file cannot be read now, e.g. because its disk does not respond. If the disk
    // is back when the settings are saved, Write() then only changes single values and keeps the others.
    file_ = lines_.empty() ? fileName : WString();
    changes_.clear();
    const WString programs = platform::JoinPath(ProgramFolders().runPath.View(), fileName.View());
    const bool isRead =
        AddLines(*this, UsersCopy(fileName), TreatAsEmpty) || AddLines(*this, programs, TreatAsEmpty);
    changed_ = false;
    return isRead;
}

void Settings::Write(const WString& fileName) {
    const WString path = UsersCopy(fileName);
    Settings present;
    const bool isThere = AddLines(present, path, UnreadableFileThrower(path));
    if (isThere && file_ == fileName) {
        for (const Change& change : changes_)
            present.SetItem(change.section, change.key, change.value, change.comment, change.create);
        if (!changes_.empty()) present.WriteLines(path);
    } else {
        WriteLines(path);
        file_ = fileName;
    }
    changes_.clear();
    changed_ = false;
}

void Settings::WriteLines(const WString& path) {
    WString text;
    for (Line& line : lines_) {
        if (line.changed) line.Format();
        if (!line.text.IsEmpty()) text += line.text + "\n";
    }
    text.ReplaceAll(u"\n", u"\r\n");

    WString backup = path;
    backup.RemoveExtension();
    if (FileExists(path) && !CopyFileOverwrite(path, backup + ".bak")) LogNote("failed to copy file");
    DiskFile file(path, VeltroFile::Writing);
    const std::string bytes = text.ToUtf8();
    file.WriteExact(bytes.data(), bytes.size());
    file.Close();
}

bool Settings::WriteSettings(const WString& fileName) {
    try {
        Write(fileName);
        return true;
    } catch (const veltroFileException& error) {
        LogError(error.what());
        // If the program has changed a value, the settings must be saved later. Default values need not be
        // saved.
        changed_ = !changes_.empty();
        return false;
    }
}

void Settings::RemoveSettings() {
    *this = {};
}

} // namespace ambrel
