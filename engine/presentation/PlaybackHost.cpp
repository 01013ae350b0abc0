/*
 * Holds the current host as an unowned pointer that is never null, starting with a plain one.
 */
#include "engine/presentation/PlaybackHost.h"

namespace ambrel {

namespace {

PlaybackHost plainHost;
PlaybackHost* installedHost = &plainHost;

} // namespace

PlaybackHost& PlaybackHost::Installed() {
    return *installedHost;
}

void PlaybackHost::Install(PlaybackHost* host) {
    installedHost = host ? host : &plainHost;
}

} // namespace ambrel
