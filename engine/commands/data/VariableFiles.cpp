#include "engine/commands/data/VariableFiles.h"

#include "engine/commands/data/PlayState.h"
#include "engine/commands/data/Variables.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "engine/host/VeltroFile.h"
#include "platform/AppendFile.h"
#include "platform/NewFile.h"

#include <algorithm>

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

/// 0, or an error number of the system.
int WriteAnew(const std::string& path, std::string_view entry) {
    platform::NewFile file(path);
    return file.Write(entry.data(), entry.size()) && file.Commit() ? 0 : file.Error();
}

} // namespace

bool VariableFiles::SaveVariable(Variables& variables, const WString& fileName, const WString& variableName,
                                 uint16_t delimiter, bool overwrite) {
    if (fileName == name_) *this = {};
    const Variable* variable = variables.FindVariableByName(variableName);
    if (!variable) {
        LogPrintfLn("failed to find the variable \"%s\"", variableName);
        return false;
    }
    std::string entry = "\"";
    for (const char unit : variable->GetValue().ToUtf8()) {
        if (unit == '"')
            entry += QuoteInside(delimiter);
        else
            entry += unit;
    }
    const std::string separator = Separator(delimiter);
    entry += '"' + separator;
    const std::string path = NativePath(fileName);
    const int error = overwrite ? WriteAnew(path, entry) : platform::AppendEntry(path, entry, separator);
    if (error == 0) return true;
    const std::string reason = platform::ErrorText(error);
    LogPrintfLn("failed to create the file \"%s\" for saving variable: %hs", ShownPath(fileName), reason);
    PlayState::Current().ReportError(u"Can not save to the file\n'" + ShownPath(fileName, 40) + u"'\n" +
                                     WString::FromUtf8(reason));
    return false;
}

bool VariableFiles::LoadVariable(Variables& variables, const WString& fileName, const WString& variableName,
                                 uint16_t delimiter) {
    Variable* variable = variables.FindVariableByName(variableName);
    if (!variable) {
        LogPrintfLn("variable not found");
        return false;
    }
    if (fileName.IsEmpty() || fileName != name_ || !HasFieldLeft(delimiter)) {
        *this = {};
        const auto file = OpenFileByName(fileName, VeltroFile::Reading);
        if (!file) {
            LogPrintfLn("failed to load variable from file");
            return false;
        }
        const std::vector<uint8_t> bytes = file->ReadBlock(file->GetSize());
        bytes_.assign(bytes.begin(), bytes.end());
        if (constexpr std::string_view mark = "\xEF\xBB\xBF"; bytes_.starts_with(mark))
            position_ = mark.size();
        name_ = fileName;
    }
    const WString value = ReadField(delimiter);
    variable->SetValue(value);
    variable->SetInitialValue(value);
    return true;
}

bool VariableFiles::HasFieldLeft(uint16_t delimiter) const {
    // Empty lines at the end are nobody's entries.
    return delimiter == LineEnd ? bytes_.find_first_not_of("\r\n", position_) != std::string::npos
                                : position_ < bytes_.size();
}

WString VariableFiles::ReadField(uint16_t delimiter) {
    const std::string_view quoteInside = QuoteInside(delimiter);
    std::string value;
    const bool quoted = position_ < bytes_.size() && bytes_[position_] == '"';
    if (quoted) {
        // A delimiter inside the quotes belongs to the value.
        while (++position_ < bytes_.size()) {
            if (bytes_.compare(position_, quoteInside.size(), quoteInside) == 0)
                position_ += quoteInside.size() - 1;
            else if (bytes_[position_] == '"')
                break;
            value += bytes_[position_];
        }
        position_ = std::min(position_ + 1, bytes_.size());
    }
    // The end of a row ends its last field.
    const std::string ends = delimiter == None      ? "\""
                             : delimiter == LineEnd ? "\n"
                                                    : Separator(delimiter) + '\n';
    const size_t end = std::min(bytes_.find_first_of(ends, position_), bytes_.size());
    if (!quoted) {
        value = bytes_.substr(position_, end - position_);
        while (value.ends_with('\r') || value.ends_with('\n')) value.pop_back();
    }
    position_ = delimiter == None ? end : std::min(end + 1, bytes_.size());
    return DecodeText(value);
}

} // namespace ambrel
