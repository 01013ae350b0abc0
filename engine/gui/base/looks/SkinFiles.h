#pragma once

#include "engine/host/WString.h"

namespace ambrel {

class Bank;

/// Returns the full path of a file in the current skin, a folder with pictures and colours for the GUI. Empty
/// if there is no skin or no such file.
WString FindSkinFile(const WString& name);
/// Returns a picture bank (a file with many small pictures) from the current skin, or the built-in one. Null
/// if neither exists.
Bank* LoadSkinBank(const WString& name);

} // namespace ambrel
