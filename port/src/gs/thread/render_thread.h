// The render thread: draws the last frame's list while the game makes the next one.
#pragma once

#include "platform/types.h"

// Nonzero while the GPU renderer is on.
i32 GsGpu_Enabled();
i32 Gs_RenderThreaded();
i32 Gs_OnRenderThread();

// Wait until the thread has nothing to do, or only until it has drawn the list that it was given.
void Gs_RenderIdle();
void Gs_RenderListWait();

// Waits until the list is drawn, or only asks: 1 while it is being drawn.
i32 Gs_SyncPath(i32 askOnly);

// While the game waits for the other player, the last picture is shown again and again.
void Gs_NetworkWait(i32 waiting);

// For the emulation itself. The first use starts the GPU renderer, on a thread of its own where that pays.
void Gs_RenderStart();

// Copies the VIF1 chain and has it drawn; returns at once.
void Gs_RenderList(u32 tagAddress, u32 tagTransfer);

// Run on the render thread, and wait for it.
void Gs_RenderRegWrite(u32 reg, u64 value);
void Gs_RenderGifChannel(u32 address, u32 quadwords, i32 chain);
