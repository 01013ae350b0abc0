#include "docs/pictures/Photographer.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/controls/RequesterClass.h"
#include "platform/Paths.h"

namespace ambrel {

namespace {

/// Nobody is there to answer one.
void RefuseQuestions() {
    if (RequesterClass::OpenCount() > 0) throw std::runtime_error("the editor asks an unexpected question");
}

} // namespace

Photographer::Photographer(std::string folder) : ScriptedEditor({1120, 860}), folder_(std::move(folder)) {}

Photographer::~Photographer() {
    app.reset();
}

void Photographer::Begin(const WString& file) {
    Start(file);
    app->inEachPass = RefuseQuestions;
    Settle();
}

void Photographer::Open(const WString& file) {
    editor().requests.load = file;
    Settle();
}

void Photographer::Take(const std::string& name, Rect area) {
    Pass(6);
    const Bitmap& screen = *vscreen.GetScreenBitmap();
    if (IsUnset(area.width)) area = {0, 0, double(screen.GetWidth()), double(screen.GetHeight())};
    Bitmap picture;
    picture.Create({.width = int(area.width), .height = int(area.height), .depth = 24});
    picture.CopyConverted(screen, area, {0, 0, area.width, area.height});
    WString file = platform::StoredPath(folder_ + "/" + name + ".png");
    if (!picture.Save(file)) throw std::runtime_error("cannot write " + file.ToUtf8());
}

void Photographer::Take(const std::string& name, const GObject& object, double margin) {
    Take(name, {object.ScreenX() - margin, object.ScreenY() - margin, object.GetWidth() + 2 * margin,
                object.GetHeight() + 2 * margin});
}

void Photographer::TakeWhile(const std::string& name, const std::function<void()>& work, Rect area) {
    constexpr int settled = 8;
    int passes = 0;
    app->inEachPass = [&] {
        if (++passes != settled) return;
        Take(name, area);
        Type(platform::key::Escape);
    };
    work();
    while (passes < settled) Pass(1);
    app->inEachPass = RefuseQuestions;
    Pass();
}

Actor& Photographer::Select(const char16_t* name) {
    Actor* actor = editor().currentChapter->FindActorByName(name);
    if (!actor) throw std::runtime_error("no actor " + WString(name).ToUtf8());
    editor().selection->EditActor(actor);
    Pass();
    return *actor;
}

} // namespace ambrel
