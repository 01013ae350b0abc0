#include "Manifest.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>

namespace {

void TakeWord(const std::string& word, Cell& cell, int& rowStep, int& columnStep) {
    if (word == "button") cell.finish = Finish::Button;
    else if (word == "keyed") cell.finish = Finish::Keyed;
    else if (word == "sharp") cell.finish = Finish::Sharp;
    else if (word == "rows") rowStep = 1;
    else if (word == "columns") columnStep = 1;
    else if (word == "mirror") cell.mirror = true;
    else if (word == "flip") cell.flip = true;
    else if (word == "turn") ++cell.turns;
    else if (word[0] == '#' && word.size() == 7) cell.colour = word;
    else throw std::runtime_error("unknown word '" + word + "'");
}

/// A reader counts only the cells that it finds, so every hole before a row's last picture gets a filler.
/// The filler at a row's start sets the height of the row.
std::vector<Cell> FillHoles(std::map<std::pair<int, int>, Cell> placed) {
    std::map<int, std::pair<int, int>> rows; // last column, height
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
                throw std::runtime_error("row " + std::to_string(row) + ": its first picture must be its tallest");
        }
    }
    return cells;
}

} // namespace

Manifest Manifest::Read(const std::string& file) {
    std::ifstream in(file);
    if (!in) throw std::runtime_error("cannot read it");
    std::map<std::pair<int, int>, Cell> placed;
    std::string line;
    for (int number = 1; std::getline(in, line); ++number) {
        line = line.substr(0, line.find("# "));
        std::istringstream words(line);
        Cell cell;
        char by = 0;
        if (!(words >> cell.name)) continue;
        try {
            if (!(words >> cell.row >> cell.column >> cell.width >> by >> cell.height >> cell.drawing) || by != 'x')
                throw std::runtime_error("expected: name row column WIDTHxHEIGHT drawing");
            int rowStep = 0;
            int columnStep = 0;
            for (std::string word; words >> word;) TakeWord(word, cell, rowStep, columnStep);
            const int states = rowStep || columnStep ? 3 : 1;
            for (; cell.state < states; ++cell.state) {
                if (!placed.emplace(std::pair(cell.row, cell.column), cell).second)
                    throw std::runtime_error("this cell is taken");
                cell.row += rowStep;
                cell.column += columnStep;
                cell.name.clear();
            }
        } catch (const std::exception& error) {
            throw std::runtime_error("line " + std::to_string(number) + ": " + error.what());
        }
    }
    Manifest manifest;
    manifest.bank = std::filesystem::path(file).stem().string();
    manifest.cells = FillHoles(placed);
    manifest.rows = manifest.cells.empty() ? 0 : manifest.cells.back().row + 1;
    return manifest;
}
