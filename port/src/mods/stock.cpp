/*
 * Copies the bundled scripts into the player's mods folder and, in memory, brings unchanged old
 * copies up to date. Installing skips a script whose file is already there, so the player's
 * changes stay.
 */
#include "mods/stock.h"

#include "core/environment.h"
#include "core/files/extras.h"
#include "core/files/program_files.h"
#include "mods/lua/script.h"
#include "platform/file.h"

#include <filesystem>

static constexpr const char *kStockMods[] = {"example_camera", "example_hud", "modern_camera", "modern_hud",
                                             "modern_look",    "skill_list",  "split_screen"};

static void install(const std::string &id)
{
    std::string path;
    const std::optional<std::string> source = ProgramFile_Read("qvo/bundled-mods/" + id + "/mod.lua", &path);
    const std::string folder = std::string(Mods_Folder()) + '/' + id, target = folder + "/mod.lua";
    if (!source || File_IsTaken(target.c_str()))
        return;
    std::error_code ignored;
    // The error can be ignored: without the folder the write below fails, and only a success is
    // reported.
    std::filesystem::create_directories(folder, ignored);
    if (File_Replace(target.c_str(), *source))
        say(-1, "installed bundled %s", id.c_str());
}

void StockMods_Install()
{
    // A mods folder that was chosen through the environment gets no bundled scripts.
    const char *own = Port_GetEnv("KLW_MODS");
    if (own && *own)
        return;
    for (const char *id : kStockMods)
        install(id);
}

void StockMods_Renew(const char *id, std::string *source)
{
    constexpr i32 kMostReleases = 32;

    std::string path;
    const std::optional<std::string> current =
        ProgramFile_Read(std::string("qvo/bundled-mods/") + id + "/mod.lua", &path);
    if (!current || current->empty())
        return;
    // Cuts the file name off the path that was found, so ".../ID/mod.lua" becomes
    // ".../ID/earlier/".
    const std::string folder = path.substr(0, path.size() - std::string("mod.lua").size()) + "earlier/";
    char names[kMostReleases][kMaxFileName];
    const i32 count = PortExtras_Scan(folder.c_str(), ".lua", names, kMostReleases);
    for (i32 i = 0; i < count; i++) {
        // The whole text must be equal. A single changed character makes the script the player's
        // own, and it stays as it is.
        if (File_ReadWhole((folder + names[i]).c_str()) == *source) {
            *source = *current;
            return;
        }
    }
}
