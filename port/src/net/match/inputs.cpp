#include "net/match/inputs.h"

#include "console/pads.h"
#include "core/environment.h"
#include "core/files/build_identity.h"
#include "net/link/link.h"
#include "net/match/checks.h"
#include "net/match/match.h"
#include "platform/file.h"

#include <algorithm>
#include <cstdio>
#include <utility>

InputsHeard sHeard;

namespace {

constexpr i32 kLongestTrip = 5000; // milliseconds

// Nobody is further ahead of the other than both windows and delays. More would reach what is still needed.
constexpr u32 kMostAhead = kBlanksKept / 2;

PadRecord sIn[2][kBlanksKept];
u32 sHave[2];

u32 sTheirEnd; // behind the newest blank that the other side has sent
u32 sTheyHave; // of this side's blanks, as he said with it

// The other side's clock, to be sent back to him.
u32 sTheirClock;
u64 sTheirClockCame;

i32 sTrips[64];
u32 sTripCount;

// KLW_NET_SCRIPT: both pads for each blank.
struct ScriptRow {
    PadRecord pads[2];
};
static_assert(sizeof(ScriptRow) == 36);

std::FILE *script()
{
    static std::FILE *const file = [] {
        const char *path = Port_GetEnv("KLW_NET_SCRIPT");
        std::FILE *opened = path ? File_Open(path, "rb") : nullptr;
        if (path && !opened)
            std::fprintf(stderr, "klw: net: cannot open the input script %s\n", path);
        return opened;
    }();
    return file;
}

PadRecord readPad(u32 blank)
{
    PadRecord pad;
    if (!script())
        return Port_PadRead(0, &pad) ? pad : kNeutralPad;
    ScriptRow row;
    const bool isThere = !std::fseek(script(), static_cast<long>(blank * sizeof(row)), SEEK_SET) &&
                         std::fread(&row, sizeof(row), 1, script()) == 1;
    return isThere ? row.pads[sMe] : kNeutralPad;
}

void append(i32 seat, const PadRecord &pad)
{
    sIn[seat][sHave[seat]++ % kBlanksKept] = pad;
}

void measurePing(const InputsPacket &packet)
{
    sTheirClock = packet.clock;
    sTheirClockCame = Clock_Now();
    if (!packet.echo)
        return;
    const auto trip = static_cast<i32>(Match_Clock() - packet.echo - packet.echoAge);
    if (trip < 0 || trip >= kLongestTrip)
        return;
    sTrips[sTripCount++ % std::size(sTrips)] = trip;
    sHeard.ping = *std::min_element(sTrips, sTrips + std::min<size_t>(sTripCount, std::size(sTrips)));
}

void noteArrival()
{
    const u64 now = Clock_Now(), before = std::exchange(sHeard.lastNs, now);
    if (before)
        sHeard.longestGapNs = std::max(sHeard.longestGapNs, now - before);
    sHeard.packets++;
}

// As many records from there on as there are and as fit.
void send(u32 first)
{
    const u32 count = std::min(kRecordsPerPacket, sHave[sMe] - first);
    auto packet = Packet_New<InputsPacket>();
    packet.first = first;
    packet.count = count;
    packet.lead = Inputs_MyLead();
    packet.clock = Match_Clock();
    packet.echo = sTheirClock;
    packet.echoAge = sTheirClock ? static_cast<u32>((Clock_Now() - sTheirClockCame) / kNsPerMs) : 0;
    Checks_Write(&packet);
    for (u32 i = 0; i < count; i++)
        packet.records[i] = Inputs_Get(sMe, first + i);
    send_to_peer(&packet, static_cast<u32>(offsetof(InputsPacket, records) + count * sizeof(PadRecord)));
}

// His newest input is for the blank that he runs and the delay.
void noteWhatTheyHave(const InputsPacket &packet)
{
    const u32 end = packet.first + packet.count;
    if (end < sTheirEnd)
        return;
    sTheirEnd = end;
    sTheyHave = end - 1 - static_cast<u32>(sNet.delay) - static_cast<u32>(packet.lead);
}

} // namespace

void Inputs_Begin()
{
    sHave[0] = sHave[1] = sTheirEnd = sTheyHave = 0;
    sHeard = {};
    sTheirClock = 0;
    sTripCount = 0;
    Inputs_FillIdle(static_cast<u32>(sNet.delay));
}

void Inputs_FillIdle(u32 until)
{
    for (i32 seat = 0; seat < 2; seat++)
        while (sHave[seat] <= until)
            append(seat, kNeutralPad);
}

u32 Inputs_Have(i32 seat)
{
    return sHave[seat];
}

const PadRecord &Inputs_Get(i32 seat, u32 blank)
{
    return sIn[seat][blank % kBlanksKept];
}

i32 Inputs_MyLead()
{
    return static_cast<i32>(sNet.tick - sHave[Match_OtherSeat()]);
}

void sample_local(u32 blank)
{
    if (blank + static_cast<u32>(sNet.delay) < sHave[sMe])
        return;
    PadRecord pad = readPad(blank);
    Port_DevRulesEncode(&pad.pressures[2]);
    append(sMe, pad);
}

void send_inputs()
{
    send(sHave[sMe] - std::min(kRecordsPerPacket, sHave[sMe]));
}

// The line may have been cut for longer than one packet goes back. Then both sides wait, and every other packet is what
// the other side needs first.
void Match_ResendInputs()
{
    static bool isNewest;
    isNewest = !isNewest;
    if (isNewest || sTheyHave > sHave[sMe])
        send_inputs();
    else
        send(sTheyHave);
}

void Match_TakeInputs(const Datagram &datagram)
{
    const auto packet = Packet_Read<InputsPacket>(datagram);
    noteArrival();
    sHeard.theirLead = std::clamp(packet.lead, -static_cast<i32>(kBlanksKept), static_cast<i32>(kBlanksKept));
    Checks_Take(packet);
    measurePing(packet);
    noteWhatTheyHave(packet);

    const u32 came = static_cast<u32>((datagram.length - offsetof(InputsPacket, records)) / sizeof(PadRecord));
    const u32 count = std::min({came, packet.count, kRecordsPerPacket});
    u32 &have = sHave[Match_OtherSeat()];
    // Only what follows on the blanks that are here already is of use.
    for (u32 i = have - packet.first; i < count && have < sNet.tick + kMostAhead; i++)
        append(Match_OtherSeat(), packet.records[i]);
}
