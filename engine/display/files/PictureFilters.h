#pragma once

#include "engine/host/WString.h"
#include "engine/host/plugins/PicturePort.h"

#include <vector>

namespace ambrel {

/// The plug-in that reads and writes additional picture formats. Null if it is not installed. Set at program
/// start.
PicturePort* PictureFormatPlugIn();
void SetPictureFormatPlugIn(PicturePort* filters);

/// A file format in which pictures can be saved.
struct PictureFileKind {
    WString name;
    WString pattern;
};
std::vector<PictureFileKind> PictureSaveKinds();

/// Function that asks the user for the file name of a new picture. It returns an empty name if the user
/// cancels. Until a program sets such a function, AskForPictureName returns an empty name.
using AskPictureName = WString();
void SetPictureNameDialog(AskPictureName* ask);
WString AskForPictureName();

} // namespace ambrel
