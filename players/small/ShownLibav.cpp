// Defines the only function by which plug-ins can find the libav libraries in the program. All other
// functions of these libraries are hidden. Otherwise, libraries of the desktop would call them instead of
// their own ones.
//
// This file must be linked directly and not as a part of an archive, because everything in archives is
// hidden.

using FindFunction = void* (*)(const char* name);

extern "C" [[gnu::weak]] void* AmbrelLibavFunction(const char* name);

/// Returns a function that finds a function of the program's own libav libraries by its name. Returns null if
/// the program uses the libraries of the system.
extern "C" [[gnu::visibility("default")]] FindFunction AmbrelCarriedLibav() {
    return AmbrelLibavFunction;
}
