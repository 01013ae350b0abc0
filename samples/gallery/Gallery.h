#pragma once

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"

#include <functional>
#include <string>
#include <vector>

namespace ambrel {

class Gallery;

/// One screen full of controls. A page is a small file in pages/ that defines one of these.
struct GalleryPage {
    GalleryPage(const char* name, void (*fill)(Gallery&));

    std::string name; ///< pages stand in the order of their names
    void (*fill)(Gallery&);
};

/// Shows every control in every state, a page at a time. Page Up and Page Down turn the pages, whatever has
/// the keyboard.
class Gallery : public ClientHandler {
public:
    static constexpr int Width = 800, Height = 600;

    Gallery();
    ~Gallery() override;

    /// Creates a control that lives as long as the page, in one of the states that it takes under the mouse.
    template <class T>
    T& Add(const TagList& tags, int state = STATE_NORMAL, GObject* parent = nullptr) {
        GuiPtr<T> object = NewObject<T>(parent ? parent : ground_.get(), tags);
        T& control = *object;
        if (state == STATE_DISABLED)
            control.Disable();
        else
            control.SetState(state);
        objects_.push_back(std::move(object));
        return control;
    }
    void AddLabel(double x, double y, const WString& text);
    /// Puts the mouse there in the next pass, also while something waits for the user.
    static void PointAt(int x, int y);
    /// Runs when the page is on the screen, for things that wait for the user.
    void WhenShown(std::function<void()> action);
    /// For what the page has made besides Add.
    void WhenLeft(std::function<void()> action) { leave_ = std::move(action); }

    /// Lets the user turn the pages until he closes the window.
    void Run();
    static size_t PageCount();
    size_t PageNumber() const { return page_; }
    /// Saves a picture of every page, "name.png", and answers their number.
    int Photograph(const std::string& folder);

    bool ClientPass() override;

private:
    void ShowPage(size_t number);
    void LeavePage();
    void TurnPage();
    void HearKeys();
    void TakePicture();
    static void KeyHook(GObject* object, GObject* sender, int message, MessParam key, MessParam,
                        void* gallery);

    GuiPtr<> ground_;
    std::vector<GuiPtr<>> objects_;
    std::function<void()> leave_;
    std::string folder_;
    size_t page_ = 0;
    int turn_ = 0;   ///< 1 for the next page, -1 for the one before
    int depth_ = 0;  ///< of passes: a page may wait for an answer
    int passes_ = 0; ///< since the page was shown
};

} // namespace ambrel
