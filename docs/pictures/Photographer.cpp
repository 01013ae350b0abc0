#include "docs/pictures/Photographer.h"

#include "editor/scene/Storyboard.h"
#include "engine/display/Bitmap.h"
#include "platform/Paths.h"

#include <algorithm>
#include <chrono>
#include <thread>

namespace ambrel {

namespace {

/// Largest number of passes of the main loop. If it is exceeded, the editor is waiting for an answer that
/// nobody gives.
constexpr int Patience = 20000;

/// Returns the visible objects on the screen, from back to front.
std::vector<const GObject*> VisibleObjects() {
    const auto& all = vscreen.GetScreen()->GetChildren();
    std::vector<const GObject*> visible;
    std::ranges::copy_if(all, std::back_inserter(visible), &GObject::IsVisible);
    return visible;
}

} // namespace

Photographer::Photographer(std::string folder) : ScriptedEditor({1160, 920}), folder_(std::move(folder)) {}

Photographer::~Photographer() {
    app.reset();
}

void Photographer::Begin(const WString& file) {
    Start(file);
    SetClientHandler(this);
    WaitUntilDrawn();
}

void Photographer::Open(const WString& file) {
    editor().SetPresentationModified(false);
    editor().requests.load = file;
    // Move the mouse pointer to the upper left corner, so that the canvas moves below the tool bars.
    desktop.Script(platform::Event::Pointer(platform::EventKind::PointerMove, {5, 5}));
    WaitUntilDrawn();
}

Actor& Photographer::Select(const char16_t* name) {
    Actor* actor = editor().currentChapter->FindActorByName(name);
    if (!actor) throw std::runtime_error("no actor " + WString(name).ToUtf8());
    editor().selection->EditActor(actor);
    Pass();
    return *actor;
}

bool Photographer::RunMainLoopPass() {
    if (look_) look_();
    if (++passes_ > Patience) throw std::runtime_error("the editor waits for an answer");
    return static_cast<ClientHandler&>(*app).RunMainLoopPass();
}

void Photographer::WaitUntilDrawn() {
    Pass(60);
    // Another thread loads the photographs of the scenes, so wait until all thumbnails are complete.
    const auto lacksPicture = [this](const auto& scene) {
        return !editor().storyboard->FindOrCreateThumbnail(scene.get())->IsPictureUpToDate();
    };
    // Limit the waiting time, so that an error cannot block the build forever.
    constexpr int MostWaits = 10000;
    for (int i = 0; i < MostWaits && editor().viewMode == ViewMode::Storyboard &&
                    std::ranges::any_of(editor().presentation->Scenes(), lacksPicture);
         ++i) {
        Pass(1);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

void Photographer::Take(const std::string& name, Rect area) {
    WaitUntilDrawn();
    const platform::Snapshot window = desktop.PictureOf(*desktop.MainWindow());
    if (IsUnset(area.width)) area = {0, 0, double(window.width), double(window.height)};
    Bitmap picture;
    picture.Create({.width = int(area.width), .height = int(area.height), .depth = 24});
    if (const BitmapLock lock(picture); lock)
        for (int y = 0; y < picture.GetHeight(); ++y)
            for (int x = 0; x < picture.GetWidth(); ++x)
                picture.SetPixel(x, y, window.At(int(area.x) + x, int(area.y) + y));
    WString file = platform::StoredPath(folder_ + "/" + name + ".png");
    if (!picture.Save(file)) throw std::runtime_error("cannot write " + file.ToUtf8());
}

void Photographer::PhotographDuring(const std::string& name, const std::function<void()>& work) {
    constexpr int settled = 12;
    WaitUntilDrawn();
    const std::vector<const GObject*> before = VisibleObjects();
    int passes = 0;
    look_ = [&] {
        if (++passes != settled) return;
        const std::vector<const GObject*> now = VisibleObjects();
        // The first new object is the menu or window that has opened. A text cursor may be in front of it.
        const auto opened = std::ranges::find_if(
            now, [&](const GObject* object) { return std::ranges::find(before, object) == before.end(); });
        if (opened == now.end()) throw std::runtime_error("nothing has opened");
        Take(name, (*opened)->AreaInTargetBitmap());
        Type(platform::key::Escape);
    };
    work();
    while (passes < settled) Pass(1);
    Pass();
    look_ = nullptr;
}

} // namespace ambrel
