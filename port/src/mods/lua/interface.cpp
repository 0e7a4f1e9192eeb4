/*
 * Sets up what a mod's script can call: a choice of Lua's libraries, some of them trimmed, and the
 * table `klw`. Its functions carry the mod's number as an upvalue, so that settings and pictures
 * are looked up for the mod that owns the script. look and split_screen change nothing at once but
 * leave wishes in DrawList_Requests. In ModInterface_Open the libraries come first, because the
 * later steps put globals in place of theirs.
 */
#include "mods/lua/interface.h"

#include "mods/draw_list.h"
#include "mods/lua/fields.h"
#include "mods/lua/require.h"
#include "mods/lua/script.h"
#include "mods/pictures.h"
#include "platform/file.h"
#include "platform/time_limit.h"
#include "text/catalogues/translations.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>

static i32 boundMod(lua_State *state)
{
    // Works in functions registered with the number as upvalue 1. The global `print` has none,
    // which is why l_print asks Mods_Current instead.
    return static_cast<i32>(lua_tointeger(state, lua_upvalueindex(1)));
}

static int l_setting(lua_State *state)
{
    const char *id = luaL_checkstring(state, 1);
    const ModInfo &info = Mods_Entry(boundMod(state));
    const ModSetting *end = info.settings + info.settingCount;
    const ModSetting *setting = std::find_if(info.settings, end, [=](auto &s) { return !std::strcmp(s.id, id); });
    if (setting == end)
        return luaL_error(state, "no setting \"%s\" (the table's settings list names them)", id);
    // A toggle becomes a boolean, and a choice counts from 1 in Lua: a stored 0 gives 1. Other
    // types come as plain numbers.
    if (setting->type == kModToggle)
        lua_pushboolean(state, setting->value != 0);
    else if (setting->type == kModChoice)
        lua_pushinteger(state, static_cast<lua_Integer>(setting->value) + 1);
    else
        lua_pushnumber(state, setting->value);
    return 1;
}

static int lRgba(lua_State *state)
{
    u32 colour = 0;
    for (i32 i = 1; i <= 4; i++) {
        const double part = luaL_optnumber(state, i, i == 4 ? 255 : 0);
        // Each part is limited to 0 to 255 and loses its fraction before it is shifted in, so it
        // can't spill into its neighbour. rgba(255, 128, 0) gives 0xFF8000FF, as alpha is 255 if
        // left out.
        colour = colour << 8 | static_cast<u32>(part > 0 ? std::min(part, 255.0) : 0);
    }
    lua_pushinteger(state, colour);
    return 1;
}

// The sides of a PNG file's picture; false when it is none.
static bool readSides(const char *path, u32 *width, u32 *height)
{
    // Lasts until the function returns, so it covers the opening, reading and closing of the file.
    const TimeLimitPause pause;
    // These bytes reach just to the end of the height: 8 of signature, 4 of length, 4 of the name
    // IHDR, then 4 each for width and height.
    u8 head[24];
    std::FILE *file = File_Open(path, "rb");
    if (!file)
        return false;
    const bool isWhole = std::fread(head, sizeof(head), 1, file) == 1;
    std::fclose(file);
    if (!isWhole || std::memcmp(head, "\x89PNG\r\n\x1A\n", 8) || std::memcmp(head + 12, "IHDR", 4))
        return false;
    const auto number = [&](i32 at) {
        // PNG stores the highest byte first: 0, 0, 1, 0 is 256. The bytes are widened to u32
        // before the shift, as a shift by 24 could reach the sign bit of an int.
        return u32{head[at]} << 24 | u32{head[at + 1]} << 16 | u32{head[at + 2]} << 8 | head[at + 3];
    };
    *width = number(16);
    *height = number(20);
    return true;
}

static bool isOwnPath(const char *path)
{
    constexpr u64 kLongest = 199;
    constexpr const char *kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-./";

    const u64 length = std::strlen(path);
    // A leading slash or ".." would lead out of the mod's folder. The test for ".." also refuses
    // names such as "a..b".
    return length && length <= kLongest && path[0] != '/' && !std::strstr(path, "..") &&
           std::strspn(path, kLetters) == length;
}

static int l_image(lua_State *state)
{
    const char *name = luaL_checkstring(state, 1);
    if (!isOwnPath(name))
        return luaL_error(state, "klw.image: \"%s\": a path in the mod's folder (letters, digits, _ - . /)", name);
    char path[kModPicturePath];
    std::snprintf(path, sizeof(path), "%s/%s/%s", Mods_Folder(), Mods_Entry(boundMod(state)).id, name);
    u32 width = 0, height = 0;
    // A file that is absent or no PNG gives nil and a message, so the script can go on. A bad path
    // or too many pictures raises an error instead.
    if (!readSides(path, &width, &height)) {
        lua_pushnil(state);
        lua_pushfstring(state, "%s: not a PNG file", path);
        return 2;
    }
    const i32 picture = ModPictures_Add(path);
    if (!picture)
        return luaL_error(state, "klw.image: more than %d pictures", kModPictures);
    // Returns the picture's number, for use with hud.image, and then its width and height.
    for (const u32 value : {static_cast<u32>(picture), width, height})
        lua_pushinteger(state, value);
    return 3;
}

// Kept apart from lLabel so that the pause ends before lua_pushstring runs. That call can raise an
// error, which may skip destructors.
static const char *readLabel(const char *id)
{
    const TimeLimitPause pause;
    return MenuTranslation_Text(id);
}

static int lLabel(lua_State *state)
{
    lua_pushstring(state, readLabel(luaL_checkstring(state, 1)));
    return 1;
}

static int lLocale(lua_State *state)
{
    const char *locale = MenuTranslation_Locale();
    lua_pushstring(state, locale ? locale : "en");
    return 1;
}

static int l_print(lua_State *state)
{
    char line[512] = "";
    std::size_t length = 0;
    const i32 count = lua_gettop(state);
    // snprintf returns the length it wanted, not what it wrote, so length can pass the end of the
    // line. This test then stops the loop before the size left over would wrap around. Two texts
    // of 300 letters give 601, and the first 511 characters are kept.
    for (i32 i = 1; i <= count && length < sizeof(line) - 1; i++) {
        length += static_cast<std::size_t>(std::snprintf(line + length, sizeof(line) - length, "%s%s", i > 1 ? " " : "",
                                                         luaL_tolstring(state, i, nullptr)));
        // luaL_tolstring leaves its text on the stack; without the pop, each argument would add
        // one more.
        lua_pop(state, 1);
    }
    say(Mods_Current(), "%s", line);
    return 0;
}

static int l_look(lua_State *state)
{
    struct Level {
        const char *key;
        i32 ModsLook::*level;
    };
    static constexpr Level kLevels[] = {
        {"shading", &ModsLook::shading}, {"rim", &ModsLook::rim},       {"vivid", &ModsLook::vivid},
        {"ambient", &ModsLook::ambient}, {"energy", &ModsLook::energy}, {"energy_light", &ModsLook::energyLight},
    };
    luaL_checktype(state, 1, LUA_TTABLE);
    ModsLook &look = DrawList_Requests().look;
    for (const Level &level : kLevels) {
        if (lua_getfield(state, 1, level.key) != LUA_TNIL) {
            const double wish = luaL_checknumber(state, -1);
            // Rounds to the nearest whole number from 0 to 100: 49.5 gives 50, and 250 gives 100.
            // Negative wishes become 0.
            const i32 value = wish > 0 ? static_cast<i32>(std::floor(std::min(wish, 100.0) + 0.5)) : 0;
            // The highest wish stands, so a later call can raise a level but not lower it. The
            // rim's colour below is different: the last one given replaces the others.
            look.*level.level = std::max(look.*level.level, value);
        }
        lua_pop(state, 1);
    }
    if (lua_getfield(state, 1, "rim_color") != LUA_TNIL)
        look.rimColour = static_cast<u32>(luaL_checkinteger(state, -1));
    return 0;
}

static int l_split_screen(lua_State *state)
{
    const char *second = luaL_optstring(state, 2, "target");
    const bool isAlly = !std::strcmp(second, "ally");
    // The word is checked even if the first argument is false, so a wrong one shows up in either
    // case.
    if (!isAlly && std::strcmp(second, "target"))
        return luaL_error(state, "split_screen: second view must be target or ally");
    // False leaves an earlier wish standing rather than taking it back. Of several calls with
    // true, the last one decides between 1 and 2.
    if (lua_toboolean(state, 1))
        DrawList_Requests().split = isAlly ? 2 : 1;
    return 0;
}

// A finalizer would run when nobody watches how long it takes.
static int lSetmetatable(lua_State *state)
{
    if (lua_istable(state, 2)) {
        lua_pushliteral(state, "__gc");
        // Lua marks an object for finalizing only if the field is there when the metatable is set,
        // so this is the moment to look. Any value but nil is refused, even false.
        if (lua_rawget(state, 2) != LUA_TNIL)
            return luaL_error(state, "setmetatable: mods can't have finalizers (__gc)");
        lua_pop(state, 1);
    }
    // Lua's own function goes below the arguments, which are passed on as they came. With two
    // arguments the top is 3, so the call gets 2.
    lua_pushvalue(state, lua_upvalueindex(1));
    lua_insert(state, 1);
    lua_call(state, lua_gettop(state) - 1, 1);
    return 1;
}

static void openLibraries(lua_State *state)
{
    // io, os, package and debug are not among them.
    static constexpr luaL_Reg kLibraries[] = {
        {LUA_GNAME, luaopen_base},        {LUA_COLIBNAME, luaopen_coroutine}, {LUA_TABLIBNAME, luaopen_table},
        {LUA_STRLIBNAME, luaopen_string}, {LUA_MATHLIBNAME, luaopen_math},    {LUA_UTF8LIBNAME, luaopen_utf8},
    };
    for (const luaL_Reg &library : kLibraries) {
        luaL_requiref(state, library.name, library.func, 1);
        lua_pop(state, 1);
    }
    // The base library brings these three in, so they can be removed only after the loop above.
    for (const char *name : {"dofile", "loadfile", "load"}) {
        lua_pushnil(state);
        lua_setglobal(state, name);
    }
    lua_getglobal(state, LUA_STRLIBNAME);
    lua_pushnil(state);
    lua_setfield(state, -2, "dump");
    lua_pop(state, 1);
    // The original is fetched before its name is taken over, as the new function needs it as an
    // upvalue.
    lua_getglobal(state, "setmetatable");
    lua_pushcclosure(state, lSetmetatable, 1);
    lua_setglobal(state, "setmetatable");
}

void ModInterface_Open(lua_State *state, i32 mod)
{
    static constexpr luaL_Reg kFunctions[] = {
        {"setting", l_setting}, {"rgba", lRgba},  {"image", l_image}, {"label", lLabel},
        {"locale", lLocale},    {"log", l_print}, {"look", l_look},   {"split_screen", l_split_screen},
        {nullptr, nullptr},
    };
    openLibraries(state);
    // Has to follow openLibraries, or the base library would put its own print back.
    lua_register(state, "print", l_print);
    Require_Open(state, mod);

    lua_newtable(state);
    setInteger(state, "api", 1);
    setText(state, "folder", Mods_Entry(mod).id);
    // luaL_setfuncs expects the shared upvalue above the table, gives it to each function and
    // takes it off. That leaves the table on top to be named.
    lua_pushinteger(state, mod);
    luaL_setfuncs(state, kFunctions, 1);
    lua_setglobal(state, "klw");
}
