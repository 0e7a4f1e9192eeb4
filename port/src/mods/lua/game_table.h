// The table `game`, which tells mods of the battle.
#pragma once

struct lua_State;

void GameTable_ReadBattle(); // once a tick, so that all mods see the same

// Call it from within the script.
void GameTable_Push(lua_State *state);
