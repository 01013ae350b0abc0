#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

class Vision;
struct PublishSettings;

bool HasThreedActors(const Vision& presentation);

/// What the presentation's disc needs and the installation lacks.
std::vector<WString> MissingDiscFiles(const Vision& presentation, const PublishSettings& settings);

/// Asks about files of these names that somebody else has in the disc's folder. False when they stay.
bool MayReplaceDiscFiles(const Vision& presentation, const PublishSettings& settings);

/// Puts a player and the files that start it around a presentation, which was published as "data\menu.vzn"
/// of the disc's folder. The user hears how it went.
void MakeCDMenuLayout(const Vision& presentation, const PublishSettings& settings);

} // namespace ambrel
