#include "samples/gallery/Gallery.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/BoxObject.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ToolTips.h"
#include "engine/gui/controls/menus/MenuObject.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/gui/graphic/TextObject.h"
#include "platform/desktop/ScriptedDesktop.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>
#include <utility>

namespace ambrel {

namespace {

const Colour GroundColour(21, 31, 51);

std::vector<const GalleryPage*>& Pages() {
    static std::vector<const GalleryPage*> pages;
    return pages;
}

} // namespace

GalleryPage::GalleryPage(const char* name, void (*fill)(Gallery&)) : name(name), fill(fill) {
    const auto after =
        std::ranges::find_if(Pages(), [&](const GalleryPage* page) { return page->name > this->name; });
    Pages().insert(after, this);
}

Gallery::Gallery() {
    Preferences().SetDefaults();
    vscreen.Initialise();
    VeltroTimer::StartGlobalTimer(60);
    DisplaySettings settings;
    settings.mode = ScreenMode::Windowed;
    settings.modeWidth = Width;
    settings.modeHeight = Height;
    Screen* screen = vscreen.OpenScreen(settings);
    if (!screen) throw std::runtime_error("no display");
    screen->Window()->SetTitle("Gallery");
    InitialiseControls();
    guiSettings.attended = true;
    VeltroGUI::SetCursor(pointer::Arrow);

    screen->SetFlags(FLAG_TAKESKEYS);
    screen->AddMessHandler(KeyHook, this);
    AddKeyHandler(screen);
    SetClientHandler(this);
}

Gallery::~Gallery() {
    SetClientHandler(nullptr);
    ClosePage();
    ground_.reset();
    ShutDownControls();
    DeleteAllQueuedObjects();
    vscreen.CloseAll();
    VeltroTimer::StopGlobalTimer();
}

void Gallery::AddLabel(double x, double y, const WString& text) {
    Add<TextObject>({tag::X(x), tag::Y(y), tag::Text(text), tag::ForeColour(185, 208, 240),
                     tag::Font(guiSettings.fontName, guiSettings.smallFontSize), tag::Dead(true)});
}

void Gallery::PointAt(int x, int y) {
    QueueDeferredCall([=] { HandleMouseInput(MSG_MOUSEMOVE, x - mouse.x, y - mouse.y); });
}

void Gallery::CallWhenShown(std::function<void()> action) {
    QueueDeferredCall(std::move(action));
}

void Gallery::ClosePage() {
    MenuObject::CloseAll();
    VeltroGUI::HideToolTip();
    if (leave_) std::exchange(leave_, nullptr)();
    objects_.clear();
}

void Gallery::ShowPage(size_t number) {
    ClosePage();
    page_ = number;
    passes_ = 0;
    ground_ = NewObject<BoxObject>(nullptr, {tag::X(0), tag::Y(0), tag::Width(Width), tag::Height(Height),
                                             tag::Z(depth::Scene), tag::ForeColour(GroundColour)});
    ground_->ClearFlags(FLAG_DEAD);
    const GalleryPage& page = *Pages()[number];
    Add<TextObject>({tag::X(24), tag::Y(16), tag::Text(page.name.c_str()), tag::ForeColour(255, 255, 255),
                     tag::Font(guiSettings.fontName, 14), tag::Dead(true)});
    page.fill(*this);
}

/// Shows the next or previous page. If a window of the current page waits for an answer, closes it by Escape
/// first.
void Gallery::TurnPage() {
    if (depth_ > 1) return SendKeyMessage(MSG_KEYUP, platform::key::Escape);
    const int count = static_cast<int>(Pages().size());
    ShowPage((static_cast<int>(page_) + std::exchange(turn_, 0) + count) % count);
}

/// Lets Page Up and Page Down turn pages, also while a control has the focus.
void Gallery::AddKeyHandlers() {
    for (GObject* object = GetKeyboardFocus(); object; object = object->GetParent())
        object->AddMessHandler(KeyHook, this);
}

void Gallery::KeyHook(GObject* object, GObject*, int message, MessParam key, MessParam, void* gallery) {
    const bool comesAgain = object != vscreen.GetScreen() && !object->WasHandled();
    if (message != MSG_KEYDOWN || comesAgain) return;
    if (key == platform::key::PageDown) static_cast<Gallery*>(gallery)->turn_ = 1;
    if (key == platform::key::PageUp) static_cast<Gallery*>(gallery)->turn_ = -1;
}

void Gallery::Run() {
    ShowPage(0);
    while (ProgramRunning) MainLoopPass();
}

int Gallery::SavePagePictures(const std::string& folder) {
    std::filesystem::create_directories(folder);
    folder_ = folder;
    for (size_t i = 0; i < Pages().size(); ++i) {
        ShowPage(i);
        while (passes_ >= 0) MainLoopPass();
    }
    return static_cast<int>(Pages().size());
}

size_t Gallery::PageCount() {
    return Pages().size();
}

bool Gallery::RunMainLoopPass() {
    ++depth_;
    DeleteQueuedObjects();
    RunDeferredCalls();
    AddKeyHandlers();
    if (turn_) TurnPage();
    --depth_;
    if (!folder_.empty() && passes_ >= 0) {
        constexpr int settled = 6;
        if (++passes_ == settled) SavePagePicture();
    }
    return !CloseRequested;
}

/// Saves a screenshot of the page. If a window waits for an answer, closes it by Escape afterwards.
void Gallery::SavePagePicture() {
    passes_ = -1;
    WString file = platform::StoredPath(folder_ + "/" + Pages()[page_]->name + ".png");
    if (!vscreen.GetScreenBitmap()->Save(file)) throw std::runtime_error("cannot write " + file.ToUtf8());
    SendKeyMessage(MSG_KEYUP, platform::key::Escape);
}

} // namespace ambrel
