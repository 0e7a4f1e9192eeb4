// Clashes of a tag-team battle: many pairs at the same time, and nobody else is touched.
#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"
#include "battle/hits/clash.h"
#include "battle/hits/tag_exchange.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/checks.h"
#include "battle/tag/state.h"
#include "cameras/cut_camera.h"
#include "effects/shots/struggle.h"

#include <algorithm>

// Keeps the pairwise contests of a tag battle: vanish exchanges, exchanges of blows, and one beam
// struggle at a time. An exchange lives in the slot of its lower actor, the owner, and both
// participants' slots name that owner, so either one leads to the shared data. Exchanges and beams
// also hold a pair reservation in TagBattle, which has to be given back on every way out. Blows
// reserve nothing and are recognised anew on each update from what the two fighters do and target.
// TagClash_Update drives it all: blows first, then exchanges, then beams.
struct BeamPair {
    i32 actors[2] = {-1, -1};
    i32 ticks = 0; // that it waits for both
};

TagExchange sTagExchanges[kTagActors];
static BeamPair sTagBeams;
static i32 sTagBlowTicks[kTagActors][kTagActors]; // by the lower actor

// Clears just the bookkeeping kept here; pair reservations and the fighters' flags stay as they
// are.
void TagClash_Reset()
{
    for (TagExchange &exchange : sTagExchanges)
        exchange = {};
    sTagBeams = {};
    std::fill_n(&sTagBlowTicks[0][0], kTagActors * kTagActors, 0);
}

// With actors 1 and 3 in an exchange, both get the data in slot 1. An actor without an exchange,
// or a battle without tags, gets the shared one, so the result is never null.
BtlExchange *TagClash_GetExchange(i32 actor)
{
    const i32 owner = TagBattle_Active() && TagCheck_IsActor(actor) ? sTagExchanges[actor].owner : -1;
    return owner >= 0 ? &sTagExchanges[owner].exchange : &gBtlChars->clash.exchange;
}

// The owner is side 0 and the peer side 1. In a tag battle an actor without an exchange also gives
// 1, because his owner is -1.
i32 TagClash_ExchangeSide(i32 actor)
{
    return TagBattle_Active() && TagCheck_IsActor(actor) ? sTagExchanges[actor].owner != actor : actor != 0;
}

// Returns 1 when the two may vanish into each other. Outside a tag battle there is nothing to
// reserve, so the answer is yes.
i32 TagClash_BeginVanish(i32 a, i32 b)
{
    if (!TagBattle_Active())
        return 1;
    if (a == b || !TagCheck_IsActor(a) || !TagCheck_IsActor(b) || TagBattle_Allied(a, b) ||
        !TagBattle_CanInteract(a, b))
        return 0;
    const i32 owner = std::min(a, b), peer = std::max(a, b);
    // Asking again for a pair already admitted succeeds and changes nothing. While 0 and 2 are
    // paired, (2, 0) gives 1 but (1, 2) gives 0.
    if (sTagExchanges[a].owner >= 0 || sTagExchanges[b].owner >= 0)
        return sTagExchanges[a].owner == owner && sTagExchanges[b].owner == owner && sTagExchanges[owner].peer == peer;
    // Reserved before any slot is written, so a refusal leaves nothing to undo.
    if (!TagBattle_ReservePair(a, b))
        return 0;
    sTagExchanges[a].owner = sTagExchanges[b].owner = owner;
    sTagExchanges[owner].peer = peer;
    sTagExchanges[owner].state = TagExchange::kAdmitted;
    sTagExchanges[owner].ticks = 0;
    return 1;
}

// Back into the ordinary fight.
static void sendBack(BtlChar *fighter)
{
    BtlChar_ClearFlag(fighter, kFlagVanished);
    BtlChar_ClearFlag(fighter, kFlagFlying);
    // Clears a whole range, so it depends on the order in which these flags are declared.
    BtlChar_ClearFlagRange(fighter, kFlagExchangeAnswered, kFlagLostExchange);
    // A fighter who has already gone on to another action keeps it.
    if (BtlClash_IsVanishing(fighter))
        BtlAct_Request(fighter, kActionNeutral);
}

// Ends an exchange and frees both actors. isBroken also forces them out of vanishing; after a
// normal finish they have left it by themselves.
static void release(i32 owner, bool isBroken)
{
    TagExchange *exchange = &sTagExchanges[owner];
    // A released slot has peer -1, so a second release does nothing.
    if (!TagCheck_IsActor(exchange->peer))
        return;
    for (const i32 actor : {owner, exchange->peer}) {
        BtlChar *fighter = BtlChar_Get(actor);
        if (isBroken)
            sendBack(fighter);
        ChrCam_EndCut(fighter);
        sTagExchanges[actor].owner = -1;
    }
    TagBattle_ReleasePair(owner);
    exchange->peer = -1;
    exchange->ticks = 0;
    exchange->state = TagExchange::kNone;
}

// Somebody who vanished into a target that has gone.
static void dropLonely(i32 actor)
{
    BtlChar *fighter = BtlChar_Get(actor);
    if (sTagExchanges[actor].owner >= 0 || !BtlClash_IsVanishing(fighter))
        return;
    const i32 target = TagBattle_Target(actor);
    // Two who vanish and target each other may still be admitted late; otherwise the lonely one
    // goes back to the fight.
    if (TagCheck_IsActor(target) && BtlClash_IsVanishing(BtlChar_Get(target)) && TagBattle_Target(target) == actor &&
        TagClash_BeginVanish(actor, target))
        return;
    sendBack(fighter);
    ChrCam_EndCut(fighter);
}

static void updateExchange(i32 owner)
{
    // Counted in updates. The ticks run on from admission through the finish without a reset, so
    // 1200 limits the exchange as a whole.
    constexpr i32 kLongest = 1200, kAdmission = 5;

    TagExchange *exchange = &sTagExchanges[owner];
    if (exchange->state == TagExchange::kNone || exchange->peer <= owner || exchange->peer >= TagBattle_Count())
        return;
    BtlChar *first = BtlChar_Get(owner), *second = BtlChar_Get(exchange->peer);
    const bool byFirst = BtlClash_IsVanishing(first), bySecond = BtlClash_IsVanishing(second);
    // The exchange itself is over here; the slot is held until both have stopped vanishing, or
    // broken up at the limit.
    if (exchange->state == TagExchange::kFinishes) {
        if (!byFirst && !bySecond)
            release(owner, false);
        else if (++exchange->ticks >= kLongest)
            release(owner, true);
        return;
    }
    if (byFirst && bySecond) {
        if (++exchange->ticks >= kLongest) {
            release(owner, true);
            return;
        }
        const i32 next = BtlClash_UpdateExchange(exchange->state, &exchange->exchange, first, second);
        // A 0 from the update means it is over. It becomes kFinishes, which keeps the pair
        // reserved while the fighters are still on their way out.
        exchange->state = next ? next : i32{TagExchange::kFinishes};
        return;
    }
    // One may start vanishing later than the other. Ticks 0 to 5 pass, so six updates are
    // tolerated and the seventh breaks the pair. Once past kAdmitted, one fighter leaving breaks
    // it at once.
    const bool mayStillBegin = exchange->state == TagExchange::kAdmitted && exchange->ticks <= kAdmission &&
                               BtlChar_TestFlag(first, kFlagVanishClashStarted) &&
                               BtlChar_TestFlag(second, kFlagVanishClashStarted);
    if (mayStillBegin)
        exchange->ticks++;
    else
        release(owner, true);
}

// Lonely actors go first, so that a pair admitted there gets its first update in the same pass.
void TagClash_UpdateExchanges()
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        dropLonely(actor);
    for (i32 owner = 0; owner < TagBattle_Count(); owner++)
        updateExchange(owner);
}

static bool exchangesBlows(i32 actor)
{
    return BtlClash_ExchangesBlows(BtlChar_Get(actor));
}

// The targets must be mutual, so an actor can be in one such pair at most.
static bool meetInBlows(i32 a, i32 b)
{
    return !TagBattle_Allied(a, b) && exchangesBlows(a) && exchangesBlows(b) && TagBattle_Target(a) == b &&
           TagBattle_Target(b) == a;
}

// Tick 0 cuts the camera, 1 and 16 play the voices, and the 78th update in a row names the winner.
// Any interruption starts the count again from 0.
static void updateBlows(i32 a, i32 b)
{
    constexpr i32 kFirstVoiceAt = 1, kSecondVoiceAt = 16, kFrames = 78;

    i32 *ticks = &sTagBlowTicks[a][b];
    if (!meetInBlows(a, b)) {
        *ticks = 0;
        return;
    }
    BtlChar *first = BtlChar_Get(a), *second = BtlChar_Get(b);
    if (*ticks == 0)
        ChrCam_RequestCut(first, kSharedCut, kBlowCut);
    else if (*ticks == kFirstVoiceAt)
        BtlChar_PlayVoice(first, kBlowVoice);
    else if (*ticks == kSecondVoiceAt)
        BtlChar_PlayVoice(second, kBlowVoice);
    // Tests for equality, so the count may run past 78 without deciding the same meeting twice.
    if (++*ticks != kFrames)
        return;
    const bool secondWins = BtlClash_SecondWinsBlows(first, second);
    // The winner goes first, the loser second.
    BtlClash_EndBlows(secondWins ? second : first, secondWins ? first : second);
    ChrCam_EndCut(first);
    ChrCam_EndCut(second);
}

static void endLonelyBlows(i32 actor)
{
    if (!exchangesBlows(actor))
        return;
    const i32 target = TagBattle_Target(actor);
    if (!TagCheck_IsActor(target) || !exchangesBlows(target) || TagBattle_Target(target) != actor)
        BtlClash_LeaveBlows(BtlChar_Get(actor));
}

static i32 findActor(i32 objectId)
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        if (BattleSide_GetObjId(actor) == objectId)
            return actor;
    return -1;
}

static bool firesTechnique(i32 actor)
{
    return BtlAct_GetCurrentClass(BtlChar_Get(actor)) > 1;
}

// The pair is ordered by object id, so both sides may ask in either order: ids 7 and 4 give the
// actor of 4 as first.
i32 TagClash_BeginBeam(i32 objectId, i32 otherObjectId)
{
    const i32 first = findActor(std::min(objectId, otherObjectId)),
              second = findActor(std::max(objectId, otherObjectId));
    // The reservation stands last, since it changes state and must happen only once every other
    // condition has passed.
    if (sTagBeams.actors[0] >= 0 || EftStruggle_IsActive() || first < 0 || second < 0 || TagBattle_Pair(first) >= 0 ||
        TagBattle_Pair(second) >= 0 || !firesTechnique(first) || !firesTechnique(second) ||
        !TagBattle_ReservePair(first, second))
        return 0;
    sTagBeams = {{first, second}, 0};
    return 1;
}

static void releaseBeams()
{
    // Must come before the reset, which overwrites the actor it needs.
    TagBattle_ReleasePair(sTagBeams.actors[0]);
    sTagBeams = {};
}

static void dropBeams(BtlChar *first, BtlChar *second)
{
    for (BtlChar *fighter : {first, second}) {
        BtlChar_ClearFlag(fighter, kFlagStruggles);
        BtlClash_LeaveStruggle(fighter);
    }
    EftStruggle_End(-1);
    releaseBeams();
    gBtlChars->clash.state = 0;
}

static void updateBeams()
{
    constexpr i32 kAdmission = 5;

    // No pair has been admitted.
    if (sTagBeams.actors[0] < 0)
        return;
    i32 *state = &gBtlChars->clash.state;
    BtlChar *first = BtlChar_Get(sTagBeams.actors[0]), *second = BtlChar_Get(sTagBeams.actors[1]);
    // State 0 means the struggle has not begun, so it starts from kClashBeams; when the update
    // gives 0 back, the pair is released.
    if (BtlClash_Struggles(first) && BtlClash_Struggles(second)) {
        *state = BtlClash_UpdateBeams(*state ? *state : kClashBeams, first, second);
        if (!*state)
            releaseBeams();
    } else if (*state || sTagBeams.ticks++ >= kAdmission) {
        // Before the start, five updates may pass with somebody not struggling yet, and the sixth
        // drops the pair. After the start it is dropped at once.
        dropBeams(first, second);
    }
}

void TagClash_Update()
{
    const i32 count = TagBattle_Count();
    for (i32 a = 0; a < count; a++)
        for (i32 b = a + 1; b < count; b++)
            updateBlows(a, b);
    // After all the pairs, so that somebody whose opponent has just left the blows is taken out in
    // the same update.
    for (i32 actor = 0; actor < count; actor++)
        endLonelyBlows(actor);
    TagClash_UpdateExchanges();
    // The shared state serves just the beams here. A leftover beyond their range has to go before
    // updateBeams, which takes any non-zero state for a struggle under way.
    if (gBtlChars->clash.state > kClashLastBeams)
        gBtlChars->clash.state = 0;
    updateBeams();
}
