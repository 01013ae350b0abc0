#pragma once

#include "engine/host/WString.h"

namespace ambrel {

class Bank;

/// The skin's file of that name, where a skin is in use and has one; empty otherwise.
WString SkinFile(const WString& name);
/// The bank from the skin, or else the program's own; null without either.
Bank* LoadSkinBank(const WString& name);

} // namespace ambrel
