#include "engine/gui/base/screen/Screen.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/base/screen/DisplayDevices.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/CriticalError.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace ambrel {

namespace {

constexpr char WindowTitle[] = "Ambrel Media";

int Even(int value) {
    return value + (value & 1);
}

/// An invisible object behind all others. It receives clicks that hit no other object. It forwards messages
/// about the mouse wheel to the screen. The background colour is drawn by the screen itself.
class ScreenGround : public GObject {
public:
    bool Create(GObject* parent, const TagList& tags) override {
        Prepare(parent, tags, style::Plain, ObjectType::Box);
        return FinishCreation();
    }
    void OnMess(GObject*, int message, MessParam p1, MessParam p2, MessParam p3) override {
        if (message == MSG_INTELLIWHEEL) SendGUIMessage(GetParent(), this, message, p1, p2, p3);
    }
    void Draw() override { SetNeedsRedraw(false); }
};

void ShowProgramIcon(platform::Window& window) {
    constexpr int number = 101;
    if (!HasResource(number)) return;
    const std::shared_ptr<Bitmap> icon = VeltroGUI::loadBitmap(WString(u"::RESOURCE:") + WString(number));
    if (!icon) return;
    const BitmapLock lock(*icon);
    if (lock) window.SetIcon(ToPlatformFrame(*icon));
}

} // namespace

platform::Frame ToPlatformFrame(const Bitmap& bitmap) {
    const PixelFormat& format = bitmap.GetPixelFormat();
    return {bitmap.GetPixels(),
            bitmap.GetWidth(),
            bitmap.GetHeight(),
            bitmap.GetPitch(),
            {format.bytesPerPixel * 8, format.redMask, format.greenMask, format.blueMask}};
}

Screen::Screen() {
    SetMessageReceiver(this);
}

Screen::~Screen() {
    Uninitialise();
}

bool Screen::Open(const DisplaySettings& settings) {
    CallTrace trace("Screen::Open()", this);
    settings_ = settings;
    settings_.screenWidth = Even(settings_.screenWidth);
    settings_.screenHeight = Even(settings_.screenHeight);

    SetFlags(FLAG_DETACHED | FLAG_TAKESKEYS);
    SetText(u"Screen");
    if (!SetupDisplay()) {
        LogError(u"failed to SetupDisplay()");
        return false;
    }
    Prepare(nullptr, {}, style::Plain, ObjectType::Screen);
    return FinishCreation() && CreateBackground();
}

/// Reduces the resolution of the full screen until it fits `monitor` and the memory.
void Screen::ReduceResolutionToFit(platform::Size monitor) {
    int& width = settings_.screenWidth;
    int& height = settings_.screenHeight;
    int& depth = settings_.depth;
    const int64_t memory = VideoMemory::AvailableMemory(SurfacePool::Video);
    const auto isTooLarge = [&] { return width > monitor.width || height > monitor.height; };
    const auto needsTooMuch = [&] { return int64_t{depth / 8} * width * height > memory; };

    bool dropped = false;
    while (isTooLarge() || needsTooMuch()) {
        constexpr platform::Size Steps[] = {{1600, 1200}, {1280, 1024}, {1024, 768}, {800, 600}, {640, 480}};
        const auto smaller =
            std::ranges::find_if(Steps, [&](platform::Size size) { return width > size.width; });
        if (needsTooMuch() && depth > 24)
            depth = 24;
        else if (needsTooMuch() && depth > 16)
            depth = 16;
        else if (smaller != std::end(Steps))
            width = smaller->width, height = smaller->height;
        else if (needsTooMuch())
            CriticalAbort("Not Enough Video Memory to Open a Screen");
        else
            // Keep the resolution if the monitor is smaller than all resolutions in the list. The picture is
            // then scaled down.
            break;
        dropped = true;
    }
    if (dropped)
        Notifier::Current().Tell(u"Graphics Error",
                                 Format("AB was unable to open the specified resolution.\nThe "
                                        "resolution was dropped to\n%dx%d with %d colors",
                                        width, height, depth));
}

bool Screen::SetupDisplay() {
    if (!OpenWindow()) return false;
    // The user can choose the colour depth only for the full screen. Windows use 32 bits per pixel.
    const bool custom = settings_.mode == ScreenMode::Custom;
    const int depth = custom && (settings_.depth == 16 || settings_.depth == 24) ? settings_.depth : 32;
    const PixelFormat& format = PixelFormat::StandardFormatForBits(depth);
    // Discard pictures that were loaded in the background, because they have the old pixel format.
    if (format != DisplayFormat()) VeltroGUI::preloadBitmaps({});
    SetDisplayFormat(format);
    settings_.depth = depth;

    auto bitmap = std::make_shared<Bitmap>();
    if (!bitmap->Create({.width = settings_.screenWidth, .height = settings_.screenHeight})) {
        LogError(u"failed to create the bitmap of the screen");
        return false;
    }
    SetBitmap(std::move(bitmap));
    Rect size;
    size.x = settings_.x, size.y = settings_.y;
    size.width = settings_.screenWidth, size.height = settings_.screenHeight;
    GObject::Resize(size);
    LoadPointers();
    return true;
}

bool Screen::OpenWindow() {
    if (settings_.mode == ScreenMode::Surfaced && window_) return true;
    const bool opens = !ownWindow_;
    if (opens && !CreateMainWindow()) return false;
    if (!CoversMonitor()) {
        window_->LeaveFullScreen();
        window_->Show();
        // Use the size of the window, not that of the screen's bitmap. They may differ, because the size of
        // the bitmap must be even.
        platform::Area client = window_->Framed();
        if (!opens && settings_.modeWidth > 0)
            client.width = settings_.modeWidth, client.height = settings_.modeHeight;
        ResizeWindowWithinMonitor(*window_, {client.width, client.height});
        // Maximise the window only now. Otherwise, some desktops forget its normal size.
        if (std::exchange(opensMaximised_, false)) window_->Maximise(true);
        client = window_->IsMaximised() ? window_->ClientArea() : window_->Framed();
        settings_.screenWidth = Even(client.width);
        settings_.screenHeight = Even(client.height);
    } else {
        const platform::Area monitor = platform::Desktop::Current().MonitorOf(window_->OuterArea()).area;
        if (settings_.mode == ScreenMode::Desktop || settings_.modeWidth <= 0)
            settings_.screenWidth = Even(monitor.width), settings_.screenHeight = Even(monitor.height);
        // A resolution chosen later may be larger than the monitor, because the picture is scaled.
        constexpr int Any = std::numeric_limits<int>::max();
        if (settings_.mode == ScreenMode::Custom)
            ReduceResolutionToFit(opens ? platform::Size{monitor.width, monitor.height}
                                        : platform::Size{Any, Any});
        window_->EnterFullScreen({settings_.screenWidth, settings_.screenHeight});
        window_->Show();
    }
    settings_.modeWidth = settings_.screenWidth;
    settings_.modeHeight = settings_.screenHeight;
    return true;
}

void Screen::DoNotSaveWindowPosition() {
    const platform::Area place = window_->Framed();
    aside_ = platform::Point{place.x, place.y};
}

bool Screen::IsWindowPositionUnsaved() const {
    const platform::Area place = window_->Framed();
    return aside_ == platform::Point{place.x, place.y};
}

/// Creates the window at its last position and size. For a full screen, this position also determines the
/// monitor.
bool Screen::CreateMainWindow() {
    platform::Desktop& desktop = platform::Desktop::Current();
    const bool framed = !CoversMonitor();
    const WindowPlace place = WindowPlace::LoadSavedPlace();
    platform::WindowOptions options{
        .title = WindowTitle,
        .size =
            place.SavedWindowSizeOr(framed ? platform::Size{settings_.modeWidth, settings_.modeHeight}
                                           : platform::Size{settings_.framedWidth, settings_.framedHeight}),
        .topmost = TestFlags(FLAG_TOPMOST),
        .hidden = true};
    const platform::Area main = desktop.Monitors().front().area;
    const platform::Point usual{place.x.value_or(main.x + (main.width - options.size.width) / 2),
                                place.y.value_or(main.y + (main.height - options.size.height) / 2)};
    const platform::Point free =
        FindFreeWindowPosition({usual.x, usual.y, options.size.width, options.size.height});
    if (free != usual) aside_ = free;
    // Set the position only if one was saved, or if another window is at the usual position. Otherwise, the
    // desktop chooses a position.
    if (place.x || aside_) options.position = free, options.hasPosition = true;
    detectscreens();
    // Use the monitor chosen by the user. Monitor 1 is the initial setting, so it does not count as chosen.
    if (!framed && settings_.monitor > 1) {
        const platform::Area monitor = desktop.Monitors().at(MonitorForSettingsEntry(settings_.monitor)).area;
        options.position = {monitor.x + (monitor.width - options.size.width) / 2,
                            monitor.y + (monitor.height - options.size.height) / 2};
        options.hasPosition = true;
    }
    opensMaximised_ = place.maximised;
    ownWindow_ = desktop.OpenWindow(options);
    window_ = ownWindow_.get();
    if (!window_) return false;
    window_->SetMinimumSize({LeastWidth, LeastHeight});
    ShowProgramIcon(*window_);
    return true;
}

bool Screen::CreateBackground() {
    background_ = std::make_unique<ScreenGround>();
    return background_->Create(this, {tag::X(-3200), tag::Y(-3200), tag::Width(6400), tag::Height(6400),
                                      tag::Z(depth::Background), tag::ForeColour(ScreenBackground)});
}

void Screen::Close() {
    background_.reset();
    effect_ = nullptr;
    SetBitmap(nullptr);
    ownWindow_.reset();
    window_ = nullptr;
}

bool Screen::Change(const DisplaySettings& settings) {
    CallTrace trace("Screen::Change()", this);
    const WaitCursorGuard wait;
    struct Tracking {
        Tracking() { StopMouseOverTracking(); }
        ~Tracking() { StartMouseOverTracking(); }
    } tracking;
    settings_ = settings;
    if (settings_.screenWidth == 0) settings_.screenWidth = settings_.modeWidth;
    if (settings_.screenHeight == 0) settings_.screenHeight = settings_.modeHeight;
    settings_.screenWidth = Even(settings_.screenWidth);
    settings_.screenHeight = Even(settings_.screenHeight);
    const PixelFormat before = DisplayFormat();
    if (!SetupDisplay()) return false;
    if (DisplayFormat() != before) VeltroGUI::RemakeEverything();
    Rect size;
    size.width = settings_.screenWidth;
    size.height = settings_.screenHeight;
    Resize(size);
    return true;
}

bool Screen::RestoreSurfaces() {
    if (Purged()) return true;
    if (GObject::RestoreSurfaces()) return true;
    LogError(u"failed in GObject::RestoreSurfaces()");
    return false;
}

namespace {

/// Moves windows so that they stay visible when the screen gets smaller. If there is not enough room, at
/// least their title bars are visible. Centred windows stay centred.
void KeepWindowsInside(const GObject& screen, double oldWidth, double oldHeight) {
    const std::vector<GObject*> children = screen.GetChildren();
    for (GObject* window : children) {
        if (window->GetType() != ObjectType::Window) continue;
        const auto kept = [](double start, double length, double room) {
            return std::max(0.0, std::min(start, room - length));
        };
        const auto isCentred = [](double start, double length, double room) {
            return start > 0 && std::abs(start - (room - length) / 2) <= 1;
        };
        const double width = window->GetWidth(), height = window->GetHeight();
        double x = window->GetX(), y = window->GetY();
        if (isCentred(x, width, oldWidth) && isCentred(y, height, oldHeight)) {
            x = std::floor((screen.GetWidth() - width) / 2);
            y = std::floor((screen.GetHeight() - height) / 2);
        }
        x = kept(x, width, screen.GetWidth());
        y = kept(y, height, screen.GetHeight());
        if (x != window->GetX() || y != window->GetY()) window->SetPosition(x, y);
    }
}

} // namespace

void Screen::Resize(const Rect& placement) {
    const auto wanted = [](double value, double current, int least) {
        return Even(std::max(least, static_cast<int>(IsUnset(value) ? current : value)));
    };
    Rect whole = placement;
    const int width = wanted(placement.width, GetWidth(), LeastWidth);
    const int height = wanted(placement.height, GetHeight(), LeastHeight);
    whole.width = width;
    whole.height = height;

    const double oldWidth = GetWidth(), oldHeight = GetHeight();
    ScreenResizing = true;
    GObject::Resize(whole);
    SizeBitmap();
    settings_.modeWidth = settings_.screenWidth = width;
    settings_.modeHeight = settings_.screenHeight = height;
    if (window_ && CoversMonitor() && window_->IsFullScreen()) window_->EnterFullScreen({width, height});
    KeepWindowsInside(*this, oldWidth, oldHeight);
    Invalidate();
    SendGUIMessage(this, this, MSG_RESIZE, width, height);
    ScreenResizing = false;
}

void Screen::SetBackgroundColour(const Colour& colour) {
    if (FX* look = background_ ? background_->FindFX(STATE_NORMAL) : nullptr) look->SetForeColour(colour);
    playback.wholeWindow = true; // the area around the canvas has this colour, too
    Invalidate();
}

const Colour& Screen::GetBackgroundColour() const {
    const FX* look = background_ ? background_->FindFX(STATE_NORMAL) : nullptr;
    return look ? look->GetForeColour() : ScreenBackground;
}

void Screen::SetBackgroundEffect(ScreenEffect* effect) {
    effect_ = effect;
    Invalidate();
}

void Screen::ClearToBackground() {
    if (Bitmap* bitmap = GetBitmap()) bitmap->FillRect(ScreenBitmapArea(), GetBackgroundColour());
}

Rect Screen::ScreenBitmapArea() const {
    const Bitmap* bitmap = GetBitmap();
    return {0, 0, bitmap ? static_cast<double>(bitmap->GetWidth()) : 0,
            bitmap ? static_cast<double>(bitmap->GetHeight()) : 0};
}

} // namespace ambrel
