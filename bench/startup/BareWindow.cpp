// A minimal SDL2 program that shows one picture.

#include <SDL.h>

#include <vector>

int main(int, char**) {
    constexpr int Width = 800, Height = 600;
    std::vector<Uint32> pixels(Width * Height, 0x3366AA);
    for (size_t i = 0; i < pixels.size(); i += 2) pixels[i] = 0;
    SDL_Init(SDL_INIT_VIDEO);
    SDL_Window* window =
        SDL_CreateWindow("Bare", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, Width, Height, 0);
    SDL_Renderer* renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_PRESENTVSYNC);
    SDL_Texture* texture =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGB888, SDL_TEXTUREACCESS_STREAMING, Width, Height);
    SDL_UpdateTexture(texture, nullptr, pixels.data(), Width * 4);
    SDL_RenderCopy(renderer, texture, nullptr, nullptr);
    SDL_RenderPresent(renderer);
    for (;;) SDL_WaitEvent(nullptr); // run until the measurement ends this program
}
