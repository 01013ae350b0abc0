#include "players/full/PlayControl.h"

#include "assets/Pictures.h"
#include "engine/display/Bank.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/Format.h"
#include "engine/host/settings/Registry.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

namespace bank = picture::PlayControlBank;

Bank* ControlPictures() {
    return LoadBank("::RESOURCE:166");
}

struct ButtonRow {
    PlayCommand command;
    PictureCell picture;
    int x, y, size;
    /// Position of the button in the small control bar. 0 if the button is only in the large one.
    int compactX, compactY;
    const char* toolTip;
};
constexpr ButtonRow ButtonRows[] = {
    {PlayCommand::OpenFile, bank::Open, 16, 53, 32, 16, 26, "Open a file"},
    {PlayCommand::PlayOrStop, bank::Play, 52, 53, 32, 52, 26, "Play or stop"},
    {PlayCommand::Pause, bank::Pause, 85, 53, 32, 85, 26, "Pause"},
    {PlayCommand::Previous, bank::Previous, 122, 53, 32, 122, 26, "Previous"},
    {PlayCommand::Next, bank::Next, 155, 53, 32, 155, 26, "Next"},
    {PlayCommand::Back, bank::Rewind, 190, 53, 32, 0, 0, "Back"},
    {PlayCommand::Forward, bank::FastForward, 223, 53, 32, 0, 0, "Forward"},
    {PlayCommand::ToggleDetailed, bank::SwitchForm, 254, 3, 8, 184, 3, "Shows or hides more controls"},
    {PlayCommand::Quit, bank::Quit, 262, 3, 8, 192, 3, "Quit"},
};

struct SliderRow {
    int x, y, width;
    double minimum, maximum;
    Colour full; ///< colour of the slider at the value 1, or at 100 for the position
    const char* toolTip;
};
/// The sliders, in the order of PlayLevel.
const SliderRow SliderRows[] = {
    {4, 25, 262, 0, 100, {0, 150, 0}, "Position"},
    {4, 38, 102, 0, 1, {0, 0, 150}, "Volume"},
    {112, 38, 46, 0, 1, {0, 150, 150}, "Balance"},
    {163, 38, 102, 0.1, 2, {80, 0, 0}, "Speed"},
};
constexpr int TrackHeight = 6;
constexpr int ThumbSize = 10;

} // namespace

PlayControl::~PlayControl() {
    if (isMoved_ && OpenRegistryRoot(0, MakerKey)) {
        SetRegistryValue("PlayControlX", WString(users_->x));
        SetRegistryValue("PlayControlY", WString(users_->y));
    }
    Uninitialise();
}

platform::Size PlayControl::PlayBarSize(bool detailed) {
    return detailed ? platform::Size{271, 91} : platform::Size{202, 64};
}

bool PlayControl::Create(GObject* parent, const TagList& tags) {
    Bank* pictures = ControlPictures();
    if (!pictures) return false;
    const PictureCell& ground = detailed_ ? bank::Detailed : bank::Compact;
    const auto [width, height] = PlayBarSize(detailed_);
    WString x, y;
    if (OpenRegistryRoot(0, MakerKey) && GetRegistryValue("PlayControlX", x) &&
        GetRegistryValue("PlayControlY", y))
        users_ = {x.ToInt(), y.ToInt()};
    shown_ = PositionOnScreen();

    TagList all{tag::X(shown_.x),       tag::Y(shown_.y),          tag::Width(width),
                tag::Height(height),    tag::Z(depth::Requesters), tag::Resizable(false),
                NoCloseButton(true),    tag::Framed(true),         tag::DragBar(!docked_),
                tag::KeepInsideX(true), tag::KeepInsideY(true),    tag::OfNormal.Image(pictures, ground)};
    if (!WindowObject::Create(parent, all.Add(tags))) return false;
    AddButtons();
    if (detailed_) AddSliders();
    AddTexts();
    return true;
}

platform::Point PlayControl::PositionOnScreen() const {
    const auto [width, height] = PlayBarSize(detailed_);
    // Height of the visible area. In a window, the screen may be one line of pixels higher than the window,
    // so use the height of the window.
    const int screenHeight = vscreen.IsScreenMode(ScreenMode::Windowed)
                                 ? vscreen.GetScreen()->Window()->ClientArea().height
                                 : vscreen.GetScreenHeight();
    const int right = vscreen.GetScreenWidth() - width, bottom = screenHeight - height;
    const platform::Point place =
        docked_ || !users_ ? platform::Point{right / 2, bottom}
                           : platform::Point{std::min(users_->x, right), std::min(users_->y, bottom)};
    return {std::max(place.x, 0), std::max(place.y, 0)};
}

void PlayControl::ScreenResized() {
    shown_ = PositionOnScreen();
    SetPosition(shown_.x, shown_.y);
}

void PlayControl::StoreBarPosition() {
    const platform::Point now{RoundCoordinate(GetX()), RoundCoordinate(GetY())};
    if (now == shown_) return;
    users_ = shown_ = now;
    isMoved_ = !docked_;
}

void PlayControl::AddButtons() {
    for (const ButtonRow& row : ButtonRows) {
        if (!detailed_ && row.compactX == 0) continue;
        TagList tags{tag::X(detailed_ ? row.x : row.compactX),
                     tag::Y(detailed_ ? row.y : row.compactY),
                     tag::Width(row.size),
                     tag::Height(row.size),
                     tag::Id(static_cast<int>(row.command)),
                     tag::ToolTip(row.toolTip),
                     tag::SourceKey(TransparentControlColour),
                     tag::UseSourceKey(true)};
        buttons_.push_back(NewObject<ButtonObject>(
            this, tags.Add(tag::PictureOptionsForStates(ControlPictures(), row.picture))));
        controls_.On(buttons_.back(), {.released = [this, &row] { player_.Do(row.command); },
                                       .rightReleased = [this] { player_.Do(PlayCommand::ShowMenu); }});
    }
}

void PlayControl::AddSliders() {
    for (size_t i = 0; i < sliders_.size(); ++i) {
        const SliderRow& row = SliderRows[i];
        Slider& slider = sliders_[i];
        const PlayLevel level = static_cast<PlayLevel>(i);
        slider.track = std::make_shared<Bitmap>();
        slider.track->Create({.width = row.width, .height = TrackHeight});
        slider.thumb = NewObject<ButtonObject>(
            this,
            TagList{tag::Y((TrackHeight - ThumbSize) / 2), tag::Width(ThumbSize), tag::Height(ThumbSize)}.Add(
                tag::PictureOptionsForStates(ControlPictures(), bank::Thumb)));
        slider.slider = NewObject<SliderObject>(
            this, {tag::X(row.x), tag::Y(row.y), tag::Width(row.width), tag::Height(TrackHeight),
                   tag::Horizontal(true), tag::ToolTip(row.toolTip), SliderObject::Minimum(row.minimum),
                   SliderObject::Maximum(row.maximum), SliderObject::Value(player_.Get(level)),
                   SliderObject::Track(slider.track), SliderObject::Thumb(slider.thumb.get())});
        const auto move = [this, level] { SliderMoved(level); };
        // When the user releases a slider, do not set the value again. The next film may already be playing,
        // and its position would be changed.
        controls_.On(slider.slider, {.released = [this] { isLetGo_ = true; },
                                     .changing = move,
                                     .changed =
                                         [this, move] {
                                             if (!std::exchange(isLetGo_, false)) move();
                                         }});
        ColourSliderTrack(level);
    }
}

void PlayControl::AddTexts() {
    const TagFont font{"Tahoma", 8};
    title_ = NewObject<TextObject>(
        this, {tag::X(7), tag::Y(5), tag::Width(detailed_ ? 168 : 119), tag::Font(font), tag::Dead(true)});
    time_ = NewObject<TextObject>(
        this, {tag::X(detailed_ ? 182 : 132), tag::Y(5), tag::Font(font), tag::Dead(true)});
}

void PlayControl::SetTitle(const WString& title) {
    title_->SetText(PlainTextToMarkup(title));
}

void PlayControl::ShowPlayingTime(int64_t time, double percent) {
    // Milliseconds between two changes. On a large monitor, even a small change can be slow to display,
    // because the whole picture is scaled.
    constexpr int64_t Period = 100;
    if (FrameStartTime - timeShownAt_ < Period) return;
    timeShownAt_ = FrameStartTime;
    Screen& screen = *vscreen.GetScreen();
    const bool isOnlyChange = screen.IsFrameUnchanged();
    const int64_t seconds = time / 100;
    WString text = Format("|CFFC845%02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
    if (detailed_) text << Format(".%02d", time % 100);
    time_->SetText(text);
    MovePositionSlider(percent);
    if (isOnlyChange) screen.DrawArea(AreaInTargetBitmap());
}

void PlayControl::MovePositionSlider(double percent) {
    SliderObject* slider = sliders_[0].slider.get();
    if (!slider || slider->IsDragging() || NearlyEqual(slider->GetValue(), percent)) return;
    slider->SetValue(percent);
    ColourSliderTrack(PlayLevel::Position);
}

void PlayControl::SetLitButton(Light light) {
    if (std::exchange(shownLight_, light) == light) return;
    SetButtonPicture(PlayCommand::PlayOrStop, light == Light::Playing ? bank::Playing : bank::Play);
    SetButtonPicture(PlayCommand::Pause, light == Light::Paused ? bank::Paused : bank::Pause);
}

ButtonObject& PlayControl::FindButton(PlayCommand command) {
    const int id = static_cast<int>(command);
    return **std::ranges::find_if(buttons_, [id](const auto& button) { return button->GetId() == id; });
}

void PlayControl::SetButtonPicture(PlayCommand command, const PictureCell& picture) {
    ButtonObject& button = FindButton(command);
    for (const int state : {STATE_NORMAL, STATE_HIGHLIGHTED, STATE_SELECTED}) {
        button.AddStateImage(state, ControlPictures(), picture.row, picture.column + state);
    }
    button.Invalidate();
}

/// Sets the colour of a slider. The higher its value, the brighter it is.
void PlayControl::ColourSliderTrack(PlayLevel level) {
    const SliderRow& row = SliderRows[static_cast<int>(level)];
    Slider& slider = sliders_[static_cast<int>(level)];
    const double value = slider.slider->GetValue() / (level == PlayLevel::Position ? row.maximum : 1);
    const auto part = [value](int channel) { return static_cast<int>(channel * value); };
    slider.track->FillRect({0, 0, double(row.width), TrackHeight},
                           Colour(part(row.full.Red()), part(row.full.Green()), part(row.full.Blue())));
    slider.slider->Invalidate();
}

void PlayControl::SliderMoved(PlayLevel level) {
    player_.Set(level, sliders_[static_cast<int>(level)].slider->GetValue());
    ColourSliderTrack(level);
}

void PlayControl::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    WindowObject::OnMess(sender, message, p1, p2, p3);
    if (message == MSG_MBUTTON2UP) player_.Do(PlayCommand::ShowMenu);
}

} // namespace ambrel
