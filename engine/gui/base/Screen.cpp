#include "engine/gui/base/Screen.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/BitmapCache.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/DisplayDevices.h"
#include "engine/gui/base/FX.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/MouseTracking.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/StyleTable.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/host/CriticalError.h"
#include "engine/host/HostProfile.h"
#include "engine/host/Log.h"
#include "engine/host/Notifier.h"
#include "engine/host/VeltroFile.h"
#include "platform/Desktop.h"

#include <algorithm>

namespace ambrel {

bool ScreenResizing = false;
Colour ScreenBackground;

namespace {

constexpr char WindowTitle[] = "Ambrel Media";

int Even(int value) {
    return value + (value & 1);
}

/// Fills the screen behind everything: it gives the ground its colour and takes the clicks that hit no other
/// object. The colour is drawn by the screen itself.
class ScreenGround : public GObject {
public:
    bool Create(GObject* parent, const TagList& tags) override {
        Prepare(parent, tags, style::Plain, ObjectType::Box);
        return Complete();
    }
    void Draw() override { MarkRedraw(false); }
};

void ShowProgramIcon(platform::Window& window) {
    constexpr int number = 101;
    if (!HasResource(number)) return;
    const std::shared_ptr<Bitmap> icon = VeltroGUI::loadBitmap(WString(u"::RESOURCE:") + WString(number));
    if (!icon) return;
    const BitmapLock lock(*icon, true);
    if (lock) window.SetIcon(FrameOf(*icon));
}

} // namespace

platform::Frame FrameOf(const Bitmap& bitmap) {
    const PixelFormat& format = bitmap.GetPixelFormat();
    return {bitmap.GetPixels(),
            bitmap.GetWidth(),
            bitmap.GetHeight(),
            bitmap.GetPitch(),
            {format.bytesPerPixel * 8, format.redMask, format.greenMask, format.blueMask}};
}

Screen::Screen() {
    SetDelegate(this);
}

Screen::~Screen() {
    Uninitialise();
}

bool Screen::Open(const DisplaySettings& settings) {
    CallTrace trace("Screen::Open()", this);
    settings_ = settings;
    if (settings_.mode == ScreenMode::Windowed) WindowPlace::Remembered().GiveSize(settings_);
    settings_.screenWidth = Even(settings_.screenWidth);
    settings_.screenHeight = Even(settings_.screenHeight);
    if (settings_.mode == ScreenMode::Custom) DropToWhatFits();

    SetFlags(FLAG_DETACHED | FLAG_TAKESKEYS);
    SetText(u"Screen");
    if (!SetupDisplay()) {
        LogError(u"failed to SetupDisplay()");
        return false;
    }
    Prepare(nullptr, {}, style::Plain, ObjectType::Screen);
    return Complete() && CreateBackground();
}

/// A full screen is scaled to the monitor, so any size up to the monitor's own is possible. Larger ones, and
/// those that the memory cannot hold, come down step by step.
void Screen::DropToWhatFits() {
    const std::vector<platform::Monitor> monitors = platform::Desktop::Current().Monitors();
    const size_t number = static_cast<size_t>(MonitorOfDevice(settings_.monitor));
    const platform::Area monitor =
        number < monitors.size() ? monitors[number].area : platform::Area{0, 0, 640, 480};
    const size_t device = static_cast<size_t>(settings_.monitor);
    const std::vector<DisplayMode> listed =
        device < DisplayDevices.size() ? DisplayDevices[device].modes : std::vector<DisplayMode>{};
    int& width = settings_.screenWidth;
    int& height = settings_.screenHeight;
    int& depth = settings_.depth;
    const int64_t memory = VideoMemory::Available(SurfacePool::Video);
    const auto isTooLarge = [&] {
        return (width > monitor.width || height > monitor.height) &&
               FindDisplayMode(listed, width, height, depth) < 0;
    };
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
            break; // a monitor smaller than any of them shows the picture scaled down
        dropped = true;
    }
    settings_.modeWidth = width;
    settings_.modeHeight = height;
    if (dropped)
        Notifier::Current().Tell(u"Graphics Error",
                                 Format("AB was unable to open the specified resolution.\nThe "
                                        "resolution was dropped to\n%dx%d with %d colors",
                                        width, height, depth));
}

bool Screen::SetupDisplay() {
    if (!OpenWindow()) return false;
    // A full screen has the depth that was asked for; in a window, pictures have the desktop's.
    const bool custom = settings_.mode == ScreenMode::Custom;
    const int depth = custom && (settings_.depth == 16 || settings_.depth == 24) ? settings_.depth : 32;
    const PixelFormat& format = PixelFormat::OfDepth(depth);
    if (format != DisplayFormat()) VeltroGUI::expectBitmaps({}); // their thread goes by the old one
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
    platform::Desktop& desktop = platform::Desktop::Current();
    const int monitor = MonitorOfDevice(settings_.monitor);
    if (settings_.mode == ScreenMode::Desktop) {
        const std::vector<platform::Monitor> monitors = desktop.Monitors();
        if (static_cast<size_t>(monitor) < monitors.size()) {
            const platform::Area area = monitors[monitor].area;
            settings_.screenWidth = settings_.modeWidth = area.width;
            settings_.screenHeight = settings_.modeHeight = area.height;
        }
    }
    if (settings_.mode == ScreenMode::Surfaced && window_) return true;

    // Pictures have even sizes, windows need not.
    const platform::Size size = settings_.mode == ScreenMode::Windowed
                                    ? platform::Size{settings_.modeWidth, settings_.modeHeight}
                                    : platform::Size{settings_.screenWidth, settings_.screenHeight};
    if (!ownWindow_) {
        const std::optional<platform::Point> corner = WindowPlace::Remembered().Corner();
        ownWindow_ = desktop.OpenWindow({.title = WindowTitle,
                                         .size = size,
                                         .position = corner.value_or(platform::Point{}),
                                         .hasPosition = corner.has_value(),
                                         .maximised = settings_.maximised,
                                         .topmost = TestFlags(FLAG_TOPMOST),
                                         .hidden = true,
                                         .doubleClicks = Host().kind == HostProfile::Kind::Editor ||
                                                         Host().kind == HostProfile::Kind::FullPlayer});
        window_ = ownWindow_.get();
        if (!window_) return false;
        window_->SetMinimumSize({LeastWidth, LeastHeight});
        ShowProgramIcon(*window_);
    } else if (settings_.mode == ScreenMode::Windowed) {
        window_->LeaveFullScreen();
        window_->SetSize(size);
    }
    if (settings_.mode == ScreenMode::Custom || settings_.mode == ScreenMode::Desktop)
        window_->EnterFullScreen(monitor, size);
    window_->Show();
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
    if (settings_.mode == ScreenMode::Custom) DropToWhatFits();
    if (!SetupDisplay()) return false;
    VeltroGUI::RemakeEverything();
    // A maximised window has its size from the desktop.
    Rect size;
    const platform::Area client = window_->Client();
    const bool framed = settings_.mode == ScreenMode::Windowed;
    size.width = framed ? client.width : settings_.screenWidth;
    size.height = framed ? client.height : settings_.screenHeight;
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

/// The windows come along where the screen gets smaller. One that has no room keeps its title in reach, and
/// one in the middle stays there.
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
    if (window_ && window_->IsFullScreen())
        window_->EnterFullScreen(MonitorOfDevice(settings_.monitor), {width, height});
    KeepWindowsInside(*this, oldWidth, oldHeight);
    Invalidate();
    SendGUIMessage(this, this, MSG_RESIZE, width, height);
    ScreenResizing = false;
}

void Screen::AdjustWindow(int width, int height) {
    if (window_ && !window_->IsFullScreen()) window_->SetSize({width, height});
}

void Screen::SetBackgroundColour(const Colour& colour) {
    if (FX* look = background_ ? background_->FindFX(STATE_NORMAL) : nullptr) look->SetForeColour(colour);
    Invalidate();
}

const Colour& Screen::GetBackgroundColour() const {
    const FX* look = background_ ? background_->FindFX(STATE_NORMAL) : nullptr;
    return look ? look->GetForeColour() : ScreenBackground;
}

void Screen::ClearToBackground() {
    if (Bitmap* bitmap = GetBitmap()) bitmap->FillRect(WholeArea(), GetBackgroundColour());
}

Rect Screen::WholeArea() const {
    const Bitmap* bitmap = GetBitmap();
    return {0, 0, bitmap ? static_cast<double>(bitmap->GetWidth()) : 0,
            bitmap ? static_cast<double>(bitmap->GetHeight()) : 0};
}

} // namespace ambrel
