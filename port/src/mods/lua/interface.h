// What a mod's script finds: part of Lua's own library, and the table `klw`.
#pragma once

#include "platform/types.h"

struct lua_State;

// Call it from within the script, before any of its code runs.
void ModInterface_Open(lua_State *state, i32 mod);
