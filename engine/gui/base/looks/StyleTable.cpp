#include "engine/gui/base/looks/StyleTable.h"

#include "assets/Pictures.h"
#include "engine/commands/script/ScriptHost.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/host/files/WholeFile.h"

#include <array>
#include <map>
#include <string>
#include <utility>

namespace ambrel {

/// Text of the built-in script assets/Fx.js, which sets colours and fonts of the GUI.
extern const char StyleScriptText[];

namespace {

constexpr const char* StateNames[] = {"STATE_NORMAL", "STATE_HIGHLIGHTED", "STATE_SELECTED",
                                      "STATE_DISABLED"};

enum Element : unsigned { TYPE = 1, FCOL = 2, BCOL = 4, FONTNAME = 8, FONTSIZE = 16 };
constexpr unsigned FONT = FONTNAME | FONTSIZE, COLOURS = FCOL | BCOL;

/// Tells which default look gets the colours, frame and font of an entry in the style script. Rows are
/// applied in order, so later rows can replace values of earlier ones.
struct StyleRow {
    const char* type;
    int firstState;
    int lastState;
    unsigned elements;
    /// Number of the default look for `firstState`.
    int style;
};
constexpr StyleRow StyleRows[] = {
    {"WINDOW", 0, 0, TYPE | FONT, style::Window},
    {"MWINDOW", 0, 0, TYPE, style::Window},
    {"STICKYBARTB", 0, 0, TYPE, style::DockedStickyBar},
    {"STICKYBARFW", 0, 0, TYPE, style::FloatingStickyBar},
    {"STICKYBARSW", 0, 0, TYPE, style::WindowStickyBar},
    {"TOOLBAR", 0, 0, TYPE, style::ToolBar},
    {"PROGRESSBAR", 0, 0, TYPE, style::ProgressBar},
    {"LISTVIEW", 0, 0, TYPE, style::ListView},
    {"WINDOW", 0, 0, FONT, style::ListView},
    {"WINDOW", 0, 0, FONT, style::ListView + STATE_HIGHLIGHTED},
    {"WINDOW", 0, 0, FONT, style::ListView + STATE_SELECTED},
    {"BUTTON", 0, 3, TYPE | COLOURS | FONT, style::Button},
    {"SLIDER", 0, 3, TYPE, style::Slider},
    {"LABEL", 0, 3, FONT, style::Label},
    {"MENU", 0, 3, FONT, style::Menu},
    // Menu items under the mouse have the same colours as buttons under the mouse.
    {"BUTTON", 1, 1, COLOURS, style::Menu + STATE_HIGHLIGHTED},
    {"MENU", 2, 2, COLOURS, style::Menu + STATE_SELECTED},
    {"TEXT", 0, 3, TYPE | COLOURS | FONT, style::Text},
    // Lists have the same background colour as texts.
    {"TEXT", 0, 0, BCOL, style::ListView},
    {"TEXT", 0, 0, BCOL, style::ComboBox},
};

void ReadRow(ScriptHost& host, const StyleRow& row) {
    for (int state = row.firstState; state <= row.lastState; ++state) {
        FX* look = GetDefaultStyle(row.style + state - row.firstState);
        if (!look) continue;
        const std::string start = std::string("AB2FX[") + row.type + "][" + StateNames[state] + "][";
        const auto entry = [&](const char* element) { return WString(start + element + "]"); };
        if (row.elements & TYPE)
            look->SetFrameType(static_cast<uint32_t>(host.EvaluateScriptAsInt(entry("TYPE"))));
        if (row.elements & FCOL) look->SetForeColour(host.GetColour(entry("FCOL")));
        if (row.elements & BCOL) look->SetBackColour(host.GetColour(entry("BCOL")));
        if (row.elements & FONTNAME) look->SetFontName(host.EvaluateScriptAsText(entry("FONTNAME")));
        if (row.elements & FONTSIZE) look->SetFontSize(host.EvaluateScriptAsInt(entry("FONTSIZE")));
    }
}

/// Tells which default look determines the background of a kind of object.
struct FaceRow {
    ObjectType type;
    int states;
    /// Number of the default look for the normal state.
    int style;
};
constexpr FaceRow FaceRows[] = {
    {ObjectType::Window, 1, style::Window},
    {ObjectType::MWindow, 1, style::Window},
    {ObjectType::StickyBar1, 1, style::DockedStickyBar},
    {ObjectType::StickyBar2, 1, style::FloatingStickyBar},
    {ObjectType::StickyBar3, 1, style::WindowStickyBar},
    {ObjectType::ToolBar, 1, style::ToolBar},
    {ObjectType::ProgressBar, 1, style::ProgressBar},
    {ObjectType::ListView, 1, style::ListView},
    {ObjectType::Button, 3, style::Button},
    {ObjectType::Slider, 3, style::Slider},
    {ObjectType::Text, 3, style::Text},
    {ObjectType::CheckBox, 3, style::CheckBox},
    {ObjectType::Radio, 3, style::Radio},
};

using TypeAndState = std::pair<int, int>;
std::map<TypeAndState, const std::vector<StyleImage>*> registry;

StyleImage FrameOfLook(int style) {
    StyleImage image;
    image.kind = StyleImage::Frame;
    image.look = GetDefaultStyle(style);
    return image;
}

/// Returns an element that draws a picture on a title bar. `placement` is in pixels.
StyleImage BarPicture(Bank* bars, const PictureCell& cell, const Rect& placement, int style) {
    StyleImage image;
    image.kind = StyleImage::Picture;
    image.look = GetDefaultStyle(style);
    image.bank = bars;
    image.row = cell.row;
    image.column = cell.column;
    image.key = TransparentControlColour;
    image.placement = placement;
    image.relativeX = image.relativeY = image.relativeWidth = image.relativeHeight = false;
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
                face.push_back(BarPicture(bars, TitleStrip, Rect(2, 2, -4, 28), row.style));
                face.push_back(BarPicture(bars, WindowIcon, Rect(4, 8, 17, 17), row.style));
            } else if (row.type == ObjectType::StickyBar2) {
                face.push_back(BarPicture(bars, TitleStrip, Rect(2, 2, -4, 14), row.style));
            }
            SetTypeImages(state, type, &face);
        }
}

} // namespace

void SetDefaultGUI(Bank* bars) {
    ScriptHost& host = ScriptHost::Get();
    for (const StyleRow& row : StyleRows) ReadRow(host, row);
    for (const int state : {STATE_HIGHLIGHTED, STATE_SELECTED})
        if (FX* look = GetDefaultStyle(style::Menu + state)) look->SetAlpha(0);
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
    const auto bytes = ReadWholeFile(name);
    return bytes ? WString::FromUtf8({reinterpret_cast<const char*>(bytes->data()), bytes->size()})
                 : WString();
}

} // namespace

bool RunStyleScripts() {
    ScriptHost& host = ScriptHost::Get();
    if (!host.Run(WString::FromUtf8(StyleScriptText), {u"Fx.js"})) return false;
    const WString skin = FindSkinFile(u"gui.js");
    return skin.IsEmpty() || host.Run(ReadText(skin), {skin});
}

} // namespace ambrel
