// The Lua of one mod. Everything that touches it runs in here: protected, and within a mod's share of memory and time.
//
// An error jumps out of the running code, so that must own nothing that has a destructor.
#pragma once

#include "mods/info.h"

#include <lua.hpp>

struct ModRuntime {
    lua_State *state; // null until it is loaded
    u64 bytesUsed;
    i32 hookCalls, hookLimit;
    u64 timeLeft;   // see kLoadTime
    bool isStopped; // it failed, and waits for the next reload
};

// In calls of the hook, each a thousand instructions.
constexpr i32 kLoadBudget = 200'000, kCallBudget = 20'000;

// In nanoseconds of the processor. A mod has its share of every tick, and may save up for a longer call now and then.
constexpr u64 kLoadTime = 2'000'000'000, kSavedTime = 500'000'000, kTickTime = 5'000'000;
constexpr const char *kTooLong = "the script took too long (an endless loop?)";

// What a script's state holds for the host, by name in its registry.
constexpr const char *kModTable = "klw_mod", *kGameTable = "klw_game", *kHudTable = "klw_hud",
                     *kModuleTable = "klw_modules";

ModInfo &Mods_Entry(i32 mod); // also one that is being loaded

void Script_Close(i32 mod);
bool Script_Create(i32 mod); // false when there is no memory for it

bool Script_IsRunning(i32 mod); // loaded, switched on and not stopped
void Script_Stop(i32 mod, const char *reason);
void Script_GiveTime(i32 mod); // in every tick

enum class ScriptEnd { kDone, kError, kTooLong };

// A mod is stopped when the body doesn't come to its end. One that takes too long is switched off, too, so that it
// doesn't hold up the game again after the next start.
ScriptEnd Script_Run(i32 mod, i32 budget, void (*body)(lua_State *state, void *context), void *context);

template <class Body>
ScriptEnd Script_Run(i32 mod, i32 budget, Body body)
{
    return Script_Run(
        mod, budget, [](lua_State *state, void *context) { (*static_cast<Body *>(context))(state); }, &body);
}

// Pushes a function of the mod's table; false, with nothing pushed, when it has none of that name.
bool Script_PushCallback(lua_State *state, const char *name);

// Prints a line in the name of the mod, -1 for none.
[[gnu::format(printf, 2, 3)]] void say(i32 mod, const char *format, ...);
i32 Mods_Current(); // whose code is running, or -1
