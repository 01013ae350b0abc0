// Of all that players carry, plug-ins see this alone. It lies in no archive: the symbols of those are hidden,
// so that the system's own libraries, which the desktop brings into the program, don't take them for theirs.

using FindFunction = void* (*)(const char* name);

extern "C" [[gnu::weak]] void* AmbrelLibavFunction(const char* name);

/// Null where the program itself uses the system's libraries.
extern "C" [[gnu::visibility("default")]] FindFunction AmbrelCarriedLibav() {
    return AmbrelLibavFunction;
}
