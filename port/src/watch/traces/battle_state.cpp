/*
 * Condenses the running battle into a hash for the online peers and answers questions about its
 * state, result and characters. Port_NetDigest picks a tag or a duel record, fills it from the
 * progress record and the fighters, and hashes its raw bytes. Records therefore start zeroed and
 * have fixed sizes, so that equal states give equal bytes.
 */
#include "watch/traces/battle_state.h"

#include "actions/action.h"
#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/tag.h"
#include "core/fnv_hash.h"
#include "core/math/types.h"
#include "main/progress.h"
#include "watch/start/start_battle.h"
#include "watch/start/start_options.h"
#include "watch/traces/battle.h"
#include "watch/traces/trace.h"

#include <algorithm>

namespace {

constexpr i32 kMaxFighters = 10;

struct DigestMember {
    i32 health, ki;
    i32 character, costume;
    i32 action;
    i32 target, team;
    i32 x, y, z; // sixteenths of a unit
};

struct TagDigest {
    i32 step, firstRun;
    i32 state, ticks;
    i32 count;
    DigestMember members[kMaxFighters];
};
// Five numbers and ten members of 40 bytes each: 20 + 400 = 420. Padding would add bytes to the
// hash that no field sets.
static_assert(sizeof(TagDigest) == 420);

struct DuelDigest {
    u32 arrivedAt;
    i32 step, firstRun;
    i32 running;
    i32 state, ticks;
    i32 health[2];
    Vec3 positions[2];
};
static_assert(sizeof(DuelDigest) == 56);

i32 sixteenths(Real coordinate)
{
    // Rounds to the nearest step, with halves away from zero, because the cast alone cuts towards
    // zero: 1.1 becomes 17.6 and then 18, and -1.1 becomes -18.
    const Real value = coordinate * 16.0_r;
    return static_cast<i32>(value >= 0.0_r ? value + 0.5_r : value - 0.5_r);
}

DigestMember digestMember(i32 actor)
{
    Vec4 position;
    BtlCharApi_GetPos(actor, &position);
    return {BtlCharApi_GetHp(actor),
            BtlSide_GetKi(actor),
            BtlCharApi_GetChara(actor),
            BtlCharApi_GetCostume(actor),
            BtlAct_GetCurrent(BtlChar_FindBySide(actor)),
            TagBattle_Target(actor),
            TagBattle_Team(actor),
            sixteenths(position.x),
            sixteenths(position.y),
            sixteenths(position.z)};
}

template <class Record>
void digestProgress(Record *record)
{
    if (!gProgress)
        return;
    record->step = gProgress->step;
    record->firstRun = (gProgress->flags & ProgressRecord::kFirstRun) != 0;
}

u64 digestTagBattle()
{
    TagDigest record{};
    digestProgress(&record);
    record.state = Watch_BattleState();
    record.ticks = Watch_BattleTicks();
    // The clamp keeps the loop inside the array; members beyond the count stay zero and are hashed
    // as such.
    record.count = std::clamp(TagBattle_Count(), 0, kMaxFighters);
    for (i32 i = 0; i < record.count; i++)
        record.members[i] = digestMember(i);
    return FnvHash_Of(&record, sizeof(record));
}

u64 digestDuel()
{
    DuelDigest record{};
    record.arrivedAt = sNetArrivedAt;
    digestProgress(&record);
    // Until a battle has its fighters, the battle fields stay zero and the clock and positions are
    // not read. Arrival and progress are compared even then.
    record.running = (sBattles > 0 || sFromMenu) && Watch_BattleState() >= kBattleStarted;
    if (record.running) {
        record.state = Watch_BattleState();
        record.ticks = Watch_BattleTicks();
        for (i32 i = 0; i < 2; i++) {
            Vec4 position;
            BtlCharApi_GetPos(i, &position);
            record.health[i] = BtlCharApi_GetHp(i);
            record.positions[i] = {position.x, position.y, position.z};
        }
    }
    return FnvHash_Of(&record, sizeof(record));
}

} // namespace

u64 Port_NetDigest()
{
    // A networked tag battle that has not started yet takes the duel path, which then hashes only
    // arrival and progress.
    return TagBattle_Network() && Watch_BattleState() >= kBattleStarted ? digestTagBattle() : digestDuel();
}

i32 Port_BattleSeqState()
{
    return Watch_BattleState();
}

i32 Port_BattleOutcome(i32 *result)
{
    const i32 state = Watch_BattleState();
    // The flags are read only from state 4 up to kOver; in other states, and without a battle, the
    // result is 0.
    const bool decided = state >= 4 && state <= BtlSeqWork::kOver;
    *result = decided ? static_cast<i32>(Battle_GetResult()->flags) : 0;
    return state;
}

i32 Port_BattleRoster(u32 side, i32 *characters, i32 capacity)
{
    if (!characters || side > 1 || !gBtlSeq)
        return 0;
    const i32 count = BattleSide_GetMemberCount(side);
    // A list that does not fit is refused whole, so the caller never gets part of a side.
    if (count > capacity)
        return 0;
    for (i32 i = 0; i < count; i++)
        characters[i] = BattleSide_GetMemberChara(side, i);
    return std::max(count, 0);
}
