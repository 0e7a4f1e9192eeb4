/*
 * Turns the table that a script returns into the mod's ModInfo: four texts, a bit for each
 * callback it has, and its settings. The helpers expect the table they read on top of the Lua
 * stack and pop whatever they push, so it is on top again for the next one. A field's metamethod
 * may raise an error and jump out of any of these reads, which is why a setting is built in the
 * slot behind the last one and counts only at the end.
 */
#include "mods/lua/manifest.h"

#include "mods/lua/script.h"
#include "text/cut.h"

#include <algorithm>
#include <cmath>
#include <cstring>

// A text or a number of the table on top replaces what is there.
template <std::size_t size>
static void readText(lua_State *state, const char *key, char (&text)[size])
{
    // lua_isstring also accepts numbers; lua_tostring then converts the pushed copy, not the
    // table's own value. Without the key, the buffer keeps its content, and so readRange gets
    // "slider" as the type of a setting that names none.
    lua_getfield(state, -1, key);
    if (lua_isstring(state, -1))
        Text_Copy(text, size, lua_tostring(state, -1));
    lua_pop(state, 1);
}

// Numbers that aren't finite count as absent.
static double readNumber(lua_State *state, const char *key, double fallback)
{
    // A boolean gives 1 or 0, which lets a toggle say `default = true`. A text such as "5" isn't
    // converted and gives the fallback.
    const i32 type = lua_getfield(state, -1, key);
    double value = fallback;
    if (type == LUA_TBOOLEAN)
        value = lua_toboolean(state, -1);
    else if (type == LUA_TNUMBER && std::isfinite(lua_tonumber(state, -1)))
        value = lua_tonumber(state, -1);
    lua_pop(state, 1);
    return value;
}

static void readChoices(lua_State *state, ModSetting *setting)
{
    if (lua_getfield(state, -1, "choices") == LUA_TTABLE) {
        setting->choiceCount = static_cast<i32>(std::min<lua_Unsigned>(lua_rawlen(state, -1), kMaxModChoices));
        for (i32 i = 0; i < setting->choiceCount; i++) {
            // Lua counts from 1. An unusable entry keeps its place as "?", so that the choices
            // after it don't change their numbers.
            lua_geti(state, -1, i + 1);
            const char *label = lua_isstring(state, -1) ? lua_tostring(state, -1) : "?";
            Text_Copy(setting->choices[i], sizeof(setting->choices[i]), label);
            lua_pop(state, 1);
        }
    }
    lua_pop(state, 1);
    // There must be one choice at least: readRange takes choiceCount - 1 as the maximum, which
    // would be -1.
    if (!setting->choiceCount)
        std::strcpy(setting->choices[setting->choiceCount++], "-");
}

static void readRange(lua_State *state, ModSetting *setting)
{
    char type[16] = "slider";
    readText(state, "type", type);
    double initial = 0;
    if (!std::strcmp(type, "toggle")) {
        setting->type = kModToggle;
        setting->max = setting->step = 1;
        initial = readNumber(state, "default", 0) != 0;
    } else if (!std::strcmp(type, "choice")) {
        setting->type = kModChoice;
        readChoices(state, setting);
        setting->max = setting->choiceCount - 1;
        setting->step = 1;
        // Scripts count choices from 1, the setting counts from 0: a default of 2 is stored as 1,
        // and so is 2.7.
        initial = std::floor(readNumber(state, "default", 1)) - 1;
    } else {
        setting->type = kModSlider;
        setting->min = readNumber(state, "min", 0);
        // A maximum below the minimum is raised to it: 10 to 5 becomes 10 to 10.
        setting->max = std::max(readNumber(state, "max", 100), setting->min);
        setting->step = readNumber(state, "step", 0);
        initial = readNumber(state, "default", setting->min);
    }
    setting->initial = setting->value = setting->limit(initial);
}

// An id is a key in a file that is read by lines.
static bool isKey(const ModInfo &info, const ModSetting &setting)
{
    return setting.id[0] && !std::strchr(setting.id, '\n') &&
           std::ranges::none_of(info.settings, info.settings + info.settingCount,
                                [&](const ModSetting &s) { return !std::strcmp(s.id, setting.id); });
}

static void readSetting(lua_State *state, i32 mod, i32 position)
{
    ModInfo &info = Mods_Entry(mod);
    ModSetting &setting = info.settings[info.settingCount];
    // A setting that was refused before may have left its id in this slot.
    setting = {};
    readText(state, "id", setting.id);
    if (!isKey(info, setting)) {
        say(mod, "setting %d has no id, or the id of another", position);
        return;
    }
    readText(state, "label", setting.label);
    if (!setting.label[0])
        std::strcpy(setting.label, setting.id);
    readText(state, "tip", setting.tip);
    readRange(state, &setting);
    info.settingCount++;
}

static void readSettings(lua_State *state, i32 mod)
{
    if (lua_getfield(state, -1, "settings") == LUA_TTABLE) {
        const auto count = static_cast<i32>(lua_rawlen(state, -1)); // not what a metatable says: that may never end
        // `i` is the place in the script's table, settingCount the number accepted. Entries that
        // are no tables or are refused take up no slot, so later ones can still fill the limit.
        for (i32 i = 1; i <= count && Mods_Entry(mod).settingCount < kMaxModSettings; i++) {
            if (lua_geti(state, -1, i) == LUA_TTABLE)
                readSetting(state, mod, i);
            lua_pop(state, 1);
        }
    }
    lua_pop(state, 1);
}

static i32 readUse(lua_State *state, const char *callback, ModInfo::Use use)
{
    const bool isFunction = lua_getfield(state, -1, callback) == LUA_TFUNCTION;
    lua_pop(state, 1);
    return isFunction ? use : 0;
}

void Manifest_Read(lua_State *state, i32 mod)
{
    // settingCount isn't reset here: the settings are added behind those that the entry already
    // has.
    ModInfo &info = Mods_Entry(mod);
    readText(state, "name", info.name);
    readText(state, "version", info.version);
    readText(state, "author", info.author);
    readText(state, "description", info.description);
    info.uses = readUse(state, "on_frame", ModInfo::kFrame) | readUse(state, "on_hud", ModInfo::kHud) |
                readUse(state, "on_camera", ModInfo::kCamera);
    readSettings(state, mod);
}
