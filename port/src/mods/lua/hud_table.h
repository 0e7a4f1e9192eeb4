// The table `hud`, with which mods draw.
#pragma once

struct lua_State;

// Pushes it with the picture's size of this tick. Call it from within the script.
void HudTable_Push(lua_State *state);
