// Programs that take over from this one.
#include "core/environment.h"
#include "core/files/profile.h"
#include "online/update/updater.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>

namespace {

// Pictures, replays and demonstrations must not be disturbed.
bool isUnattended()
{
    constexpr const char *kSigns[] = {"KLX_TEXTURE_UPDATE_SKIP", "KLX_RENDER_TEST", "KLW_REPLAY", "KLW_DEMO"};
    return std::ranges::any_of(kSigns, Port_GetEnv);
}

// The size must match to the byte, so a half-copied archive doesn't count. Errors give false
// instead of an exception.
bool hasFile(const char *name, std::uintmax_t size)
{
    std::error_code error;
    const std::string path = Updater_Folder() + name;
    return std::filesystem::is_regular_file(path, error) && std::filesystem::file_size(path, error) == size;
}

} // namespace

// Gives 1 only when an update is installed and the new program has been started, so that the
// caller knows it can close.
i32 Update_Relaunch()
{
    if (gUpdater.state != kUpdateInstalled)
        return 0;
    if (!Port_HandOver({Updater_Folder() + kProgram}, {})) {
        std::fputs("klw: update: the new version could not be started: start it yourself\n", stderr);
        return 0;
    }
    std::fputs("klw: update: started the new version; this one closes\n", stderr);
    return 1;
}

i32 Update_StartTextureMaintenance(i32 language)
{
    std::error_code error;
    // The setup program is needed only while the second archive is there in full and the first
    // isn't. When a condition isn't met, this ends without a message; a failed start is logged.
    if (isUnattended() || hasFile("textures/KLX-HD-Light-v1.0.zip", 2'537'577'424) ||
        !hasFile("textures/qxr klx HD v1.07.zip", 3'690'378'076) ||
        !std::filesystem::is_regular_file(Updater_Folder() + kSetupProgram, error))
        return 0;
    // A language outside 0 to 2, such as 5, is passed on as 0.
    const bool isKnown = language >= 0 && language <= 2;
    if (Port_HandOver({Updater_Folder() + kSetupProgram, "--update-textures", "--ui-language",
                       std::to_string(isKnown ? language : 0)},
                      {}, Updater_Folder().c_str()))
        return 1;
    std::fputs("klw: texture maintenance could not start\n", stderr);
    return 0;
}
