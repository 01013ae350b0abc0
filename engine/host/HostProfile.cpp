#include "engine/host/HostProfile.h"

namespace ambrel {

using enum HostProfile::Kind;
using enum HostProfile::Need;

const HostProfile EditorProfile{
    .kind = Editor,
    .name = "AmbrelMedia",
    .versionText = "Ambrel Media version 2.01.0005",
    .logFile = "c:\\ablog.log",
    .styleScript = 217,
    .pictureFilters = Required,
    .renderer3D = Optional,
    .windowSettings = "Window",
    .keepsStatus = true,
    .writesPreferences = true,
    .usesSkins = true,
    .hasOnScreenKeyboard = true,
    .asksForMissingFiles = true,
    .usesTempFolderSetting = true,
    .asksPublishPassword = true,
    .notifiesOfGraphicsTrouble = true,
    .writesHardwareReport = false,
};

const HostProfile FullPlayerProfile{
    .kind = FullPlayer,
    .name = "AmbrelPlayer",
    .versionText = "AmbrelPlayer version 2.01.0005",
    .logFile = "c:\\player.log",
    .styleScript = 172,
    .pictureFilters = Required,
    .renderer3D = Optional,
    .windowSettings = "PlayerWindow",
    .keepsStatus = true,
    .writesPreferences = true,
    .usesSkins = true,
    .hasOnScreenKeyboard = true,
    .asksForMissingFiles = true,
    .usesTempFolderSetting = false,
    .asksPublishPassword = false,
    .notifiesOfGraphicsTrouble = true,
    .writesHardwareReport = false,
};

const HostProfile SmallPlayerProfile{
    .kind = SmallPlayer,
    .name = "AmbrelPlay",
    .versionText = "Ambrel PocketDeck version 3.37.0002",
    .logFile = "c:\\pocketdeck.log",
    .styleScript = 108,
    .pictureFilters = Optional,
    .renderer3D = Optional,
    .windowSettings = nullptr,
    .keepsStatus = false,
    .writesPreferences = true,
    .usesSkins = false,
    .hasOnScreenKeyboard = true,
    .asksForMissingFiles = false,
    .usesTempFolderSetting = false,
    .asksPublishPassword = false,
    .notifiesOfGraphicsTrouble = false,
    .writesHardwareReport = false,
};

const HostProfile SoloPlayerProfile{
    .kind = SoloPlayer,
    .name = "SoloRunner",
    .versionText = "Ambrel PocketDeck version 3.37.0002",
    .logFile = "c:\\solorunnerplayer.log",
    .styleScript = 108,
    .pictureFilters = None,
    .renderer3D = None,
    .windowSettings = nullptr,
    .keepsStatus = false,
    .writesPreferences = false,
    .usesSkins = false,
    .hasOnScreenKeyboard = false,
    .asksForMissingFiles = false,
    .usesTempFolderSetting = false,
    .asksPublishPassword = true,
    .notifiesOfGraphicsTrouble = false,
    .writesHardwareReport = true,
};

namespace {
const HostProfile* current = &EditorProfile;
}

const HostProfile& Host() {
    return *current;
}

void SetHostProfile(const HostProfile& profile) {
    current = &profile;
}

} // namespace ambrel
