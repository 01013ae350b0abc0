#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/log/CallTrace.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/desktop/Events.h"
#include "players/full/FullPlayer.h"

#include <cctype>
#include <utility>

namespace ambrel {

namespace key = platform::key;

void FullPlayer::Do(PlayCommand command) {
    const CallTrace trace("FullPlayer::Do()", this);
    using enum PlayCommand;
    const double step = item_ ? item_->Length() / 100 : 0;
    const bool isRunning = IsPlaying() && !item_->IsPaused();
    switch (command) {
    case OpenFile: requests_.openFile = true; break;
    case OpenFolder: requests_.openFolder = true; break;
    case Play:
        if (IsPlaying())
            item_->Resume();
        else if (item_)
            playRequested_ = true;
        else if (!unopenedFile_.IsEmpty())
            requests_.files = {unopenedFile_};
        break;
    case Stop: requests_.stop = IsPlaying(); break;
    case PlayOrStop: Do(isRunning ? Stop : Play); break;
    case Pause:
        if (item_) isRunning ? item_->Pause() : item_->Resume();
        break;
    case NextTrack: requests_.next = playlistMode_; break;
    case PreviousTrack: requests_.previous = true; break;
    case Next:
    case Previous:
        if (!CanChangeTrack(command == Next)) break;
        if (!item_ || !item_->Step(command == Next)) Do(command == Next ? NextTrack : PreviousTrack);
        break;
    case Forward: SeekBy(step); break;
    case Back: SeekBy(-step); break;
    case ToggleFullScreen: vscreen.GetScreen()->SendMess(nullptr, MSG_SCREENCHANGE, 1); break;
    case ToggleDetailed:
        options_.detailed = !options_.detailed;
        UpdateMenuTicks();
        break;
    case ToggleRepeat: TogglePlayOption(&PlayOptions::repeat, &Playlist::repeat); break;
    case ToggleRandom: TogglePlayOption(&PlayOptions::random, &Playlist::random); break;
    case ToggleBar:
        if (!barForbidden_) barWanted_ = !barWanted_;
        break;
    case ShowMenu: menu_->Show(); break;
    case Quit: PlayerApp::Quit(); break;
    case PlaylistEditor:
    case Options: break;
    }
}

/// Turns "Repeat" or "Random" on or off. A playlist has its own setting, which is changed, too.
void FullPlayer::TogglePlayOption(bool PlayOptions::*option, bool Playlist::*ofList) {
    Playlist* list = playlistMode_ ? playlists_.Top() : nullptr;
    options_.*option = !(list ? list->*ofList : options_.*option);
    if (list) list->*ofList = options_.*option;
    UpdateMenuTicks();
}

bool FullPlayer::CanChangeTrack(bool forward) const {
    if (!item_ || !item_->IsSkippingForbidden()) return true;
    return playlistMode_ && (forward ? playlists_.HasNextEntry() : playlists_.HasPreviousEntry());
}

void FullPlayer::SeekBy(double seconds) {
    if (item_ && item_->Length() > 0) item_->Seek(item_->Time() + seconds);
}

void FullPlayer::Set(PlayLevel level, double value) {
    switch (level) {
    case PlayLevel::Position:
        if (item_ && item_->Length() > 0) item_->Seek(item_->Length() * value / 100);
        return;
    case PlayLevel::Volume: levels_.volume = value; break;
    case PlayLevel::Balance: levels_.balance = value; break;
    case PlayLevel::Rate: levels_.rate = value; break;
    }
    if (item_) item_->SetSoundAndSpeed(levels_);
}

double FullPlayer::Get(PlayLevel level) const {
    switch (level) {
    case PlayLevel::Position: return item_ && item_->Length() > 0 ? item_->Time() * 100 / item_->Length() : 0;
    case PlayLevel::Volume: return levels_.volume;
    case PlayLevel::Balance: return levels_.balance;
    case PlayLevel::Rate: return levels_.rate;
    }
    return 0;
}

void FullPlayer::InputHook(GObject* object, GObject*, int message, MessParam p1, MessParam p2, void* user) {
    FullPlayer& player = *static_cast<FullPlayer*>(user);
    const int code = static_cast<int>(p1);
    if (message == MSG_MBUTTON2UP && !PlaySession::Current()) player.Do(PlayCommand::ShowMenu);
    if (object != vscreen.GetScreen()) return;
    switch (message) {
    case MSG_KEYDOWN:
        if (code != key::Enter)
            // Ignore Enter here, because it is also reported by MSG_CHARKEYDOWN and must not be handled
            // twice.
            player.KeyDown(code, false, 0);
        break;
    case MSG_CHARKEYDOWN:
        if (p2 & KeyIsText)
            player.pressedKey_ = 0;
        else
            player.KeyDown(code, true, static_cast<char16_t>(p2));
        break;
    case MSG_KEYUP: player.KeyUp(code); break;
    case MSG_DROPPRES:
    case MSG_ADDACTOR: player.requests_.files.push_back(*PointerFromMessageParam<const WString>(p2)); break;
    case MSG_SCREENCHANGE:
        // The user has switched between window and full screen himself. Do not restore what he had chosen
        // before.
        if (p1 != 0) player.usersFullScreen_.reset();
        break;
    default: break;
    }
}

/// Finds out whether a pressed key is meant for the player or for the presentation. Most commands are only
/// executed when the key is released. Then it is too late to find this out, because the scene may have
/// changed.
void FullPlayer::KeyDown(int code, bool isCharacter, char16_t typed) {
    const PlaySession* session = PlaySession::Current();
    // True if the key is meant for an open dialog or a text field. Exception: a text field only uses Escape
    // if the viewer has changed the text. Otherwise, Escape ends the presentation.
    const bool isTyped =
        !ExclusiveObjects.empty() || (session && session->state.textEdit.actor && code != key::Escape);
    const auto isUsed = [&] {
        const InputEventTable& events = session->state.inputEvents;
        return events.FindInputEventProgram(events.EventOfKey(code, isCharacter, typed));
    };
    pressedKey_ = isTyped || (session && isUsed()) ? 0 : isCharacter ? std::toupper(code) : code;
    pressedInShow_ = session;
    if (isCharacter) return;
    // The arrow keys move forward or back in the film by this number of seconds.
    constexpr double Step = 5;
    if (pressedKey_ == key::Left) SeekBy(-Step);
    if (pressedKey_ == key::Right) SeekBy(Step);
}

void FullPlayer::KeyUp(int code) {
    // Ignore the key if it was not meant for the player when it was pressed. While Control is held, a letter
    // is reported in lower case, so also compare it in upper case.
    if (pressedKey_ == 0 || (pressedKey_ != code && pressedKey_ != std::toupper(code))) return;
    const PlaySession* show = PlaySession::Current(); // Null if no presentation is playing.
    const int pressed = std::exchange(pressedKey_, 0);
    if (pressedInShow_ && !show) return; // The key has already ended the presentation.
    switch (pressed) {
    case key::Enter:
    case 'P': Do(PlayCommand::Play); break;
    case 'H': Do(PlayCommand::ToggleBar); break;
    case 'O': Do(PlayCommand::OpenFile); break;
    case key::Space:
        if (!show) Do(IsPlaying() ? PlayCommand::Pause : PlayCommand::Play);
        break;
    case key::Escape:
        // If another presentation has started this one, e.g. a menu has started a lesson, Escape only ends
        // the lesson. The menu continues.
        if (show)
            requests_.stop |= show->Rules().escapeStops && !show->CallingSession();
        else if (!vscreen.IsScreenMode(ScreenMode::Windowed))
            Do(PlayCommand::ToggleFullScreen);
        break;
    default: break;
    }
}

} // namespace ambrel
