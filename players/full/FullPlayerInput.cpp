#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MouseTracking.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/presentation/PlaySession.h"
#include "platform/Events.h"
#include "players/full/FullPlayer.h"

#include "engine/host/CallTrace.h"

#include <cctype>
#include <utility>

namespace ambrel {

void FullPlayer::Do(PlayCommand command) {
    const CallTrace trace("FullPlayer::Do()", this);
    constexpr double SeekStep = 1; // percent
    using enum PlayCommand;
    switch (command) {
    case OpenFile: requests_.stop = requests_.openFile = true; break;
    case OpenFolder: requests_.stop = requests_.openFolder = true; break;
    case Play:
        if (item_ != Item::None && !IsPlaying()) playRequested_ = true;
        break;
    case Stop: requests_.stop = IsPlaying(); break;
    case PlayOrStop: Do(IsPlaying() ? Stop : Play); break;
    case Pause: TogglePause(); break;
    case NextTrack: requests_.next = true; break;
    case PreviousTrack: requests_.previous = true; break;
    case Next: Step(true); break;
    case Previous: Step(false); break;
    case Forward: media_.SeekPercent(media_.GetPercent() + SeekStep); break;
    case Back: media_.SeekPercent(media_.GetPercent() - SeekStep); break;
    case ToggleFullScreen: vscreen.GetScreen()->SendMess(nullptr, MSG_SCREENCHANGE, 1); break;
    case ToggleDetailed: options_.detailed = !options_.detailed; break;
    case ToggleRepeat: SetRepeat(!options_.repeat); break;
    case ToggleRandom: SetRandom(!options_.random); break;
    case ToggleBar:
        if (!barForbidden_) barWanted_ = !barWanted_;
        break;
    case ShowMenu: menu_->Show(); break;
    case Quit: PlayerApp::Quit(); break;
    case PlaylistEditor:
    case Options: break;
    }
}

void FullPlayer::Set(PlayLevel level, double value) {
    switch (level) {
    case PlayLevel::Position: media_.SeekPercent(value); break;
    case PlayLevel::Volume: media_.SetVolume(value); break;
    case PlayLevel::Balance: media_.SetBalance(value); break;
    case PlayLevel::Rate: media_.SetRate(value); break;
    }
}

double FullPlayer::Get(PlayLevel level) const {
    switch (level) {
    case PlayLevel::Position: return media_.GetPercent();
    case PlayLevel::Volume: return media_.GetVolume();
    case PlayLevel::Balance: return media_.GetBalance();
    case PlayLevel::Rate: return media_.GetRate();
    }
    return 0;
}

bool FullPlayer::IsPlaying() const {
    return media_.IsPlaying() || PlaySession::Current();
}

void FullPlayer::TogglePause() {
    if (PlaySession* session = PlaySession::Current())
        session->state.events |= play::TogglePause;
    else
        media_.TogglePause();
}

void FullPlayer::Step(bool forward) {
    if (PlaySession* session = PlaySession::Current())
        session->state.events |= forward ? play::NextScene : play::PreviousScene;
    else
        Do(forward ? PlayCommand::NextTrack : PlayCommand::PreviousTrack);
}

void FullPlayer::SetRepeat(bool repeat) {
    options_.repeat = repeat;
    media_.SetLoop(repeat && !playlistMode_);
    playlists_.SetRepeat(repeat);
    menu_->Tick(PlayCommand::ToggleRepeat, repeat);
}

void FullPlayer::SetRandom(bool random) {
    options_.random = random;
    playlists_.SetRandom(random);
    menu_->Tick(PlayCommand::ToggleRandom, random);
}

void FullPlayer::InputHook(GObject* object, GObject*, int message, MessParam p1, MessParam, void* user) {
    FullPlayer& player = *static_cast<FullPlayer*>(user);
    if (message == MSG_MBUTTON2UP && !PlaySession::Current())
        player.Do(PlayCommand::ShowMenu);
    else if (message == MSG_CHARKEYDOWN && object == vscreen.GetScreen())
        player.KeyDown(static_cast<int>(p1));
    else if (message == MSG_KEYUP && object == vscreen.GetScreen())
        player.KeyUp(static_cast<int>(p1));
}

// By the time of the release, the program may have led to another scene.
void FullPlayer::KeyDown(int key) {
    const PlaySession* session = PlaySession::Current();
    const EventCode code = MakeEventCode(EventKind::Key, static_cast<uint32_t>(std::tolower(key)));
    usedKey_ = session && session->state.inputEvents.FindInputEventProgram(code) ? std::toupper(key) : 0;
}

void FullPlayer::KeyUp(int key) {
    // The key may belong to a requester, or to a text that is being typed in the presentation.
    const PlaySession* session = PlaySession::Current();
    if (!ExclusiveObjects.empty() || (session && session->state.textEdit.actor)) return;
    if (std::exchange(usedKey_, 0) == key) return;
    switch (key) {
    case platform::key::Enter:
    case 'P': Do(PlayCommand::Play); break;
    case 'H': Do(PlayCommand::ToggleBar); break;
    case 'O': requests_.openFile = true; break;
    case platform::key::Escape:
        // A presentation that ends by itself gives way to the next one of a list.
        if (session && !presentation_.properties.ignoreEscapeKey) requests_.stop = true;
        break;
    default: break;
    }
}

} // namespace ambrel
