// Until the menus' lettering can be found and made: the game keeps its own.
#include "text/menu_labels.h"

#include <cstdio>

// Weak, so that an ordinary definition elsewhere wins at link time.
#define PENDING __attribute__((weak))

PENDING u32 MenuLabels_ArtKey()
{
    return 0;
}

PENDING i32 MenuLabels_ArtSwap(u8 *, i32, i32)
{
    return 0;
}

PENDING i32 MenuLabels_Art(const char *, i32, char *message, i32 size)
{
    // The size counts the terminator: with 8 the caller gets "not bui".
    std::snprintf(message, static_cast<u32>(size), "not built yet");
    return -1;
}

PENDING i32 MenuLabels_Make(const char *, const char *, i32, char *message, i32 size)
{
    std::snprintf(message, static_cast<u32>(size), "not built yet");
    return -1;
}

PENDING i32 MenuLabels_MainItem(const char *, u8 *[2])
{
    // Neither pointer is set, so they mean nothing after a 0.
    return 0;
}

PENDING void MenuLabels_ItemPixels(const u8 *, const u8 *, u8 *) {}

PENDING i32 MenuLabels_KlxMainItem(const char *, const char *, u8 *[2])
{
    return 0;
}

PENDING i32 MenuLabels_LanguageArtAvailable()
{
    return 0;
}

PENDING i32 MenuLabels_LanguageArtPixels(i32, u8 **, i32 *, i32 *)
{
    // None of the three results is written; the caller may use them only after another answer than
    // 0.
    return 0;
}
