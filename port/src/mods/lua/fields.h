// These set a field of the table on top of a script's stack.
#pragma once

#include "platform/types.h"

#include <lua.hpp>

// The value is pushed above the table, which is why the table is then at -2. lua_setfield pops the
// value, so the table is on top again.
inline void setInteger(lua_State *state, const char *key, i64 value)
{
    lua_pushinteger(state, value);
    lua_setfield(state, -2, key);
}

inline void setNumber(lua_State *state, const char *key, double value)
{
    lua_pushnumber(state, value);
    lua_setfield(state, -2, key);
}

inline void setFlag(lua_State *state, const char *key, bool value)
{
    lua_pushboolean(state, value);
    lua_setfield(state, -2, key);
}

// Lua makes its own copy of the text. A null pointer becomes nil, which leaves the field unset.
inline void setText(lua_State *state, const char *key, const char *value)
{
    lua_pushstring(state, value);
    lua_setfield(state, -2, key);
}

// The new table is on top while setNumber fills it, and then becomes the field's value.
inline void setPlace(lua_State *state, const char *key, float x, float y, float z)
{
    lua_createtable(state, 0, 3);
    setNumber(state, "x", static_cast<double>(x));
    setNumber(state, "y", static_cast<double>(y));
    setNumber(state, "z", static_cast<double>(z));
    lua_setfield(state, -2, key);
}
