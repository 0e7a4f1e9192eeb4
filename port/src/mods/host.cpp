// Loads the mods, and calls them once in every vertical blank.
#include "core/environment.h"
#include "mods/draw_list.h"
#include "mods/lua/game_table.h"
#include "mods/lua/hud_table.h"
#include "mods/lua/interface.h"
#include "mods/lua/manifest.h"
#include "mods/lua/script.h"
#include "mods/pictures.h"
#include "mods/saved_settings.h"
#include "mods/stock.h"
#include "mods/tick.h"
#include "platform/file.h"
#include "platform/text_mark.h"
#include "ui/mods.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <string>
#include <vector>

// In bytes: 4 MiB.
static constexpr i64 kLongestScript = 4 << 20;

// A mod's index here is also the number of its script.
static ModInfo sInfo[kMaxMods];
static i32 sCount;
static bool sIsLoaded;
// Flags that the next tick takes and clears.
static std::atomic<bool> sAsksReload, sIsChanged;
static std::mutex sLock;

void Mods_Lock()
{
    sLock.lock();
}

void Mods_Unlock()
{
    sLock.unlock();
}

i32 Mods_Count()
{
    return sCount;
}

ModInfo *Mods_Info(i32 index)
{
    return index >= 0 && index < sCount ? &sInfo[index] : nullptr;
}

// Unchecked, unlike Mods_Info: the index must be that of a known mod. While a mod loads, it can be
// reached here although Mods_Count doesn't include it yet.
ModInfo &Mods_Entry(i32 mod)
{
    return sInfo[mod];
}

void Mods_SettingChanged()
{
    sIsChanged = true;
}

void Mods_ReloadAsk()
{
    sAsksReload = true;
}

const char *Mods_Folder()
{
    const char *own = Port_GetEnv("KLW_MODS");
    return own && *own ? own : "mods";
}

// A null id stands for any mod. One that has stopped doesn't count, whatever callbacks it has.
static i32 isActive(const char *id, ModInfo::Use use)
{
    for (i32 i = 0; i < sCount; i++) {
        if (Script_IsRunning(i) && sInfo[i].uses & use && (!id || !std::strcmp(sInfo[i].id, id)))
            return 1;
    }
    return 0;
}

i32 Port_ModernHudActive()
{
    return isActive("modern_hud", ModInfo::kHud);
}

i32 Mods_WantCamera()
{
    return isActive(nullptr, ModInfo::kCamera);
}

static std::vector<std::string> listFolders()
{
    std::vector<std::string> names;
    std::error_code error;
    // With the error code, a folder that can't be opened gives an empty list instead of an
    // exception.
    for (const auto &entry : std::filesystem::directory_iterator(Mods_Folder(), error)) {
        const std::string name = entry.path().filename();
        if (name[0] == '.' || !entry.is_directory(error))
            continue;
        // Leaves room for the terminator, so 63 characters at most; load copies the name without a
        // check of its own.
        if (name.size() >= sizeof(ModInfo::id))
            say(-1, "%s is left out: its name is too long", name.c_str());
        else if (names.size() == kMaxMods)
            say(-1, "%s is left out: there are more than %d", name.c_str(), kMaxMods);
        else
            names.push_back(name);
    }
    // The order of a directory isn't defined. Sorted, the mods load and run in the order of their
    // names, which also decides who sees whose camera.
    std::ranges::sort(names);
    return names;
}

static void unloadAll()
{
    // Others may be reading the list under this lock while the scripts and the count go.
    const std::scoped_lock lock(sLock);
    for (i32 i = 0; i < kMaxMods; i++)
        Script_Close(i);
    sCount = 0;
    ModPictures_Forget();
}

// Compiles and runs the mod's main script, then keeps the table it returns in the registry. An
// error on the way ends the run inside Script_Run, before that table is stored.
static void run(i32 mod, std::string_view source)
{
    char chunk[96];
    // The @ makes Lua show the rest as a file name in its messages. The longest id gives 72
    // characters, which fit.
    std::snprintf(chunk, sizeof(chunk), "@%s/mod.lua", sInfo[mod].id);
    const ScriptEnd end = Script_Run(mod, kLoadBudget, [&](lua_State *state) {
        ModInterface_Open(state, mod);
        // The mode "t" accepts source text only and refuses precompiled chunks.
        if (luaL_loadbufferx(state, source.data(), source.size(), chunk, "t") != LUA_OK)
            lua_error(state);
        lua_call(state, 0, 1);
        if (!lua_istable(state, -1)) {
            lua_pushliteral(state, "mod.lua must end with `return { ... }` (the mod's table)");
            lua_error(state);
        }
        Manifest_Read(state, mod);
        lua_setfield(state, LUA_REGISTRYINDEX, kModTable);
    });
    // Only running out of time bars a mod; one that failed otherwise is tried again at the next
    // reload.
    sInfo[mod].isBarred = end == ScriptEnd::kTooLong;
    const i32 uses = sInfo[mod].uses;
    if (end == ScriptEnd::kDone)
        say(mod, "loaded:%s%s%s", uses & ModInfo::kFrame ? " on_frame" : "", uses & ModInfo::kHud ? " on_hud" : "",
            uses & ModInfo::kCamera ? " on_camera" : "");
}

// Fills the record behind the end of the list and raises the count last, under the lock, so that
// others don't see a half-made entry. A mod whose script fails stays in the list too; one without
// a readable file doesn't get in.
static void load(const std::string &id)
{
    const std::string path = std::string(Mods_Folder()) + '/' + id + "/mod.lua";
    std::optional<std::string> source = File_ReadWhole(path.c_str(), kLongestScript);
    if (!source) {
        say(-1, "%s is left out: %s", id.c_str(),
            File_IsTaken(path.c_str()) ? "its mod.lua can't be read" : "it has no \"mod.lua\", in small letters");
        return;
    }
    StockMods_Renew(id.c_str(), &*source);
    const i32 mod = sCount;
    ModInfo *info = &sInfo[mod];
    *info = {};
    std::strcpy(info->id, id.c_str());
    std::strcpy(info->name, id.c_str());
    info->isBarred = ModSettings_IsBarred(info->id);
    // A barred mod gets its entry but its code isn't run.
    if (info->isBarred)
        Script_Stop(mod, kTooLong);
    else if (Script_Create(mod))
        run(mod, Text_SkipMark(*source));
    const std::scoped_lock lock(sLock);
    sCount++;
}

static void loadAll()
{
    StockMods_Install();
    unloadAll();
    for (const std::string &id : listFolders())
        load(id);
    // The settings are read once the list is complete, so a mod's main script has already run by
    // then.
    const std::scoped_lock lock(sLock);
    ModSettings_Read();
    sIsLoaded = true;
}

static void writeSettings()
{
    const std::scoped_lock lock(sLock);
    ModSettings_Write();
}

// Refreshes the game's table in the registry first: both callbacks here take it from there, and so
// does on_camera later. Whether the mod still runs is checked before each callback, as the step
// before may have stopped it.
static void tick(i32 mod)
{
    Script_GiveTime(mod);
    // pushArguments puts the arguments above the callback and returns how many there are.
    const auto call = [mod](const char *callback, auto pushArguments) {
        Script_Run(mod, kCallBudget, [&](lua_State *state) {
            if (Script_PushCallback(state, callback))
                lua_call(state, pushArguments(state), 0);
        });
    };
    const auto pushGame = [](lua_State *state) {
        lua_getfield(state, LUA_REGISTRYINDEX, kGameTable);
        return 1;
    };
    Script_Run(mod, kCallBudget, [](lua_State *state) {
        GameTable_Push(state);
        lua_setfield(state, LUA_REGISTRYINDEX, kGameTable);
    });
    if (Script_IsRunning(mod) && sInfo[mod].uses & ModInfo::kFrame)
        call("on_frame", pushGame);
    if (Script_IsRunning(mod) && sInfo[mod].uses & ModInfo::kHud)
        call("on_hud", [&](lua_State *state) {
            HudTable_Push(state);
            // on_hud gets two arguments: the drawing table, then the game's.
            return 1 + pushGame(state);
        });
}

void Mods_Tick()
{
    // Before a reload, which reads the file again.
    if (sIsLoaded && sIsChanged.exchange(false))
        writeSettings();
    // The exchange stands first so that a request made before the first load is used up by it, and
    // doesn't load everything twice.
    if (sAsksReload.exchange(false) || !sIsLoaded)
        loadAll();

    // Runs without mods too: publishing an empty list is what clears the last drawing after they
    // are gone.
    hud_begin();
    if (sCount)
        GameTable_ReadBattle();
    for (i32 i = 0; i < sCount; i++) {
        if (Script_IsRunning(i))
            tick(i);
    }
    hud_publish();
}
