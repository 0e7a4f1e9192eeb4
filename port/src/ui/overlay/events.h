// The way of window events to the overlay.
#pragma once

#include "platform/types.h"

union SDL_Event;

// Gives the event to the library. 1 for keys, text and the mouse, which nobody else is to see then.
i32 Events_Give(const SDL_Event *event);
