// Preloaded into a program with SDL2, this ends it as soon as it has shown a picture of more than one colour.

#include <SDL.h>

#include <cstring>
#include <dlfcn.h>
#include <initializer_list>
#include <unistd.h>

namespace {

bool hasPicture = false;

template <typename Function>
Function* Next(Function*, const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

} // namespace

extern "C" int SDL_UpdateTexture(SDL_Texture* texture, const SDL_Rect* area, const void* pixels, int pitch) {
    int width = 0;
    int height = 0;
    SDL_QueryTexture(texture, nullptr, nullptr, &width, &height);
    if (area) width = area->w, height = area->h;
    // The corner against the end and the middle: a picture may stand in a black frame.
    const char* corner = static_cast<const char*>(pixels);
    for (const int part : {1, 2}) {
        const char* other = corner + (height - 1) / part * pitch + (width - 1) / part * 4;
        hasPicture = hasPicture || std::memcmp(corner, other, 3) != 0;
    }
    return Next(SDL_UpdateTexture, "SDL_UpdateTexture")(texture, area, pixels, pitch);
}

extern "C" void SDL_RenderPresent(SDL_Renderer* renderer) {
    Next(SDL_RenderPresent, "SDL_RenderPresent")(renderer);
    if (hasPicture) _exit(0);
}

extern "C" int SDL_UpdateWindowSurfaceRects(SDL_Window* window, const SDL_Rect* areas, int count) {
    const int result =
        Next(SDL_UpdateWindowSurfaceRects, "SDL_UpdateWindowSurfaceRects")(window, areas, count);
    if (hasPicture) _exit(0);
    return result;
}
