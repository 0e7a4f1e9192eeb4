/*
 * Gives scripts the functions of the table `hud`. Most of them turn their arguments into one
 * HudItem and pass it to DrawList_Add; the fields a, b, p and ref carry different things for each
 * kind. Bytes of texts and points of shapes go into arrays of the draw list, and the item holds
 * start and count. Arguments are checked before the item is added, since a Lua error leaves the
 * function at once. HudTable_Push makes the table once for each Lua state and then hands out the
 * same one with a fresh size.
 */
#include "mods/lua/hud_table.h"

#include "mods/draw_list.h"
#include "mods/lua/fields.h"
#include "mods/lua/hud_options.h"
#include "mods/lua/hud_points.h"
#include "mods/lua/script.h"
#include "text/cut.h"

#include <algorithm>
#include <cstring>
#include <iterator>

using enum HudItem::Kind;

// Cast to u32, -1 has all 32 bits set. It is a lua_Integer because luaL_optinteger takes its
// default as one.
static constexpr lua_Integer kWhite = -1;

static float number(lua_State *state, i32 argument)
{
    return static_cast<float>(luaL_checknumber(state, argument));
}

static float number(lua_State *state, i32 argument, float fallback)
{
    // Only nil or a missing argument gives the fallback; another type still raises an error, as in
    // the form without one.
    return static_cast<float>(luaL_optnumber(state, argument, static_cast<double>(fallback)));
}

static u32 colour(lua_State *state, i32 argument, lua_Integer fallback = kWhite)
{
    return static_cast<u32>(luaL_optinteger(state, argument, fallback));
}

static HudItem newItem(HudItem::Kind kind)
{
    // The braces set every field, so what a function doesn't fill holds nothing left over.
    HudItem item{};
    item.kind = kind;
    return item;
}

// An item whose place and size are four arguments from this one on.
static HudItem itemAt(lua_State *state, HudItem::Kind kind, i32 first = 1)
{
    HudItem item = newItem(kind);
    // Pictures and portraits begin at argument 2, since their first one names the picture or the
    // side.
    item.x = number(state, first);
    item.y = number(state, first + 1);
    item.a = number(state, first + 2);
    item.b = number(state, first + 3);
    return item;
}

// Takes three numbers and a colour, so b is left as newItem made it; lHudCircle alone fills it,
// from argument 5.
static HudItem roundItem(lua_State *state, HudItem::Kind kind)
{
    HudItem item = newItem(kind);
    item.x = number(state, 1);
    item.y = number(state, 2);
    item.a = number(state, 3);
    item.colour = colour(state, 4);
    return item;
}

static int lHudRect(lua_State *state)
{
    HudItem item = itemAt(state, kRect);
    item.colour = colour(state, 5);
    item.p[0] = number(state, 6, 1);
    item.p[1] = number(state, 7, 0);
    DrawList_Add(item);
    return 0;
}

static int lHudFill(lua_State *state)
{
    HudItem item = itemAt(state, kFill);
    item.colour = colour(state, 5);
    item.p[0] = number(state, 6, 0);
    DrawList_Add(item);
    return 0;
}

static int lHudLine(lua_State *state)
{
    HudItem item = itemAt(state, kLine);
    item.colour = colour(state, 5);
    item.p[0] = number(state, 6, 1);
    DrawList_Add(item);
    return 0;
}

static int lHudCircle(lua_State *state)
{
    HudItem item = roundItem(state, kCircle);
    item.b = number(state, 5, 1);
    DrawList_Add(item);
    return 0;
}

static int lHudDisc(lua_State *state)
{
    DrawList_Add(roundItem(state, kDisc));
    return 0;
}

static int lHudGlow(lua_State *state)
{
    HudItem item = roundItem(state, kGlow);
    // Without a fifth argument both colours are the same.
    item.colour2 = colour(state, 5, item.colour);
    DrawList_Add(item);
    return 0;
}

static int lHudGradient(lua_State *state)
{
    HudItem item = itemAt(state, kGradient);
    item.colour = colour(state, 5);
    item.colour2 = colour(state, 6, item.colour);
    // Each default is a colour already read, so the order of these lines matters. One colour fills
    // all four; two colours c and d give c, d, d, c.
    item.colour3 = colour(state, 7, item.colour2);
    item.colour4 = colour(state, 8, item.colour);
    DrawList_Add(item);
    return 0;
}

static int lHudPoly(lua_State *state)
{
    HudItem item = newItem(kPoly);
    item.colour = colour(state, 2);
    // When the points can't be used, the call draws nothing and raises no error.
    if (HudPoints_Add(state, 1, &item))
        DrawList_Add(item);
    return 0;
}

static int lHudPath(lua_State *state)
{
    HudItem item = newItem(kPath);
    item.colour = colour(state, 2);
    // The points hold the place, so x is free to carry argument 3, which is 1 if left out.
    item.x = number(state, 3, 1);
    item.flags = lua_toboolean(state, 4) ? HudItem::kClosed : 0;
    if (HudPoints_Add(state, 1, &item))
        DrawList_Add(item);
    return 0;
}

static int l_hud_band(lua_State *state)
{
    HudItem item = newItem(kBand);
    if (HudPoints_AddBand(state, &item))
        DrawList_Add(item);
    return 0;
}

static int l_hud_text(lua_State *state)
{
    constexpr std::size_t kLongest = 1024;

    HudItem item = newItem(kText);
    std::size_t length = 0;
    item.x = number(state, 1);
    item.y = number(state, 2);
    // The text stays valid until the copy below, because it remains on the stack as an argument.
    const char *text = luaL_checklstring(state, 3, &length);
    item.colour = colour(state, 4);
    item.a = number(state, 5, 16);
    const char align = *luaL_optstring(state, 6, "left");
    // Only the first letter counts: "c" and "centre" do the same, and unknown words align left.
    item.align = align == 'c' ? HudItem::kCentre : align == 'r' ? HudItem::kRight : HudItem::kLeft;
    HudOptions_Text(state, 7, &item);

    HudDrawList &list = DrawList_Build();
    item.start = static_cast<u32>(list.textUsed);
    // The copy below takes this many bytes from the start of the text, so it relies on Text_Fit
    // returning a beginning of it.
    item.count = static_cast<u32>(Text_Fit({text, length}, kLongest).size());
    // The room is tested first, then the item is added, and only then are the bytes copied and
    // counted. A refused text thus takes no room from later ones.
    if (item.start + item.count > HudDrawList::kText || !DrawList_Add(item))
        return 0;
    std::memcpy(list.text + item.start, text, item.count);
    list.textUsed += static_cast<i32>(item.count);
    return 0;
}

static int lHudImage(lua_State *state)
{
    const lua_Integer picture = luaL_checkinteger(state, 1);
    HudItem item = itemAt(state, kImage, 2);
    // The limits come before the cast, which would otherwise turn a number beyond 32 bits into
    // that of another picture. Negative ones become 0.
    item.ref = static_cast<i32>(std::clamp<lua_Integer>(picture, 0, INT32_MAX));
    HudOptions_Image(state, 6, &item);
    DrawList_Add(item);
    return 0;
}

static int l_hud_portrait(lua_State *state)
{
    const lua_Integer side = luaL_checkinteger(state, 1);
    HudItem item = itemAt(state, kPortrait, 2);
    // Must be set before the options are read, for an "actor" among them replaces it.
    item.ref = static_cast<i32>(side - 1);
    HudOptions_Portrait(state, 6, &item);
    // Another side draws nothing and raises no error. This holds even if the options name an
    // actor.
    if (side == 1 || side == 2)
        DrawList_Add(item);
    return 0;
}

static int lHudClip(lua_State *state)
{
    DrawList_Add(itemAt(state, kClip));
    return 0;
}

static int lHudUnclip(lua_State *)
{
    DrawList_Add(newItem(kUnclip));
    return 0;
}

static int l_hud_actor_anchor(lua_State *state)
{
    const lua_Integer pane = luaL_checkinteger(state, 1), actor = luaL_checkinteger(state, 2);
    // Unlike a wrong side of a portrait, a wrong number here stops the script. Pane 2 and actor 10
    // are stored as 1 and 9.
    if (pane < 1 || pane > 2 || actor < 1 || actor > 10)
        return luaL_error(state, "actor_anchor: invalid pane or actor");
    HudItem item = newItem(kActorAnchor);
    item.ref = static_cast<i32>(pane - 1);
    item.index = static_cast<i32>(actor - 1);
    item.x = number(state, 3);
    item.y = number(state, 4);
    DrawList_Add(item);
    return 0;
}

static int l_hud_unanchor(lua_State *)
{
    DrawList_Add(newItem(kUnanchor));
    return 0;
}

static int l_hud_hide_game(lua_State *state)
{
    // A word's position is its bit in `hidden`, so the order must not change unless the readers of
    // the bits change too.
    static constexpr const char *kPieces[] = {"gauges", "timer", "combo", "prompt", "team"};
    for (i32 i = 1; i <= lua_gettop(state); i++) {
        const char *word = luaL_checkstring(state, i);
        for (u32 piece = 0; piece < std::size(kPieces); piece++) {
            // "timer" and "prompt" set bits 1 and 3, which makes 10. Bits are added to those
            // already there, so no call here shows a piece again. Unknown words do nothing.
            if (!std::strcmp(word, kPieces[piece]))
                DrawList_Requests().hidden |= 1u << piece;
        }
    }
    return 0;
}

static void create(lua_State *state)
{
    static constexpr luaL_Reg kFunctions[] = {
        {"rect", lHudRect},           {"fill", lHudFill},
        {"line", lHudLine},           {"circle", lHudCircle},
        {"disc", lHudDisc},           {"gradient", lHudGradient},
        {"poly", lHudPoly},           {"path", lHudPath},
        {"text", l_hud_text},         {"image", lHudImage},
        {"portrait", l_hud_portrait}, {"clip", lHudClip},
        {"unclip", lHudUnclip},       {"actor_anchor", l_hud_actor_anchor},
        {"unanchor", l_hud_unanchor}, {"band", l_hud_band},
        {"glow", lHudGlow},           {"hide_game", l_hud_hide_game},
        {nullptr, nullptr},
    };
    luaL_newlib(state, kFunctions);
    // lua_setfield takes one value off, so a second reference is needed to leave the table on the
    // stack for the caller.
    lua_pushvalue(state, -1);
    lua_setfield(state, LUA_REGISTRYINDEX, kHudTable);
}

void HudTable_Push(lua_State *state)
{
    if (lua_getfield(state, LUA_REGISTRYINDEX, kHudTable) == LUA_TNIL) {
        // The nil has to go first, so that one value is left on top whether the table was found or
        // made.
        lua_pop(state, 1);
        create(state);
    }
    setNumber(state, "w", static_cast<double>(DrawList_Build().width));
    setNumber(state, "h", static_cast<double>(kHudHeight));
}
