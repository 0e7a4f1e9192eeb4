// Lua's `require` for mods: it finds files in the mod's own folder only.
#pragma once

#include "platform/types.h"

struct lua_State;

void Require_Open(lua_State *state, i32 mod);
