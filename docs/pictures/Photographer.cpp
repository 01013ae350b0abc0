#include "docs/pictures/Photographer.h"

#include "editor/scene/storyboard/Storyboard.h"
#include "engine/display/Bitmap.h"
#include "engine/display/text/TextLayout.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <thread>

namespace ambrel {

namespace {

/// Maximum number of passes of the main loop. If there are more, the editor is probably waiting for an answer
/// that nobody gives.
constexpr int Patience = 20000;

/// Returns all visible objects from back to front.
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
    // Move the mouse out of the scene, because objects under the mouse may look different.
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
    // True if the small picture of a scene is not ready. Its photographs are loaded in another thread, and
    // the loop below waits for them.
    const auto lacksPicture = [this](const auto& scene) {
        return !editor().storyboard->FindOrCreateThumbnail(scene.get())->IsPictureUpToDate();
    };
    constexpr int MostWaits = 10000; // give up at some time, because waiting forever would block the build
    for (int i = 0; i < MostWaits && editor().viewMode == ViewMode::Storyboard &&
                    std::ranges::any_of(editor().presentation->Scenes(), lacksPicture);
         ++i) {
        Pass(1);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

Bitmap& Photographer::Photograph(Bitmap& picture, Rect area) {
    WaitUntilDrawn();
    const platform::Snapshot window = desktop.PictureOf(*desktop.MainWindow());
    if (IsUnset(area.width)) area = {0, 0, double(window.width), double(window.height)};
    picture.Create({.width = int(area.width), .height = int(area.height), .depth = 24});
    if (const BitmapLock lock(picture); lock)
        for (int y = 0; y < picture.GetHeight(); ++y)
            for (int x = 0; x < picture.GetWidth(); ++x)
                picture.SetPixel(x, y, window.At(int(area.x) + x, int(area.y) + y));
    return picture;
}

void Photographer::Write(const std::string& name, const Bitmap& picture) const {
    WString file = platform::StoredPath(folder_ + "/" + name + ".png");
    if (!picture.Save(file)) throw std::runtime_error("cannot write " + file.ToUtf8());
}

void Photographer::Take(const std::string& name, Rect area) {
    Bitmap picture;
    Write(name, Photograph(picture, area));
}

void Photographer::TakeWithNames(const std::string& name, const Rect& part,
                                 const std::vector<NamedArea>& areas) {
    constexpr int FontSize = 11, Border = 2, Padding = 8, Margin = 110;
    const Colour frame(255, 200, 69);
    const WString face = "Tahoma";
    Bitmap window, picture;
    Photograph(window, part);
    picture.Create({.width = int(part.width) + Margin, .height = int(part.height), .depth = 24});
    picture.FillRect({0, 0, Margin, part.height}, Colour(255, 255, 255));
    picture.Blit(window, {}, Rect(Margin, 0, part.width, part.height));
    for (const auto& [caption, area, nameX] : areas) {
        const double x = area.x - part.x + Margin, y = area.y - part.y;
        for (const Rect& edge :
             {Rect(x, y, area.width, Border), Rect(x, y + area.height - Border, area.width, Border),
              Rect(x, y, Border, area.height), Rect(x + area.width - Border, y, Border, area.height)})
            picture.FillRect(edge, frame);
        const WString text = WString("|C101828|B") + caption;
        int width = 0, height = 0;
        MeasureFormattedText(text, width, height, face, FontSize);
        const double left = nameX - part.x + Margin, top = std::round(y + (area.height - height) / 2);
        picture.FillRect(Rect(left, top - 1, width + 2 * Padding, height + 2), frame);
        picture.Text(int(left) + Padding, int(top), text, face, FontSize);
    }
    Write(name, picture);
}

void Photographer::PhotographDuring(const std::string& name, const std::function<void()>& work) {
    constexpr int settled = 12;
    WaitUntilDrawn();
    const std::vector<const GObject*> before = VisibleObjects();
    int passes = 0;
    look_ = [&] {
        if (++passes != settled) return;
        const std::vector<const GObject*> now = VisibleObjects();
        // Find the new window: the first object that was not visible before. Other new objects, e.g. the
        // caret of a text field, are in front of it.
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
