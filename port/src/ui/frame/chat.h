// The chat line of an online match, and the lines that came last.
#pragma once

#include "platform/types.h"

union SDL_Event;

bool Chat_IsDue(u64 now);
void chat_draw(u64 now);
void Chat_Close();
i32 Chat_ChosenSize(); // 0 compact, 1 normal, 2 large

i32 Chat_Event(const SDL_Event *event); // while the line is open; 1 when the event is used up
i32 Chat_Opens(const SDL_Event *event); // 1 when this key has opened it
