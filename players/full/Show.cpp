#include "players/full/Show.h"

#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/files/Files.h"
#include "engine/presentation/MediaFolder.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/files/Paths.h"
#include "platform/media/SoundMixer.h"

#include <algorithm>

namespace ambrel {

Stage Show::GetStage() const {
    const PresentationProperties& properties = presentation_->properties;
    Stage stage{.size = {properties.canvasWidth, properties.canvasHeight},
                .centred = properties.centrePlayWindow,
                .framed = !properties.hidePlayWindowFrame,
                .hidesBar = properties.hidePlayControl};
    if (properties.forceFullScreen || properties.forceWindowed) stage.fullScreen = properties.forceFullScreen;
    return stage;
}

void Show::Enter() {
    vscreen.canvasWidth = presentation_->properties.canvasWidth;
    vscreen.canvasHeight = presentation_->properties.canvasHeight;
}

void Show::Play() {
    MediaFolder(presentation_->files.Folder()).Keep();
    play_(*presentation_);
    // Leave the folder. Otherwise, the user could not eject a memory stick that contains it.
    SetCurrentFolder(platform::DocumentsFolder());
}

// Stops the presentation that is playing now. This may be one that the loaded presentation has started, e.g.
// a lesson that was started by a menu.
void Show::Stop() {
    if (IsPlaying()) PlaySession::Current()->Stop();
}

bool Show::IsPaused() const {
    return IsPlaying() && PlaySession::Current()->IsPaused();
}

void Show::SetPaused(bool paused) {
    if (!IsPlaying()) return;
    uint32_t& events = PlaySession::Current()->state.events;
    if (paused != IsPaused())
        events |= play::TogglePause;
    else
        events &= ~play::TogglePause;
}

void Show::Seek(double time) {
    if (IsPlaying() && time <= 0) presentation_->Session()->state.events |= play::RestartPresentation;
}

double Show::Time() const {
    return IsPlaying() ? PlaySession::Current()->PlayTime() / 100 : 0;
}

bool Show::Step(bool forward) {
    if (!IsPlaying() || IsSkippingForbidden()) return false;
    PlaySession& session = *PlaySession::Current();
    session.state.events |= forward ? play::NextScene : play::PreviousScene;
    session.sounds.OnPress();
    return true;
}

bool Show::IsSkippingForbidden() const {
    return IsPlaying() && !PlaySession::Current()->Rules().cursorKeysNavigate;
}

void Show::SetSoundAndSpeed(const PlayLevels& levels) {
    // Loudness of the whole program. It is multiplied by the volumes that the presentation sets for its
    // sounds and films.
    const double gain = platform::GainFromVolume(levels.volume) / platform::GainFromVolume(1);
    platform::SetOverallGain({.left = static_cast<float>(gain * std::min(2 - 2 * levels.balance, 1.0)),
                              .right = static_cast<float>(gain * std::min(2 * levels.balance, 1.0))});
}

void Show::PauseForQuestion(bool resting) {
    if (!IsPlaying()) return;
    resting ? PlaySession::Current()->SuspendPlayback() : PlaySession::Current()->Resume();
}

} // namespace ambrel
