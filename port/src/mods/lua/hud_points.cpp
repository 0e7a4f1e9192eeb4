/*
 * Copies lists of points and colours from Lua tables into the shared arrays of the draw list. A
 * list may be flat, {x, y, x, y}, or made of pairs, {{x, y}, {x, y}}. Both public functions check
 * the room, copy behind the used part, and move the counters only when all went well, so a failure
 * leaves the list as it was. The item then holds where its points start and how many there are.
 */
#include "mods/lua/hud_points.h"

#include "mods/draw_list.h"

#include <algorithm>
#include <lua.hpp>

// What metatables say is left aside: code of theirs might draw, too, while the points go into the list.
static float take(lua_State *state, i32 table, u64 index)
{
    lua_rawgeti(state, table, static_cast<lua_Integer>(index));
    // A missing value or one of another type becomes 0, so a hole doesn't shift the points after
    // it.
    const double value = lua_type(state, -1) == LUA_TNUMBER ? lua_tonumber(state, -1) : 0;
    lua_pop(state, 1);
    return static_cast<float>(value);
}

static bool isOfPairs(lua_State *state, i32 argument)
{
    // The first element decides for the whole list. An empty table counts as flat and gives no
    // points.
    const bool isPair = lua_rawgeti(state, argument, 1) == LUA_TTABLE;
    lua_pop(state, 1);
    return isPair;
}

static u64 countPoints(lua_State *state, i32 argument)
{
    luaL_checktype(state, argument, LUA_TTABLE);
    // A flat list of 5 numbers makes 2 points; the odd one at the end is left out.
    return isOfPairs(state, argument) ? lua_rawlen(state, argument) : lua_rawlen(state, argument) / 2;
}

// Whether all can be drawn.
static bool copyPoints(lua_State *state, i32 argument, HudPoint *points, u64 count)
{
    const bool arePairs = isOfPairs(state, argument);
    for (u64 i = 0; i < count; i++) {
        if (!arePairs) {
            points[i] = {take(state, argument, 2 * i + 1), take(state, argument, 2 * i + 2)};
            continue;
        }
        // In a list of pairs, an element that is no table becomes the point 0, 0.
        const bool isPair = lua_rawgeti(state, argument, static_cast<lua_Integer>(i + 1)) == LUA_TTABLE;
        points[i] =
            isPair ? HudPoint{take(state, lua_gettop(state), 1), take(state, lua_gettop(state), 2)} : HudPoint{};
        lua_pop(state, 1);
    }
    // The points are checked as one run of floats, two for each point.
    return DrawList_Draws(&points->x, 2 * count);
}

bool HudPoints_Add(lua_State *state, i32 argument, HudItem *item)
{
    HudDrawList &list = DrawList_Build();
    const u64 count = countPoints(state, argument), start = static_cast<u64>(list.pointsUsed);
    // The room is tested before the copy, or the copy could write past the array. Fewer than two
    // points are refused.
    if (count < 2 || start + count > HudDrawList::kPoints || !copyPoints(state, argument, &list.points[start], count))
        return false;
    item->start = static_cast<u32>(start);
    item->count = static_cast<u32>(count);
    list.pointsUsed += static_cast<i32>(count);
    return true;
}

// A point without a colour has that of the one before. Without a table, one colour is for all.
static void copyColours(lua_State *state, i32 argument, u32 *colours, u32 count)
{
    if (!lua_istable(state, argument)) {
        std::fill_n(colours, count, static_cast<u32>(luaL_optinteger(state, argument, -1)));
        return;
    }
    // Points before the first colour get all bits set. Reading past the table's end gives nil, so
    // {c} colours every point with c.
    u32 colour = ~0u;
    for (u32 i = 0; i < count; i++) {
        lua_rawgeti(state, argument, i + 1);
        if (lua_isinteger(state, -1))
            colour = static_cast<u32>(lua_tointeger(state, -1));
        lua_pop(state, 1);
        colours[i] = colour;
    }
}

bool HudPoints_AddBand(lua_State *state, HudItem *item)
{
    HudDrawList &list = DrawList_Build();
    // The shorter edge decides: 5 and 3 points give 3 on each edge and take 6 places.
    const u64 count = std::min(countPoints(state, 1), countPoints(state, 2));
    const u64 start = static_cast<u64>(list.pointsUsed), firstColour = static_cast<u64>(list.coloursUsed);
    if (count < 2 || start + 2 * count > HudDrawList::kPoints || firstColour + 2 * count > HudDrawList::kPoints)
        return false;
    item->start = static_cast<u32>(start);
    item->count = static_cast<u32>(count);
    item->ref = static_cast<i32>(firstColour);
    // A colour of the wrong type raises a Lua error here. The counters have not moved yet, so
    // nothing stays taken.
    copyColours(state, 3, &list.colours[firstColour], item->count);
    // The second edge follows the first in both arrays, count places on. Without a fourth argument
    // it takes the colours of the first.
    copyColours(state, lua_isnoneornil(state, 4) ? 3 : 4, &list.colours[firstColour + count], item->count);
    if (!copyPoints(state, 1, &list.points[start], count) || !copyPoints(state, 2, &list.points[start + count], count))
        return false;
    list.pointsUsed += static_cast<i32>(2 * count);
    list.coloursUsed += static_cast<i32>(2 * count);
    return true;
}
