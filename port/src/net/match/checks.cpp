/*
 * Finds out whether the two games have drifted apart by comparing digests of the same blank.
 * Checks_Note keeps this side's digests and Checks_Take the other side's, each in a ring.
 * sync_check picks the newest own digest that is final, for Checks_Write to send, and compares the
 * pairs that are due. Checks_Begin empties it all, so that no check of an earlier session is
 * compared.
 */
#include "net/match/checks.h"

#include "core/environment.h"
#include "core/settings.h"
#include "net/lobby_match.h"
#include "net/match/leave.h"
#include "net/match/match.h"
#include "net/spectators.h"
#include "ui/overlay.h"
#include "watch/traces/battle_state.h"

#include <cstdio>
#include <cstdlib>
#include <utility>

ChecksMade sChecks;

namespace {

struct Check {
    u32 blank; // 0 none
    u64 value;
};
using CheckRing = Check[64];
CheckRing sSyncMine, sSyncTheirs;
Check sSyncOut; // the newest one that can't change any more

Check &slot(CheckRing &ring, u32 blank)
{
    // The ring spans 64 * 32 = 2048 blanks, so blanks 32 and 2080 share slot 1. Whoever reads a
    // slot must compare its blank too.
    return ring[blank / kCheckEvery % std::size(ring)];
}

bool endsWhenApart()
{
    const char *wanted = Port_GetEnv("KLW_NET_DESYNC_END");
    return wanted ? std::atoi(wanted) != 0 : Port_Setting("net_desync_end", 0) != 0;
}

void tellApart(const Check &mine, const Check &theirs)
{
    sChecks.apartAt = mine.blank;
    std::fprintf(stderr, "klw: net: the two games differ at blank %u (this copy %016llx, the other %016llx)\n",
                 mine.blank, static_cast<unsigned long long>(mine.value),
                 static_cast<unsigned long long>(theirs.value));
    if (endsWhenApart()) {
        sNet.byeWhy = ByeReason::kApart;
        Match_Ended(kNoticeApart);
    }
    Port_UiNotice("The two games no longer agree (desync): your screen and the other player's may now show different "
                  "fights.");
}

void compare(const Check &mine, const Check &theirs)
{
    sChecks.compared++;
    sChecks.lately++;
    // Every difference is counted, but only the first is told, so apartAt stays at the first one
    // found.
    if (mine.value != theirs.value && !sChecks.apartCount++)
        tellApart(mine, theirs);
}

// KLW_TEST_APART: this copy claims at that blank that it differs.
bool claimsApart(u32 blank)
{
    static const char *const wanted = Port_GetEnv("KLW_TEST_APART");
    return wanted && static_cast<u32>(std::atoi(wanted)) == blank;
}

} // namespace

void Checks_Begin()
{
    std::ranges::fill(sSyncMine, Check{});
    std::ranges::fill(sSyncTheirs, Check{});
    sSyncOut = {};
    sChecks = {};
}

void Checks_Note(u32 blank)
{
    // A blank that runs again after a rollback overwrites the digest that came from the wrong
    // guess.
    if (blank % kCheckEvery == 0)
        slot(sSyncMine, blank) = {blank, Port_NetDigest()};
}

void Checks_Write(InputsPacket *packet)
{
    packet->checkBlank = sSyncOut.blank;
    packet->checkValue = sSyncOut.value;
}

void Checks_Take(const InputsPacket &packet)
{
    // A blank of 0 means that the packet has no check. One such as 33 would land in the slot of
    // 32, so it is dropped.
    if (packet.checkBlank && packet.checkBlank % kCheckEvery == 0)
        slot(sSyncTheirs, packet.checkBlank) = {packet.checkBlank, packet.checkValue};
}

void sync_check(u32 confirmed, u32 blank)
{
    const Check &newest = slot(sSyncMine, confirmed);
    // With 100 confirmed, slot 3 must hold blank 96. If it holds an older one, the last digest
    // picked keeps going out.
    if (newest.blank && newest.blank == confirmed - confirmed % kCheckEvery) {
        sSyncOut = newest;
        if (sMode == kHost || Lobby_ServesSpectators())
            Spectators_Note(newest.blank, newest.value);
    }
    // Only the outgoing copy is changed, so this side's own comparisons still use the true digest.
    if (claimsApart(blank))
        sSyncOut.value ^= 1;
    for (Check &theirs : sSyncTheirs) {
        if (!theirs.blank || theirs.blank > confirmed)
            continue;
        // A check beyond the confirmed blank stays for a later call, because the own digest may
        // still change. The others leave the ring here even if there is no own digest to compare
        // them with.
        const Check check = std::exchange(theirs, {});
        const Check &mine = slot(sSyncMine, check.blank);
        if (mine.blank == check.blank)
            compare(mine, check);
    }
}
