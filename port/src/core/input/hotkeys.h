// The key and the buttons that open the overlay.
#pragma once

#include "platform/types.h"

union SDL_Event;

// 1 when the event opens the overlay.
i32 PortInput_Hotkey(const SDL_Event *event);
