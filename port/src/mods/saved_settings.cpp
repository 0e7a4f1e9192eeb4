/*
 * Reads and writes the text file with the mods' switches and settings. When reading, each line
 * goes to the loaded mod that owns it, and its values pass through the setting's limit. When
 * writing, the lines that no loaded mod owns are copied first and those of the loaded mods follow,
 * so a mod that is absent for a while keeps its settings.
 */
#include "mods/saved_settings.h"

#include "core/environment.h"
#include "mods/info.h"
#include "mods/lua/script.h"
#include "platform/file.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <sstream>
#include <string>
#include <string_view>

static constexpr i64 kLongestFile = 4 << 20;

// Empty when nothing is to be kept.
static const char *path()
{
    // A variable that is set but empty counts as well, and ModSettings_Write then saves nothing.
    const char *own = Port_GetEnv("KLW_MODS_SETTINGS");
    return own ? own : "klw_mods.txt";
}

// The loaded mod whose line this is: its whole id stands before a "=" or a ".". Ids may have dots themselves, so the
// longest counts.
static ModInfo *ownerOf(std::string_view line)
{
    ModInfo *owner = nullptr;
    for (i32 i = 0; i < Mods_Count(); i++) {
        ModInfo *info = Mods_Info(i);
        const std::size_t length = std::strlen(info->id);
        // With the mods "hud" and "hud.big", the line "hud.big=1" fits both and the longer one
        // gets it. The line "hud2=1" fits neither. The size check comes first so that line[length]
        // exists.
        const bool isOwn =
            line.size() > length && line.starts_with(info->id) && (line[length] == '=' || line[length] == '.');
        if (isOwn && (!owner || length > std::strlen(owner->id)))
            owner = info;
    }
    return owner;
}

static std::string_view withoutBlanks(const std::string &line)
{
    // A line of blanks finds no position, and the smaller value makes it an empty view. The view
    // points into the line and lives no longer than that.
    return std::string_view(line).substr(std::min(line.find_first_not_of(" \t\r"), line.size()));
}

// Of a line "key=value". Keys may have a "=" themselves.
static bool readValue(std::string_view line, std::string_view key, double *value)
{
    // The scan runs to a final zero, so the view must reach the end of its string, as those from
    // withoutBlanks do. A line without a number leaves the value alone.
    return line.starts_with(key) && line.substr(key.size()).starts_with('=') &&
           std::sscanf(line.data() + key.size() + 1, "%lf", value) == 1;
}

static void readLine(std::string_view line)
{
    ModInfo *info = ownerOf(line);
    if (!info)
        return;
    double value = 0;
    // A -1 isn't 0 either, so it is isBarred that keeps such a mod off. It has to be set before
    // the file is read.
    if (readValue(line, info->id, &value))
        info->enabled = value != 0 && !info->isBarred;
    const std::size_t length = std::strlen(info->id);
    for (i32 i = 0; line[length] == '.' && i < info->settingCount; i++) {
        ModSetting *setting = &info->settings[i];
        if (readValue(line.substr(length + 1), setting->id, &value))
            setting->value = setting->limit(value);
    }
}

template <class Take>
static void readLines(Take take)
{
    const std::optional<std::string> content = File_ReadWhole(path(), kLongestFile);
    std::istringstream lines(content.value_or(""));
    for (std::string line; std::getline(lines, line);)
        take(withoutBlanks(line));
}

void ModSettings_Read()
{
    readLines(readLine);
}

bool ModSettings_IsBarred(const char *id)
{
    double value = 0;
    // Compares with the id directly and not through ownerOf, so the mod needn't be loaded yet. The
    // last fitting line counts.
    readLines([&](std::string_view line) { readValue(line, id, &value); });
    return value < 0;
}

static void append(std::string *content, const ModInfo &info)
{
    char line[160];
    std::snprintf(line, sizeof(line), "%s=%d\n", info.id, info.enabled ? 1 : -info.isBarred);
    *content += line;
    for (i32 i = 0; i < info.settingCount; i++) {
        // Six significant digits: 0.1234567 is saved as 0.123457.
        std::snprintf(line, sizeof(line), "%s.%s=%.6g\n", info.id, info.settings[i].id, info.settings[i].value);
        *content += line;
    }
}

void ModSettings_Write()
{
    if (!*path())
        return;
    const std::optional<std::string> old = File_ReadWhole(path(), kLongestFile);
    // A file that is there but can't be read must not be replaced, or the lines of mods that
    // aren't loaded would be lost.
    if (!old && File_IsTaken(path())) {
        say(-1, "settings not saved: %s cannot be read", path());
        return;
    }
    std::string content;
    std::istringstream lines(old.value_or(""));
    for (std::string line; std::getline(lines, line);) {
        // Lines of loaded mods are left out because append writes them anew. Otherwise each save
        // would add them once more.
        if (!line.empty() && !ownerOf(withoutBlanks(line)))
            content += line + '\n';
    }
    for (i32 i = 0; i < Mods_Count(); i++)
        append(&content, *Mods_Info(i));
    if (File_Replace(path(), content))
        say(-1, "settings saved to %s", path());
    else
        say(-1, "settings not saved: %s cannot be written", path());
}
