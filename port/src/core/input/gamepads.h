// The connected gamepads: found, opened and closed as they come and go.
#pragma once

#include "platform/types.h"

#include <optional>
#include <string>

struct SDL_Gamepad;

// Each gamepad keeps its place while it is there, and a new one takes the first that is free.
constexpr i32 kGamepadPlaces = 8;

// Beyond this a trigger counts as pressed.
constexpr i32 kTriggerPressed = 12000;

// Before each read of a pad, on the game's thread. Who plays alone goes on with another gamepad when his has gone.
void Gamepads_Update(bool isAlone = false);
bool Gamepads_Started();

// The player's gamepad, or null. Other threads than the game's hold SDL_LockJoysticks while they use it.
SDL_Gamepad *Gamepads_Of(i32 port);
bool Gamepads_HasLost(i32 port); // he had one
i32 Gamepads_IsXbox(i32 port);

// Any thread may ask.
std::optional<std::string> Gamepads_GetName(i32 place);

bool Gamepads_IsHeld(SDL_Gamepad *pad, i32 binding);
bool Gamepads_AnyHolds(i32 button);
bool Gamepads_AnyHoldsSomething();

// Stops the motors of this gamepad if it is still open; of all with null.
void Gamepads_StopRumble(const SDL_Gamepad *pad);
