#pragma once

#include "engine/host/PicturePort.h"
#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// The plug-in for picture files, which the program binds at its start; null without it.
PicturePort* PictureFilters();
void SetPictureFilters(PicturePort* filters);

/// A kind of file that pictures can be saved as.
struct PictureFileKind {
    WString name;
    WString pattern;
};
std::vector<PictureFileKind> PictureSaveKinds();

/// Lets the user name the file that a picture goes to; an empty name when he gives up. Until a program sets
/// it, nobody is asked.
using AskPictureName = WString();
void SetAskPictureName(AskPictureName* ask);
WString AskForPictureName();

} // namespace ambrel
