// What the player owns.
//
// The numbers may come from files that players replace: nobody owns or gets what doesn't exist.
#pragma once

#include "platform/types.h"

bool Save_HasCharacter(i32 character);
bool Save_HasStage(i32 stage);
bool Save_HasItem(i32 item); // counted from 0

// These return whether it is new to him.
bool Save_GainCharacter(i32 character);
bool Save_GainStage(i32 stage);
bool Save_GainItem(i32 item);
