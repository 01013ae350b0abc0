#include "engine/gui/base/StyleTable.h"

#include "assets/Pictures.h"
#include "engine/commands/script/ScriptHost.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/Preferences.h"
#include "engine/gui/base/SkinFiles.h"
#include "engine/host/VeltroFile.h"

#include <array>
#include <map>
#include <string>
#include <utility>

namespace ambrel {

/// The text of assets/Fx.js, built into the program.
extern const char StyleScriptText[];

namespace {

constexpr const char* StateNames[] = {"STATE_NORMAL", "STATE_HIGHLIGHTED", "STATE_SELECTED",
                                      "STATE_DISABLED"};

enum Element : unsigned { TYPE = 1, FCOL = 2, BCOL = 4, FONTNAME = 8, FONTSIZE = 16 };
constexpr unsigned FONT = FONTNAME | FONTSIZE, COLOURS = FCOL | BCOL;

/// Which entries of the script's table go into which default looks, in the order of reading: a later row may
/// replace what an earlier one has set.
struct StyleRow {
    const char* type;
    int firstState;
    int lastState;
    unsigned elements;
    int style; ///< of the first state
};
constexpr StyleRow StyleRows[] = {
    {"WINDOW", 0, 0, TYPE | FONT, 1},
    {"MWINDOW", 0, 0, TYPE, 1},
    {"STICKYBARTB", 0, 0, TYPE, 93},
    {"STICKYBARFW", 0, 0, TYPE, 97},
    {"STICKYBARSW", 0, 0, TYPE, 101},
    {"TOOLBAR", 0, 0, TYPE, 33},
    {"PROGRESSBAR", 0, 0, TYPE, 53},
    {"LISTVIEW", 0, 0, TYPE, 25},
    {"WINDOW", 0, 0, FONT, 25},
    {"WINDOW", 0, 0, FONT, 26},
    {"WINDOW", 0, 0, FONT, 27},
    {"BUTTON", 0, 3, TYPE | COLOURS | FONT, 5},
    {"SLIDER", 0, 3, TYPE, 17},
    {"LABEL", 0, 3, FONT, 73},
    {"MENU", 0, 3, FONT, 49},
    // Menu items light up as buttons do.
    {"BUTTON", 1, 1, COLOURS, 50},
    {"MENU", 2, 2, COLOURS, 51},
    {"TEXT", 0, 3, TYPE | COLOURS | FONT, 81},
};

void ReadRow(ScriptHost& host, const StyleRow& row) {
    for (int state = row.firstState; state <= row.lastState; ++state) {
        FX* look = GetDefaultStyle(row.style + state - row.firstState);
        if (!look) continue;
        const std::string start = std::string("AB2FX[") + row.type + "][" + StateNames[state] + "][";
        const auto entry = [&](const char* element) { return WString(start + element + "]"); };
        if (row.elements & TYPE) look->SetFrameType(static_cast<uint32_t>(host.GetInt(entry("TYPE"))));
        if (row.elements & FCOL) look->SetForeColour(host.GetColour(entry("FCOL")));
        if (row.elements & BCOL) look->SetBackColour(host.GetColour(entry("BCOL")));
        if (row.elements & FONTNAME) look->SetFontName(host.GetString(entry("FONTNAME")));
        if (row.elements & FONTSIZE) look->SetFontSize(host.GetInt(entry("FONTSIZE")));
    }
}

/// Kinds of objects whose face is the frame of a default look.
struct FaceRow {
    ObjectType type;
    int states;
    int style; ///< of the normal state
};
constexpr FaceRow FaceRows[] = {
    {ObjectType::Window, 1, 1},       {ObjectType::MWindow, 1, 1},      {ObjectType::StickyBar1, 1, 93},
    {ObjectType::StickyBar2, 1, 97},  {ObjectType::StickyBar3, 1, 101}, {ObjectType::ToolBar, 1, 33},
    {ObjectType::ProgressBar, 1, 53}, {ObjectType::ListView, 1, 25},    {ObjectType::Button, 3, 5},
    {ObjectType::Slider, 3, 17},      {ObjectType::Text, 3, 81},        {ObjectType::CheckBox, 3, 9},
    {ObjectType::Radio, 3, 13},
};

using TypeAndState = std::pair<int, int>;
std::map<TypeAndState, const std::vector<StyleImage>*> registry;

StyleImage FrameOfLook(int style) {
    StyleImage image;
    image.kind = StyleImage::Frame;
    image.look = GetDefaultStyle(style);
    return image;
}

/// A picture from the bank of bars; only its width may follow the window.
StyleImage BarPicture(Bank* bars, const PictureCell& cell, const Rect& placement, int style) {
    StyleImage image;
    image.kind = StyleImage::Picture;
    image.look = GetDefaultStyle(style);
    image.bank = bars;
    image.row = cell.row;
    image.column = cell.column;
    image.key = GadgetKey;
    image.placement = placement;
    image.relativeX = image.relativeY = image.relativeHeight = false;
    image.relativeWidth = placement.width < 1;
    return image;
}

void BuildFaces(Bank* bars) {
    static std::map<TypeAndState, std::vector<StyleImage>> faces;
    using namespace picture::ToolbarBank;
    for (const FaceRow& row : FaceRows)
        for (int state = 0; state < row.states; ++state) {
            const int type = static_cast<int>(row.type);
            std::vector<StyleImage>& face = faces[{type, state}];
            face = {FrameOfLook(row.style + state)};
            if (row.type == ObjectType::Window) {
                face.push_back(BarPicture(bars, TitleStrip, Rect(2, 2, 0.99, 28), row.style));
                face.push_back(BarPicture(bars, WindowIcon, Rect(4, 8, 17, 17), row.style));
            } else if (row.type == ObjectType::StickyBar2) {
                face.push_back(BarPicture(bars, TitleStrip, Rect(2, 2, 0.99, 14), row.style));
            }
            SetTypeImages(state, type, &face);
        }
}

} // namespace

void SetDefaultGUI(Bank* bars) {
    ScriptHost& host = ScriptHost::Get();
    for (const StyleRow& row : StyleRows) ReadRow(host, row);
    for (const int number : {50, 51})
        if (FX* look = GetDefaultStyle(number)) look->SetAlpha(0);
    BuildFaces(bars);
}

const std::vector<StyleImage>* FindTypeImages(int state, int type) {
    const auto found = registry.find({type, state});
    return found == registry.end() ? nullptr : found->second;
}

void SetTypeImages(int state, int type, const std::vector<StyleImage>* images) {
    registry[{type, state}] = images;
}

namespace {

WString ReadText(const WString& name) {
    const std::unique_ptr<VeltroFile> file = OpenFileByName(name, VeltroFile::Reading);
    if (!file) return {};
    const std::vector<uint8_t> bytes = file->ReadBlock(file->Remaining());
    return WString::FromUtf8({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

} // namespace

bool RunStyleScripts() {
    ScriptHost& host = ScriptHost::Get();
    if (!host.Run(WString::FromUtf8(StyleScriptText), {u"Fx.js"})) return false;
    const WString skin = SkinFile(u"gui.js");
    return skin.IsEmpty() || host.Run(ReadText(skin), {skin});
}

} // namespace ambrel
