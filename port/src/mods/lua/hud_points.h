// Lists of points and colours that mods draw with. Both return false when they make nothing that could be drawn.
#pragma once

#include "platform/types.h"

struct HudItem;
struct lua_State;

bool HudPoints_Add(lua_State *state, i32 argument, HudItem *item);
bool HudPoints_AddBand(lua_State *state, HudItem *item); // arguments 1 to 4: the edges and their colours
