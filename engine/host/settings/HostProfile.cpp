#include "engine/host/settings/HostProfile.h"

namespace ambrel {

using enum HostProfile::Kind;
using enum HostProfile::Need;

const HostProfile EditorProfile{
    .kind = Editor,
    .name = "AmbrelMedia",
    .versionText = "Ambrel Media version 2.01.0005",
    .logFile = "c:\\ablog.log",
    .pictureFilters = Required,
    .renderer3D = Optional,
    .windowSettings = "Window",
    .keepsStatus = true,
    .usesSkins = true,
    .asksForMissingFiles = true,
    .usesTempFolderSetting = true,
    .asksPublishPassword = true,
    .writesHardwareReport = false,
    .asksForPermission = false,
};

const HostProfile FullPlayerProfile{
    .kind = FullPlayer,
    .name = "AmbrelPlayer",
    .versionText = "AmbrelPlayer version 2.01.0005",
    .logFile = "c:\\player.log",
    .pictureFilters = Required,
    .renderer3D = Optional,
    .windowSettings = "PlayerWindow",
    .keepsStatus = true,
    .usesSkins = true,
    .asksForMissingFiles = true,
    .usesTempFolderSetting = false,
    .asksPublishPassword = false,
    .writesHardwareReport = false,
    .asksForPermission = true,
};

const HostProfile SmallPlayerProfile{
    .kind = SmallPlayer,
    .name = "AmbrelPlay",
    .versionText = "Ambrel PocketDeck version 3.37.0002",
    .logFile = "c:\\pocketdeck.log",
    .pictureFilters = Optional,
    .renderer3D = Optional,
    .windowSettings = nullptr,
    .keepsStatus = false,
    .usesSkins = false,
    .asksForMissingFiles = false,
    .usesTempFolderSetting = false,
    .asksPublishPassword = false,
    .writesHardwareReport = false,
    .asksForPermission = false,
};

const HostProfile SoloPlayerProfile{
    .kind = SoloPlayer,
    .name = "SoloRunner",
    .versionText = "Ambrel PocketDeck version 3.37.0002",
    .logFile = "c:\\solorunnerplayer.log",
    .pictureFilters = None,
    .renderer3D = None,
    .windowSettings = nullptr,
    .keepsStatus = false,
    .usesSkins = false,
    .asksForMissingFiles = false,
    .usesTempFolderSetting = false,
    .asksPublishPassword = true,
    .writesHardwareReport = true,
    .asksForPermission = false,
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
