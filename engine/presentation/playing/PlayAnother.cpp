#include "engine/actors/TextActor.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/host/files/FileContents.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/ShowMessageOnce.h"
#include "engine/host/settings/Permission.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/MediaFolder.h"
#include "engine/presentation/playing/PlaySession.h"

#include <exception>
#include <utility>

namespace ambrel {

namespace {

/// Hides a playing scene and stops its clock. The destructor shows the scene again and continues it.
class SceneAside {
public:
    explicit SceneAside(PlaySession* session) : session_(session) {
        if (!session_) {
            return;
        }
        session_->SuspendPlayback();
        for (const Actor* actor : session_->CurrentScene()->Actors()) {
            for (const auto& step : actor->Steps()) Hide(step->GetObject());
        }
        Hide(session_->CurrentScene()->Drawing());
    }
    ~SceneAside() {
        if (!session_) {
            return;
        }
        session_->RestoreScreen();
        for (const GuiRef<>& object : hidden_) {
            if (object) object->Show();
        }
        session_->Resume();
        if (session_->state.events & play::Leaving) SkipDisplayingFrame();
    }
    SceneAside(const SceneAside&) = delete;
    SceneAside& operator=(const SceneAside&) = delete;

private:
    void Hide(GObject* object) {
        if (!object || !object->IsVisible()) return;
        const TextActor* typed = session_->state.textEdit.actor;
        const bool isTyped = typed && typed->FirstObject() == object;
        // Call the function of the base class for a text that the viewer is editing, because
        // TextObject::Hide() would end editing.
        isTyped ? object->GObject::Hide() : object->Hide();
        hidden_.push_back(object);
    }

    PlaySession* session_;
    std::vector<GuiRef<>> hidden_;
};

} // namespace

void PlaySession::ReplacePresentationBy(std::unique_ptr<Vision> next, const WString& file, bool isChosen) {
    if (!next->CheckPassword()) return;
    PlaySession* place = this;
    for (PlaySession* caller = CallingSession(); caller; caller = caller->CallingSession())
        if (caller->wholePresentation_ && IsSameFile(caller->presentation.files.OpenedFile(), file))
            place = caller;
    state.events |= play::Stop;
    for (PlaySession* waiting = this; waiting != place;) {
        waiting = waiting->CallingSession();
        waiting->state.events |= play::Stop;
        waiting->isLeftBehind_ = true;
    }
    PlaySession& first = place->isFollowing_ ? *place->outer_ : *place;
    std::erase_if(first.following_,
                  [&](const Following& other) { return isChosen || IsSameFile(other.file, file); });
    first.following_.push_back({std::move(next), file});
}

bool PlaySession::WasPasswordEntered(const PresentationPassword& password) {
    const PlaySession* session = Current();
    while (session && session->presentation.password != password) session = session->outer_;
    return session;
}

void PlaySession::PlayReplacingPresentations() {
    // While a ModalLoop exists, released objects are deleted at once. Otherwise, the objects of ended
    // presentations would stay in memory until this loop ends.
    const ModalLoop loop;
    while (!following_.empty() && ProgramRunning) {
        const auto [next, file] = std::move(following_.back());
        following_.pop_back();
        const MediaFolder folder(next->files.Folder());
        const ActingPresentation acting(file, next->files.OpenedFolder(), next->files.DataFolder());
        PlaySession session(*next);
        session.isFollowing_ = true;
        session.Play(0, next->GetChapterCount() - 1);
    }
}

void PlaySession::Stop() {
    stopped_ = true;
    (isFollowing_ ? outer_ : this)->following_.clear();
    state.events |= play::Stop;
}

void LoadAndPlayPres(const WString& fileName, bool endThis, bool showProgress) {
    // Maximum number of presentations that may be waiting for another one to end. A presentation may play
    // itself, so without this limit, the program could crash with a stack overflow.
    constexpr int DeepestNesting = 16;
    PlaySession* outer = PlaySession::Current();
    if (fileName.IsEmpty() || (outer && (!outer->CurrentScene() || !outer->MayPlayAnotherPresentation()))) {
        return;
    }
    const WString name = outer ? outer->presentation.files.FindPresentation(fileName, true) : fileName;
    const WString shownName = "\"" + PathOrNameForDisplay(fileName) + "\"";
    if (!FileExists(name)) {
        ShowMessageOnce("Play Presentation", shownName + " cannot be found.");
        return;
    }
    const bool mustEnd = outer && (endThis || outer->state.events & play::Stop);
    // The new presentation cannot replace a single scene that the editor plays.
    const bool isReplaced = mustEnd && outer->IsPlayingWholePresentation();
    if (outer && !isReplaced && outer->Depth() >= DeepestNesting) {
        ShowMessageOnce("Play Presentation",
                        shownName +
                            " cannot be played: too many presentations are waiting for each other.\nTick "
                            "\"End This Pres.\" in the actions that play another presentation.");
        return;
    }
    // Make the file path absolute, because loading the presentation changes the current folder.
    const WString file = AbsolutePath(name);
    const MediaFolder folder;
    const SceneAside aside(outer);
    try {
        // Reload pictures whose files have changed since another presentation loaded them.
        VeltroGUI::reloadChangedImages();
        auto presentation = std::make_unique<Vision>();
        presentation->Load(name, showProgress);
        if (outer) presentation->files.UseDataFolderOf(outer->presentation.files);
        if (isReplaced) return outer->ReplacePresentationBy(std::move(presentation), file, endThis);
        const ActingPresentation acting(file, presentation->files.OpenedFolder(),
                                        presentation->files.DataFolder());
        if (presentation->Play() && mustEnd) {
            outer->state.events |= play::Stop;
        }
    } catch (const veltroCancelException&) {
        // The user has cancelled, so no message is needed.
    } catch (const std::exception& error) {
        LogPrintfLn("failed to load external presentation %s: %s", PathOrNameForDisplay(name), error.what());
        ShowMessageOnce("Play Presentation", shownName + " cannot play: " + error.what());
    }
}

} // namespace ambrel
