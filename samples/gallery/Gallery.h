#pragma once

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"

#include <functional>
#include <string>
#include <vector>

namespace ambrel {

class Gallery;

/// A page with controls. Each file in pages/ defines one.
struct GalleryPage {
    GalleryPage(const char* name, void (*fill)(Gallery&));

    std::string name; ///< pages are sorted by name
    void (*fill)(Gallery&);
};

/// Shows all controls in all states, one page at a time. Page Up and Page Down turn the pages, whichever
/// control has the focus.
class Gallery : public ClientHandler {
public:
    static constexpr int Width = 800, Height = 600;

    Gallery();
    ~Gallery() override;

    /// Creates a control in one of its states. It is deleted when the page is closed.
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
    /// Moves the mouse pointer in the next pass of the main loop, also while a window waits for an answer.
    static void PointAt(int x, int y);
    /// Calls `action` when the page is visible. Used to open menus and windows.
    void CallWhenShown(std::function<void()> action);
    /// Calls `action` when the page is closed, to delete objects not created by Add.
    void CallWhenClosed(std::function<void()> action) { leave_ = std::move(action); }

    /// Shows the pages until the user closes the window.
    void Run();
    static size_t PageCount();
    size_t PageNumber() const { return page_; }
    /// Saves a screenshot of each page as "name.png" and returns the number of pages.
    int SavePagePictures(const std::string& folder);

    bool RunMainLoopPass() override;

private:
    void ShowPage(size_t number);
    void ClosePage();
    void TurnPage();
    void AddKeyHandlers();
    void SavePagePicture();
    static void KeyHook(GObject* object, GObject* sender, int message, MessParam key, MessParam,
                        void* gallery);

    GuiPtr<> ground_;
    std::vector<GuiPtr<>> objects_;
    std::function<void()> leave_;
    std::string folder_;
    size_t page_ = 0;
    int turn_ = 0;   ///< 1 for the next page, -1 for the previous one
    int depth_ = 0;  ///< running calls of RunMainLoopPass; more than 1 while a window waits for an answer
    int passes_ = 0; ///< passes of the main loop since the page was opened; -1 after its picture was saved
};

} // namespace ambrel
