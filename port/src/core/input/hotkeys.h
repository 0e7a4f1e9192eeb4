// Window events that reach the pads and the overlay between two pad reads.
#pragma once

#include "platform/types.h"

union SDL_Event;

// 1 when the event opens the overlay.
i32 PortInput_Hotkey(const SDL_Event *event);

// What is held now stays away from the game until it is released: gamepad buttons, keys.
void PortInput_Swallow();
void PortInput_SwallowKeys();
