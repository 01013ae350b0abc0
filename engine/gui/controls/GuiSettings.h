#pragma once

#include "engine/host/WString.h"

namespace ambrel {

class Bank;

/// What the controls take from the program and its skin. Programs fill it at start-up; without a bank,
/// controls draw their gadgets themselves.
struct GuiSettings {
    Bank* controlBank = nullptr;
    WString fontName = "Tahoma";
    int fontSize = 9;
};
extern GuiSettings guiSettings;

} // namespace ambrel
