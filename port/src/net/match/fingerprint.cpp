/*
 * Tells whether both players have the same game data by exchanging and comparing fingerprints.
 * Sending, comparing and requiring one all ask fprint_mine() first, so a fingerprint that is
 * unknown or turned off by the environment silences all three: nothing is sent, and no difference
 * is ever reported.
 */
#include "net/match/fingerprint.h"

#include "core/environment.h"
#include "core/files/build_identity.h"
#include "net/link/link.h"
#include "net/match/match.h"

#include <cstdio>
#include <cstring>
#include <utility>

bool fprint_mine(u64 *fingerprint)
{
    const char *test = Port_GetEnv("KLW_TEST_FPRINT");
    return (!test || std::strcmp(test, "off")) && Port_DataFingerprint(fingerprint) == 1;
}

void fprint_send(NetAddress to)
{
    auto packet = Packet_New<FingerprintPacket>();
    packet.mark = FingerprintPacket::kMark;
    u64 mine;
    if (!fprint_mine(&mine))
        return;
    packet.fingerprint = mine;
    NetIo_Send(packet, to);
}

bool fprint_differs(const FingerprintPacket &packet)
{
    static u64 told;
    u64 mine;
    if (packet.mark != FingerprintPacket::kMark)
        return false;
    const u64 theirs = packet.fingerprint;
    if (!fprint_mine(&mine) || theirs == mine)
        return false;
    // The other side's packet may come many times. The exchange keeps the last fingerprint told,
    // so a repeat returns true without another log line.
    if (std::exchange(told, theirs) != theirs) {
        std::fprintf(stderr,
                     "klw: net: the other player's game data are not this game's (gameplay fingerprint %016llx, this "
                     "one %016llx)\n",
                     static_cast<unsigned long long>(theirs), static_cast<unsigned long long>(mine));
    }
    return true;
}

bool fp_required()
{
    return !Port_EnvIsZero("KLW_TEST_FP_REQUIRED") && fprint_mine(nullptr);
}
