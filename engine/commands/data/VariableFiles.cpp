#include "engine/commands/data/VariableFiles.h"

#include "engine/commands/data/Variables.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "engine/host/VeltroFile.h"

namespace ambrel {

WString WithoutQuotes(const WString& name) {
    const bool quoted = name.Length() >= 2 && name.StartsWith(u"\"") && name.EndsWith(u"\"");
    return quoted ? name.Substring(1, name.Length() - 2) : name;
}

bool VariableFiles::SaveVariable(Variables& variables, const WString& fileName, const WString& variableName,
                                 uint16_t delimiter, bool overwrite) {
    const WString path = WithoutQuotes(fileName);
    if (path == name_) *this = {};
    const Variable* variable = variables.FindVariableByName(variableName);
    if (!variable) {
        LogPrintfLn("failed to find the variable \"%s\"", variableName);
        return false;
    }

    WString field = variable->GetValue();
    field.ReplaceAll(u"\"", u"\"\"");
    std::string bytes = '"' + field.ToUtf8() + '"';
    if (delimiter == LineEnd)
        bytes += "\r\n";
    else if (delimiter != None)
        bytes += static_cast<char>(delimiter);

    const bool anew = overwrite || !FileExists(path);
    try {
        if (const auto file =
                OpenFileByName(path, VeltroFile::Writing | (anew ? 0 : VeltroFile::Appending))) {
            file->WriteExact(bytes.data(), bytes.size());
            file->Close();
            return true;
        }
    } catch (const veltroFileException& error) {
        LogPrintfLn("%hs", error.what());
    }
    LogPrintfLn("failed to create the file \"%s\" for saving variable", path);
    return false;
}

bool VariableFiles::LoadVariable(Variables& variables, const WString& fileName, const WString& variableName,
                                 uint16_t delimiter) {
    Variable* variable = variables.FindVariableByName(variableName);
    if (!variable) {
        LogPrintfLn("variable not found");
        return false;
    }
    const WString path = WithoutQuotes(fileName);
    if (path.IsEmpty() || path != name_ || !HasFieldLeft()) {
        *this = {};
        const auto file = OpenFileByName(path, VeltroFile::Reading);
        if (!file) {
            LogPrintfLn("failed to load variable from file");
            return false;
        }
        const std::vector<uint8_t> bytes = file->ReadBlock(file->GetSize());
        bytes_.assign(bytes.begin(), bytes.end());
        name_ = path;
    }
    const WString value = ReadField(delimiter);
    variable->SetValue(value);
    variable->SetInitialValue(value);
    return true;
}

WString VariableFiles::ReadField(uint16_t delimiter) {
    // Only what stands in quotes counts; a delimiter inside them belongs to the value.
    std::string value;
    if (position_ < bytes_.size() && bytes_[position_] == '"') {
        while (++position_ < bytes_.size()) {
            if (bytes_[position_] == '"' && bytes_.compare(position_, 2, "\"\"") != 0) break;
            if (bytes_[position_] == '"') position_++;
            value += bytes_[position_];
        }
        position_++;
    }
    if (delimiter != None) {
        const size_t end = bytes_.find(delimiter == LineEnd ? '\n' : static_cast<char>(delimiter), position_);
        position_ = end == std::string::npos ? bytes_.size() : end + 1;
    }
    return DecodeText(value);
}

} // namespace ambrel
