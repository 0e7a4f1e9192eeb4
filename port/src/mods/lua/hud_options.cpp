/*
 * Reads the option tables of scripts into the fields of a draw item. Each public function puts the
 * table on top of the stack, lets small readers take one key after another, and pops it at the
 * end. An option that is missing or of the wrong type gives a default or leaves the field as it
 * was. Pictures and portraits share the reading of edges, tint and flip. The caller must have set
 * the item's place and size before it asks for a portrait, since the face's window is worked out
 * from them.
 */
#include "mods/lua/hud_options.h"

#include "mods/draw_list.h"
#include "ui/panels.h"

#include <algorithm>
#include <cstring>
#include <lua.hpp>

static constexpr u32 kWhite = ~0u;

// The table lies on top of the stack. Values of another type don't count.
static float readNumber(lua_State *state, const char *key, float fallback)
{
    // The type decides, so the string "2", which lua_tonumber would convert, gives the fallback.
    const bool isNumber = lua_getfield(state, -1, key) == LUA_TNUMBER;
    const float value = isNumber ? static_cast<float>(lua_tonumber(state, -1)) : fallback;
    lua_pop(state, 1);
    return value;
}

static bool hasColour(lua_State *state, const char *key, u32 *colour)
{
    lua_getfield(state, -1, key);
    // A float such as 255.0 is no colour here, and *colour then stays as it was. The cast keeps
    // the low 32 bits, so -1 sets them all.
    const bool isColour = lua_isinteger(state, -1);
    if (isColour)
        *colour = static_cast<u32>(lua_tointeger(state, -1));
    lua_pop(state, 1);
    return isColour;
}

static u8 readFlag(lua_State *state, const char *key, HudItem::Flag flag)
{
    lua_getfield(state, -1, key);
    // Lua takes everything but nil and false as true, so even 0 sets the flag.
    const bool isSet = lua_toboolean(state, -1);
    lua_pop(state, 1);
    return isSet ? flag : 0;
}

static void readWord(lua_State *state, const char *key, char (&word)[8])
{
    word[0] = 0;
    // At most 7 bytes are copied and the last one is left alone. The array must therefore come in
    // filled with zeros, or a long word would have no end.
    if (lua_getfield(state, -1, key) == LUA_TSTRING)
        std::strncpy(word, lua_tostring(state, -1), sizeof(word) - 1);
    lua_pop(state, 1);
}

void HudOptions_Text(lua_State *state, i32 argument, HudItem *item)
{
    if (!lua_istable(state, argument))
        return;
    lua_pushvalue(state, argument);
    char font[8] = {};
    readWord(state, "font", font);
    // Any word but "ui", or none, gives the game's font.
    item->font = std::strcmp(font, "ui") ? HudItem::kGameFont : HudItem::kUiFont;
    hasColour(state, "outline", &item->colour2);
    hasColour(state, "shadow", &item->colour3);
    // These defaults count once there is a table, even an empty one. Without a table the function
    // has returned and the item keeps its values.
    item->b = readNumber(state, "outline_size", 1);
    item->p[0] = readNumber(state, "shadow_x", 1.5f);
    item->p[1] = readNumber(state, "shadow_y", 1.5f);
    item->p[2] = readNumber(state, "fit", 0);
    item->p[3] = readNumber(state, "lean", 0);
    // Every integer can be a colour, 0 too, so a flag has to tell whether one was given.
    if (hasColour(state, "bottom", &item->colour4))
        item->flags |= HudItem::kBottomColour;
    item->flags |= readFlag(state, "after", HudItem::kAfter);
    item->flags |= readFlag(state, "before", HudItem::kBefore);
    item->flags |= readFlag(state, "baseline", HudItem::kBaseline);
    lua_pop(state, 1);
}

static void readPicturePart(lua_State *state, HudItem *item)
{
    static constexpr const char *kEdges[] = {"u0", "v0", "u1", "v1"};
    // The present value is the fallback, so edges that aren't named stay. With u1 = 0.5 alone, a
    // new item gets 0, 0, 0.5, 1: the left half.
    for (u32 i = 0; i < 4; i++)
        item->p[i] = readNumber(state, kEdges[i], item->p[i]);
    hasColour(state, "tint", &item->colour);
    item->flags |= readFlag(state, "flip", HudItem::kFlip);
}

static void setWholePicture(HudItem *item)
{
    // Sets the far edges only; p[0] and p[1] must still be 0 from the item's creation.
    item->p[2] = item->p[3] = 1;
    item->colour = kWhite;
}

void HudOptions_Image(lua_State *state, i32 argument, HudItem *item)
{
    setWholePicture(item);
    if (!lua_istable(state, argument))
        return;
    lua_pushvalue(state, argument);
    readPicturePart(state, item);
    lua_pop(state, 1);
}

static void readNumbers(lua_State *state, const char *table, const char *const (&keys)[4], float (&values)[4])
{
    if (lua_getfield(state, -1, table) == LUA_TTABLE) {
        for (u32 i = 0; i < 4; i++)
            values[i] = readNumber(state, keys[i], values[i]);
    }
    lua_pop(state, 1);
}

// A portrait that is placed by the fighter's face, at x and y; its scale is the width.
static void readFace(lua_State *state, HudItem *item)
{
    static constexpr const char *kWindow[] = {"x0", "y0", "x1", "y1"}, *kFade[] = {"x", "y", "r0", "r1"};

    item->flags = (item->flags & ~HudItem::kHead) | HudItem::kFace;
    // With x 100, y 50 and a 20 the window is 80, 30, 120, 90. It replaces the edges and the
    // head's value in p, so this has to come after both were read.
    const float window[] = {item->x - item->a, item->y - item->a, item->x + item->a, item->y + 2 * item->a};
    std::ranges::copy(window, item->p);
    readNumbers(state, "window", kWindow, item->p);
    readNumbers(state, "fade", kFade, item->fade);
}

void HudOptions_Portrait(lua_State *state, i32 argument, HudItem *item)
{
    setWholePicture(item);
    item->index = -1;
    if (!lua_istable(state, argument))
        return;
    lua_pushvalue(state, argument);
    const float actor = readNumber(state, "actor", 0);
    // Sides use 0 and 1 in ref, so actors follow from 2: actor 1 gives 2 and actor 10 gives 11.
    // Outside 1 to 10 the side stays.
    if (actor >= 1 && actor <= 10)
        item->ref = static_cast<i32>(actor) + 1;
    const float member = readNumber(state, "member", 0);
    // The limit comes before the cast, as a huge float would not fit an i32. Member 3 gives 2;
    // below 1 the index is -1, as when none is named.
    item->index = member >= 1 ? static_cast<i32>(std::min(member, 99.0f)) - 1 : -1;
    char band[8] = {};
    readWord(state, "band", band);
    // The first letter alone decides: s or w, g, and colour for the rest.
    const bool isWhite = band[0] == 's' || band[0] == 'w';
    item->band = band[0] == 'g' ? kArtGrey : isWhite ? kArtOutline : kArtColour;
    readPicturePart(state, item);
    const float head = readNumber(state, "head", 0);
    if (head > 0) {
        item->flags |= HudItem::kHead;
        item->p[0] = head;
    }
    if (readFlag(state, "face", HudItem::kFace))
        readFace(state, item);
    lua_pop(state, 1);
}
