// What menus want to know and to say, mostly to the matchmaking service.
#include "core/files/build_identity.h"
#include "menus/screen_texts.h"
#include "net/front/attempt.h"
#include "online/discovery.h"
#include "online/update.h"
#include "peer/tag_lobby.h"
#include "platform/own_address.h"
#include "text/catalogues/translations.h"

#include <algorithm>

namespace {

constexpr struct {
    std::string_view code;
    const char *name;
} kRegions[] = {
    {"NA", "North America"}, {"SA", "South America"}, {"EU", "Europe"},  {"ME", "the Middle East"},
    {"AF", "Africa"},        {"AS", "Asia"},          {"OC", "Oceania"},
};

// Polls the service's present state afresh, apart from the copies that Search_Follow and
// Candidates_Update take.
MatchState searchNow()
{
    MatchState now;
    Match_Poll(&now);
    return now;
}

} // namespace

const char *Port_OnlineBlocked()
{
    // Null means that online play is allowed; begin turns any text from here into a refusal.
    if (!Update_BlocksOnline())
        return nullptr;
    const char *own = MenuTranslation_PortText("update/online_off");
    return own ? own : Update_OnlineNote();
}

const char *Port_LobbyCode()
{
    // Static because the caller gets a pointer into it. The text holds until the next call, which
    // overwrites it.
    static MatchState now;
    // Without the service an empty state takes its place, so that a code from an earlier search
    // doesn't linger.
    now = sAttempt.usesService ? searchNow() : MatchState();
    return now.code;
}

i32 Port_LobbyWiden()
{
    return searchNow().widen;
}

void Port_LobbyQuickArea(const char *area)
{
    Match_Area(area);
}

i32 Port_LobbyRelease(i32 *minimum, i32 *latest)
{
    return Match_Release(minimum, latest);
}

void Port_LobbyHelloAsk()
{
    Match_HelloAsk();
}

void Port_LobbyQueuesAsk()
{
    Match_QueuesAsk(kNetVersion);
}

i32 Port_LobbyQueueWaiting(i32 queue)
{
    return Match_QueueWaiting(queue);
}

void Port_LobbyDirectory(RoomDirectory *out)
{
    constexpr u64 kTagRooms = 0x54434F33'00000000;
    u64 identity, tagData;
    // Both values must be known before rooms can be asked for; otherwise the list is empty with
    // status -1. The constant sets the value sent apart from the plain fingerprint of the same
    // data.
    if (Port_BuildIdentity(&identity) == 1 && Port_TagDataFingerprint(&tagData) == 1)
        KlxDiscovery_Directory(static_cast<i32>(kNetVersion), identity, tagData ^ kTagRooms, out);
    else
        *out = {.status = -1, .count = 0, .rooms = {}};
}

const char *Port_LobbyRegionName(const char *code)
{
    // Compares the text exactly: "EU" is found, while "eu" or an empty code gives an empty name.
    const auto *region = std::ranges::find_if(kRegions, [code](const auto &known) { return known.code == code; });
    if (region == std::end(kRegions))
        return "";
    // A translation under "region/EU" would replace the English name from the table.
    const char *own = MenuTranslation_PortText((std::string("region/") + code).c_str());
    return PortOnline_Text(own ? own : region->name);
}

const char *Port_LobbyRivalRegion()
{
    return Port_LobbyRegionName(sNext.rivalRegion);
}

const char *Port_NetLanAddress()
{
    static std::string address;
    static Repeat asking;
    // Menus may ask at every frame, so the system is asked at most every 5 seconds. The pointer
    // returned holds until the text is renewed.
    if (asking.isDue(5'000)) {
        const auto own = NetAddress_Own(0);
        address = own ? own->host() : "";
    }
    return address.c_str();
}
