/*
 * Feeds changed stats to the battle's display and reads them back from a Lua script through the
 * table that mods get.
 */
#include "mods/lua/game_table.h"

#include "tests/hud/hud_scene.h"
#include "ui/mods.h"
#include "ui/panels.h"

#include <gtest/gtest.h>
#include <lua.hpp>

namespace {

TEST_F(HudScene, ScriptsReadWhichStatsHaveChanged)
{
    constexpr u32 kTechniques = 0b0010, kSpeed = 0b1000;
    PortPanels_SetBattleActive(1);
    // The first mask says which stats have changed, the second which of them rose: techniques are
    // in both and read 1, speed only in the first and reads -1.
    Port_HudFeed(kFeedStatIcons, 0, kTechniques | kSpeed, kTechniques);
    PortPanels_GameTick();
    PortMods_GameTick();
    GameTable_ReadBattle();

    lua_State *state = luaL_newstate();
    GameTable_Push(state);
    lua_setglobal(state, "game");
    ASSERT_EQ(luaL_dostring(state, "local s = game.fighters[1].status "
                                   "return s.attack .. ' ' .. s.techniques .. ' ' .. s.defence .. ' ' .. s.speed"),
              LUA_OK)
        << lua_tostring(state, -1);
    EXPECT_STREQ(lua_tostring(state, -1), "0 1 0 -1");
    lua_close(state);
}

} // namespace
