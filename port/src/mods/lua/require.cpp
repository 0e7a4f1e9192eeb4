/*
 * Gives a script a `require` that loads Lua files from the folder of its mod. The name is checked,
 * looked up among the modules already loaded, made into a path, and the file is run; its result is
 * kept in a registry table for the next call. Require_Open makes that table and binds the mod's
 * number to the function, so it has to run before the script does.
 */
#include "mods/lua/require.h"

#include "mods/lua/script.h"
#include "platform/file.h"
#include "platform/text_mark.h"
#include "platform/time_limit.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

static constexpr i64 kLongestFile = 4 << 20;

// Returns null or, as a format, why there is none.
static const char *readFile(const char *path, std::optional<std::string> *content)
{
    const TimeLimitPause pause;
    *content = File_ReadWhole(path, kLongestFile);
    return *content ? nullptr : File_Exists(path) ? "require: %s cannot be read" : "require: no file %s";
}

// Pushes the file's code or an error.
static bool loadModule(lua_State *state, const char *path, const char *chunk)
{
    static std::optional<std::string> source; // an error or the time limit may jump out of here
    if (const char *fault = readFile(path, &source)) {
        lua_pushfstring(state, fault, path);
        return false;
    }
    const std::string_view text = Text_SkipMark(*source);
    // Mode "t" accepts source text only, not precompiled code. On failure Lua leaves its message
    // on the stack, and l_require raises it.
    return luaL_loadbufferx(state, text.data(), text.size(), chunk, "t") == LUA_OK;
}

static int l_require(lua_State *state)
{
    constexpr const char *kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_.";

    const char *name = luaL_checkstring(state, 1);
    // Slashes are refused, and each dot becomes one later: "a.b" is the file a/b.lua, and ".."
    // can't climb to a parent folder.
    if (name[std::strspn(name, kLetters)])
        return luaL_error(state, "require: \"%s\": a module name is letters, digits, '_' and '.'", name);
    // Puts the module table at index 2, where the lua_setfield below expects it.
    lua_settop(state, 1);
    lua_getfield(state, LUA_REGISTRYINDEX, kModuleTable);
    if (lua_getfield(state, -1, name) != LUA_TNIL)
        return 1;

    char file[156], path[512], chunk[256];
    std::snprintf(file, sizeof(file), "%s", name);
    std::ranges::replace(file, '.', '/');
    const char *id = Mods_Entry(static_cast<i32>(lua_tointeger(state, lua_upvalueindex(1)))).id;
    std::snprintf(path, sizeof(path), "%s/%s/%s.lua", Mods_Folder(), id, file);
    std::snprintf(chunk, sizeof(chunk), "@%s/%s.lua", id, file);
    if (!loadModule(state, path, chunk))
        return lua_error(state);
    lua_call(state, 0, 1);
    // A nil in the table would read as not loaded, and the file would run again.
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        lua_pushboolean(state, 1);
    }
    lua_pushvalue(state, -1);
    lua_setfield(state, 2, name);
    return 1;
}

void Require_Open(lua_State *state, i32 mod)
{
    lua_newtable(state);
    lua_setfield(state, LUA_REGISTRYINDEX, kModuleTable);
    lua_pushinteger(state, mod);
    lua_pushcclosure(state, l_require, 1);
    lua_setglobal(state, "require");
}
