#include "tools/makebank/Manifest.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <optional>
#include <sstream>
#include <stdexcept>

namespace {

using Cells = std::map<std::pair<int, int>, Cell>;

void TakeWord(const std::string& word, Cell& cell) {
    if (word == "button")
        cell.finish = Finish::Button;
    else if (word == "keyed")
        cell.finish = Finish::Keyed;
    else if (word == "sharp")
        cell.finish = Finish::Sharp;
    else if (word == "rows")
        cell.rowStep = 1;
    else if (word == "columns")
        cell.columnStep = 1;
    else if (word == "bare")
        cell.bare = true;
    else if (word == "mirror")
        cell.mirror = true;
    else if (word == "flip")
        cell.flip = true;
    else if (word == "outlined")
        cell.outlined = true;
    else if (word.starts_with("on:"))
        cell.ground = word.substr(3);
    else if (word == "turn")
        ++cell.turns;
    else if (word[0] == '#' && word.size() == 7)
        cell.colour = word;
    else
        throw std::runtime_error("unknown word '" + word + "'");
}

/// Fills gaps between the cells of a picture bank with small empty cells. Otherwise, programs that find a
/// picture by counting cells would find the wrong one. The first cell of a row sets the height of the row.
std::vector<Cell> FillHoles(const Cells& placed) {
    std::map<int, std::pair<int, int>> rows; // for each row: last column and height
    for (const auto& [place, cell] : placed) {
        auto& [last, height] = rows[place.first];
        last = std::max(last, place.second);
        height = std::max(height, cell.height);
    }
    std::vector<Cell> cells;
    for (const auto& [row, extent] : rows) {
        for (int column = 0; column <= extent.first; ++column) {
            const auto found = placed.find({row, column});
            Cell filler;
            filler.row = row;
            filler.column = column;
            filler.height = column == 0 ? extent.second : 1;
            cells.push_back(found == placed.end() ? filler : found->second);
            if (column == 0 && cells.back().height < extent.second)
                throw std::runtime_error("row " + std::to_string(row) +
                                         ": its first picture must be its tallest");
        }
    }
    return cells;
}

void TakeLine(std::istringstream& words, Cell cell, Cells& own) {
    char by = 0;
    if (!(words >> cell.row >> cell.column >> cell.width >> by >> cell.height >> cell.drawing) || by != 'x')
        throw std::runtime_error("expected: name row column WIDTHxHEIGHT drawing");
    for (std::string word; words >> word;) TakeWord(word, cell);
    const int states = cell.rowStep || cell.columnStep ? 3 : 1;
    for (; cell.state < states; ++cell.state) {
        if (!own.emplace(std::pair(cell.row, cell.column), cell).second)
            throw std::runtime_error("this cell is taken");
        cell.row += cell.rowStep;
        cell.column += cell.columnStep;
        cell.name.clear();
    }
}

Palette ReadPalette(std::istringstream& words) {
    Palette palette;
    for (std::string* colour : {&palette.faces[0], &palette.faces[1], &palette.faces[2], &palette.panel})
        if (!(words >> *colour) || (*colour)[0] != '#' || colour->size() != 7)
            throw std::runtime_error("expected four colours (#RRGGBB)");
    return palette;
}

Cells ReadCells(const std::filesystem::path& file) {
    std::ifstream in(file);
    if (!in) throw std::runtime_error("cannot read " + file.string());
    Cells own, other;
    std::optional<Palette> palette;
    std::string line;
    for (int number = 1; std::getline(in, line); ++number) {
        std::istringstream words(line.substr(0, line.find("# ")));
        Cell cell;
        if (!(words >> cell.name)) continue;
        try {
            std::string bank;
            if (cell.name == "like" && words >> bank)
                other = ReadCells(file.parent_path() / (bank + ".txt"));
            else if (cell.name == "palette")
                palette = ReadPalette(words);
            else
                TakeLine(words, cell, own);
        } catch (const std::exception& error) {
            throw std::runtime_error("line " + std::to_string(number) + ": " + error.what());
        }
    }
    own.merge(other);
    if (palette)
        for (auto& [place, cell] : own) cell.palette = *palette;
    return own;
}

} // namespace

Manifest Manifest::Read(const std::string& file) {
    Manifest manifest;
    manifest.bank = std::filesystem::path(file).stem().string();
    manifest.cells = FillHoles(ReadCells(file));
    return manifest;
}
