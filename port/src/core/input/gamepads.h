// The connected gamepads, and who plays with which.
//
// Each has a place, which is kept for it while it is away. Players choose places (PortInput_PadSlot). A press gives a
// gamepad that nobody has chosen to a player whose own isn't connected, and who plays alone plays with whichever he
// pressed last.
#pragma once

#include "platform/types.h"

#include <optional>
#include <string>

struct SDL_Gamepad;

constexpr i32 kGamepadPlaces = 8;
constexpr i32 kNoGamepad = -1; // chosen instead of a place

// Beyond this a trigger counts as pressed.
constexpr i32 kTriggerPressed = 12000;

// Before each read of a pad, on the game's thread.
void Gamepads_Update(bool isAlone = false);
bool Gamepads_Started();

// As a button of the gamepad with this number goes down.
void Gamepads_NotePress(u32 id);

// The player's gamepad, or null. Other threads than the game's hold SDL_LockJoysticks while they use it.
SDL_Gamepad *Gamepads_Of(i32 port);
i32 Gamepads_PlaceOf(i32 port);  // where he plays now
bool Gamepads_HasLost(i32 port); // he had one
i32 Gamepads_IsXbox(i32 port);

// Any thread may ask.
std::optional<std::string> Gamepads_GetName(i32 place);

bool Gamepads_IsHeld(SDL_Gamepad *pad, i32 binding);
bool Gamepads_AnyHolds(i32 button);
bool Gamepads_AnyHoldsSomething();

// Stops the motors of this gamepad if it is still open; of all with null.
void Gamepads_StopRumble(const SDL_Gamepad *pad);
