#pragma once

#include "engine/gui/base/StyleImages.h"

namespace ambrel {

/// Reads the looks that the style scripts have set into the default looks, and builds the face of each kind
/// of object. `bars` holds the pictures of window titles and may be null. The scripts must have run.
void SetDefaultGUI(Bank* bars = nullptr);

/// The face of a kind of object in a state, or null.
const std::vector<StyleImage>* FindTypeImages(int state, int type);
void SetTypeImages(int state, int type, const std::vector<StyleImage>* images);

/// Runs the script that every program starts with, and that of the skin where one is in use.
bool RunStyleScripts();

} // namespace ambrel
