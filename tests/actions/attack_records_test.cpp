/*
 * Checks how the BtlAtk_ functions choose an attack record for a fighter and what they read out of
 * it. A test puts the fighter into a state with doThis and, where the hits matter, gives his
 * object a small hand-made clip with setHits; then it asks for an id or a value. The records are
 * those of parameters[0], so what is written into records[n] comes back once the state selects id
 * n.
 */
#include "actions/attack_records.h"

#include "actions/attack_rows.h"
#include "actions/ids.h"
#include "battle/abilities.h"
#include "objects/object.h"
#include "objects/table.h"
#include "tests/battle/two_fighters.h"

#include <cstring>

namespace {

constexpr i32 kWaits = kActionNeutral, kNothing = -1;

class AttackRecords : public TwoFighters {
protected:
    BtlObj *object = BtlObj_Get(0);
    BtlAtkRecord *records = parameters[0].attacks;

    // A clip and the events behind it.
    alignas(4) u8 clip[sizeof(BtlMotion) + 4 * sizeof(BtlMotionEvent)]{};

    // Leaving out the charge sets it to zero, so no charge of an earlier call is carried over.
    void doThis(i32 action, i32 motion, Real charge = {})
    {
        fighter->action = action;
        fighter->animation = motion;
        fighter->chargeLevel = charge;
    }

    // Lays the events directly behind the BtlMotion header in clip. The buffer holds four events,
    // so a longer list would write past its end.
    void setHits(std::initializer_list<u16> frames)
    {
        BtlMotion motion{};
        for (const u16 frame : frames) {
            const BtlMotionEvent event = {BtlMotionEvent::kOpensHit, frame, 0, 0};
            // eventCount is the slot to write and, after the loop, the number of events. The
            // header can therefore only be copied into the clip once the loop is done.
            std::memcpy(clip + sizeof motion + motion.eventCount++ * sizeof event, &event, sizeof event);
        }
        std::memcpy(clip, &motion, sizeof motion);
        object->animation.hitWindowCount = motion.eventCount;
        object->mainLayer.clip = reinterpret_cast<BtlMotion *>(clip);
    }
};

TEST_F(AttackRecords, BelongToActionMotionAndCharge)
{
    constexpr Real kNoCharge = {}, kSome = 0.3_r, kFull = 0.99_r;
    // The same motion can belong to several records: kActionRushFinishPlain with motion 0 gives
    // 11, 12 or 13 for a charge of 0, 0.3 or 0.99. Motion 56 is 2 in the neutral action, 102 in
    // kActionCharge and nothing in kActionRushRapid.
    const struct {
        i32 action, motion;
        Real charge;
        i32 id;
    } cases[] = {
        {kWaits, 0, kNoCharge, kNothing},
        {kWaits, 56, kNoCharge, 2},
        {kWaits, 64, kNoCharge, 10},
        {kActionCharge, 56, kNoCharge, 102},
        {kActionRushRapid, 60, kNoCharge, 78},
        {kActionRushRapid, 56, kNoCharge, kNothing},
        {kActionRushFinishPlain, 0, kNoCharge, 11},
        {kActionRushFinishPlain, 0, kSome, 12},
        {kActionRushFinishPlain, 0, kFull, 13},
        {kActionRushFinishEven, 0, kFull, 94},
        {kActionSlamThrow, 0, kNoCharge, 85},
        {kWaits, 85, kSome, 27},
        {kWaits, 97, kSome, 54},
        {kWaits, 97, kFull, 59},
        {kWaits, 248, kNoCharge, 87},
    };
    for (const auto &attack : cases) {
        doThis(attack.action, attack.motion, attack.charge);
        EXPECT_EQ(BtlAtk_GetId(fighter), attack.id) << attack.action << ' ' << attack.motion;
    }

    doThis(kWaits, 97);
    // Motion 97 gave 54 and 59 by charge; a dash chain leads to 64 instead.
    fighter->dashChain = 1;
    EXPECT_EQ(BtlAtk_GetId(fighter), 64);
    doThis(kWaits, 85);
    BtlChar_SetHeldFlag(fighter, kFlagPerfectRelease);
    EXPECT_EQ(BtlAtk_GetId(fighter), 106);
}

TEST_F(AttackRecords, SharedAttacksNameTheirRecord)
{
    BtlAtkRow rows[BtlAtkRow::kCount]{};
    // Action 173 reads row 61, the action less 112. The row's atkRecord wins over motion 56, which
    // alone would give 2.
    rows[61].atkRecord = 95;
    gBtlChars->attackRows = rows;
    doThis(173, 56);
    EXPECT_EQ(BtlAtk_GetId(fighter), 95);
}

TEST_F(AttackRecords, SomeMotionsHaveOneForEachHit)
{
    // A negative window is read as its complement: -1 means window 0 and -2 means window 1, so
    // motion 411 gives 126 + 1 for it. Motion 147 goes by the frame instead and changes from 17 to
    // 18 at frame 30.
    const struct {
        i32 motion;
        i8 window;
        Real frame;
        i32 id;
    } cases[] = {
        {55, -1, 0.0_r, 0},   {55, 0, 0.0_r, 0},    {55, -2, 0.0_r, 1},   {55, 1, 0.0_r, 1},
        {147, 0, 29.0_r, 17}, {147, 0, 30.0_r, 18}, {109, 0, 29.0_r, 34}, {112, 0, 30.0_r, 41},
        {411, 0, 0.0_r, 126}, {411, 1, 0.0_r, 127}, {411, 2, 0.0_r, 128}, {411, -2, 0.0_r, 127},
    };
    setHits({10, 20, 30});
    for (const auto &hit : cases) {
        doThis(kWaits, hit.motion);
        object->animation.hitWindow = hit.window;
        object->animation.frame = hit.frame;
        EXPECT_EQ(BtlAtk_GetId(fighter), hit.id) << hit.motion << ' ' << i32{hit.window};
    }
}

TEST_F(AttackRecords, HitsShareWhatTheAttackDoes)
{
    records[3].damage = 900;
    records[3].guardDamage = 90;
    records[3].kiGain = 600;
    records[3].momentumGain = 300;
    doThis(kWaits, 57);
    // A clip without hits returns the whole 900; the number of hits is no divisor when it is zero.
    setHits({});
    EXPECT_EQ(BtlAtk_GetDamage(fighter), 900);
    // Three hits share each value: 900 / 3, 90 / 3, 600 / 3 and 300 / 3.
    setHits({5, 10, 15});
    EXPECT_EQ(BtlAtk_GetDamage(fighter), 300);
    EXPECT_EQ(BtlAtk_GetGuardDamage(fighter), 30);
    EXPECT_EQ(BtlAtk_GetKiGain(fighter), 200);
    EXPECT_EQ(BtlAtk_GetMomentumGain(fighter), 100);

    // The ability adds a quarter to the share of one hit, 200 to 250.
    giveAbility(fighter, kAbilityKiGain1);
    EXPECT_EQ(BtlAtk_GetKiGain(fighter), 250);
    BtlChar_SetHeldFlag(fighter, kFlagMaxPower);
    parameters[0].parameters.poweredFeats = BtlParamBlock::kPoweredLongRush;
    // Max power together with this feat takes guard damage from 30 to 21 and leaves the damage at
    // 300.
    EXPECT_EQ(BtlAtk_GetGuardDamage(fighter), 21);
    EXPECT_EQ(BtlAtk_GetDamage(fighter), 300);
}

TEST_F(AttackRecords, AbilitiesChangeTheirOwnAttacks)
{
    for (const i32 ability : {kAbilityStrongRush, kAbilityWeakRush, kAbilityStrongSmash, kAbilityStrongThrow})
        giveAbility(fighter, ability);
    // The ids stand at the edges of what the abilities reach: 9 is still changed and 10 is not, 33
    // is and 34 is not. Both rush abilities act together on ids 0 and 9, and 990 is what 1.1 times
    // 0.9 makes of 1000.
    const struct {
        i32 id, value;
    } cases[] = {{0, 990}, {9, 990}, {10, 1000}, {19, 1100}, {33, 1100}, {34, 1000}, {85, 2000}, {86, 2000}};
    for (const auto &[id, value] : cases)
        EXPECT_EQ(BtlAtk_ApplyAbilities(fighter, 1000, id), value) << id;
}

TEST_F(AttackRecords, TheDefenderTakesHisBestGuard)
{
    // The lowest of the three kinds is the best, but a zero doesn't count: 0, 4, 4 gives 4.
    const struct {
        i8 a, b, c;
        i32 best;
    } cases[] = {{0, 4, 4, 4}, {2, 2, 9, 2}, {3, 1, 2, 1}, {9, 9, 3, 3}};
    doThis(kWaits, 57);
    for (const auto &guard : cases) {
        records[3].guardKindLevel = guard.a;
        records[3].guardKindUpwards = guard.b;
        records[3].guardKindDownwards = guard.c;
        EXPECT_EQ(BtlAtk_GetBestGuardKind(fighter), guard.best);
    }
}

TEST_F(AttackRecords, OneWhoKeepsHisGuardIsNotBroken)
{
    // Motion 57 selects record 3, and motion 85 without charge selects record 22. The defender's
    // ability turns a broken guard into a guarded one for the level kind of record 3 but not for
    // its upward kind, while for record 22 the upward kind changes too.
    records[3].guardKindLevel = records[3].guardKindUpwards = BtlAtkRecord::kBreaksGuard;
    records[22].guardKindUpwards = BtlAtkRecord::kBreaksGuard;
    giveAbility(other, kAbilityKeepsGuard);
    doThis(kWaits, 57);
    EXPECT_EQ(BtlAtk_GetGuardKindLevel(fighter), BtlAtkRecord::kGuarded);
    EXPECT_EQ(BtlAtk_GetGuardKindUpwards(fighter), BtlAtkRecord::kBreaksGuard);
    doThis(kWaits, 85);
    EXPECT_EQ(BtlAtk_GetGuardKindUpwards(fighter), BtlAtkRecord::kGuarded);
}

TEST_F(AttackRecords, WithoutAnAttackTheFirstOneIsRead)
{
    doThis(kWaits, 0);
    // The 5 has to be overwritten: for this state BtlAtk_GetId gives -1, yet GetRecord falls back
    // to record 0 and reports that id.
    i32 id = 5;
    EXPECT_EQ(BtlAtk_GetRecord(fighter, &id), &records[0]);
    EXPECT_EQ(id, 0);
    EXPECT_EQ(BtlAtk_GetRecordOf(fighter, 163), &records[0]);
}

} // namespace
