// Until the overlay, speech output, mods and side panels are built.
#include "ui/overlay.h"
#include "ui/accessibility.h"
#include "ui/mods.h"
#include "ui/name_strips.h"
#include "ui/renderer.h"

#include <cstdio>

// A weak definition gives way to an ordinary one of the same name when the program is linked, so a
// finished feature takes over without a duplicate symbol.
#define PENDING __attribute__((weak))

// As statics these start at 0 and stay there until something stores a value.
PENDING std::atomic<i32> gPortUnlockAll;
PENDING std::atomic<i32> gPortUnlockDone;
PENDING std::atomic<i32> gPortNetMenuRequest;

// Nobody shows notices yet, so they go where other messages go.
PENDING void Port_UiNotice(const char *text)
{
    // The precision bounds the reading as well as the printing: of a 300-byte text the first 255
    // bytes appear.
    std::fprintf(stderr, "klw: notice: %.255s\n", text);
}

PENDING void Port_UiSaving(i32) {}

PENDING void PortA11y_GameTick() {}
PENDING void PortA11y_FontText(u32, u32, u32) {}
PENDING void PortA11y_Event(const SDL_Event *) {}
PENDING void PortA11y_StreamStart(const char *) {}

PENDING float PortA11y_StreamGain(i32)
{
    return 1;
}

PENDING i32 Port_CachedFighterName(u32, char *, i32)
{
    // The buffer is left as it was, so after a 0 the caller must not read a name from it.
    return 0;
}

PENDING void Port_CacheFighterNames(const TextTable *, const TextTable *) {}

PENDING i32 gUiNameReady, gUiNameIdx, gUiNameX, gUiNameY, gUiNameW, gUiNameH;
PENDING i32 gUiSongReady, gUiSongIdx, gUiSongX, gUiSongY, gUiSongW, gUiSongH, gUiSongLit;
PENDING void Port_SongDebug(i32, i32, i32, i32, i32, i32) {}

PENDING void PortMods_GameTick() {}

PENDING i32 PortMods_ViewActor(i32 port)
{
    // Each port views its own actor: 2 gives 2.
    return port;
}

PENDING i32 PortMods_InBattle()
{
    return 0;
}

PENDING const ModsLook *Mods_Look()
{
    // Static, so the pointer stays valid after the call; everyone who asks gets this same zeroed
    // object.
    static ModsLook look{};
    return &look;
}

PENDING u32 Mods_HudHidden()
{
    return 0;
}

PENDING i32 Port_ModernHudActive()
{
    return 0;
}

PENDING i32 Ui_Init(SDL_Window *, SDL_GPUDevice *, SDL_GLContextState *, const char *)
{
    return 0;
}

PENDING i32 Ui_InitD3D11(SDL_Window *, ID3D11Device *, ID3D11DeviceContext *, const char *)
{
    return 1;
}

PENDING i32 Ui_Event(const SDL_Event *)
{
    return 0;
}

PENDING i32 Ui_QuitAsk()
{
    return 0;
}

PENDING void Ui_Toggle() {}
PENDING void Ui_Draw(SDL_GPUCommandBuffer *, SDL_GPUTexture *) {}
PENDING void Ui_DrawAgain(SDL_GPUCommandBuffer *, SDL_GPUTexture *) {}
PENDING void Ui_DrawGL() {}
PENDING void Ui_DrawD3D11() {}

PENDING i32 Port_PresentationSplitDrawing(i32)
{
    return 0;
}
