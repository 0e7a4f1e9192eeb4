#include "peer/tag/client.h"

#include "core/environment.h"
#include "menus/hub_typing.h"
#include "peer/tag_lobby.h"
#include "ui/overlay.h"

#include <cstdio>
#include <cstring>

TagClient sTagClient;
TagPlans sTagPlans = {.isFreeForAll = false, .isQuickMatch = false, .fillsSeats = false, .difficulty = 2};

bool TagClient_IsHost()
{
    return sTagClient.member && sTagClient.member == sTagClient.room.host;
}

const TtSeat *TagClient_GetSeat(i32 seat)
{
    return seat >= 0 && seat < kTtSeats ? &sTagClient.room.seats[seat] : nullptr;
}

i32 TagClient_Report(TtResult result)
{
    *sTagClient.error = 0;
    if (result)
        std::snprintf(sTagClient.error, sizeof sTagClient.error, "Cannot apply room action (%d).", result);
    return result == kTtAccepted;
}

const char *Port_TagEndpoint()
{
    const char *address = Port_GetEnv("KLX_TAG_SERVER");
    return address ? address : "";
}

void Port_TagClose()
{
    sTagClient = {};
    Port_TagMenuSet(0, 0);
}

i32 Port_TagConnect(const char *address)
{
    Port_TagClose();
    if (address && *address) {
        std::strcpy(sTagClient.error, "ZUV URAV server is unavailable.");
        return 0;
    }
    sTagClient.isLocal = true;
    sTagClient.member = 1;
    return 1;
}

void Port_TagModeOptions(i32 isFreeForAll, i32 isQuickMatch)
{
    sTagPlans.isFreeForAll = isFreeForAll == 1;
    sTagPlans.isQuickMatch = isQuickMatch == 1;
}

void Port_TagCPUOptions(i32 fillsSeats, i32 difficulty)
{
    constexpr u32 kDifficulties = 5, kUsual = 2;

    const u32 wanted = static_cast<u32>(difficulty);
    sTagPlans.fillsSeats = fillsSeats == 1;
    sTagPlans.difficulty = wanted < kDifficulties ? wanted : kUsual;
}

void Port_TagOpenListedWithRules(i32 teamSize, i32 time, const char *name, u64 fingerprint, u32 battleRules, i32)
{
    constexpr i32 kQuickFreeForAll = 3;

    if (!sTagClient.isLocal)
        return;
    TtRoom *room = &sTagClient.room;
    const u32 member = sTagClient.member;
    if (sTagPlans.isFreeForAll && sTagPlans.isQuickMatch)
        teamSize = kQuickFreeForAll;
    Tt_Open(room, member, name, teamSize, fingerprint);
    room->inputDelay = 0;
    room->battleRules = battleRules;
    room->time = time;
    Tt_SetMode(room, member, room->epoch, sTagPlans.isFreeForAll);
    if (sTagPlans.fillsSeats)
        Tt_FillCPU(room, member, room->epoch, sTagPlans.difficulty);
    std::strcpy(sTagClient.code, "LOCAL0");
}

void Port_TagOpenWithRules(i32 teamSize, i32 time, const char *name, u64 fingerprint, u32 battleRules)
{
    Port_TagOpenListedWithRules(teamSize, time, name, fingerprint, battleRules, 0);
}

void Port_TagOpen(i32 teamSize, i32 time, const char *name, u64 fingerprint)
{
    Port_TagOpenWithRules(teamSize, time, name, fingerprint, 0);
}

const char *Port_TagCode()
{
    return sTagClient.code;
}

const char *Port_TagError()
{
    return sTagClient.error;
}

void Port_TagCopyCode()
{
    if (*sTagClient.code)
        PortQvo_Copy(sTagClient.code);
}
