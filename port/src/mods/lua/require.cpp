#include "mods/lua/require.h"

#include "mods/lua/script.h"
#include "platform/file.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

static constexpr i64 kLongestFile = 4 << 20;

// Pushes the file's code or an error. By itself, since an error must not jump over the file's content.
static bool loadModule(lua_State *state, const char *path, const char *chunk)
{
    if (!File_Exists(path)) {
        lua_pushfstring(state, "require: no file %s", path);
        return false;
    }
    const std::optional<std::string> source = File_ReadWhole(path, kLongestFile);
    if (source)
        return luaL_loadbufferx(state, source->data(), source->size(), chunk, "t") == LUA_OK;
    lua_pushfstring(state, "require: %s cannot be read", path);
    return false;
}

static int l_require(lua_State *state)
{
    constexpr const char *kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_.";

    const char *name = luaL_checkstring(state, 1);
    if (name[std::strspn(name, kLetters)])
        return luaL_error(state, "require: \"%s\": a module name is letters, digits, '_' and '.'", name);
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
