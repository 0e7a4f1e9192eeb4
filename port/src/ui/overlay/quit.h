// The question whether to close the game. The game draws it; where it can't, the overlay does.
#pragma once

#include "platform/types.h"

union SDL_Event;

void Quit_Update(); // once per picture: notices the game's answer
void Quit_Draw();
i32 Quit_Event(const SDL_Event *event); // while it is asked; 1 when the event is used up
