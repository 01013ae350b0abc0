#include "engine/presentation/playing/PlaybackHost.h"

#include "engine/gui/controls/requesters/LoadProgress.h"
#include "engine/gui/controls/requesters/PasswordRequester.h"

namespace ambrel {

namespace {

PlaybackHost plainHost;
PlaybackHost* installedHost = &plainHost;

} // namespace

PlaybackHost& PlaybackHost::Installed() {
    return *installedHost;
}

void PlaybackHost::ShowLoadProgress(int done, int total) {
    ambrel::ShowLoadProgress(done, total);
}

WString PlaybackHost::AskPassword() {
    return ambrel::AskPassword();
}

void PlaybackHost::Install(PlaybackHost* host) {
    installedHost = host ? host : &plainHost;
}

} // namespace ambrel
