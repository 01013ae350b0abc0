#include "tools/makebank/Names.h"

#include "tools/makebank/Manifest.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

namespace {

std::string CamelCase(const std::string& name) {
    std::string result;
    bool start = true;
    for (char c : name) {
        if (c != '-') result += start ? static_cast<char>(std::toupper(c)) : c;
        start = c == '-';
    }
    return result;
}

std::string ContentOf(const std::string& file) {
    std::ifstream in(file);
    std::stringstream content;
    content << in.rdbuf();
    return content.str();
}

} // namespace

void WritePictureNames(const std::string& header, const std::vector<std::string>& manifests) {
    std::ostringstream out;
    out << "#pragma once\n\n// Written by makebank from the manifests in assets/banks.\n\n"
           "#include \"engine/display/PictureCell.h\"\n\nnamespace ambrel::picture {\n";
    for (const std::string& file : manifests) {
        const Manifest manifest = Manifest::Read(file);
        out << "\nnamespace " << manifest.bank << " {\n";
        for (const Cell& cell : manifest.cells)
            if (!cell.name.empty())
                out << "inline constexpr PictureCell " << CamelCase(cell.name) << "{" << cell.row << ", "
                    << cell.column << ", " << cell.rowStep << ", " << cell.columnStep << "};\n";
        out << "} // namespace " << manifest.bank << "\n";
    }
    out << "\n} // namespace ambrel::picture\n";

    // Do not write the same contents again. The new modification time would cause all files that include this
    // header to be compiled again.
    if (ContentOf(header) == out.str()) return;
    if (!(std::ofstream(header) << out.str()).flush()) throw std::runtime_error("cannot write " + header);
}
