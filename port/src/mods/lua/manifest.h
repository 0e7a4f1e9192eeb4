// What a mod's script says of itself: the table that it returns.
#pragma once

#include "mods/info.h"

struct lua_State;

// Reads the table on top of the stack. Call it from within the script.
void Manifest_Read(lua_State *state, i32 mod);
