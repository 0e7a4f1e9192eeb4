// Boot, and the loop between the front end and the battles.
#pragma once

#include "platform/types.h"

struct View;

// Never returns.
[[noreturn]] void Game_Main();

// Its part before the loop: starts every service in the console's order.
void Game_Init();

void Sys_RebootIop();
void Sys_LoadIopModules();
i32 Overlay_Load(i32 index);

// Limits drawing to a battle view's part of the screen.
void View_ApplyScissor(const View *view);
