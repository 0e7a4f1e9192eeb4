/*
 * Runs the Lua of each mod within limits of memory, instructions and processor time. Script_Create
 * gives a state mod_alloc, which counts its bytes; Script_Run then sets the counting hook and goes
 * through TimeLimit_Run, runProtected and lua_pcall to the caller's body. A run that fails ends in
 * Script_Stop, which keeps the reason as the mod's status, and one that takes too long also
 * switches the mod off. The counters live in sMod, which the allocator and the hook reach through
 * the allocator's context pointer.
 */
#include "mods/lua/script.h"

#include "platform/time_limit.h"
#include "text/cut.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <utility>

static constexpr u64 kMaxBytes = 64 << 20;
static constexpr i32 kHookInterval = 1000;

static ModRuntime sMod[kMaxMods];
static i32 sCurrent = -1;

void say(i32 mod, const char *format, ...)
{
    char line[1024];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line, sizeof(line), format, arguments);
    va_end(arguments);
    // The time limit works by jumping out, and a jump from within fprintf could leave stderr
    // locked.
    const TimeLimitPause pause;
    if (mod >= 0)
        std::fprintf(stderr, "klw: mod %s: %s\n", Mods_Entry(mod).id, line);
    else
        std::fprintf(stderr, "klw: mods: %s\n", line);
}

i32 Mods_Current()
{
    return sCurrent;
}

static void *mod_alloc(void *context, void *block, std::size_t oldSize, std::size_t newSize)
{
    const TimeLimitPause pause;
    auto *script = static_cast<ModRuntime *>(context);
    if (!block)
        oldSize = 0; // Lua passes the kind of the new object there
    if (newSize == 0) {
        std::free(block);
        script->bytesUsed -= oldSize;
        return nullptr;
    }
    // Only growth is refused, since Lua relies on shrinking to succeed. With 100 bytes left,
    // growing a block from 50 to 200 fails; Lua then collects garbage and tries once more before
    // it raises an error.
    if (newSize > oldSize && script->bytesUsed - oldSize + newSize > kMaxBytes)
        return nullptr;
    void *moved = std::realloc(block, newSize);
    // For a smaller block the unsigned difference wraps, and adding it subtracts: 100 to 40 takes
    // off 60. When realloc fails, the old block and its count stay.
    if (moved)
        script->bytesUsed += newSize - oldSize;
    return moved;
}

static void count_hook(lua_State *state, lua_Debug *)
{
    void *context = nullptr;
    lua_getallocf(state, &context);
    auto *script = static_cast<ModRuntime *>(context);
    if (++script->hookCalls <= script->hookLimit)
        return;
    // A script that catches the error gets it again at once.
    lua_sethook(state, count_hook, LUA_MASKCOUNT, 1);
    // Within a hook, level 0 is the interrupted function, so the message starts with the place
    // where the script was.
    luaL_where(state, 0);
    lua_pushstring(state, kTooLong);
    lua_concat(state, 2);
    lua_error(state);
}

void Script_Close(i32 mod)
{
    ModRuntime *script = &sMod[mod];
    // lua_close still frees through mod_alloc, so the counters may be cleared only after it.
    if (script->state)
        lua_close(script->state);
    *script = {};
}

bool Script_Create(i32 mod)
{
    ModRuntime *script = &sMod[mod];
    script->state = lua_newstate(mod_alloc, script);
    script->timeLeft = kLoadTime;
    if (!script->state)
        Script_Stop(mod, "no memory for its Lua");
    return script->state;
}

bool Script_IsRunning(i32 mod)
{
    const ModRuntime &script = sMod[mod];
    return script.state && !script.isStopped && Mods_Entry(mod).enabled;
}

void Script_Stop(i32 mod, const char *reason)
{
    sMod[mod].isStopped = true;
    ModInfo &info = Mods_Entry(mod);
    Mods_Lock();
    Text_Copy(info.status, sizeof(info.status), reason);
    Mods_Unlock();
    say(mod, "stopped: %s", info.status);
}

void Script_GiveTime(i32 mod)
{
    // Each tick adds 5 ms up to 500 ms, a hundred ticks' worth. What is left of the longer load
    // time is cut to that as well.
    sMod[mod].timeLeft = std::min(sMod[mod].timeLeft + kTickTime, kSavedTime);
}

struct Call {
    void (*body)(lua_State *, void *);
    void *context;
    lua_State *state;
    bool isDone;
};

static int runBody(lua_State *state)
{
    const Call call = *static_cast<const Call *>(lua_touserdata(state, 1));
    lua_settop(state, 0);
    call.body(state, call.context);
    return 0;
}

// Numbers become texts here, where running out of memory does no harm.
static int describeError(lua_State *state)
{
    lua_settop(state, 1);
    if (!lua_tostring(state, 1))
        lua_pushliteral(state, "error");
    return 1;
}

static void runProtected(void *context)
{
    auto *call = static_cast<Call *>(context);
    lua_pushcfunction(call->state, describeError);
    lua_pushcfunction(call->state, runBody);
    lua_pushlightuserdata(call->state, call);
    // The 1 is the stack index of describeError, which is right only if the stack was empty
    // before; Script_Run clears it after each call.
    call->isDone = lua_pcall(call->state, 1, 0, 1) == LUA_OK;
}

static const char *errorText(lua_State *state)
{
    // A number isn't converted here: that may allocate, and an error outside lua_pcall would abort
    // the process.
    return lua_type(state, -1) == LUA_TSTRING ? lua_tostring(state, -1) : "error";
}

static void switchOff(i32 mod)
{
    Mods_Lock();
    Mods_Entry(mod).enabled = 0;
    Mods_Unlock();
    Mods_SettingChanged();
}

ScriptEnd Script_Run(i32 mod, i32 budget, void (*body)(lua_State *, void *), void *context)
{
    ModRuntime *script = &sMod[mod];
    lua_State *state = script->state;
    Call call{body, context, state, false};
    script->hookCalls = 0;
    script->hookLimit = budget;
    lua_sethook(state, count_hook, LUA_MASKCOUNT, kHookInterval);
    // Runs may nest: the mod that was current before is put back afterwards.
    const i32 caller = std::exchange(sCurrent, mod);
    if (!TimeLimit_Run(&script->timeLeft, runProtected, &call))
        script->state = nullptr; // lost with its memory: left in the midst of something, it can't even be closed
    sCurrent = caller;

    // Also true if the script caught the hook's error and came to its end: the count stays above
    // the limit.
    const bool isTooLong = !script->timeLeft || script->hookCalls > script->hookLimit;
    if (isTooLong)
        switchOff(mod);
    if (isTooLong || !call.isDone)
        Script_Stop(mod, script->state && !call.isDone ? errorText(state) : kTooLong);
    // Only now, since errorText points to a string on this stack.
    if (script->state)
        lua_settop(state, 0);
    return isTooLong ? ScriptEnd::kTooLong : call.isDone ? ScriptEnd::kDone : ScriptEnd::kError;
}

bool Script_PushCallback(lua_State *state, const char *name)
{
    lua_getfield(state, LUA_REGISTRYINDEX, kModTable);
    const bool isFunction = lua_getfield(state, -1, name) == LUA_TFUNCTION;
    // Drops the mod's table from below the value, so that one value at most remains.
    lua_remove(state, -2);
    if (!isFunction)
        lua_pop(state, 1);
    return isFunction;
}
