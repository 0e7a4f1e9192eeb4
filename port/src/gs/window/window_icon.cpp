/*
 * Draws the window's icon from a small letter picture and hands it to SDL in two sizes.
 * Window_SetIcon has draw() make both surfaces, attaches the large one to the small one as an
 * alternative and sets the small one as the icon.
 */
#include "gs/window/window.h"

#include "core/environment.h"

#include <SDL3/SDL.h>

#include <cstdio>

namespace {

constexpr i32 kSmall = 16;
constexpr i32 kLarge = 32;

// . clear, # blue, + its edge, o the letter
constexpr const char kPicture[kSmall][kSmall + 1] = {
    ".++++++++++++++.", "+##############+", "+##############+", "+###oo####ooo##+",
    "+###oo###ooo###+", "+###oo##ooo####+", "+###oo#ooo#####+", "+###ooooo######+",
    "+###ooooo######+", "+###oo#ooo#####+", "+###oo##ooo####+", "+###oo###ooo###+",
    "+###oo####ooo##+", "+##############+", "+##############+", ".++++++++++++++.",
};

// The bytes lie in memory as red, green, blue, alpha, so on a little-endian machine the highest
// byte of the number is the alpha. 0 is fully clear.
u32 colourOf(char c)
{
    switch (c) {
    case '#':
        return 0xFF7A3414;
    case '+':
        return 0xFF4A1E0A;
    case 'o':
        return 0xFF4CC2FF;
    default:
        return 0;
    }
}

SDL_Surface *draw(i32 size)
{
    SDL_Surface *surface = SDL_CreateSurface(size, size, SDL_PIXELFORMAT_RGBA32);
    for (i32 y = 0; surface && y < size; y++) {
        auto *row = reinterpret_cast<u32 *>(static_cast<u8 *>(surface->pixels) + y * surface->pitch);
        // Repeats picture cells to fill the size: at 32 pixels, columns 4 and 5 both read cell 2.
        for (i32 x = 0; x < size; x++)
            row[x] = colourOf(kPicture[y * kSmall / size][x * kSmall / size]);
    }
    return surface;
}

} // namespace

void Window_SetIcon(SDL_Window *window)
{
    SDL_Surface *small = draw(kSmall), *large = draw(kLarge);
    const bool set = small && large && SDL_AddSurfaceAlternateImage(small, large) && SDL_SetWindowIcon(window, small);
    if (Port_GetEnv("KLX_RENDER_TEST"))
        std::fprintf(stderr, "klx game icon: resource=1 large=%d small=%d window=%d\n", kLarge, kSmall, set);
    // SDL holds what it needs by itself, so both surfaces are released here, even after a failure;
    // null is allowed.
    SDL_DestroySurface(small);
    SDL_DestroySurface(large);
}
