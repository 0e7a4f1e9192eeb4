/*
 * Decides from environment variables on which frames a picture is due, and builds the path for it.
 * The two requests that are met once set a static flag as they say yes, so asking uses them up and
 * the caller has to write the picture then.
 */
#include "gs/backends/picture_file.h"

#include "core/environment.h"
#include "core/pace.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

bool PictureFile_InRange(u32 frame)
{
    const char *from = Port_GetEnv("KLW_SHOT_FROM");
    const char *to = Port_GetEnv("KLW_SHOT_TO");
    // Both ends count, and an unset variable leaves its side open.
    return (!from || frame >= std::strtoul(from, nullptr, 10)) && (!to || frame <= std::strtoul(to, nullptr, 10));
}

bool PictureFile_ShotDue(u32 frame)
{
    if (const char *blank = Port_GetEnv("KLW_SHOT_VBLANK")) {
        static bool sTaken;
        // While KLW_SHOT_VBLANK is set, KLW_SHOT is not looked at.
        if (sTaken || gPortVBlanks < std::atoi(blank))
            return false;
        sTaken = true;
        std::fprintf(stderr, "klw: screenshot at vertical blank %u = frame %u\n", static_cast<u32>(gPortVBlanks),
                     frame);
        return true;
    }
    const char *every = Port_GetEnv("KLW_SHOT");
    const int interval = every ? std::atoi(every) : 0;
    // The test for a positive interval comes first, so that text without a number, which atoi
    // reads as 0, can't lead to a division by zero.
    return interval > 0 && frame % static_cast<u32>(interval) == 0;
}

std::string PictureFile_Path(const char *kind, u32 frame)
{
    char name[64];
    if (const char *folder = Port_GetEnv("KLW_SHOT_DIR")) {
        std::snprintf(name, sizeof(name), "/%s_%05u_v%06u.ppm", kind, frame, static_cast<u32>(gPortVBlanks));
        return folder + std::string(name);
    }
    std::snprintf(name, sizeof(name), "port/build/shots/%s_%05u.ppm", kind, frame);
    return name;
}

const char *PictureFile_WindowShotDue(u32 frame)
{
    static bool sTaken;
    const char *wanted = sTaken ? nullptr : Port_GetEnv("KLW_UI_SHOT");
    const char *colon = wanted ? std::strchr(wanted, ':') : nullptr;
    // The number ends at the first colon: "120:a.ppm" is due from frame 120 on and gives "a.ppm",
    // a pointer into the variable's own text.
    if (!colon || frame < std::strtoul(wanted, nullptr, 10))
        return nullptr;
    sTaken = true;
    return colon + 1;
}
