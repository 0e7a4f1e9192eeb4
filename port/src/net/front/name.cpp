// The name under which others know the player.
#include "core/settings.h"
#include "net/packets.h"
#include "net/session.h"
#include "platform/file.h"
#include "text/cut.h"

#include <utility>

namespace {

constexpr char kNobody[] = "Player";
constexpr char kFile[] = "online_name.txt"; // survives settings that were reset
constexpr i64 kLongestFile = 4096;

PlayerName sMyName(kNobody);

std::string savedName()
{
    char setting[64];
    Port_SettingText("net_name", "", setting, sizeof(setting));
    const std::string file = *setting ? "" : File_ReadWhole(kFile, kLongestFile).value_or("");
    // The setting wins, and the file counts when it is empty. Only the file's first line is taken;
    // without a line break the search gives npos and substr keeps everything.
    return *setting ? setting : file.substr(0, file.find_first_of("\r\n"));
}

} // namespace

const char *Port_NetNameGet()
{
    static bool isLoaded;
    // Loaded at the first question, and not if a name was set before, as FrontAutomation_Run may
    // do.
    if (!std::exchange(isLoaded, true) && std::string_view(sMyName.text) == kNobody)
        Port_NetNameSet(savedName().c_str());
    return sMyName.text;
}

void Port_NetNameSet(const char *name)
{
    Text_Copy(sMyName.text, sizeof(sMyName.text), name && *name ? name : kNobody);
}

i32 Port_NetNameSave(const char *name)
{
    Port_NetNameSet(name);
    // Saves the stored name rather than the argument, so that shortening and the fallback to
    // kNobody are included.
    Port_SettingTextSave("net_name", sMyName.text);
    Port_SettingsWrite();
    return File_Replace(kFile, sMyName.text);
}
