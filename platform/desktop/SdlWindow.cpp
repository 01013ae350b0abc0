#include "platform/desktop/SdlWindow.h"

#include "platform/desktop/MissingDisplay.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>
#include <string_view>

namespace ambrel::platform {

namespace {

int Units(int pixels, double scale) {
    return static_cast<int>(std::lround(pixels * scale));
}

/// Converts SDL's window units to logical pixels. Rounds up, so that the picture covers the whole window.
int Pixels(int units, double scale) {
    return static_cast<int>(std::ceil(units / scale));
}

} // namespace

SdlWindow::SdlWindow(SdlDesktop& desktop, const WindowOptions& options) : desktop_(desktop) {
    const double scale = desktop.WindowUnitsPerPixel();
    Uint32 flags = SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN;
    if (options.resizable) flags |= SDL_WINDOW_RESIZABLE;
    if (!options.framed) flags |= SDL_WINDOW_BORDERLESS;
    if (options.topmost) flags |= SDL_WINDOW_ALWAYS_ON_TOP;
    window_ =
        SDL_CreateWindow(options.title.c_str(),
                         options.hasPosition ? Units(options.position.x, scale) : SDL_WINDOWPOS_CENTERED,
                         options.hasPosition ? Units(options.position.y, scale) : SDL_WINDOWPOS_CENTERED,
                         Units(options.size.width, scale), Units(options.size.height, scale), flags);
    if (!window_) throw std::runtime_error(SDL_GetError());
    if (desktop.HasGraphicsCard()) renderer_ = SDL_CreateRenderer(window_, -1, SDL_RENDERER_PRESENTVSYNC);
    if (renderer_ && !desktop.IsFastRenderer(renderer_))
        SDL_DestroyRenderer(std::exchange(renderer_, nullptr));
    if (!renderer_) renderer_ = SDL_CreateRenderer(window_, -1, SDL_RENDERER_SOFTWARE);
    if (!renderer_) {
        const std::string reason = SDL_GetError();
        SDL_DestroyWindow(window_);
        throw UnsupportedColourDepth(reason);
    }
    SDL_RendererInfo info{};
    SDL_GetRendererInfo(renderer_, &info);
    inMemory_ = info.flags & SDL_RENDERER_SOFTWARE;
    // Do not wait for the refresh of the monitor, because the software renderer can only simulate this.
    if (inMemory_) SDL_RenderSetVSync(renderer_, 0);
    paced_ = !inMemory_ && (info.flags & SDL_RENDERER_PRESENTVSYNC);
    UseClientPositionsOnX11(window_);
    desktop_.Add(this);
    framed_ = settled_ = AreaInWindowUnits();
    if (!options.hidden) Show();
}

SdlWindow::~SdlWindow() {
    desktop_.Remove(this);
    DestroyTextures();
    SDL_DestroyRenderer(renderer_);
    SDL_DestroyWindow(window_);
}

Area SdlWindow::AreaInWindowUnits() const {
    Area place;
    SDL_GetWindowPosition(window_, &place.x, &place.y);
    SDL_GetWindowSize(window_, &place.width, &place.height);
    return place;
}

Area SdlWindow::ToLogicalArea(const Area& units) const {
    const double scale = desktop_.WindowUnitsPerPixel();
    return {static_cast<int>(std::floor(units.x / scale)), static_cast<int>(std::floor(units.y / scale)),
            Pixels(units.width, scale), Pixels(units.height, scale)};
}

Area SdlWindow::ClientArea() const {
    return picture_ ? Area{0, 0, picture_->width, picture_->height} : ToLogicalArea(AreaInWindowUnits());
}

Area SdlWindow::OuterArea() const {
    // Process waiting events, because the window manager reports the size of the window's frame some time
    // after the window was opened.
    SDL_PumpEvents();
    Area area = ToLogicalArea(AreaInWindowUnits());
    int top = 0, left = 0, bottom = 0, right = 0;
    if (IsFullScreen() || SDL_GetWindowBordersSize(window_, &top, &left, &bottom, &right) != 0) return area;
    const double scale = desktop_.WindowUnitsPerPixel();
    area.x -= Pixels(left, scale);
    area.y -= Pixels(top, scale);
    area.width += Pixels(left + right, scale);
    area.height += Pixels(top + bottom, scale);
    return area;
}

bool SdlWindow::IsWindowPositionKnown() const {
    return std::string_view(SDL_GetCurrentVideoDriver()) != "wayland";
}

void SdlWindow::MoveTo(Point position) {
    // Do nothing if the window is already at this position. On X11, moving it would take a tenth of a second.
    const Area now = ClientArea();
    if (position == Point{now.x, now.y}) return;
    const double scale = desktop_.WindowUnitsPerPixel();
    Area place = AreaInWindowUnits();
    place.x = Units(position.x, scale), place.y = Units(position.y, scale);
    // Move the window without SDL if possible. SDL would place the window's frame at this position instead of
    // its content.
    if (IsHidden() || !MoveWindowOnX11(window_, place)) SDL_SetWindowPosition(window_, place.x, place.y);
}

void SdlWindow::SetSize(Size size) {
    const double scale = desktop_.WindowUnitsPerPixel();
    SDL_SetWindowSize(window_, Units(size.width, scale), Units(size.height, scale));
    // Store the new size as the window's normal size now. Otherwise, it would later be taken for a change by
    // the user.
    StoreNormalWindowArea();
}

void SdlWindow::SetMinimumSize(Size size) {
    const double scale = desktop_.WindowUnitsPerPixel();
    SDL_SetWindowMinimumSize(window_, Units(size.width, scale), Units(size.height, scale));
}

void SdlWindow::Show() {
    ShowWindowOnX11(window_);
    SDL_ShowWindow(window_);
    UpdateFromDesktop();
    ShowStoredPicture();
    desktop_.MarkProgramActive(this);
}

void SdlWindow::Hide() {
    SDL_HideWindow(window_);
}
void SdlWindow::BringWindowToFront() {
    SDL_RaiseWindow(window_);
}

void SdlWindow::Maximise(bool maximised) {
    settled_ = framed_;
    const Area before = AreaInWindowUnits();
    if (maximised)
        SDL_MaximizeWindow(window_);
    else
        SDL_RestoreWindow(window_);
    WaitForWindowState(&StateOnDesktop::maximised, maximised, before);
    UpdateFromDesktop();
}

void SdlWindow::SetTitle(const std::string& title) {
    SDL_SetWindowTitle(window_, title.c_str());
}

void SdlWindow::SetIcon(const Frame& picture) {
    // Copy the picture and add the opacity, which an icon stores in the fourth byte of each pixel. Magenta
    // pixels become transparent.
    std::vector<uint32_t> pixels(static_cast<size_t>(picture.width) * picture.height);
    for (int y = 0; y < picture.height; ++y)
        ReadPixels(picture, 0, y, picture.width, &pixels[static_cast<size_t>(y) * picture.width]);
    for (uint32_t& pixel : pixels) pixel = pixel == 0xFF00FF ? 0 : pixel | 0xFF000000;
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(
        pixels.data(), picture.width, picture.height, 32, picture.width * 4, SDL_PIXELFORMAT_ARGB8888);
    if (!surface) return;
    SDL_SetWindowIcon(window_, surface);
    SDL_FreeSurface(surface);
}

void SdlWindow::SetWindowFrameVisible(bool framed) {
    SDL_SetWindowBordered(window_, framed ? SDL_TRUE : SDL_FALSE);
}
void SdlWindow::SetTopmost(bool topmost) {
    SDL_SetWindowAlwaysOnTop(window_, topmost ? SDL_TRUE : SDL_FALSE);
}

void SdlWindow::EnterFullScreen(Size size) {
    picture_ = size;
    if (!IsFullScreen()) SetFullScreen(true);
}

void SdlWindow::LeaveFullScreen() {
    picture_.reset();
    if (!IsFullScreen()) return;
    const Area place = framed_;
    SetFullScreen(false);
    if (IsHidden() || IsMaximised()) return;
    // Some desktops do not restore position and size of a window that was opened in full screen. So restore
    // them here.
    if (!WaitForWindowPosition(place) && MoveWindowOnX11(window_, place)) WaitForWindowPosition(place);
    framed_ = place;
}

bool SdlWindow::WaitForWindowPosition(const Area& place) const {
    constexpr int Patience = 50; // milliseconds to wait for the new position
    for (int waited = 0; AreaInWindowUnits() != place && waited < Patience; ++waited) {
        SDL_Delay(1);
        SDL_PumpEvents();
    }
    return AreaInWindowUnits() == place;
}

void SdlWindow::SetFullScreen(bool fullScreen) {
    settled_ = framed_;
    covered_ = fullScreen ? Area{} : AreaInWindowUnits();
    if (coversByHand_ || IsWithoutWindowManager(window_)) {
        coversByHand_ = fullScreen;
        if (fullScreen) {
            CoverWholeMonitor();
        } else {
            SDL_SetWindowSize(window_, framed_.width, framed_.height);
            SDL_SetWindowPosition(window_, framed_.x, framed_.y);
        }
    } else if (SetFullScreenOnX11(window_, fullScreen)) {
        WaitForWindowState(&StateOnDesktop::fullScreen, fullScreen, AreaInWindowUnits());
    } else {
        SDL_SetWindowFullscreen(window_, fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    }
    UpdateFromDesktop();
}

/// Waits until the window manager has applied the new state, because the caller needs the new size. If that
/// takes too long, a size event follows later.
void SdlWindow::WaitForWindowState(bool StateOnDesktop::*state, bool wanted, const Area& before) {
    constexpr int ForState = 250, ForSize = 50; // milliseconds to wait for the new state and for the new size
    const bool isShown = !IsHidden();
    for (int waited = 0; isShown && waited < ForState; ++waited) {
        if (ReadWindowState().*state == wanted && (AreaInWindowUnits() != before || waited > ForSize)) break;
        SDL_Delay(1);
        SDL_PumpEvents();
    }
}

void SdlWindow::CoverWholeMonitor() {
    const Area whole = desktop_.MonitorOf(ToLogicalArea(framed_)).area;
    const double scale = desktop_.WindowUnitsPerPixel();
    SDL_SetWindowPosition(window_, Units(whole.x, scale), Units(whole.y, scale));
    SDL_SetWindowSize(window_, Units(whole.width, scale), Units(whole.height, scale));
}

void SdlWindow::AdaptFullScreenToMonitor() {
    if (!IsFullScreen()) return;
    const double scale = desktop_.WindowUnitsPerPixel();
    const Area room = desktop_.MonitorOf(ToLogicalArea(framed_)).room;
    framed_.x =
        std::max(std::min(framed_.x, Units(room.Right(), scale) - framed_.width), Units(room.x, scale));
    framed_.y =
        std::max(std::min(framed_.y, Units(room.Bottom(), scale) - framed_.height), Units(room.y, scale));
    if (coversByHand_) CoverWholeMonitor();
}

StateOnDesktop SdlWindow::ReadWindowState() const {
    if (coversByHand_) return {.fullScreen = true};
    const Uint32 flags = SDL_GetWindowFlags(window_);
    return StateOnX11(window_).value_or(StateOnDesktop{.fullScreen = (flags & SDL_WINDOW_FULLSCREEN) != 0,
                                                       .maximised = (flags & SDL_WINDOW_MAXIMIZED) != 0});
}

bool SdlWindow::UpdateFromDesktop() {
    const StateOnDesktop before = std::exchange(state_, ReadWindowState());
    StoreNormalWindowArea();
    return state_ != before;
}

void SdlWindow::StoreNormalWindowArea() {
    // Time for which a window must keep a new size before this counts as its normal size. Some window
    // managers enlarge a window shortly before they report that it is maximised or in full screen.
    constexpr Uint64 Settling = 500; // milliseconds
    const Uint64 now = SDL_GetTicks64();
    const bool isSettled = now - framedAt_ > Settling;
    if (AreaInWindowUnits() != covered_) covered_ = {};
    if (state_.fullScreen || state_.maximised) {
        if (!isSettled) framed_ = settled_;
    } else if (AreaInWindowUnits() != framed_ && covered_.IsEmpty()) {
        if (isSettled) settled_ = framed_;
        framed_ = AreaInWindowUnits();
        framedAt_ = now;
    }
}

void SdlWindow::SetPointerPosition(Point position) {
    const SDL_FRect pixel = ToWindowArea({position.x, position.y, 1, 1});
    SDL_WarpMouseInWindow(window_, static_cast<int>(pixel.x + pixel.w / 2),
                          static_cast<int>(pixel.y + pixel.h / 2));
}

void SdlWindow::SetTextInputArea(const Area& area) {
    if (area == std::exchange(textArea_, area)) return;
    desktop_.UseInputMethod(!area.IsEmpty());
    if (area.IsEmpty()) return;
    const SDL_FRect place = ToWindowArea(area);
    const SDL_Rect rect{static_cast<int>(place.x), static_cast<int>(place.y), static_cast<int>(place.w),
                        static_cast<int>(place.h)};
    SDL_SetTextInputRect(&rect);
}

/// Converts an area of the picture, in pixels, into SDL's window units.
SDL_FRect SdlWindow::ToWindowArea(const Area& area) const {
    int width, height;
    SDL_GetWindowSize(window_, &width, &height);
    const SDL_FRect picture = PictureArea({width, height});
    const Area client = ClientArea();
    const float scaleX = picture.w / client.width, scaleY = picture.h / client.height;
    return {picture.x + area.x * scaleX, picture.y + area.y * scaleY, area.width * scaleX,
            area.height * scaleY};
}

SDL_FRect SdlWindow::PictureArea(Size whole) const {
    const float width = static_cast<float>(whole.width), height = static_cast<float>(whole.height);
    if (!picture_) {
        int unitsWide, unitsHigh;
        SDL_GetWindowSize(window_, &unitsWide, &unitsHigh);
        const Area client = ClientArea();
        const double scale = desktop_.WindowUnitsPerPixel();
        return {0, 0, static_cast<float>(client.width * scale * whole.width / unitsWide),
                static_cast<float>(client.height * scale * whole.height / unitsHigh)};
    }
    float fit = std::min(width / picture_->width, height / picture_->height);
    // Round the factor down to a whole number if the picture then still nearly fills the monitor. All pixels
    // of the picture then have the same size on the screen.
    if (const float even = std::floor(fit); even >= 1 && fit - even < 0.02f) fit = even;
    const float pictureWidth = std::round(picture_->width * fit),
                pictureHeight = std::round(picture_->height * fit);
    return {std::floor((width - pictureWidth) / 2), std::floor((height - pictureHeight) / 2), pictureWidth,
            pictureHeight};
}

Point SdlWindow::ToLogical(int x, int y) const {
    int width, height;
    SDL_GetWindowSize(window_, &width, &height);
    const SDL_FRect picture = PictureArea({width, height});
    const Area client = ClientArea();
    return {std::clamp(static_cast<int>(std::floor((x - picture.x) * client.width / picture.w)), 0,
                       std::max(0, client.width - 1)),
            std::clamp(static_cast<int>(std::floor((y - picture.y) * client.height / picture.h)), 0,
                       std::max(0, client.height - 1))};
}

void SdlWindow::DestroyTextures() {
    for (SDL_Texture* half : std::exchange(halves_, {})) SDL_DestroyTexture(half);
    if (texture_) SDL_DestroyTexture(std::exchange(texture_, nullptr));
}

bool SdlWindow::MakeTexture(Size size) {
    DestroyTextures();
    texture_ = SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_RGB888, SDL_TEXTUREACCESS_STREAMING, size.width,
                                 size.height);
    textureSize_ = texture_ ? size : Size{};
    textureClient_ = {ClientArea().width, ClientArea().height};
    shownSize_ = {};
    if (!texture_) return false;
    SDL_SetTextureBlendMode(texture_, SDL_BLENDMODE_NONE);
    const std::vector<uint32_t> black(static_cast<size_t>(size.width) * size.height);
    SDL_UpdateTexture(texture_, nullptr, black.data(), size.width * 4);
    return true;
}

void SdlWindow::RedrawLostPicture() {
    DestroyTextures();
    textureSize_ = {};
    Invalidate({0, 0, ClientArea().width, ClientArea().height});
}

bool SdlWindow::ShowFrameArea(const Frame& frame, const Area& source, Point target) {
    const Area client = ClientArea();
    return ShowFrame(frame, source, target, {client.width, client.height});
}

Size SdlWindow::SizeInRealPixels() const {
    Size output;
    SDL_GetRendererOutputSize(renderer_, &output.width, &output.height);
    const SDL_FRect area = PictureArea(output);
    return {static_cast<int>(std::lround(area.w)), static_cast<int>(std::lround(area.h))};
}

Size SdlWindow::MonitorResolution() const {
    int units, pixels;
    SDL_GetWindowSize(window_, &units, nullptr);
    SDL_GetRendererOutputSize(renderer_, &pixels, nullptr);
    const double scale = desktop_.WindowUnitsPerPixel() * pixels / units;
    const Area monitor = desktop_.MonitorOf(OuterArea()).area;
    return {Units(monitor.width, scale), Units(monitor.height, scale)};
}

bool SdlWindow::ShowFullResolutionPicture(const Frame& whole) {
    return ShowFrame(whole, {0, 0, whole.width, whole.height}, {}, {whole.width, whole.height});
}

bool SdlWindow::ShowFrame(const Frame& frame, const Area& source, Point target, Size size) {
    const Area client = ClientArea();
    if (size.width <= 0 || size.height <= 0) return true;
    const bool isMade = textureSize_ == size && textureClient_ == Size{client.width, client.height};
    if (!isMade && !MakeTexture(size)) return false;

    const Area from = source.Intersected({0, 0, frame.width, frame.height});
    const Point shift{target.x - source.x, target.y - source.y};
    const Area part = Area{from.x + shift.x, from.y + shift.y, from.width, from.height}.Intersected(
        {0, 0, size.width, size.height});
    const Area to = ChangedPart(frame, shift, part);
    if (!to.IsEmpty()) {
        const SDL_Rect rect{to.x, to.y, to.width, to.height};
        const int x = to.x - shift.x, y = to.y - shift.y;
        if (frame.layout == PixelLayout{}) {
            SDL_UpdateTexture(texture_, &rect, frame.pixels + static_cast<ptrdiff_t>(y) * frame.pitch + x * 4,
                              frame.pitch);
        } else {
            converted_.resize(static_cast<size_t>(to.width) * to.height);
            for (int row = 0; row < to.height; ++row)
                ReadPixels(frame, x, y + row, to.width, &converted_[static_cast<size_t>(row) * to.width]);
            SDL_UpdateTexture(texture_, &rect, converted_.data(), to.width * 4);
        }
    }
    if (!ShowChangedPart(to)) ShowStoredPicture();
    return true;
}

Area SdlWindow::ChangedPart(const Frame& frame, Point shift, const Area& part) const {
    void* stored = nullptr;
    int pitch = 0;
    // Only the software renderer returns the stored pixels when a texture is locked.
    if (!inMemory_ || frame.layout != PixelLayout{} ||
        SDL_LockTexture(texture_, nullptr, &stored, &pitch) != 0)
        return part;
    const auto differs = [&](int y, int left, int right) {
        const auto* before =
            static_cast<const uint8_t*>(stored) + static_cast<ptrdiff_t>(y) * pitch + left * 4;
        const auto* now =
            frame.pixels + static_cast<ptrdiff_t>(y - shift.y) * frame.pitch + (left - shift.x) * 4;
        return std::memcmp(before, now, static_cast<size_t>(right - left) * 4) != 0;
    };
    int top = part.y, bottom = part.Bottom();
    while (top < bottom && !differs(top, part.x, part.Right())) ++top;
    while (top < bottom && !differs(bottom - 1, part.x, part.Right())) --bottom;
    // Use multiples of 8 pixels, because SDL copies aligned rows faster.
    int left = part.Right(), right = part.x;
    for (int y = top; y < bottom; ++y) {
        while (differs(y, part.x, left)) left = std::max((left - 1) & ~7, part.x);
        while (differs(y, right, part.Right())) right = std::min((right + 8) & ~7, part.Right());
    }
    SDL_UnlockTexture(texture_);
    return {left, top, right - left, bottom - top};
}

SDL_FRect SdlWindow::AreaOfShownPicture(Size output) const {
    SDL_FRect area = PictureArea(output);
    // After the window was resized, the stored picture still has the old size. Show it at its old scale until
    // the next frame arrives.
    const Area client = ClientArea();
    area.w = area.w * textureClient_.width / client.width;
    area.h = area.h * textureClient_.height / client.height;
    return area;
}

// Scaling mixes only two by two pixels. If a picture were reduced to less than half its size in one step,
// thin lines and parts of letters would be lost. So this function halves the picture repeatedly.
SDL_Texture* SdlWindow::HalvedPictureFor(const SDL_FRect& area, Size& size) {
    SDL_Texture* picture = texture_;
    if (area.w < 1 || area.h < 1) return picture;
    for (size_t i = 0; size.width > 2 * area.w && size.height > 2 * area.h; ++i) {
        const Size half{(size.width + 1) / 2, (size.height + 1) / 2};
        if (i == halves_.size()) {
            SDL_Texture* made = SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_RGB888, SDL_TEXTUREACCESS_TARGET,
                                                  half.width, half.height);
            if (!made) break;
            SDL_SetTextureBlendMode(made, SDL_BLENDMODE_NONE);
            halves_.push_back(made);
        }
        if (SDL_SetRenderTarget(renderer_, halves_[i]) != 0) break;
        SDL_SetTextureScaleMode(picture, SDL_ScaleModeLinear);
        SDL_RenderCopy(renderer_, picture, nullptr, nullptr);
        picture = halves_[i];
        size = half;
    }
    SDL_SetRenderTarget(renderer_, nullptr);
    return picture;
}

// SDL's software renderer is slow if an enlarged picture does not fit into the window, because it first
// enlarges the whole picture into new memory. So this function copies the part that fits, and then the last
// row and the last column, which are cut off at the edge of the window.
void SdlWindow::DrawPictureLargerThanWindow(SDL_Texture* picture, Size size, const SDL_FRect& area) {
    const int scale = static_cast<int>(std::lround(area.w / size.width));
    const int columns = std::min(size.width, (shownSize_.width - static_cast<int>(area.x)) / scale);
    const int rows = std::min(size.height, (shownSize_.height - static_cast<int>(area.y)) / scale);
    const SDL_Rect parts[] = {{0, 0, columns, rows},
                              {0, rows, size.width, size.height - rows},
                              {columns, 0, size.width - columns, rows}};
    for (const SDL_Rect& part : parts) {
        const SDL_FRect target{area.x + part.x * scale, area.y + part.y * scale,
                               static_cast<float>(part.w * scale), static_cast<float>(part.h * scale)};
        SDL_RenderCopyF(renderer_, picture, &part, &target);
    }
}

void SdlWindow::ShowStoredPicture() {
    SDL_GetRendererOutputSize(renderer_, &shownSize_.width, &shownSize_.height);
    const SDL_FRect area = texture_ ? AreaOfShownPicture(shownSize_) : SDL_FRect{};
    Size size = textureSize_;
    SDL_Texture* picture = texture_ ? HalvedPictureFor(area, size) : nullptr;
    // Always draw the whole picture, because the contents of the drawing buffer are undefined after each call
    // of SDL_RenderPresent.
    SDL_SetRenderDrawColor(renderer_, 0, 0, 0, 255);
    SDL_RenderClear(renderer_);
    if (picture) {
        const float scale = area.w / size.width;
        const bool whole = std::fabs(scale - std::round(scale)) < 0.001f;
        SDL_SetTextureScaleMode(picture, whole ? SDL_ScaleModeNearest : SDL_ScaleModeLinear);
        if (whole && (area.w > shownSize_.width || area.h > shownSize_.height))
            DrawPictureLargerThanWindow(picture, size, area);
        else
            SDL_RenderCopyF(renderer_, picture, nullptr, &area);
    }
    SDL_RenderPresent(renderer_);
    CountQuickFrames();
}

bool SdlWindow::ShowChangedPart(const Area& part) {
    Size output;
    if (!inMemory_ || SDL_GetRendererOutputSize(renderer_, &output.width, &output.height) != 0 ||
        output != shownSize_)
        return false;
    if (part.IsEmpty()) return true;
    const SDL_FRect area = AreaOfShownPicture(output);
    if (area.w != textureSize_.width || area.h != textureSize_.height) return false;
    const SDL_Rect from{part.x, part.y, part.width, part.height};
    const SDL_Rect to{part.x + static_cast<int>(area.x), part.y + static_cast<int>(area.y), part.width,
                      part.height};
    return SDL_RenderCopy(renderer_, texture_, &from, &to) == 0 && SDL_RenderFlush(renderer_) == 0 &&
           SDL_UpdateWindowSurfaceRects(window_, &to, 1) == 0;
}

void SdlWindow::CountQuickFrames() {
    const Uint64 now = SDL_GetPerformanceCounter();
    // Refreshes per second of the fastest monitors. If a frame takes less time than one refresh, the driver
    // has not waited for the monitor.
    constexpr Uint64 FastestDisplay = 360;
    const bool quick = now - std::exchange(lastFrame_, now) < SDL_GetPerformanceFrequency() / FastestDisplay;
    if (quickFrames_ < MostQuickFrames) quickFrames_ = quick ? quickFrames_ + 1 : 0;
}

} // namespace ambrel::platform
