#include "docs/pictures/Photographer.h"

#include "engine/display/Bitmap.h"
#include "platform/Paths.h"

#include <algorithm>

namespace ambrel {

namespace {

/// The whole session takes fewer passes, unless it waits for an answer that nobody gives.
constexpr int Patience = 20000;

/// Around everything that differs.
Rect ChangedArea(const platform::Snapshot& before, const platform::Snapshot& now) {
    int left = now.width, top = now.height, right = 0, bottom = 0;
    for (int y = 0; y < now.height; ++y) {
        for (int x = 0; x < now.width; ++x) {
            if (before.At(x, y) == now.At(x, y)) continue;
            left = std::min(left, x), right = std::max(right, x);
            top = std::min(top, y), bottom = std::max(bottom, y);
        }
    }
    if (left > right) throw std::runtime_error("nothing has opened");
    return {double(left), double(top), right - left + 1.0, bottom - top + 1.0};
}

} // namespace

Photographer::Photographer(std::string folder) : ScriptedEditor({1160, 920}), folder_(std::move(folder)) {}

Photographer::~Photographer() {
    app.reset();
}

void Photographer::Begin(const WString& file) {
    Start(file);
    SetClientHandler(this);
    Settle();
}

void Photographer::Open(const WString& file) {
    editor().SetPresentationModified(false);
    editor().requests.load = file;
    // Where the scene makes room for the bars.
    desktop.Script(platform::Event::Pointer(platform::EventKind::PointerMove, {5, 5}));
    Settle();
}

Actor& Photographer::Select(const char16_t* name) {
    Actor* actor = editor().currentChapter->FindActorByName(name);
    if (!actor) throw std::runtime_error("no actor " + WString(name).ToUtf8());
    editor().selection->EditActor(actor);
    Pass();
    return *actor;
}

bool Photographer::ClientPass() {
    if (look_) look_();
    if (++passes_ > Patience) throw std::runtime_error("the editor waits for an answer");
    return static_cast<ClientHandler&>(*app).ClientPass();
}

void Photographer::Take(const std::string& name, Rect area) {
    Settle();
    const Bitmap& screen = *vscreen.GetScreenBitmap();
    if (IsUnset(area.width)) area = {0, 0, double(screen.GetWidth()), double(screen.GetHeight())};
    Bitmap picture;
    picture.Create({.width = int(area.width), .height = int(area.height), .depth = 24});
    picture.CopyConverted(screen, area, {0, 0, area.width, area.height});
    WString file = platform::StoredPath(folder_ + "/" + name + ".png");
    if (!picture.Save(file)) throw std::runtime_error("cannot write " + file.ToUtf8());
}

void Photographer::TakeWhile(const std::string& name, const std::function<void()>& work) {
    constexpr int settled = 12;
    Settle();
    const platform::Snapshot before = desktop.PictureOf(*desktop.MainWindow());
    int passes = 0;
    look_ = [&] {
        if (++passes != settled) return;
        Take(name, ChangedArea(before, desktop.PictureOf(*desktop.MainWindow())));
        Type(platform::key::Escape);
    };
    work();
    while (passes < settled) Pass(1);
    Pass();
    look_ = nullptr;
}

} // namespace ambrel
