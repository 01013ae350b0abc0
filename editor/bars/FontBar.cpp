#include "editor/bars/FontBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/BarLook.h"
#include "editor/bars/font/FontNames.h"
#include "editor/shell/FeatureFlags.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/controls/GuiSettings.h"

#include <algorithm>

namespace ambrel {

namespace {

namespace icons = picture::ToolbarIconsBank;
namespace menus = picture::MenuItemBank;

constexpr double Row = 3;

// --- Styles and their windows ---

enum Window { Bold, Outline, Underline, Strike, Shadow, Texture, Spacing, None };

struct StyleRow {
    PictureCell picture;
    const char* toolTip;
    char16_t hotKey;
    bool TextStyle::*on;
    uint32_t attributes; ///< letter attributes of this style, e.g. the colour of the shadow
    Window window = None;
};
constexpr StyleRow Styles[] = {
    {icons::Bold, "Bold Style (Right Mouse for weight)", 'b', &TextStyle::bold, GI_BOLD | GI_BOLD_LEVEL,
     Bold},
    {icons::Italic, "Italic Style", 'i', &TextStyle::italic, GI_ITALIC},
    {icons::Underline, "Underline Style", 'u', &TextStyle::underline, GI_UNDERLINE | GI_UNDERLINE_OFFSET,
     Underline},
    {icons::StrikeOut, "Strikethrough Style", 's', &TextStyle::strike, GI_STRIKE | GI_STRIKE_OFFSET, Strike},
    {icons::Outline, "Outline Style (Right Mouse for size and color)", 0, &TextStyle::outline,
     GI_OUTLINE | GI_OUTLINE_WIDTH | GI_OUTLINE_COLOUR, Outline},
    {icons::Smooth, "AntiAlias Style", 'a', &TextStyle::antialias, GI_ANTIALIAS},
    {icons::Shadow, "Shadow Style (Right Mouse for options)", 'h', &TextStyle::shadow,
     GI_SHADOW | GI_SHADOW_X | GI_SHADOW_Y | GI_SHADOW_COLOUR, Shadow},
    // This must be the last entry, because it is disabled while the author edits the caption of a button.
    {icons::Texture, "Texture Style (Right Mouse for options)", 't', &TextStyle::texture,
     GI_TEXTURE_FLAG | GI_TEXTURE | GI_TEXTURE_NAME | GI_TEXTURE_X | GI_TEXTURE_Y, Texture},
};
constexpr double FirstStyle = 206, StyleStep = 21;
/// Position of the first control after the buttons for the styles and the interspace.
constexpr double AfterStyles = FirstStyle + (std::size(Styles) + 1) * StyleStep + 1;
/// Right edge of the last control, so that the bar fits into a window with a width of 800 pixels.
constexpr double LastEdge = 794;

template <auto Member>
StyleNumber Number(double minimum, double maximum, uint32_t attribute, const char* toolTip,
                   const char* label = "") {
    using Value = std::remove_reference_t<decltype(std::declval<TextStyle&>().*Member)>;
    return {label,
            toolTip,
            minimum,
            maximum,
            attribute,
            [](const TextStyle& style) { return static_cast<int>(style.*Member); },
            [](TextStyle& style, int value) { style.*Member = static_cast<Value>(value); }};
}

/// Describes the windows with the settings of text styles, e.g. of the outline. They are in the order of the
/// enum `Window`.
std::vector<StyleWindowRow> WindowRows() {
    return {
        {"Bold",
         {230, 130, 120, 62},
         &TextStyle::bold,
         {{"", "Weight", 1, 16, GI_BOLD_LEVEL, [](const TextStyle& style) { return int(style.BoldPixels()); },
           [](TextStyle& style, int value) { style.boldLevel = static_cast<uint8_t>(value); }}}},
        {"Outline",
         {250, 150, 150, 62},
         &TextStyle::outline,
         {Number<&TextStyle::outlineWidth>(1, 16, GI_OUTLINE_WIDTH, "Size")},
         {GI_OUTLINE_COLOUR, &TextStyle::outlineColour, Colour(32, 32, 32)}},
        {"Underline",
         {270, 170, 140, 62},
         &TextStyle::underline,
         {Number<&TextStyle::underlineOffset>(-128, 128, GI_UNDERLINE_OFFSET, "Offset")}},
        {"Strikethrough",
         {290, 190, 140, 62},
         &TextStyle::strike,
         {Number<&TextStyle::strikeOffset>(-128, 128, GI_STRIKE_OFFSET, "Offset")}},
        {"Shadow",
         {310, 210, 220, 62},
         &TextStyle::shadow,
         {Number<&TextStyle::shadowX>(-16, 16, GI_SHADOW_X, "Shadow X Offset", "X:"),
          Number<&TextStyle::shadowY>(-16, 64, GI_SHADOW_Y, "Shadow Y Offset", "Y:")},
         {GI_SHADOW_COLOUR, &TextStyle::shadowColour, Colour(100, 100, 100)}},
        {"Texture", {330, 230, 220, 162}},
        {"Interspace",
         {350, 250, 120, 62},
         nullptr,
         {Number<&TextStyle::spacing>(-128, 128, GI_SPACING, "Interspace")}},
    };
}

// --- Choices in the menus of the bar ---

constexpr PictureChoice::Choice Justifications[] = {
    {"Justify Left", icons::JustifyLeft, menus::JustifyLeft},
    {"Justify Center", icons::JustifyCentre, menus::JustifyCentre},
    {"Justify Right", icons::JustifyRight, menus::JustifyRight},
};
constexpr PictureChoice::Choice Anchors[] = {
    {"Align Left", icons::AlignLeft, menus::BoxLeft},
    {"Align Center", icons::AlignCentre, menus::BoxCentre},
    {"Align Right", icons::AlignRight, menus::BoxRight},
};
constexpr PictureChoice::Choice Fits[] = {
    {"Adjust Box to Fit Text", icons::BoxFitsText, menus::BoxFitsText},
    {"Adjust Text to Fit Box", icons::TextFitsBox, menus::TextFitsBox},
    // This must be the last entry, because only the first two are offered if Feature::FontExtras is disabled.
    {"Word Wrap", icons::WordWrap, menus::WordWrap},
};

constexpr const char* Sizes[] = {"6",  "8",  "9",  "10", "11",  "12",  "14",  "18",  "24", "30",
                                 "36", "48", "60", "72", "100", "150", "200", "250", "500"};
constexpr int MostSize = 1024, SizeOfNothing = 72;

// Names in the lists of weights and character sets. A selected entry is stored as its index plus 1, because 0
// means the normal weight or character set.
constexpr const char* Weights[] = {"Thin",      "Extra Light", "Light",      "Normal", "Medium",
                                   "Semi Bold", "Bold",        "Extra Bold", "Black",  "Extra Black"};
constexpr const char* Charsets[] = {
    "Arabic", "Baltic", "Chinese (Big)", "Default", "Eastern Europe", "GB2312", "Greek", "Hangul",
    "Hebrew", "Mac",    "OEM",           "Russian", "ShiftJis",       "Symbol", "Thai",  "Turkish"};

GuiPtr<ComboObject> MakeList(GObject* bar, double x, double width, const char* toolTip,
                             const TagList& more = {}) {
    return NewObject<ComboObject>(bar, TagList{tag::X(x), tag::Y(Row), tag::Width(width),
                                               tag::Height(GadgetHeight), tag::ToolTip(toolTip),
                                               tag::Font(guiSettings.fontName, guiSettings.smallFontSize),
                                               ComboObject::Editable(false), ComboObject::MaxDropHeight(240)}
                                           .Add(more));
}

GuiPtr<ColourButtonObject> MakeLabelledColour(GObject* bar, double x, const char* label, const char* toolTip,
                                              const Colour& colour) {
    auto button = MakeColourButton(bar, x, Row, 48, toolTip);
    if (!button) return nullptr;
    button->SetText(label);
    button->SetColour(colour);
    return button;
}

} // namespace

// --- Creating the controls ---

FontBar::~FontBar() {
    Uninitialise();
}

bool FontBar::Init() {
    if (!MakeFontLists() || !MakeStyleButtons()) return false;
    textColour_ = MakeLabelledColour(this, AfterStyles, "Color", "Text Color", Colour(255, 230, 230));
    backColour_ = MakeLabelledColour(this, AfterStyles + 51, "BackCol", "Background Color", Colour(0, 0, 0));
    const auto takeTextColour = [this] {
        // If the letters are filled with a texture, remove it. Otherwise, the new colour would not be
        // visible.
        Change(
            GI_TEXT_COLOUR | GI_TEXTURE_FLAG,
            [this](GlyphInfo& look) {
                look.style.textColour = textColour_->GetColour();
                look.style.texture = false;
            },
            Pace::Running);
    };
    controls_.On(textColour_, {.changing = takeTextColour, .changed = takeTextColour});
    const auto takeBackColour = [this] {
        Change(
            GI_BACK_COLOUR, [this](GlyphInfo& look) { look.backColour = backColour_->GetColour(); },
            Pace::Running);
    };
    controls_.On(backColour_, {.changing = takeBackColour, .changed = takeBackColour});

    const auto justify = [this] {
        Change(GI_ALIGNMENT, [this](GlyphInfo& look) {
            look.alignment = static_cast<TextAlignment>(justification_.Get());
        });
    };
    const auto anchor = [this] { letters_.SetAnchor(static_cast<TextObject::Anchor>(anchor_.Get())); };
    const auto fit = [this] { letters_.SetTextFitMode(static_cast<TextObject::Fit>(fit_.Get())); };
    const std::span fits(Fits);
    const bool hasWrap = IsFeatureEnabled(Feature::FontExtras);
    if (!textColour_ || !backColour_ ||
        !justification_.Create(this, controls_, AfterStyles + 105, Row, Justifications, justify) ||
        !anchor_.Create(this, controls_, AfterStyles + 137, Row, Anchors, anchor) ||
        !fit_.Create(this, controls_, AfterStyles + 169, Row, hasWrap ? fits : fits.first(2), fit,
                     PictureChoice::Click::OpensMenu))
        return false;

    const auto hear = [this](const StyleWindow& window, uint32_t attributes) {
        Change(
            attributes, [&](GlyphInfo& look) { window.CopySettingsTo(look.style); }, Pace::Running);
    };
    double z = depth::BarWindows;
    for (const StyleWindowRow& row : WindowRows()) {
        const bool isTexture = windows_.size() == Texture;
        windows_.emplace_back(isTexture ? new TextureWindow(editor_) : new StyleWindow);
        if (!windows_.back()->Init(row, z++, hear)) return false;
    }
    return true;
}

bool FontBar::MakeFontLists() {
    face_ = MakeList(this, 6, 136, "Font", {ComboObject::Editable(true), ComboObject::DropWidth(260)});
    size_ = MakeList(this, 146, 54, "Font Size", {ComboObject::Editable(true), ComboObject::FreeText(true)});
    if (!face_ || !size_) return false;
    face_->SetListOpenListener(this);
    const auto takeFace = [this] {
        ApplyFont(GI_FACE, face_->GetEditText(), Font().Size(), Font().Weight(), Font().Charset());
    };
    controls_.On(face_, {.opening = [this] { AddInstalledFonts(*face_); }, .chosen = takeFace});
    controls_.On(size_, {.changed = [this] { ApplyFontSize(); }, .chosen = [this] { ApplyFontSize(); }});
    AddFont(*face_, "Arial"); // this font or a similar one is installed on most computers
    for (const char* size : Sizes) size_->AddItem(size);
    if (!IsFeatureEnabled(Feature::FontExtras)) return true;
    weight_ = MakeList(this, AfterStyles + 204, 90, "Font Weight");
    charset_ = MakeList(this, AfterStyles + 298, LastEdge - AfterStyles - 298,
                        "Character Set\nArabic, Hebrew and Hindi are not readable:\ntheir letters are not "
                        "joined, and run from left to right");
    if (!weight_ || !charset_) return false;
    intptr_t id = 0;
    for (const char* weight : Weights) weight_->AddItem(weight, ++id, -1);
    id = 0;
    for (const char* charset : Charsets) charset_->AddItem(charset, ++id, -1);
    controls_.On(weight_, {.chosen = [this] {
                     ApplyFont(GI_WEIGHT, Font().Face(), Font().Size(), weight_->GetSelectedIndex() + 1,
                               Font().Charset());
                 }});
    controls_.On(charset_, {.chosen = [this] {
                     ApplyFont(GI_CHARSET, Font().Face(), Font().Size(), Font().Weight(),
                               charset_->GetSelectedIndex() + 1);
                 }});
    return true;
}

bool FontBar::MakeStyleButtons() {
    constexpr double size = 19;
    double x = FirstStyle;
    for (const StyleRow& row : Styles) {
        TagList tags{tag::X(x),
                     tag::Y(Row),
                     tag::Width(size),
                     tag::Height(size),
                     tag::ToolTip(row.toolTip),
                     tag::UseSourceKey(true),
                     tag::SourceKey(TransparentControlColour)};
        if (row.hotKey) tags.Add(tag::HotKey(row.hotKey));
        tags.Add(tag::PictureOptionsForStates(ToolbarIcons(), row.picture))
            .Add(CheckBoxObject::TickImages(guiSettings.controlBank, picture::ControlBank::StyleChecked));
        styles_.push_back(NewObject<CheckBoxObject>(this, tags));
        if (!styles_.back()) return false;
        const size_t style = styles_.size() - 1;
        controls_.On(styles_.back(), {.released = [this, style] { ToggleLetterStyle(style, false); },
                                      .rightReleased = [this, style] { ToggleLetterStyle(style, true); }});
        x += StyleStep;
    }
    spacing_ =
        MakePictureButton(this, {.x = x, .y = Row, .picture = icons::Spacing, .toolTip = "Interspace"});
    controls_.On(spacing_, {.released = [this] { windows_[Spacing]->Open(); }});
    return spacing_ != nullptr;
}

// --- Showing the style of the text ---

void FontBar::Show() {
    PropertyBar::Show();
    ShowStyleWindows();
}

void FontBar::Hide() {
    HideWindows();
    PropertyBar::Hide();
}

void FontBar::HideWindows() {
    for (const auto& window : windows_) window->Hide();
}

void FontBar::ShowStyleWindows() {
    for (size_t i = 0; i < windows_.size(); ++i) {
        const bool shown = windows_[i]->IsOpen() && (i != Texture || letters_.Text());
        windows_[i]->SetVisible(shown);
    }
}

void FontBar::ClearTextureFilename() {
    static_cast<TextureWindow&>(*windows_[Texture]).ClearTextureFile();
}

void FontBar::ShowFontName(const WString& name) {
    if (face_->GetEditText() == name || face_->SelectText(name)) return;
    AddFont(*face_, name);
    face_->SelectText(name);
}

void FontBar::ShowTextOnlyOptions(bool isText) {
    for (PictureChoice* choice : {&justification_, &anchor_, &fit_}) choice->SetVisible(isText);
    for (GObject* gadget : std::initializer_list<GObject*>{backColour_.get(), weight_.get(), charset_.get()})
        if (gadget) gadget->SetVisible(isText);
    styles_.back()->SetEnabled(isText);
}

void FontBar::ShowValues() {
    if (!IsVisible() || !letters_.HasTextOrButton()) return;
    const TextActor* actor = letters_.Text();
    const GlyphInfo look = letters_.Look();
    const TextFormat& font = *look.style.font;
    ShowTextOnlyOptions(actor != nullptr);
    ShowFontName(font.Face());
    if (const WString size(font.Size()); size_->GetEditText() != size) size_->SelectText(size);
    if (weight_) weight_->SelectItemId(font.Weight());
    if (charset_) charset_->SelectItemId(font.Charset());
    for (size_t i = 0; i < styles_.size(); ++i) styles_[i]->SetCheckState(look.style.*Styles[i].on);
    if (textColour_->GetColour() != look.style.textColour) textColour_->SetColour(look.style.textColour);
    for (const auto& window : windows_) window->ShowValues(look.style);
    ShowStyleWindows();
    if (!actor) return;

    TextObject& text = *actor->GetTextObject();
    text.SetCaretListener(this);
    if (backColour_->GetColour() != look.backColour) backColour_->SetColour(look.backColour);
    justification_.Set(static_cast<int>(look.alignment));
    anchor_.Set(static_cast<int>(text.anchor));
    fit_.Set(static_cast<int>(text.GetTextFitMode()));
}

// --- Changing the style of the text ---

void FontBar::Change(uint32_t attributes, const std::function<void(GlyphInfo&)>& change, Pace pace) {
    if (!letters_.HasTextOrButton()) return;
    GlyphInfo look = letters_.Look();
    look.changed = attributes;
    change(look);
    letters_.Change(look, pace);
    ShowValues();
}

void FontBar::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    PropertyBar::OnMess(sender, message, p1, p2, p3);
    if (message == MSG_TEXTCURSORMOVED) ShowValues(); // the author has moved the text cursor in the scene
}

/// Switches a style on or off. A right click switches it on and opens its window. If the style has no window,
/// a right click does nothing.
void FontBar::ToggleLetterStyle(size_t style, bool openWindow) {
    const StyleRow& row = Styles[style];
    StyleWindow* window = row.window == None ? nullptr : windows_[row.window].get();
    const bool on = openWindow || styles_[style]->GetCheckState();
    const bool incomplete = on && window && !window->HasRequiredSettings();
    if (window && (openWindow || incomplete)) window->Open();
    // The letters do not change if a required setting is missing, e.g. the picture of a texture, or after a
    // right click on a style without a window. In both cases, the buttons must show the actual style again.
    if (incomplete || (openWindow && !window)) return ShowValues();
    Change(row.attributes, [&](GlyphInfo& look) {
        if (row.window == Bold) {
            // The weight depends on the font size until the author changes it in the window.
            if (!look.style.bold) look.style.boldLevel = 0;
        } else if (on && window) {
            window->CopySettingsTo(look.style);
        }
        look.style.*row.on = on;
    });
}

void FontBar::ApplyFontSize() {
    const WString& typed = size_->GetEditText();
    const TextFormat& font = *letters_.Look().style.font;
    // If the author empties the field, captions of buttons keep their size, because 72 would be too large.
    if (typed.IsEmpty() && letters_.Button()) return ShowValues();
    const int size =
        typed.IsEmpty() ? SizeOfNothing : static_cast<int>(std::min<double>(typed.ToDouble(), MostSize));
    if (size == font.Size()) return;
    if (size < 1) return ShowValues();
    ApplyFont(GI_FONT_SIZE, font.Face(), size, font.Weight(), font.Charset());
}

void FontBar::ApplyFont(uint32_t attribute, const WString& face, int size, int weight, int charset) {
    Change(attribute, [&](GlyphInfo& look) {
        look.style.font = FontList::FindOrCreateFont(face, size, weight, charset);
    });
}

} // namespace ambrel
