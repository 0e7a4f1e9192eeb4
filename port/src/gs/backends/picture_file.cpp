#include "gs/backends/picture_file.h"

#include "core/environment.h"
#include "core/pace.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <vector>

void PictureFile_Write(const std::string &path, i32 width, i32 height, const u8 *pixels)
{
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
    std::FILE *file = std::fopen(path.c_str(), "wb");
    if (!file)
        return;
    std::fprintf(file, "P6\n%d %d\n255\n", width, height);
    std::vector<u8> row(static_cast<std::size_t>(width) * 3);
    for (i32 y = 0; y < height; y++) {
        for (i32 x = 0; x < width; x++, pixels += 4)
            std::memcpy(&row[static_cast<std::size_t>(x) * 3], pixels, 3);
        std::fwrite(row.data(), 1, row.size(), file);
    }
    std::fclose(file);
}

bool PictureFile_InRange(u32 frame)
{
    const char *from = Port_GetEnv("KLW_SHOT_FROM");
    const char *to = Port_GetEnv("KLW_SHOT_TO");
    return (!from || frame >= std::strtoul(from, nullptr, 10)) && (!to || frame <= std::strtoul(to, nullptr, 10));
}

bool PictureFile_ShotDue(u32 frame)
{
    if (const char *blank = Port_GetEnv("KLW_SHOT_VBLANK")) {
        static bool sTaken;
        if (sTaken || gPortVBlanks < std::atoi(blank))
            return false;
        sTaken = true;
        std::fprintf(stderr, "klw: screenshot at vertical blank %u = frame %u\n", static_cast<u32>(gPortVBlanks),
                     frame);
        return true;
    }
    const char *every = Port_GetEnv("KLW_SHOT");
    const int interval = every ? std::atoi(every) : 0;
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
    if (!colon || frame < std::strtoul(wanted, nullptr, 10))
        return nullptr;
    sTaken = true;
    return colon + 1;
}
