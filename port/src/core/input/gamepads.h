// The connected gamepads: found, opened and closed as they come and go.
#pragma once

#include "platform/types.h"

struct SDL_Gamepad;

// Beyond this a trigger counts as pressed.
constexpr i32 kTriggerPressed = 12000;

// Before each read of a pad, on the game's thread.
void Gamepads_Update();
bool Gamepads_Started();

// The player's gamepad, or null. Other threads than the game's hold SDL_LockJoysticks while they use it.
SDL_Gamepad *Gamepads_Of(i32 port);
i32 Gamepads_IsXbox(i32 port);

bool Gamepads_IsHeld(SDL_Gamepad *pad, i32 binding);
bool Gamepads_AnyHolds(i32 button);
bool Gamepads_AnyHoldsSomething();

// Stops the motors of this gamepad if it is still open; of all with null.
void Gamepads_StopRumble(const SDL_Gamepad *pad);
