// Small mods for tests, in a folder that the game takes for the player's.
#pragma once

#include "mods/draw_list.h"
#include "mods/info.h"
#include "mods/tick.h"
#include "tests/run/folder.h"

#include <cstdlib>
#include <cstring>
#include <memory>
#include <string>

class ModsFolder {
public:
    ModsFolder()
    {
        setenv("KLW_MODS", folder.path().c_str(), 1);
        setenv("KLW_MODS_SETTINGS", (folder / ".settings").c_str(), 1);
    }

    // Switched on, if settings don't say otherwise.
    void add(const std::string &id, std::string_view script, const std::string &settings = "") const
    {
        folder.write(id + "/mod.lua", script);
        folder.write(".settings", folder.has(".settings") ? folder.read(".settings") + id + "=1\n" + settings
                                                          : id + "=1\n" + settings);
    }

    static ModInfo &find(const std::string &id)
    {
        for (i32 i = 0; i < Mods_Count(); i++) {
            if (Mods_Info(i)->id == id)
                return *Mods_Info(i);
        }
        std::abort();
    }

    // What the mods drew last.
    static const HudDrawList &drawn()
    {
        static HudDrawList list;
        if (!Mods_HudRead(&list))
            list.itemCount = 0;
        return list;
    }

    TestFolder folder;
};
