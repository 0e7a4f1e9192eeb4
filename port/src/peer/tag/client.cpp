/*
 * Keeps this machine's membership of one room and the line to its coordinator. Connecting closes
 * the former room first, then either marks the new one as local or takes over a working transport.
 * Commands go out through it with rising serials. When it fails, the room ends but stays in place
 * with its reason until it is closed, and closing saves that reason for a later menu. Other
 * threads see copies that TagClient_Show makes, so it must run after a change to what they show.
 */
#include "peer/tag/client.h"

#include "core/environment.h"
#include "core/start/exit.h"
#include "menus/hub_typing.h"
#include "online/services.h"
#include "online/signalling/client.h"
#include "peer/tag/exchange.h"
#include "peer/tag/log.h"
#include "peer/tag/transports.h"
#include "peer/tag_lobby.h"
#include "peer/voice.h"
#include "text/cut.h"
#include "ui/overlay.h"

#include <algorithm>
#include <atomic>
#include <cstdio>

TagClient sTagClient;
TagPlans sTagPlans = {.isFreeForAll = false, .isQuickMatch = false, .fillsSeats = false, .difficulty = 2};

bool TagClient_IsHost()
{
    // A cleared client has 0 for both member and host. Without the first test, it would pass for a
    // host.
    return sTagClient.member && sTagClient.member == sTagClient.room.host;
}

bool TagClient_PlaysAlone()
{
    return sTagClient.room.phase == kRoomRunning && TagClient_IsHost() && Tt_Humans(&sTagClient.room) == 1;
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

// The overlay and the sound ask from their own threads.
static std::atomic<i32> sIsNetwork, sIsHere, sPing;

static i32 choosePing()
{
    // Nobody else has to be waited for here, so there is no delay to show.
    if (sTagClient.isLocal || TagClient_PlaysAlone())
        return 0;
    const i32 measured = sTagClient.ping.get();
    return sTagClient.transport ? sTagClient.transport->ping(measured) : measured;
}

void TagClient_Show()
{
    sIsNetwork = sTagClient.isNetwork;
    sIsHere = sTagClient.isLocal || TagClient_PlaysAlone();
    sPing = choosePing();
}

i32 Port_TagNetwork()
{
    return sIsNetwork;
}

i32 Port_TagLocalBattle()
{
    return sIsHere;
}

i32 Port_TagPing()
{
    return sPing;
}

static void logCommand(const TagCommandRecord &record)
{
    // These would drown the others in the log.
    const bool isFrequent =
        record.number == kTagKeepAlive || record.number == kTagInput || record.number == kTagSyncReport;
    if (!isFrequent && Port_GetTestEnv("KLX_TAG_ONLINE_TEST"))
        std::fprintf(stderr, "tag request: serial=%u cmd=%u epoch=%u phase=%d\n", record.serial,
                     static_cast<u32>(record.number), record.epoch, sTagClient.room.phase);
}

void TagClient_SendRecord(TagCommandRecord record)
{
    if (!sTagClient.transport)
        return;
    // Serials begin at 1 for each room. The coordinator puts 0 into a snapshot that answers none
    // of this member's commands.
    record.serial = ++sTagClient.serial;
    // The newest 128 are kept: serial 129 takes the place of serial 1. Whoever looks up an answer
    // must compare the serial, since the place may belong to a later command.
    sTagClient.sent[record.serial % kTagCommandsKept] = {record.serial, record.number, record.epoch, Clock_Ms()};
    logCommand(record);
    sTagClient.transport->send(record);
    // The reason becomes a string of its own on the way into TagClient_Fail, which destroys the
    // transport that gave it.
    if (const char *reason = sTagClient.transport->failure())
        TagClient_Fail(reason);
}

void TagClient_Fail(const std::string &reason)
{
    // A second failure ends here, so the first reason stays. A local room has no transport and
    // can't fail this way.
    if (!sTagClient.transport)
        return;
    TagLog_Failure(reason);
    sTagClient.transport = nullptr;
    PortVoice_Leave(kTagVoice);
    if (sTagClient.room.phase != kRoomEnded) // a room that ends says why, before its line does
        Text_Copy(sTagClient.error, sizeof sTagClient.error, reason);
    // Set after the test above, which would otherwise find the room ended and drop the reason.
    sTagClient.room.phase = kRoomEnded;
    TagExchange_Follow();
}

const char *Port_TagEndpoint()
{
    const char *const address = Service_Address(Service::kTagRooms);
    return *address ? address : KlxSignal_Project();
}

// Battles and the choice of fighters close a lost room before a menu can show its reason.
static char sUntoldEnd[sizeof TagClient::error];

static const char *take(char (&text)[sizeof TagClient::error])
{
    // Both callers share this buffer: a text is good until the next one is taken.
    static char taken[sizeof text];
    std::ranges::copy(text, taken);
    *text = 0;
    return taken;
}

static bool isOver()
{
    return sTagClient.room.phase == kRoomEnded || Port_TagSeat() < 0;
}

const char *Port_TagTakeEnd()
{
    return take(sUntoldEnd);
}

const char *Port_TagTakeRefusal()
{
    // Once the room is over, its error isn't a refusal. It stays where it is for Port_TagClose to
    // save.
    return isOver() ? "" : take(sTagClient.error);
}

void Port_TagClose()
{
    // Must come before the client is cleared, which empties the error.
    if (sTagClient.isNetwork && isOver() && *sTagClient.error)
        Text_Copy(sUntoldEnd, sizeof sUntoldEnd, sTagClient.error);
    Port_TagWaitResumed();
    Port_TagWaitClear();
    if (sTagClient.isNetwork)
        PortVoice_Leave(kTagVoice);
    // Destroys the transport, too, and with it the connection.
    sTagClient = {};
    TagExchange_Follow();
    TagClient_Show();
    Port_TagMenuSet(0, 0);
}

void Port_TagGiveUp(const char *reason)
{
    // The reason passes through the client's error, from which closing saves it for
    // Port_TagTakeEnd.
    TagClient_Fail(reason);
    Port_TagClose();
}

static i32 connect(const std::string &address)
{
    const char *error = nullptr;
    std::unique_ptr<TagTransport> transport = TagTransport_To(address, &error);
    // A transport may exist and have failed already. It is dropped then, and the client keeps
    // nothing but the error.
    if (transport && transport->failure())
        error = transport->failure();
    if (error) {
        Text_Copy(sTagClient.error, sizeof sTagClient.error, error);
        return 0;
    }
    // So that the others needn't find out that a player has ended his game.
    [[maybe_unused]] static const bool isRegistered = (Port_AtExit([] { sTagClient.transport = nullptr; }), true);
    // Asked before the move, which leaves the local pointer null.
    sTagClient.isPaced = transport->isPaced();
    sTagClient.transport = std::move(transport);
    sTagClient.address = address;
    sTagClient.isNetwork = true;
    TagClient_Show();
    return 1;
}

i32 Port_TagConnect(const char *address)
{
    Port_TagClose();
    if (address && *address)
        return connect(address);
    sTagClient.isLocal = true;
    sTagClient.member = 1;
    TagClient_Show();
    return 1;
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
