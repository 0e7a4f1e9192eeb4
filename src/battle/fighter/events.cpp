// What a fighter's state tells the story's scripts and the result at the end of each frame.
#include "battle/events.h"
#include "actions/action.h"
#include "actions/attack_records.h"
#include "actions/ids.h"
#include "battle/fighter.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "battle/result.h"
#include "battle/tag.h"

#include <algorithm>

// Both ends belong to the range, so a single id is written twice.
struct IdRange {
    i32 first, last;

    bool holds(i32 id) const { return id >= first && id <= last; }
};

// Raised in every call while bars are missing, and only for the present number of them. Two and a
// half missing bars round down to 2 and give kEventHealthLost + 1; more than seven count as seven.
static void raiseMissingHealth(const BtlChar *fighter, const BtlGauge *gauge)
{
    constexpr i32 kMostBars = 7;

    const i32 bars = std::min((gauge->maxHealth - gauge->health) / BtlGauge::kHealthBar, kMostBars);
    if (bars > 0)
        BtlEvent_Raise(fighter->actor, kEventHealthLost + bars - 1);
}

// The two full gauges are reported in every frame in which they are full, maximum power only in
// the frame in which it begins.
static void raiseGauges(const BtlChar *fighter, const BtlGauge *gauge)
{
    if (gauge->ki == gauge->maxKi)
        BtlEvent_Raise(fighter->actor, kEventKiFull);
    if (gauge->blast == gauge->maxBlast)
        BtlEvent_Raise(fighter->actor, kEventBlastFull);
    if (BtlChar_IsFlagRaised(fighter, kFlagMaxPower))
        BtlEvent_Raise(fighter->actor, kEventMaxPower);
}

// Classes 0 and 1 are skills and count when their action starts. From 2 on they are techniques,
// which count on the step from another kind of action into a technique, so the later actions of
// the same technique raise nothing more. A negative class raises nothing.
static void raiseTechnique(const BtlChar *fighter)
{
    const i32 slot = BtlAct_GetIdClass(fighter->action);
    const bool isNewTechnique = BtlAct_IsTechniqueId(fighter->action) && !BtlAct_IsTechniqueId(fighter->prevAction);
    const bool isNewSkill =
        IdRange{kActionSkill, kActionLastSkill}.holds(fighter->action) && BtlChar_TestFlag(fighter, kFlagActionStarted);
    // The class is also the offset of the event: class 3 raises kEventTechnique + 3.
    if ((isNewTechnique && slot >= 2) || (isNewSkill && slot >= 0 && slot < 2))
        BtlEvent_Raise(fighter->actor, kEventTechnique + slot);
}

static void raiseNewAction(const BtlChar *fighter)
{
    struct ActionEvent {
        IdRange actions;
        i32 event;
    };
    // Both kinds of clash lead to the same event. The evasion attack covers four ids in a row.
    constexpr ActionEvent kEvents[] = {
        {{kActionDodge, kActionDodge}, kEventDodge},
        {{kActionBurst, kActionBurst}, kEventBurst},
        {{kActionStealGauge, kActionStealGauge}, kEventGaugeStolen},
        {{kActionEvasionAttack, kActionEvasionAttack + 3}, kEventEvasionAttack},
        {{kActionClashBlows, kActionClashBlows}, kEventClash},
        {{kActionClashExchange, kActionClashExchange}, kEventClash},
        {{kActionStruggle, kActionLastTechnique}, kEventStruggle},
    };

    // Limits everything below to the frame in which an action starts; otherwise a long action
    // would report itself in each frame.
    if (!BtlChar_TestFlag(fighter, kFlagActionStarted))
        return;
    // Only a dash with a chain behind it counts, which the table can't express.
    if (fighter->action == kActionHomingDash && fighter->dashChain > 0)
        BtlEvent_Raise(fighter->actor, kEventDashedOn);
    for (const ActionEvent &event : kEvents)
        if (event.actions.holds(fighter->action))
            BtlEvent_Raise(fighter->actor, event.event);
}

// These go into the fighter's frameBits and are not event numbers.
constexpr u64 kSmashFollowed = 0x20, kChainFollowed = 0x100000;

// Of a hit by an attack. `chain` says whose count makes it a follow-up.
struct AttackEvent {
    enum Chain : u8 { kNone, kDash, kVanish };

    IdRange attacks;
    i32 event; // 0 for none
    // Set with every hit by these attacks; the chain count adds only kChainFollowed.
    u64 frameBits = 0;
    Chain chain = kNone;
};

// Looks the attack's id up in two tables: one for the kind of hit, one for the direction of a
// smash. An attack may be in both, so neither search ends the other.
static void raiseHit(BtlChar *fighter)
{
    constexpr AttackEvent kEvents[] = {
        {{0, 10}, kEventHitRush},
        {{16, 16}, kEventHitHard},
        {{35, 35}, kEventHitFlyingKick},
        {{37, 37}, kEventHitFlyingKick},
        {{39, 39}, kEventHitFlyingKick},
        {{41, 41}, kEventHitLiftStrike},
        {{43, 43}, kEventHitLiftStrike},
        {{45, 45}, kEventHitLiftStrike},
        {{62, 66}, kEventHitDashSmash, kSmashFollowed, AttackEvent::kVanish},
        {{67, 70}, kEventHitVanishingSmash, kSmashFollowed, AttackEvent::kDash},
        {{82, 82}, kEventHitHard},
        {{83, 83}, kEventHitHard, 0x80000},
        {{85, 85}, kEventHitThrow},
        {{88, 88}, kEventHitHard},
        {{96, 96}, kEventHitHard},
        {{101, 101}, kEventHitHard},
        {{103, 107}, kEventHitFullSmash},
        {{111, 111}, kEventHitHard},
        {{114, 114}, kEventHitHard},
        {{116, 116}, kEventHitHard},
        {{117, 120}, 0, 0x2000000},
        {{123, 123}, kEventHitHard},
        {{125, 125}, kEventHitHard},
        {{138, 138}, kEventHitLateBlow},
        {{144, 144}, kEventHitHard},
        {{146, 146}, kEventHitHard},
    };
    constexpr i32 kSmashes[] = {29, 62, 103}; // five directions each

    // The flag has to be new in this frame, so a hit whose flag stays up longer is still counted
    // once.
    if (!BtlChar_IsFlagRaised(fighter, kFlagAttackHit))
        return;
    const i32 attack = BtlAtk_GetId(fighter);
    for (const AttackEvent &event : kEvents) {
        if (!event.attacks.holds(attack))
            continue;
        if (event.event)
            BtlEvent_Raise(fighter->actor, event.event);
        // The chain must be above zero at the moment of the hit. Attack 63 with a vanishChain of 1
        // sets kSmashFollowed and kChainFollowed, with 0 just the first.
        const i32 chain = event.chain == AttackEvent::kDash     ? fighter->dashChain
                          : event.chain == AttackEvent::kVanish ? fighter->vanishChain
                                                                : 0;
        BtlChar_SetFrameBits(fighter, event.frameBits | (chain > 0 ? kChainFollowed : 0));
    }
    // The distance from the first id is the direction, shared by all three groups: 31, 64 and 105
    // each raise kEventHitSmash + 2. Attack 105 has also raised kEventHitFullSmash above.
    for (const i32 first : kSmashes)
        if (IdRange{first, first + 4}.holds(attack))
            BtlEvent_Raise(fighter->actor, kEventHitSmash + attack - first);
}

// The combo stored with this fighter is credited to his target's team, while the health goes under
// his own. The best values only ever grow, so it can run in each frame.
static void recordFight(const BtlChar *fighter)
{
    BattleResult *result = BattleResult_GetPtr();
    const i32 target = TagBattle_Target(fighter->actor);
    const i32 attackers = TagBattle_Team(target), own = TagBattle_Team(fighter->actor);
    result->bestComboDamage[attackers] = std::max(result->bestComboDamage[attackers], fighter->combo.damage);
    result->bestComboHits[attackers] = std::max(result->bestComboHits[attackers], fighter->combo.hits);
    result->teamHealth[own] = BtlMember_GetTeamHealthRatio(fighter) * 100.0_r;
    // Exactly one point of health left, with the whole team of the target dead.
    if (BtlMember_GetActiveGauge(fighter)->health == 1 && BtlCtrl_IsTeamDead(target))
        BtlEvent_Raise(fighter->actor, kEventNarrowWin);
}

// Flags read with BtlChar_TestFlag report in each frame in which they are up, those read with
// BtlChar_IsFlagRaised only in their first. Swapping one test for the other changes how often a
// script hears of it.
static void raiseState(BtlChar *fighter)
{
    const i32 actor = fighter->actor;
    if (BtlChar_TestFlag(fighter, kFlagGuardKnockedBack))
        BtlEvent_Raise(actor, kEventGuardKnockedBack);
    if (BtlChar_IsFlagRaised(fighter, kFlagExhausted))
        BtlEvent_Raise(actor, kEventExhausted);
    if (BtlChar_TestFlag(fighter, kFlagWonBlows))
        BtlEvent_Raise(actor, kEventWonBlows);
    if (BtlChar_TestFlag(fighter, kFlagWonStruggle)) {
        BtlEvent_Raise(actor, kEventWonStruggle);
        BtlChar_SetFrameBits(fighter, 0x800000);
    }
    if (BtlChar_TestFlag(fighter, kFlagCrushedGuard))
        BtlEvent_Raise(actor, kEventCrushedGuard);
    // Outside the fight itself, the result's combos and health stay as they are.
    if (BtlChar_TestFlag(fighter, kFlagFight))
        recordFight(fighter);
    if (BtlInput_IsPressed(fighter, button(kButtonChange)) && BtlCtrl_CanAct(actor))
        BtlEvent_Raise(actor, kEventChangePressed);
    if (BtlChar_IsFlagRaised(fighter, kFlagRingOut))
        BtlEvent_Raise(actor, kEventRingOut);
    if (BtlChar_IsFlagRaised(fighter, kFlagPerfectRelease))
        BtlChar_SetFrameBits(fighter, 0x4000000);
    if (BtlChar_IsFlagRaised(fighter, kFlagQuickTechnique))
        BtlChar_SetFrameBits(fighter, 0x1000000);
}

// Runs once per frame and after whatever sets the flags, because several steps compare them with
// the frame before. A second call in the same frame would find the same rises again.
void BtlChar_RaiseEvents(BtlChar *fighter)
{
    const BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    raiseMissingHealth(fighter, gauge);
    raiseGauges(fighter, gauge);
    raiseTechnique(fighter);
    raiseNewAction(fighter);
    raiseHit(fighter);
    raiseState(fighter);
}

// Does nothing once any fighter carries the bit, so the first caller alone gets the flag and the
// event.
void BtlChar_RaiseFirstHit(BtlChar *fighter)
{
    constexpr i32 kSomebodyHit = 0; // once in a battle

    // The bit is kept with the fighter who landed the hit, so all of them have to be searched.
    for (i32 actor = 0; actor < BtlChar_GetCount(); actor++)
        if (BtlChar_TestOnceBit(BtlChar_Get(actor), kSomebodyHit))
            return;
    // The once bit lasts and closes this path for good; the flag below ends after a frame.
    BtlChar_SetOnceBit(fighter, kSomebodyHit);
    BtlChar_SetFlag(fighter, kFlagFirstHit);
    BtlEvent_Raise(fighter->actor, kEventFirstHit);
}
