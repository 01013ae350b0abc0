#pragma once

#include "platform/desktop/Desktop.h"
#include "platform/desktop/SdlX11.h"

#include <SDL.h>

#include <deque>
#include <map>

namespace ambrel::platform {

class SdlClipboard;
class SdlWindow;

/// The implementation with SDL2. All pictures are drawn by our own code; SDL only shows them.
class SdlDesktop : public Desktop {
public:
    SdlDesktop();
    ~SdlDesktop() override;

    std::vector<Monitor> Monitors() override;
    std::unique_ptr<Window> OpenWindow(const WindowOptions& options) override;
    std::vector<Point> AllWindowPositions() override;
    bool NextEvent(Event& event) override;
    bool WaitForEvent(std::chrono::milliseconds atMost) override;
    Point PointerPosition() override;
    bool IsKeyDown(int key) override;
    void SetPointer(PointerShape shape) override;
    void SetPointer(int number, const Frame& picture, Point hotSpot, uint32_t transparent) override;
    void KeepScreenOn(bool awake) override;
    Clipboard& GetClipboard() override;
    Dialogs& GetDialogs() override { return *dialogs_; }
    std::string Name() const override;

    /// Window units per logical pixel: 2 on an X11 desktop with double scaling, 1 on Wayland, which scales by
    /// itself.
    double WindowUnitsPerPixel() const { return unitsPerPixel_; }
    /// True if there is a graphics card. Without one, OpenGL is ten times as slow as showing pictures through
    /// shared memory.
    bool HasGraphicsCard() const { return hasCard_; }
    /// Returns false if `renderer` is OpenGL in software, which is too slow. The answer is cached.
    bool IsFastRenderer(SDL_Renderer* renderer);
    /// Enables or disables the input method, which is needed e.g. for Chinese text. Without it, each key
    /// types the character printed on it.
    void UseInputMethod(bool used);
    void Add(SdlWindow* window) { windows_.push_back(window); }
    void Remove(SdlWindow* window);
    void QueueEvent(Event event);
    /// Marks the program as active when its first window appears, because some window managers do not report
    /// it.
    void MarkProgramActive(SdlWindow* window);
    /// Called while a desktop message box is open. Redraws uncovered windows and discards input.
    void RedrawWhileWaiting() override;
    void RedrawWindows() override;
    /// Returns true if a desktop message box must close, because the user has closed the window or the
    /// session ends. Also discards the close event, so that only the box closes.
    bool MustCloseMessageBox();

private:
    SdlWindow* Find(uint32_t id) const;
    void Translate(const SDL_Event& event);
    void TranslateWindowEvent(const SDL_WindowEvent& event);
    void PostResizeEvent(SdlWindow& window);
    void TranslateMove(uint32_t window, int x, int y);
    void TranslateButton(const SDL_MouseButtonEvent& event);
    /// Removes a mouse button from the list of pressed buttons. Returns true if it was in the list.
    bool ReleaseButton(Uint8 button);
    void ReleaseAllButtons();
    void TranslateFinger(const SDL_TouchFingerEvent& event);
    void TranslateWheel(const SDL_MouseWheelEvent& event);
    void TranslateKey(const SDL_KeyboardEvent& event);
    bool IsAltGrCharacter(const SDL_TextInputEvent& text) const;
    void TranslateText(const SDL_TextInputEvent& event);
    void TypeText(const std::u16string& text, Uint32 window);
    void TypeUnfinishedText(const std::u16string& text, Uint32 window);
    void FinishText();
    void TranslateDrop(const SDL_DropEvent& event);
    /// Adds an event to the queue. If the last event in the queue is of the same kind, replaces that event.
    void QueueReplacingLast(Event event);

    std::vector<SdlWindow*> windows_;
    struct Waiting {
        Event event;
        SDL_Keymod modifiers; ///< modifier keys pressed at the time of the event
    };
    std::deque<Waiting> events_;
    int64_t time_ = 0;                 ///< time of the last event read from SDL, in milliseconds
    SDL_Keymod modifiers_ = KMOD_NONE; ///< modifier keys after the last key event read from SDL
    /// Modifier keys at the time of the last event returned by NextEvent.
    SDL_Keymod heldModifiers_ = KMOD_NONE;
    std::map<int, SDL_Cursor*> shapes_;
    std::map<int, SDL_Cursor*> pictures_;
    std::vector<std::string> dropped_;
    std::unique_ptr<SdlClipboard> clipboard_;
    std::unique_ptr<Dialogs> dialogs_;
    double unitsPerPixel_ = 1;
    bool hasCard_ = true;
    bool isCardKnown_ = true;
    std::vector<int> systemKeys_;                   ///< keys that were pressed together with Alt
    std::vector<SDL_MouseButtonEvent> heldButtons_; ///< pressed buttons, at the last position of the pointer
    SDL_MouseButtonEvent touch_{}; ///< press of the newest finger; `which` is the number of the finger
    float wheel_ = 0;
    Event press_; ///< last key event; the character that the key types arrives in the next event
    std::u16string unfinished_; ///< text in the text field that the input method may still change
    std::u16string finished_;   ///< text that the input method may report again; see FinishText()
    bool inputMethod_ = true;
    bool active_ = false;
    bool toldOfEnd_ = false;
};

/// Returns the key code that presentations store, or 0 if there is none.
int KeyNumber(const SDL_Keysym& key);
/// Returns the character that the key types without modifiers, or 0.
char16_t BaseCharacter(const SDL_Keysym& key);
SDL_Scancode ScancodeOf(int key);

} // namespace ambrel::platform
