#include "engine/gui/controls/ColourObject.h"

#include "assets/Pictures.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/ColourButtonObject.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/LabelObject.h"
#include "engine/host/files/Folders.h"
#include "platform/desktop/Events.h"

#include <algorithm>
#include <array>
#include <utility>

namespace ambrel {

namespace {

constexpr int CellColumns = 14, CellSize = 16, CellStep = 19;
constexpr int Margin = 10;
// Y positions of the rows of colours. The last row contains the colours that the user has added.
constexpr int CellRows[] = {202, 221, 240, 280};

const Rect FieldArea(Margin, 36, 120, 120);
const Rect PreviewArea(Margin, 160, 120, 18);
constexpr int ColumnsLeft = 140, ColumnStep = 34, ColumnWidth = 31;
constexpr int SliderTop = 52, SliderWidth = 14, SliderHeight = 86;

const std::array<Colour, 3 * CellColumns> Swatches = {{
    {128, 255, 180}, {128, 255, 0},   {0, 255, 0},     {90, 190, 0},   {90, 128, 0},  {64, 128, 64},
    {0, 128, 0},     {255, 128, 180}, {255, 128, 0},   {255, 0, 0},    {128, 90, 0},  {128, 64, 64},
    {128, 0, 0},     {128, 180, 255}, {128, 0, 255},   {0, 0, 255},    {90, 0, 128},  {64, 64, 128},
    {0, 0, 128},     {255, 128, 255}, {255, 0, 255},   {128, 64, 128}, {110, 0, 110}, {90, 0, 90},
    {255, 255, 128}, {255, 255, 90},  {255, 255, 0},   {128, 128, 64}, {128, 128, 0}, {90, 90, 0},
    {128, 255, 255}, {0, 255, 255},   {0, 110, 110},   {0, 90, 90},    {0, 64, 64},   {255, 255, 255},
    {210, 210, 210}, {180, 180, 180}, {128, 128, 128}, {90, 90, 90},   {64, 64, 64},  {0, 0, 0},
}};

/// The colours that the user has added. All colour windows share them.
std::array<Colour, CellColumns> customColours;

void ReadCustomColours() {
    customColours.fill(Colour());
    WString list;
    Preferences().GetItemString(u"Editor", u"CustomColours", list);
    size_t at = 0;
    const auto next = [&] {
        const int number = list.Substring(at).ToInt();
        const size_t comma = list.Find(u',', at);
        at = comma == WString::npos ? list.Length() : comma + 1;
        return number;
    };
    for (Colour& colour : customColours) {
        const int red = next(), green = next(), blue = next();
        colour.Set(red, green, blue);
    }
}

void WriteCustomColours() {
    WString list;
    for (const Colour& colour : customColours)
        for (const int channel : {colour.Red(), colour.Green(), colour.Blue()})
            list << (list.IsEmpty() ? u"" : u",") << channel;
    WString before;
    if (Preferences().GetItemString(u"Editor", u"CustomColours", before) && before == list) return;
    Preferences().SetItemString(u"Editor", u"CustomColours", list);
    Preferences().WriteSettings(ProgramFolders().preferenceFile);
}

int BrightnessOf(const Colour& colour) {
    return (colour.Red() + colour.Green() + colour.Blue()) / 3;
}

/// Returns the colour with another brightness: mixed with black to make it darker, or with white to make it
/// lighter.
Colour AtBrightness(const Colour& colour, int level) {
    const int own = BrightnessOf(colour);
    if (level == own) return colour;
    if (level < own) return colour.Scaled(static_cast<double>(level) / own);
    return colour.Scaled(1 + static_cast<double>(level - own) / (255 - own));
}

Rect CellArea(int cell) {
    return {double(Margin + cell % CellColumns * CellStep), double(CellRows[cell / CellColumns]), CellSize,
            CellSize};
}

bool IsWithin(const Vector3& point, const Rect& area) {
    return point.x >= area.x && point.x < area.x + area.width && point.y >= area.y &&
           point.y < area.y + area.height;
}

} // namespace

ColourObject::ColourObject() : fieldPress_([](bool) { VeltroGUI::SetCursor(pointer::Arrow); }) {
    ClearFlags(FLAG_RESIZABLE);
    SetFlags(FLAG_TAKESKEYS);
}

ColourObject::~ColourObject() {
    if (shown_) HideColourControl();
    Uninitialise();
}

bool ColourObject::Create(GObject* parent, const TagList& tags) {
    TagList all{tag::Text("Color Window")};
    all.Add(tags).Add({tag::Width(Width), tag::Height(Height), tag::Z(depth::Requesters),
                       tag::Resizable(false), tag::Hidden(true), TitleStripDrag(true)});
    if (!WindowObject::Create(parent, all)) return false;
    FindFX(STATE_NORMAL)->SetBank(guiSettings.menuBank, 0, 0);
    controls_.SetCloseButtonHandler([this] { Cancel(); });
    ReadCustomColours();
    for (int channel = 0; channel < ChannelCount; ++channel) CreateChannelSlider(channel);
    for (int channel = Red; channel <= Blue; ++channel) CreateChannelModeButton(channel);
    CreateLabelsAndButtons();
    UpdateColourControls();
    return true;
}

void ColourObject::CreateChannelSlider(int channel) {
    constexpr const char* names[] = {"Red", "Green", "Blue", "Bright"};
    const double left = ColumnsLeft + ColumnStep * channel;
    const TagList font{tag::Font(guiSettings.fontName, guiSettings.smallFontSize)};
    Column& column = columns_[channel];
    column.track = std::make_shared<Bitmap>();
    column.track->Create({.width = SliderWidth, .height = SliderHeight});
    column.slider = NewObject<SliderObject>(
        this, {tag::X(left + (ColumnWidth - SliderWidth) / 2), tag::Y(SliderTop), tag::Width(SliderWidth),
               tag::Height(SliderHeight), SliderObject::Maximum(255), SliderObject::Track(column.track)});
    const auto press = [this, channel] {
        if (channel == Brightness) brightnessBase_ = colour_;
    };
    const auto move = [this, channel] { SliderMoved(channel); };
    controls_.On(column.slider, {.pressed = press, .changing = move, .changed = move});
    column.value = NewObject<TextObject>(
        this, TagList{tag::X(left), tag::Y(160), tag::Width(ColumnWidth), tag::Height(18), tag::Text("0"),
                      TextObject::Editable(true), TextObject::Numeric(true),
                      TextObject::SelectAllOnEdit(true), TextObject::MaxCharacters(3)}
                  .Add(font));
    const auto take = [this, channel] { ApplyTypedChannelValue(channel); };
    controls_.On(column.value, {.pressed = press, .changed = take, .takenBack = take});
    column.label = NewObject<LabelObject>(
        this,
        TagList{tag::Y(36), tag::Text(names[channel]), LabelObject::Control(column.value.get())}.Add(font));
    column.label->SetPosition(left + std::trunc((ColumnWidth - column.label->GetWidth()) / 2), COORD_UNSET);
}

void ColourObject::CreateChannelModeButton(int channel) {
    constexpr int width = 11, height = 12;
    const double left = ColumnsLeft + ColumnStep * channel + (ColumnWidth - width) / 2;
    TagList tags{tag::X(left),
                 tag::Y(143),
                 tag::Width(width),
                 tag::Height(height),
                 tag::SourceKey(TransparentControlColour),
                 tag::UseSourceKey(true),
                 tag::Boxed(true),
                 tag::ToolTip("All colors in the field have this value of the channel")};
    // Add the radio button to the group of the previous one. The first radio button starts the group.
    if (channel != Red) tags.Add(RadioObject::NextInGroup(modeButtons_[channel - 1].get()));
    if (Bank* bank = guiSettings.controlBank) {
        using namespace picture;
        const auto chosen = [bank](int state) {
            const PictureCell cell = ControlBank::SmallChecked.State(state);
            return ImageSource(bank, cell.row, cell.column);
        };
        tags.Add(tag::PictureOptionsForStates(bank, ControlBank::SmallUnchecked))
            .Add({RadioObject::SelectedNormal(chosen(0)), RadioObject::SelectedHighlighted(chosen(1)),
                  RadioObject::SelectedPressed(chosen(2))});
    }
    modeButtons_[channel] = NewObject<RadioObject>(this, tags);
    controls_.On(modeButtons_[channel], {.released = [this, channel] {
                     fixedChannel_ = channel;
                     Invalidate();
                 }});
}

void ColourObject::CreateLabelsAndButtons() {
    const TagList font{tag::Font(guiSettings.fontName, guiSettings.smallFontSize)};
    const auto makeHeading = [&](double y, const char* text) {
        return NewObject<TextObject>(
            this, TagList{tag::X(Margin), tag::Y(y), tag::Text(text), tag::Dead(true)}.Add(font));
    };
    headings_[0] = makeHeading(186, "Swatch Colors:");
    headings_[1] = makeHeading(264, "Custom Colors:");
    const auto makeButton = [&](double x, double width, const char* text) {
        return NewObject<ButtonObject>(
            this,
            TagList{tag::X(x), tag::Y(306), tag::Width(width), tag::Height(20), tag::Text(text)}.Add(font));
    };
    add_ = makeButton(Margin, 90, "Add to Custom");
    controls_.On(add_, {.released = [this] { SetAddingCustomColour(true); }});
    accept_ = makeButton(150, 58, "Accept");
    controls_.On(accept_, {.released = [this] { Close(false); }});
    cancel_ = makeButton(215, 58, "Cancel");
    controls_.On(cancel_, {.released = [this] { Cancel(); }});
}

// --- Opening and closing ---

void ColourObject::ShowColourControl(double x, double y) {
    saved_ = colour_;
    pressed_ = picking_ = adding_ = false;
    SetPosition(x, y);
    Show();
    if (!shown_) RegisterGObject(this);
    shown_ = true;
    SetKeyboardFocus(this);
    UpdateColourControls();
}

void ColourObject::HideColourControl() {
    if (!std::exchange(shown_, false)) return;
    UnregisterGObject(this);
    pickedScreen_.reset();
    WindowObject::Hide();
    RemoveKeyboardFocus(this);
    VeltroGUI::SetCursor(pointer::Arrow);
    WriteCustomColours();
}

void ColourObject::Hide() {
    if (shown_)
        HideColourControl();
    else
        WindowObject::Hide();
}

void ColourObject::Tell(int message, bool cancelled) {
    if (target_) SendGUIMessage(target_.Get(), this, message, cancelled);
}

void ColourObject::Close(bool cancelled) {
    HideColourControl();
    Tell(MSG_COLOURCHANGED, cancelled);
}

void ColourObject::Cancel() {
    SetCol(saved_);
    Close(true);
}

// --- The current colour ---

void ColourObject::SetCol(const Colour& colour) {
    if (colour == colour_) return;
    colour_ = colour;
    UpdateColourControls();
    Tell(MSG_COLOURCHANGING);
}

int ColourObject::ChannelValue(int channel) const {
    const int levels[] = {colour_.Red(), colour_.Green(), colour_.Blue(), BrightnessOf(colour_)};
    return levels[channel];
}

Colour ColourObject::WithChannelValue(int channel, int level) const {
    if (channel == Brightness) {
        // True while the user drags the brightness slider. The result is then calculated from the colour at
        // the start of the drag. Otherwise, the colour would get lost when the user drags the slider to black
        // or white and back.
        const bool dragged = columns_[Brightness].slider->IsDragging();
        return AtBrightness(dragged ? brightnessBase_ : colour_, level);
    }
    int levels[] = {colour_.Red(), colour_.Green(), colour_.Blue()};
    levels[channel] = level;
    return Colour(levels[Red], levels[Green], levels[Blue]);
}

void ColourObject::UpdateColourControls() {
    for (int channel = 0; channel < ChannelCount; ++channel) {
        Column& column = columns_[channel];
        if (!column.slider || !column.value) continue;
        // Do not move the slider that the user is dragging.
        if (!column.slider->IsDragging()) column.slider->SetValue(255 - ChannelValue(channel));
        if (!column.value->IsEditing()) column.value->SetText(WString(ChannelValue(channel)));
        DrawChannelTrack(channel);
        column.slider->Invalidate();
    }
    Invalidate();
}

// --- Drawing the colour sliders ---

/// Paints the background of a slider: the colours that its positions would give, with the highest level at
/// the top.
void ColourObject::DrawChannelTrack(int channel) {
    Bitmap& track = *columns_[channel].track;
    const BitmapLock lock(track);
    for (int y = 0; y < SliderHeight; ++y) {
        const int level = 255 - 255 * y / (SliderHeight - 1);
        track.FillSpanX({0, double(y), SliderWidth, 1}, WithChannelValue(channel, level));
    }
}

void ColourObject::DrawColourField(Bitmap& bitmap) const {
    const int across = fixedChannel_ == Red ? Green : Red;
    const int down = fixedChannel_ == Blue ? Green : Blue;
    int levels[] = {colour_.Red(), colour_.Green(), colour_.Blue()};
    const int width = static_cast<int>(FieldArea.width), height = static_cast<int>(FieldArea.height);
    for (int y = 0; y < height; ++y) {
        levels[down] = 255 * y / (height - 1);
        for (int x = 0; x < width; ++x) {
            levels[across] = 255 * x / (width - 1);
            bitmap.SetPixelColour(static_cast<int>(FieldArea.x) + x, static_cast<int>(FieldArea.y) + y,
                                  Colour(levels[Red], levels[Green], levels[Blue]));
        }
    }
}

void ColourObject::DrawColourCells(Bitmap& bitmap) const {
    FrameStyle style = FindFX(STATE_NORMAL)->GetFrameStyle();
    style.type = FRM_RECESSED | FRM_FILLED;
    style.bank = nullptr;
    const auto draw = [&](const Rect& area, const Colour& colour) {
        style.backColour = colour;
        bitmap.DrawFrame(area, style);
    };
    draw(PreviewArea, colour_);
    const int swatches = static_cast<int>(Swatches.size());
    for (int i = 0; i < swatches; ++i) draw(CellArea(i), Swatches[i]);
    for (int i = 0; i < CustomCount; ++i) draw(CellArea(swatches + i), customColours[i]);
}

void ColourObject::UpdateLook() {
    WindowObject::UpdateLook();
    Bitmap& bitmap = *GetBitmap();
    const BitmapLock lock(bitmap);
    DrawColourField(bitmap);
    DrawColourCells(bitmap);
}

// --- Mouse input ---

std::optional<int> ColourObject::ColourCellAtMouse() const {
    const Vector3 at = GlobalToLocal(mouse.x, mouse.y);
    for (int i = 0; i < static_cast<int>(Swatches.size()) + CustomCount; ++i) {
        if (IsWithin(at, CellArea(i))) return i;
    }
    return std::nullopt;
}

bool ColourObject::IsMouseOnColourField() const {
    return IsWithin(GlobalToLocal(mouse.x, mouse.y), FieldArea);
}

/// Tells how the window reacts to the second of two quick clicks. A double click accepts a colour. But if the
/// first click has opened the window, the second one is not a double click.
QuickPress ColourObject::MessagesOnDoubleClick() {
    const bool onColour = ColourCellAtMouse() || IsMouseOnColourField() || !IsMouseOver();
    return pressed_ && onColour ? QuickPress::DoubleClick : QuickPress::Press;
}

void ColourObject::Press() {
    pressed_ = true;
    const std::optional<int> cell = ColourCellAtMouse();
    const int firstCustom = static_cast<int>(Swatches.size());
    if (adding_) {
        if (cell && *cell >= firstCustom) customColours[*cell - firstCustom] = colour_;
        SetAddingCustomColour(false);
        Invalidate();
    } else if (cell) {
        SetCol(*cell < firstCustom ? Swatches[*cell] : customColours[*cell - firstCustom]);
    } else if (IsMouseOnColourField()) {
        fieldPress_.Begin(*this);
        VeltroGUI::SetCursor(pointer::Circle);
        PickColourFromField();
    } else if (!IsMouseOver()) {
        PickColourFromScreen();
        beforePicking_ = colour_;
    }
}

void ColourObject::Move() {
    if (fieldPress_.IsActive()) return PickColourFromField();
    if (adding_) {
        VeltroGUI::SetCursor(pointer::Hand1);
    } else if (!IsMouseOver()) {
        if (!picking_) beforePicking_ = colour_;
        picking_ = true;
        VeltroGUI::SetCursor(pointer::Pipette);
        PickColourFromScreen();
    } else if (std::exchange(picking_, false)) {
        // The user has moved the mouse back into the window. Stop picking a colour from the screen. Keep the
        // colour on which the user has clicked there, or restore the previous colour.
        VeltroGUI::SetCursor(pointer::Arrow);
        pickedScreen_.reset();
        SetCol(beforePicking_);
    }
}

void ColourObject::PickColourFromField() {
    const Vector3 at = GlobalToLocal(mouse.x, mouse.y);
    const auto share = [](double value, double start, double extent) {
        return static_cast<int>(255 * std::clamp((value - start) / (extent - 1), 0.0, 1.0));
    };
    int levels[] = {colour_.Red(), colour_.Green(), colour_.Blue()};
    levels[fixedChannel_ == Red ? Green : Red] = share(at.x, FieldArea.x, FieldArea.width);
    levels[fixedChannel_ == Blue ? Green : Blue] = share(at.y, FieldArea.y, FieldArea.height);
    SetCol(Colour(levels[Red], levels[Green], levels[Blue]));
}

void ColourObject::PickColourFromScreen() {
    if (target_ && colourPickerHooks.colourAtMouse)
        if (const std::optional<Colour> meant = colourPickerHooks.colourAtMouse(*target_.Get()))
            return SetCol(*meant);
    const Bitmap* screen = vscreen.GetScreenBitmap();
    if (!screen) return;
    if (!pickedScreen_) {
        pickedScreen_ = std::make_unique<Bitmap>();
        pickedScreen_->CloneFrom(*screen);
    }
    const BitmapLock lock(*pickedScreen_);
    if (lock) SetCol(pickedScreen_->GetPixelColour(static_cast<int>(mouse.x), static_cast<int>(mouse.y)));
}

void ColourObject::SetAddingCustomColour(bool adding) {
    adding_ = adding;
    VeltroGUI::SetCursor(adding ? pointer::Hand1 : pointer::Arrow);
}

// --- Sliders and fields ---

void ColourObject::SliderMoved(int channel) {
    SetCol(WithChannelValue(channel, 255 - static_cast<int>(columns_[channel].slider->GetValue())));
}

void ColourObject::ApplyTypedChannelValue(int channel) {
    const TextObject& value = *columns_[channel].value;
    if (value.HasNumber())
        SetCol(WithChannelValue(channel, std::clamp(static_cast<int>(value.GetNumber()), 0, 255)));
    UpdateColourControls();
}

void ColourObject::Key(int message, int key) {
    if (message == MSG_KEYUP && key == platform::key::Escape)
        return adding_ ? SetAddingCustomColour(false) : Cancel();
    if (message == MSG_CHARKEYDOWN && key == platform::key::Enter) Close(false);
}

void ColourObject::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    switch (message) {
    case MSG_MBUTTON1DOWN: Press(); break;
    case MSG_MOUSEMOVE: Move(); break;
    case MSG_DBLCLICK: Close(false); break;
    case MSG_KEYDOWN:
    case MSG_KEYUP:
    case MSG_CHARKEYDOWN:
    case MSG_CHARKEYUP:
        SetHandled(true);
        Key(message, static_cast<int>(p1));
        break;
    default: WindowObject::OnMess(sender, message, p1, p2, p3); break;
    }
}

} // namespace ambrel
