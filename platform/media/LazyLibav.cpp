#include "platform/media/LazyLibav.h"

#include "platform/media/LibavFunctions.h"

#if !defined __x86_64__ && !defined __aarch64__

bool ambrel::platform::HasLibav() {
    return true; // the program is linked with the libraries, so they are always available
}

#else

extern "C" {
#include <libavcodec/version.h>
#include <libavformat/version.h>
#include <libavutil/version.h>
#include <libswresample/version.h>
#include <libswscale/version.h>
}

#include <algorithm>
#include <dlfcn.h>

// The libav libraries are loaded only when they are needed, because they load more than a hundred other
// libraries, which would double the start-up time. Each libav function is defined here as a jump to the
// address in a variable. HasLibav() finds the real functions and sets these variables.

#ifdef __x86_64__
#define JUMP(variable) "jmp *" variable "(%rip)\n"
#else
#define JUMP(variable) "adrp x16, " variable "\nldr x16, [x16, :lo12:" variable "]\nbr x16\n"
#endif
#define ADDRESS(name) [[gnu::visibility("hidden")]] void* address_##name;
#define LAZY_FUNCTION(name)                                                                                  \
    ".globl " #name "\n.hidden " #name "\n.type " #name ", %function\n" #name ": " JUMP("address_" #name)
#define ENTRY(name) {#name, &address_##name},

extern "C" {
LIBAV_FUNCTIONS(ADDRESS)
}
asm(".text\n" LIBAV_FUNCTIONS(LAZY_FUNCTION));

namespace {

constexpr struct {
    const char* name;
    void** address;
} Functions[] = {LIBAV_FUNCTIONS(ENTRY)};

constexpr const char* Libraries[] = {
    "libavutil.so." AV_STRINGIFY(LIBAVUTIL_VERSION_MAJOR),
    "libavcodec.so." AV_STRINGIFY(LIBAVCODEC_VERSION_MAJOR),
    "libavformat.so." AV_STRINGIFY(LIBAVFORMAT_VERSION_MAJOR),
    "libswscale.so." AV_STRINGIFY(LIBSWSCALE_VERSION_MAJOR),
    "libswresample.so." AV_STRINGIFY(LIBSWRESAMPLE_VERSION_MAJOR),
};

/// Type of a function that finds a libav function by its name. Published programs contain such a function if
/// the libraries are built into them.
using FindCarried = void* (*)(const char* name);

/// Returns false if a library or a function is missing.
bool LoadLibav() {
    const auto carried = reinterpret_cast<FindCarried (*)()>(dlsym(RTLD_DEFAULT, "AmbrelCarriedLibav"));
    if (const FindCarried find = carried ? carried() : nullptr) {
        for (const auto& [name, address] : Functions) *address = find(name);
        return true;
    }
    for (const char* library : Libraries) {
        void* handle = dlopen(library, RTLD_LAZY | RTLD_LOCAL);
        if (!handle) return false;
        for (const auto& [name, address] : Functions)
            if (!*address) *address = dlsym(handle, name);
    }
    return std::ranges::all_of(Functions, [](const auto& function) { return *function.address; });
}

} // namespace

bool ambrel::platform::HasLibav() {
    static const bool isLoaded = LoadLibav();
    return isLoaded;
}

#endif
