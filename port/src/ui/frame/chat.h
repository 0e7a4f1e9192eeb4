// The chat line of an online match, and the lines that came last.
#pragma once

#include "platform/types.h"

union SDL_Event;

bool chat_due(u64 now);
void chat_draw(u64 now);
void chat_close();

i32 chat_event(const SDL_Event *event); // while the line is open; 1 when the event is used up
i32 chat_opens(const SDL_Event *event); // 1 when this key has opened it
