#include "engine/gui/base/GObject.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "engine/host/Notifier.h"
#include "engine/host/Permission.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/MediaFolder.h"
#include "engine/presentation/PlaySession.h"

#include <exception>

namespace ambrel {

namespace {

/// Takes a playing scene off the screen, stops its clock, and brings both back.
class SceneAside {
public:
    explicit SceneAside(PlaySession* session) : session_(session) {
        if (!session_) {
            return;
        }
        session_->Suspend();
        for (const Actor* actor : session_->CurrentScene()->Actors()) {
            for (const auto& step : actor->Steps()) Hide(step->GetObject());
        }
        Hide(session_->CurrentScene()->Drawing());
    }
    ~SceneAside() {
        if (!session_) {
            return;
        }
        session_->TakeScreenBack();
        for (const GuiRef<>& object : hidden_) {
            if (object) object->Show();
        }
        session_->Resume();
    }
    SceneAside(const SceneAside&) = delete;
    SceneAside& operator=(const SceneAside&) = delete;

private:
    void Hide(GObject* object) {
        if (!object || !object->IsVisible()) return;
        object->Hide();
        hidden_.push_back(object);
    }

    PlaySession* session_;
    std::vector<GuiRef<>> hidden_;
};

/// One that has moved with the playing presentation lies beside it, and may have been packed meanwhile.
WString FindPresentation(const WString& name, const Vision& playing) {
    if (FileExists(name)) {
        return name;
    }
    const WString beside = playing.HomeFolder() + GetPathFileName(name);
    for (const WString& found : {beside, GetPathWithoutExtension(beside) + ".vzp"}) {
        if (FileExists(found)) return found;
    }
    return name;
}

} // namespace

void LoadAndPlayPres(const WString& fileName, bool endThis, bool showProgress) {
    // A presentation may play itself, but not until the program's stack is full.
    constexpr int DeepestNesting = 16;
    WString name = fileName;
    PlaySession* outer = PlaySession::Current();
    if (name.IsEmpty() || (outer && (!outer->CurrentScene() || outer->Depth() >= DeepestNesting))) {
        return;
    }
    if (outer) {
        name = FindPresentation(name, outer->presentation);
    }
    if (!FileExists(name)) {
        Notifier::Current().Tell("Play Presentation", "\"" + GetPathFileName(name) + "\" cannot be found.");
        return;
    }
    const WString file = WholePath(name); // loading changes the current folder
    const MediaFolder folder;
    const SceneAside aside(outer);
    try {
        Vision presentation;
        presentation.Load(name, showProgress);
        const ActingPresentation acting(file, presentation.OwnFile(u""));
        if (presentation.Play() && endThis && outer) {
            outer->state.events |= play::Stop;
        }
    } catch (const std::exception& error) {
        LogPrintfLn("failed to load external presentation %s: %s", ShownFileName(name), error.what());
    }
}

} // namespace ambrel
