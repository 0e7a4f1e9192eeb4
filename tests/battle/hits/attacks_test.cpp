// What attacks do to a fighter, by how he meets them.
#include "actions/action.h"
#include "actions/ids.h"
#include "actions/super/framework.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/flags.h"
#include "battle/fighter/placement.h"
#include "battle/hits/hits.h"
#include "battle/tag/state.h"
#include "effects/hits.h"
#include "effects/shots/manager.h"
#include "objects/object.h"
#include "sys/tasks/task.h"
#include "tests/battle/played_fight.h"
#include "watch/selftests/scene_tools.h"

#include <algorithm>
#include <cstdlib>
#include <set>

namespace {

constexpr u32 kStrike = kPadSquare, kGuard = kPadCircle, kShoot = kPadTriangle, kDash = kPadCross, kCharge = kPadL2;
// What begin() gives to both sides. Expected results are written as differences from these two.
constexpr i32 kHealth = 40000, kKi = 60000;
constexpr i32 kUntilOver = 260; // frames

// The buttons are held for two frames at the given distance. isPressedTwice puts the same press
// and a release of two frames in front, which is how a dash becomes a throw.
struct Attack {
    u32 buttons;
    float distance;
    bool isPressedTwice = false;
};
constexpr Attack kBlow = {kStrike, 12}, kKiBlast = {kShoot, 100}, kBeam = {kCharge | kShoot, 200},
                 kRush = {kCharge | kPadUp | kShoot, 100}, kThrow = {kDash, 12, true};

class Attacks : public PlayedFight {
protected:
    // Of two fighters whose attacks have these values. Ki doesn't come back by itself.
    void begin(float distance)
    {
        PlayedFight::begin();
        // Written after the base has begun the fight, so that the expected numbers follow from
        // this function and not from the sample's values.
        for (i32 side = 0; side < 2; side++) {
            BtlParamPack &own = parameters(side);
            own.parameters.kiRegenRate = own.parameters.kiRecoverRate = 0;
            setBlows(own.attacks);
            own.kiBlasts[0].flags = 0;
            own.kiBlasts[0].damage = 1000;
            own.kiBlasts[0].guardDamage = 200;
            own.kiBlasts[0].kiCost = 2000;
            for (i32 technique = 0; technique < 2; technique++) {
                own.techniques.damage[technique] = 6000;
                own.techniques.guardDamage[technique] = 600;
                own.techniques.kiCost[technique] = 40000;
            }
            gauge(side).health = kHealth;
            gauge(side).ki = kKi;
        }
        standApart(distance);
        play(40); // after which every defence is ready
    }

    // Gives every blow the same values, so it doesn't matter which one a button brings out. The
    // throw's record differs in its reaction and can't be guarded, but keeps the damage of 800.
    static void setBlows(BtlAtkRecord (&blows)[BtlAtkRecord::kCount])
    {
        constexpr i32 kThrown = 85, kIsThrown = 20, kIsBlownAway = 17;

        for (BtlAtkRecord &blow : blows) {
            blow = {};
            blow.damage = 800;
            blow.guardDamage = 80;
            blow.guardKiCost = 25000;
            blow.kiGain = 1000;
            blow.reaction = kReactStagger;
        }
        // This has to follow the loop, which clears each record.
        blows[kThrown].reaction = kIsThrown;
        blows[kThrown].reactionSub = kIsBlownAway;
        blows[kThrown].guardKindLevel = BtlAtkRecord::kUnguardable;
    }

    // Returns when the buttons have been down for two frames; the caller still has to play the
    // attack out. The answer is held for the other side throughout.
    void start(const Attack &attack, u32 answer = 0)
    {
        if (attack.isPressedTwice) {
            play(2, attack.buttons, answer);
            play(2, {}, answer);
        }
        play(2, attack.buttons, answer);
    }

    // He doesn't see his opponent any more.
    static void turnAway(i32 actor)
    {
        BtlChar *turned = fighter(actor);
        // He stays where he is and takes the opponent's rotation, so both look the same way and
        // his back is turned. !actor is the opponent for actors 0 and 1 alone.
        const Vec4 position = turned->pose.position, rotation = fighter(!actor)->pose.rotation;
        BtlChar_Place(turned, &position, &rotation, BtlChar_GetObj(turned)->zone);
        BtlChar_ClearFlag(turned, kFlagLockedOn);
    }

    static i32 lostBy(i32 actor) { return kHealth - gauge(actor).health; }
};

TEST_F(Attacks, MeetAGuard)
{
    // From behind a blow does a fifth more, 800 * 1.2 = 960, and a guard counts for nothing; ki
    // blasts, beams and rushes do the same as from the front. A guarded blast does 200 * 1.5 * 0.7
    // = 210. A guarded rush does no damage but leaves both with 20000 ki less, half of its cost.
    const struct {
        const char *name;
        Attack attack;
        u32 answer;
        bool fromBehind;
        i32 lost;
        i32 ownKi, ki; // afterwards
        i8 guardKind = BtlAtkRecord::kGuarded;
    } cases[] = {
        {"blow", kBlow, 0, false, 800, kKi + 1000, kKi},
        {"blow from behind", kBlow, 0, true, 960, kKi + 1000, kKi},
        {"blow, guarded", kBlow, kGuard, false, 80, kKi, kKi},
        {"blow, guarded from behind", kBlow, kGuard, true, 960, kKi + 1000, kKi},
        {"blow that crushes the guard", kBlow, kGuard, false, 80, kKi, kKi - 25000, BtlAtkRecord::kBreaksGuard},
        {"blow that no guard stops", kBlow, kGuard, false, 800, kKi + 1000, kKi, BtlAtkRecord::kUnguardable},
        {"ki blast", kKiBlast, 0, false, 1050, kKi - 2000, kKi}, // half as much again, and 70 % of it
        {"ki blast, guarded", kKiBlast, kGuard, false, 210, kKi - 2000, kKi},
        {"ki blast, guarded from behind", kKiBlast, kGuard, true, 1050, kKi - 2000, kKi},
        {"beam", kBeam, 0, false, 6000, kKi - 40000, kKi},
        {"beam, guarded", kBeam, kGuard, false, 600, kKi - 40000, kKi},
        {"beam, guarded from behind", kBeam, kGuard, true, 6000, kKi - 40000, kKi},
        {"rush", kRush, 0, false, 6000, kKi - 40000, kKi},
        {"rush, guarded", kRush, kGuard, false, 0, kKi - 20000, kKi - 20000},
        {"rush, guarded from behind", kRush, kGuard, true, 6000, kKi - 40000, kKi},
        {"throw", kThrow, 0, false, 800, kKi + 1000, kKi},
        {"throw, guarded", kThrow, kGuard, false, 800, kKi + 1000, kKi},
    };
    for (const auto &each : cases) {
        SCOPED_TRACE(each.name);
        begin(each.attack.distance);
        parameters(0).attacks[0].guardKindLevel = each.guardKind;
        // The guard is up ten frames before the attack and stays up to the end, so this is plain
        // guarding and not an evasion at the last moment. The turn comes right before the attack.
        play(10, {}, each.answer);
        if (each.fromBehind)
            turnAway(1);
        start(each.attack, each.answer);
        play(kUntilOver, {}, each.answer);
        EXPECT_EQ(lostBy(1), each.lost);
        EXPECT_EQ(lostBy(0), 0);
        EXPECT_EQ(gauge(0).ki, each.ownKi);
        EXPECT_EQ(gauge(1).ki, each.ki);
    }
}

// Guard is pressed in the frame in which they would land.
TEST_F(Attacks, AreEvadedInTime)
{
    constexpr u32 kCounteredForKi = 0x100000; // of a blow
    constexpr i32 kFirstGuard = 236, kLastGuard = 247;
    constexpr u32 kStands = 0x1; // of a motion: free enough for it

    // In the second row the defender pays 10000 ki to strike back and gains 1000 for the blow that
    // lands, while the attacker loses its 800.
    const struct {
        const char *name;
        Attack attack;
        i32 ownLost; // by the attacker
        i32 ki, blast;
        u32 flags = 0;
    } cases[] = {
        {"blow", kBlow, 0, kKi, 0, BtlAtkRecord::kCanBeDodged},
        {"blow, with a blow in return", kBlow, 800, kKi - 10000 + 1000, 0,
         BtlAtkRecord::kCanBeDodged | kCounteredForKi},
        {"beam", kBeam, 0, kKi, BtlGauge::kBlastStock},
        {"rush", kRush, 0, kKi, 0},
        {"throw", kThrow, 0, kKi, 0},
    };
    for (const auto &each : cases) {
        SCOPED_TRACE(each.name);
        // begin() rewrites the attack records, so the flags are set after it in each run.
        const auto beginAttack = [&] {
            begin(each.attack.distance);
            parameters(0).attacks[0].flags = each.flags;
            for (i32 motion = kFirstGuard; motion <= kLastGuard; motion++)
                const_cast<u32 &>(gBtlChars->animationFlags[motion]) |= kStands;
            start(each.attack);
        };
        // The first run finds the frame of the hit; the second repeats the same input and presses
        // guard in that frame. If the reaction shows after the 30th play(1), frames is 30, so 29
        // frames pass and the guard goes down in the 30th. This needs both runs to go alike.
        beginAttack();
        i32 frames = 0;
        for (; fighter(1)->reactCode == kReactNone; frames++) {
            ASSERT_LT(frames, kUntilOver);
            play(1);
        }
        beginAttack();
        play(frames - 1);
        // Emptied right before the press, so what is there afterwards came with the evasion:
        // kBlastStock for the beam, nothing for the rest.
        gauge(1).blast = 0;
        play(1, {}, kGuard);
        EXPECT_EQ(gauge(1).blast, each.blast);
        play(kUntilOver);
        EXPECT_EQ(lostBy(1), 0);
        EXPECT_EQ(lostBy(0), each.ownLost);
        EXPECT_EQ(gauge(1).ki, each.ki);
    }
}

TEST_F(Attacks, KiBlastsAreTurnedOrTakenIn)
{
    const struct {
        i32 flag; // of the fighter who is shot at
        // Taking a blast in yields three times the 2000 it cost the shooter; turning it away
        // yields nothing.
        i32 ki;
    } cases[] = {{kFlagDeflectsBalls, kKi}, {kFlagReflects, kKi}, {kFlagAbsorbs, kKi + 3 * 2000}};
    for (const auto &each : cases) {
        begin(kKiBlast.distance);
        BtlChar_SetHeldFlag(fighter(1), each.flag);
        start(kKiBlast);
        play(kUntilOver);
        EXPECT_EQ(lostBy(1), 0) << each.flag;
        EXPECT_EQ(gauge(1).ki, each.ki) << each.flag;
    }
}

// Full smashes, let go together.
TEST_F(Attacks, OfTwoAtOnceTheStrongerLands)
{
    // The higher priority lands for 800; with equal ones neither is hurt.
    const struct {
        i8 priorities[2];
        i32 lost[2];
    } cases[] = {{{1, 0}, {0, 800}}, {{0, 1}, {800, 0}}, {{1, 1}, {0, 0}}};
    for (const auto &each : cases) {
        begin(12);
        for (i32 side = 0; side < 2; side++)
            for (BtlAtkRecord &blow : parameters(side).attacks)
                blow.priority = each.priorities[side];
        // Both hold the button for 40 frames and let go in the same frame, so that priority and
        // not timing decides.
        play(40, kStrike, kStrike);
        play(10);
        for (i32 side = 0; side < 2; side++) {
            EXPECT_EQ(lostBy(side), each.lost[side]) << int{each.priorities[0]} << int{each.priorities[1]};
            EXPECT_EQ(gauge(side).ki, each.lost[!side] ? kKi + 1000 : kKi);
        }
    }
}

// The burst into max power reaches whoever is near, but only once.
TEST_F(Attacks, SpareWhoStandsBehindTheAttacker)
{
    // In the last row 800 * 1.2 = 960: a hit counts as from behind when both look the same way,
    // even though the victim still faces the attacker.
    const struct {
        const char *name;
        bool isBehind;
        u32 flags;
        i32 lost;
    } cases[] = {{"in front", false, 0, 800},
                 {"behind", true, 0, 0},
                 {"behind, but all around", true, BtlAtkRecord::kHitsAllAround, 960}}; // both look the same way
    for (const auto &each : cases) {
        SCOPED_TRACE(each.name);
        begin(20);
        for (BtlAtkRecord &blow : parameters(0).attacks)
            blow.flags = each.flags;
        gauge(0).ki = BtlGauge::kMaxKi;
        gauge(0).blast = BtlGauge::kBlastStock;
        // One short of full, so holding the charge button sets off the burst within the 60 frames.
        gauge(0).maxPower = BtlGauge::kMaxPower - 1;
        if (each.isBehind)
            turnAway(0);
        play(60, kCharge);
        EXPECT_TRUE(BtlChar_TestFlag(fighter(0), kFlagMaxPower));
        EXPECT_EQ(lostBy(1), each.lost);
    }
}

// His damage, and what his technique drains, in the scene or with the blow that follows.
TEST_F(Attacks, ThatCatchTakeEverything)
{
    constexpr i32 kDamage = 6000, kDrain = 3000;
    constexpr u32 kDrains = 0x8; // of a motion

    // Damage of 6000 and a drain of 3000 make 9000. When the victim isn't held, beam and blow both
    // do their damage: 2 * 6000 + 3000 = 15000.
    const struct {
        const char *name;
        BtlSuperBlock::Type type;
        i8 reaction;
        i32 lost;
    } cases[] = {
        {"a scene", BtlSuperBlock::kBeam, kReactRushSequence, kDamage + kDrain},
        {"a blow", BtlSuperBlock::kBeamToFinish, kReactCaught, kDamage + kDrain},
        {"a beam, and a blow at somebody who isn't held", BtlSuperBlock::kBeamToFinish, kReactTumble,
         2 * kDamage + kDrain},
    };
    for (const auto &each : cases) {
        SCOPED_TRACE(each.name);
        begin(kBeam.distance);
        BtlSuperBlock &techniques = parameters(0).techniques;
        techniques.type[0] = each.type;
        techniques.react[0] = each.reaction;
        techniques.drain[0] = kDrain;
        const_cast<u32 &>(gBtlChars->animationFlags[BtlSuper_GetMotion(BtlSuperBlock::kFirstSlot, kSuperFinish)]) |=
            kDrains;
        fighter(0)->rush.caughtDown = 1; // somebody else, earlier
        // He starts 3000 short, so lostBy(0) comes to 0 just when he has been given the whole
        // drain.
        gauge(0).health -= kDrain;
        start(kBeam);
        play(kUntilOver);
        EXPECT_EQ(lostBy(1), each.lost);
        EXPECT_EQ(lostBy(0), 0) << "what he drains is his";
    }
}

// Of a fighter who keeps it, so that nothing but the beam itself can end this. One that goes on strikes again and
// again. The next beam takes it anew.
TEST_F(Attacks, TakeAFormOnce)
{
    const struct {
        i8 extraHits;
        u32 flags;
    } cases[] = {{0, 0}, {5, 0}, {5, EftShotParam::kGoesOn}};
    for (const auto &[extraHits, flags] : cases) {
        begin(kBeam.distance);
        EftShotParam *beam = EftShot_GetSlot(0, BtlSuperBlock::kFirstSlot)->parameters;
        beam->extraHits = extraHits;
        beam->flags &= ~EftShotParam::kHitsOnce; // it fades where he stands
        beam->flags |= flags;
        parameters(0).techniques.flags[0] |= BtlSuperBlock::kVictimChangesForm;
        fighter(1)->members[0].abilities[kAbilityKeepsForm / 32] |= 1u << kAbilityKeepsForm % 32;
        // The second beam is fired without a new begin(), so whatever the first one left on the
        // victim is still there. Ki, health and distance are put back by hand, since one beam
        // costs 40000 of the 60000 ki.
        for (const char *shot : {"first", "second"}) {
            gauge(0).ki = kKi;
            gauge(1).health = kHealth;
            standApart(kBeam.distance);
            start(kBeam);
            i32 scenes = 0;
            for (i32 frame = 0, before = 0; frame < kUntilOver; frame++) {
                play(1);
                // Counts entries into the action, not frames spent in it.
                scenes += fighter(1)->action == kActionClashLost && before != kActionClashLost;
                before = fighter(1)->action;
            }
            EXPECT_EQ(scenes, 1) << int{extraHits} << ", " << flags << ", " << shot;
        }
    }
}

// Whoever presses more often wins. The other has the winner's damage and half his own.
TEST_F(Attacks, OfTwoBeamsTheStrongerWins)
{
    for (const i32 winner : {0, 1}) {
        begin(kBeam.distance);
        parameters(winner).techniques.damage[0] = 4000;
        play(2, kBeam.buttons, kBeam.buttons);
        // The loop stops at the first loss of health, so the whole 4000 + 6000 / 2 = 7000 has to
        // arrive in one frame.
        for (i32 frame = 0; frame < 400 && !lostBy(!winner); frame++) {
            // A press every 4 frames against one every 8, each two frames long.
            const u32 often = frame % 4 < 2 ? kShoot : 0, seldom = frame % 8 < 2 ? kShoot : 0;
            play(1, winner ? seldom : often, winner ? often : seldom);
        }
        EXPECT_EQ(lostBy(winner), 0);
        EXPECT_EQ(lostBy(!winner), 4000 + 3000);
    }
}

// It would be gone long before anybody has won.
TEST_F(Attacks, DoNotStruggleWithABeamThatFades)
{
    constexpr i32 kMeetsTheEnd = 58;

    for (const i32 first : {0, 1}) {
        begin(900);
        play(2, first ? 0 : kBeam.buttons, first ? kBeam.buttons : 0);
        for (i32 frame = 0; frame < kUntilOver; frame++) {
            // Halving makes the answer last two frames, 58 and 59, when the other beam is about to
            // end.
            const u32 answer = frame / 2 == kMeetsTheEnd / 2 ? kBeam.buttons : 0;
            // Renewed before every frame, unlike the flags given with BtlChar_SetHeldFlag().
            BtlChar_SetFlag(fighter(!first), kFlagIgnoresRushes); // it goes past him
            play(1, first ? answer : 0, first ? 0 : answer);
            ASSERT_NE(fighter(first)->action, kActionStruggle) << frame;
        }
        EXPECT_EQ(lostBy(first), 6000);
    }
}

// What is weaker doesn't come through its light.
TEST_F(Attacks, StopKiBlastsWhileTheyFade)
{
    begin(900);
    play(2, kBeam.buttons);
    bool hasStopped = false;
    for (i32 frame = 0; frame < kUntilOver && !hasStopped; frame++) {
        BtlChar_SetFlag(fighter(1), kFlagIgnoresRushes);
        play(1, {}, frame % 4 < 2 ? kShoot : 0);
        // Gathered anew in each frame, so the fading beam and the stopped blast have to be seen
        // together.
        u32 beam = 0, blasts = 0;
        for (i32 i = 0; i < EftHit_GetList()->count; i++) {
            const EftHitRec &record = EftHit_GetList()->records[i];
            (record.isTechnique ? beam : blasts) |= record.task->tag;
        }
        hasStopped = beam & kContactFades && blasts & kContactClash;
    }
    EXPECT_TRUE(hasStopped);
}

// A base of its own, named before Attacks, because bases are constructed in that order: the
// variable is set before the fixture of the fight comes into being.
struct FourFighters {
    FourFighters() { setenv("KLX_TAG_ACTOR_TEST", "4", 1); }
};
class AttacksAmongFour : public FourFighters, public Attacks {};

// Also one that was meant for somebody behind him. It is his then, and no danger to him.
TEST_F(AttacksAmongFour, GoBackFromWhoReflectsThem)
{
    constexpr i32 kBetween = 3;

    begin(kKiBlast.distance);
    sTagFreeForAll = 1;
    for (i32 actor = 1; actor < TagBattle_Count(); actor++)
        Scene_MakeHuman(actor, 1);
    Scene_Place(kBetween, {0.0_r, 0.0_r, 0.0_r, 1.0_r});
    // begin() fills the gauges of the first two fighters, so lostBy() needs this for him.
    gauge(kBetween).health = kHealth;
    BtlChar_SetHeldFlag(fighter(kBetween), kFlagReflects);
    start(kKiBlast);
    std::set<i32> owners;
    for (i32 frame = 0; frame < 60; frame++) {
        play(1);
        if (EftHit_GetList()->count)
            owners.insert(EftHit_GetList()->records[0].owner);
    }
    // Owner 0 is seen while the blast flies out and owner 3 once it has been turned back; anybody
    // else would fail the test.
    EXPECT_EQ(owners, (std::set<i32>{0, kBetween}));
    EXPECT_EQ(lostBy(kBetween), 0);
}

// Two struggle with their beams. Another one's is on its way when that ends.
TEST_F(AttacksAmongFour, ReachTheirTargetWhateverEndsElsewhere)
{
    constexpr i32 kDecided = 3, kTarget = 3;

    begin(kBeam.distance);
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        // actor / 2 lets the first pad play 0 and 1 and the second pad 2 and 3, so one press fires
        // both beams of a pair. The two of a pair stand 200 apart, and 150 beside the other pair.
        Scene_MakeHuman(actor, actor / 2);
        Scene_Place(actor, {Real(actor < 2 ? 0 : 150), 0.0_r, Real(actor % 2 ? 100 : -100), 1.0_r});
    }
    gauge(kTarget).health = kHealth;
    gauge(kTarget).ki = 0; // he can't answer
    play(40);
    play(2, kBeam.buttons);
    for (i32 frame = 0; gBtlChars->clash.state != kDecided; frame++) {
        ASSERT_LT(frame, kUntilOver);
        play(1);
    }
    // Fired once the struggle is decided, so this beam is in flight while the first pair's clash
    // is wound up.
    play(2, {}, kBeam.buttons);
    play(100);
    EXPECT_GT(lostBy(0) + lostBy(1), 0);
    EXPECT_GT(lostBy(kTarget), 0);
}

// With the values of the sample's own fighters.
TEST_F(PlayedFight, NobodyThrowsWhoLiesDown)
{
    for (const bool lies : {false, true}) {
        begin();
        standApart(12);
        play(40);
        if (lies)
            BtlAct_Request(fighter(1), kActionLieDown);
        play(2, kDash);
        // The release between the presses makes them two; held through, it would be a single dash.
        play(2);
        play(2, kDash);
        bool isThrown = false;
        for (i32 frame = 0; frame < 30; frame++) {
            play(1);
            isThrown |= fighter(0)->action == kActionThrow;
        }
        EXPECT_EQ(isThrown, !lies);
        EXPECT_EQ(fighter(1)->action == kActionThrown, !lies);
    }
}

} // namespace
