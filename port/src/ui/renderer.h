// The overlay as the renderers call it: once at their start, for every window event, and over every picture.
#pragma once

#include "platform/types.h"

class ID3D11Device;
class ID3D11DeviceContext;
union SDL_Event;
struct SDL_GPUCommandBuffer;
struct SDL_GPUDevice;
struct SDL_GPUTexture;
struct SDL_GLContextState;
struct SDL_Window;

// One of `device` and `context` is null. 0 when the overlay cannot start; it then stays away and the game goes on.
i32 Ui_Init(SDL_Window *window, SDL_GPUDevice *device, SDL_GLContextState *context, const char *gpuName);

// The Direct3D 11 renderer does not start without the overlay.
i32 Ui_InitD3D11(SDL_Window *window, ID3D11Device *device, ID3D11DeviceContext *context, const char *gpuName);

// 1 when the overlay used the event.
i32 Ui_Event(const SDL_Event *event);
void Ui_Toggle();

// Asks whether to close the game; 0 when there is no overlay to ask in.
i32 Ui_QuitAsk();

// Builds this frame's overlay and draws it over the window's picture.
void Ui_Draw(SDL_GPUCommandBuffer *commands, SDL_GPUTexture *picture);
void Ui_DrawGL();
void Ui_DrawD3D11();

// Draws what was built last over another picture.
void Ui_DrawAgain(SDL_GPUCommandBuffer *commands, SDL_GPUTexture *picture);
