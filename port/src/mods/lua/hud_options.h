// The tables with options that mods pass with texts, pictures and portraits. An argument that is no table has none.
#pragma once

#include "platform/types.h"

struct HudItem;
struct lua_State;

void HudOptions_Text(lua_State *state, i32 argument, HudItem *item);
void HudOptions_Image(lua_State *state, i32 argument, HudItem *item);
void HudOptions_Portrait(lua_State *state, i32 argument, HudItem *item);
