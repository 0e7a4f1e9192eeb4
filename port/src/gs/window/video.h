// The renderer in use, the game's window, and the video and sound settings that the overlay changes.
#pragma once

#include "gs/draw/settings.h"
#include "platform/types.h"

struct SDL_Window;

// Whether the renderer that will be started has to run on the game's thread.
bool GsGpu_NeedsGameThread();

// 1 when a renderer runs.
i32 GsGpu_Init();
i32 GsGpu_BackendIsGl();

SDL_Window *GsDraw_WindowCreate(i32 openGl);
SDL_Window *GsDraw_Window();
void GsDraw_WindowDestroy();
void GsDraw_WindowShape(); // after a change of the aspect
void GsDraw_FullscreenSet(i32 on);
void GsDraw_FullscreenToggle();

// Tells in the window's title that the game data is modified. Once a frame.
void GsGpu_TitlePoll();

bool Video_WaitsForScreen(); // the player's wish: vertical synchronisation

// 1 when any of these effects (GsEffect) is switched off.
i32 Port_FxOff(i32 effects);

extern float gsPendingScale;      // chosen in the overlay, taken at the end of the next frame; 0 none
extern float sOnlineQualityScale; // the scale kept for the online menus, -1 unused

struct PortVideo {
    float scale;
    i32 performanceMode;
    i32 windowPercent; // 50, 75 or 100 of the display, 0 free
    i32 aspectMilli;
    i32 fullscreen;
    i32 fxOff;
    i32 glow;
    i32 glare;
    i32 sharpBlur;
    i32 music;
    i32 effects;
    i32 voices;
    i32 stageSounds;
    i32 display; // 1 the first, 0 the primary one
    i32 texturePack;
    i32 texturePackCount;
    i32 vsync;
    i32 frameSkip;
    i32 hudLayout;
    i32 menuFont;
    i32 battleFont;
    i32 textFont;
    i32 smooth2d;
};
static_assert(sizeof(PortVideo) == 92);

void GsGpu_GetSettings(PortVideo *out);
void GsGpu_SetSettings(const PortVideo *in);
