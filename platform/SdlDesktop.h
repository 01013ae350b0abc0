#pragma once

#include "platform/Desktop.h"
#include "platform/SdlX11.h"

#include <SDL.h>

#include <deque>
#include <map>

namespace ambrel::platform {

class SdlClipboard;
class SdlWindow;

/// The back end on SDL2. SDL gets finished frames to show, and nothing else to do with pictures.
class SdlDesktop : public Desktop {
public:
    SdlDesktop();
    ~SdlDesktop() override;

    std::vector<Monitor> Monitors() override;
    std::unique_ptr<Window> OpenWindow(const WindowOptions& options) override;
    std::vector<Point> WindowCorners() override;
    bool NextEvent(Event& event) override;
    bool WaitForEvent(std::chrono::milliseconds atMost) override;
    Point PointerPosition() override;
    bool IsKeyDown(int key) override;
    void SetPointer(PointerShape shape) override;
    void SetPointer(int number, const Frame& picture, Point hotSpot, uint32_t transparent) override;
    void KeepAwake(bool awake) override;
    Clipboard& GetClipboard() override;
    Dialogs& GetDialogs() override { return *dialogs_; }
    std::string Name() const override;

    /// Window units for each logical pixel: 2 on an X11 desktop that asks for double size, 1 on Wayland,
    /// which scales by itself.
    double UnitsPerPixel() const { return unitsPerPixel_; }
    /// Without one, OpenGL would take ten times as long to show a picture as memory shared with the display.
    bool HasGraphicsCard() const { return hasCard_; }
    /// False where the renderer that was just made is OpenGL in software. That is only asked once.
    bool MayShowBy(SDL_Renderer* renderer);
    /// Without one, every press still brings what the keyboard itself types.
    void UseInputMethod(bool used);
    void Add(SdlWindow* window) { windows_.push_back(window); }
    void Remove(SdlWindow* window);
    void Post(Event event);
    /// The first window that is shown makes the program active, whether or not a window manager says so.
    void WindowShown(SdlWindow* window);
    /// A box of the desktop is open: windows show their picture again when uncovered, input is dropped.
    void KeepPainted() override;
    void Pump() override;
    /// Whether the user or the end of the session wants a box of the desktop closed. The user means no more
    /// than the box.
    bool TakeBoxClosing();

private:
    SdlWindow* Find(uint32_t id) const;
    void Translate(const SDL_Event& event);
    void TranslateWindowEvent(const SDL_WindowEvent& event);
    void TellSize(SdlWindow& window);
    void TranslateButton(const SDL_MouseButtonEvent& event);
    /// Whether it was held.
    bool LetGo(Uint8 button);
    void LetGoOfAllButtons();
    void TranslateWheel(const SDL_MouseWheelEvent& event);
    void TranslateKey(const SDL_KeyboardEvent& event);
    bool IsThirdLevel(const SDL_TextInputEvent& text) const;
    void TranslateText(const SDL_TextInputEvent& event);
    void TranslateDrop(const SDL_DropEvent& event);
    /// Joins it with the last waiting event where only the newest counts.
    void PostNewest(Event event);

    std::vector<SdlWindow*> windows_;
    struct Waiting {
        Event event;
        SDL_Keymod modifiers; ///< that were held when it happened
    };
    std::deque<Waiting> events_;
    int64_t time_ = 0;                     ///< of the newest event that was read
    SDL_Keymod modifiers_ = KMOD_NONE;     ///< after the newest key that was read
    SDL_Keymod heldModifiers_ = KMOD_NONE; ///< with the event that was handed out last
    std::map<int, SDL_Cursor*> shapes_;
    std::map<int, SDL_Cursor*> pictures_;
    std::vector<std::string> dropped_;
    std::unique_ptr<SdlClipboard> clipboard_;
    std::unique_ptr<Dialogs> dialogs_;
    double unitsPerPixel_ = 1;
    bool hasCard_ = true;
    bool isCardKnown_ = true;
    std::vector<int> systemKeys_;                   ///< held down
    std::vector<SDL_MouseButtonEvent> heldButtons_; ///< as they were pressed
    float wheel_ = 0;
    Event press_; ///< of the key whose text comes next
    bool inputMethod_ = true;
    bool active_ = false;
    bool toldOfEnd_ = false;
};

/// The key number that presentations store; 0 for keys that have none.
int KeyNumber(const SDL_Keysym& key);
/// The character that the key bears without modifiers; 0 where it bears none.
char16_t BaseCharacter(const SDL_Keysym& key);
SDL_Scancode ScancodeOf(int key);

} // namespace ambrel::platform
