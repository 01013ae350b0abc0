// Xlib's macros would break the names of our own headers, so this file sees none of them.
#include <SDL.h>
#include <SDL_syswm.h>
#include <dlfcn.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>

namespace ambrel::platform {

/// An X11 desktop tells its programs how large things should be through a resource of the display.
double ScaleOfX11(SDL_Window* window) {
    if (const char* scale = std::getenv("GDK_SCALE")) return std::clamp(std::atoi(scale), 1, 4);
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return 1;
    void* library = dlopen("libX11.so.6", RTLD_LAZY | RTLD_LOCAL);
    if (!library) return 1;
    double scale = 1;
    using ResourceManagerString = char* (*)(Display*);
    if (const auto read = reinterpret_cast<ResourceManagerString>(dlsym(library, "XResourceManagerString"))) {
        const char* resources = read(info.info.x11.display);
        const char* dpi = resources ? std::strstr(resources, "Xft.dpi:") : nullptr;
        // Only whole multiples: pixels that are one and a half wide look worse than small ones.
        if (dpi) scale = std::clamp(std::floor(std::atof(dpi + 8) / 96 + 0.25), 1.0, 4.0);
    }
    dlclose(library);
    return scale;
}

} // namespace ambrel::platform
