/*
 * Packs what is played and how fast into one 32-bit word and reads it back: kind in bits 0 to 3,
 * variant in 4 to 7, time limit in 8 to 11, speed in 16 to 23. The setters rewrite the shared word
 * sRules, and the readers decode it when asked, turning a field out of range into its default.
 */
#include "net/match/rules.h"

#include "net/match/match.h"

#include <algorithm>

namespace {

constexpr i32 kSlowest = 100, kFastest = 200;
constexpr i32 kStandardSpeed = 114;
constexpr i32 kUsualTime = 3; // 240 seconds, as LobbyRules counts them

i32 sWantSpeed = kStandardSpeed;

i32 upTo(i32 most, i32 value, i32 fallback)
{
    return value >= 0 && value <= most ? value : fallback;
}

i32 field(u32 rules, i32 bit)
{
    return static_cast<i32>(rules >> bit & 15);
}

} // namespace

std::atomic<u32> sRules = kUsualTime << 8;

i32 Rules_Speed(u32 rules)
{
    const auto speed = static_cast<i32>((rules & kRulesSpeed) >> 16);
    if (speed >= kSlowest && speed <= kFastest)
        return speed;
    // Zero or another speed outside 100 to 200 counts as not given, and the single bit decides.
    return rules & kRules120Percent ? 120 : 100;
}

u32 Rules_WithSpeed(u32 rules, i32 percent)
{
    const auto speed = static_cast<u32>(std::clamp(percent, kSlowest, kFastest));
    rules &= ~(kRulesSpeed | kRules120Percent);
    // Speed 114 gives 0x720000; 120 gives 0x781000, with the single bit set too.
    return rules | speed << 16 | (percent == 120 ? kRules120Percent : 0);
}

u32 Rules_Make(i32 kind, i32 variant, i32 timeLimit, i32 speed)
{
    // Kind 1, variant 0, time 3 at 114 percent make 0x720301. The bits from 24 up come out as
    // zero.
    const i32 rules = upTo(2, kind, 0) | upTo(2, variant, 0) << 4 | upTo(4, timeLimit, kUsualTime) << 8;
    return Rules_WithSpeed(static_cast<u32>(rules), speed);
}

i32 Port_NetSpeedStandard()
{
    return kStandardSpeed;
}

void Port_NetSpeedSet(i32 percent)
{
    // Kept apart, as Port_NetRulesSet builds the word anew and needs the speed again.
    sWantSpeed = std::clamp(percent, kSlowest, kFastest);
    sRules = Rules_WithSpeed(sRules, percent);
}

void Port_NetRulesSet(i32 kind, i32 variant, i32 timeLimit)
{
    sRules = Rules_Make(kind, variant, timeLimit, sWantSpeed);
}

void Port_NetRules(i32 *kind, i32 *variant, i32 *timeLimit)
{
    const u32 rules = sRules;
    *kind = upTo(2, field(rules, 0), 0);
    *variant = upTo(2, field(rules, 4), 0);
    *timeLimit = upTo(4, field(rules, 8), kUsualTime);
}

i32 Port_NetSpeedMilli()
{
    return Port_NetActive() ? Rules_Speed(sRules) * 10 : 1000;
}

i32 Port_NetLongBeamClash()
{
    return Port_NetSession() && sRules & kRulesLongClashes;
}

i32 Port_NetItemsRestricted()
{
    return Port_NetSession() && sRules & kRulesFewItems;
}

i32 Port_NetLobbyOwnerSide()
{
    // 0 stands for no owner, so stored 0, 1, 2, 3 read as -1, 0, 1, 2.
    return Port_NetSession() ? upTo(3, field(sRules, kRulesOwnerSide), 0) - 1 : -1;
}

i32 Port_NetTournamentResult()
{
    return Port_NetLobbyOwnerSide() >= 0 && sRules & kRulesOwnerDecides;
}
