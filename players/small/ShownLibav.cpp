// Defines the only symbol for the libav libraries that plug-ins can see. All others are hidden. Otherwise,
// system libraries loaded by the desktop would use the player's functions instead of their own. This file
// must not be part of an archive, because symbols in archives are hidden, too.

using FindFunction = void* (*)(const char* name);

extern "C" [[gnu::weak]] void* AmbrelLibavFunction(const char* name);

/// Returns a function that finds the program's own libav functions. Returns null if the program uses the
/// libraries of the system.
extern "C" [[gnu::visibility("default")]] FindFunction AmbrelCarriedLibav() {
    return AmbrelLibavFunction;
}
