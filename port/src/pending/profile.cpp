// Until the online service's client is built: nicknames are switched off, and ranked play is unavailable.
#include "online/profile.h"

#include "net/lobby.h"
#include "net/session.h"

#include "core/settings.h"

#include <cstdio>
#include <cstring>

#define PENDING __attribute__((weak))

namespace {

constexpr i32 kSwitchedOff = 3, kUnavailable = -1;
char sName[20];

} // namespace

PENDING void Port_OnlineNicknameBegin() {}

PENDING i32 Port_OnlineNicknameView(char *name)
{
    std::snprintf(name, sizeof sName, "%s", Port_NetNameGet());
    return kSwitchedOff;
}

PENDING i32 Port_OnlineNicknameSubmit(const char *)
{
    return 0;
}

PENDING i32 Port_OnlinePresence(i32)
{
    return -1;
}

PENDING void Port_RankedView(RankedView *out)
{
    *out = {};
    out->state = out->boardState = kUnavailable;
}

PENDING i32 Port_RankedTopTen(RankedEntry *)
{
    return -1;
}

PENDING void Port_RankedRefresh(i32) {}
PENDING void Port_RankedPage(i32) {}
PENDING void Port_RankedSearch(i32) {}

PENDING const char *Port_NetNameGet()
{
    if (!sName[0])
        Port_SettingText("net_name", "Player", sName, sizeof sName);
    return sName;
}

PENDING void Port_NetNameSet(const char *name)
{
    char copy[sizeof sName];
    std::snprintf(copy, sizeof copy, "%s", *name ? name : "Player");
    std::memcpy(sName, copy, sizeof copy);
}

PENDING void Port_NetNameSave(const char *name)
{
    Port_NetNameSet(name);
    Port_SettingTextSave("net_name", sName);
    Port_SettingsWrite();
}

PENDING const char *Port_NetLanAddress()
{
    return "";
}
