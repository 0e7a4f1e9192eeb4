// How fighters fight: parameters, movement, blows, ki blasts, skills and techniques.
#include "actions/parameter_pack.h"
#include "battle/hits/reactions.h"
#include "effects/shots/slot.h"
#include "tests/disc/fighters/fighter.h"
#include "tests/disc/other_disc.h"

#include <algorithm>
#include <bit>

namespace {

// The ki limits, costs and changes below are fractions or the whole of kFullKi, so they have to
// move with it.
constexpr i32 kFullKi = 100000, kMostStocks = 5;

// Reactions that a blow can force, but for those of throws and of rush sequences.
constexpr i8 kReactions[] = {2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 12, 13, 15, 16, 17, 18, 19, 23, 24,
                             25, 26, 27, 28, 31, 32, 33, 35, 36, 38, 39, 40, 42, 43, 44, 45, 46, 47, 48};

// Those of techniques alone.
constexpr i8 kCatches[] = {kReactRushSequence, kReactRushSequence, kReactCaught, kReactCaughtLooping,
                           kReactTechniqueLaunch};

// Most blows ask for nothing special of somebody who lies, shoots or is in the air.
i8 drawSpecialReaction(ThemeDraw &d)
{
    // The 0 stands for no special reaction and is not in kReactions, so it needs this branch of
    // its own.
    return d.chance(25) ? d.any(kReactions) : i8{0};
}

// All combinations, but more often few of them.
u32 drawFew(ThemeDraw &d, u32 all)
{
    // The inner draw is the mask of the outer one, so a bit has to come up twice to stay, and no
    // bit outside the mask can appear.
    return d.flags(d.flags(all));
}

// Costs, drain and plain regeneration may come out as 0, but charging, recovery and the gauge
// times start above it, so that no fighter is left without a way to get ki back.
void drawKi(ThemeDraw &d, BtlParamBlock *p)
{
    d.set(&p->kiRegenLimit, d.between(0, kFullKi));
    d.set(&p->kiRecoverTo, d.between(1000, kFullKi / 2));
    d.set(&p->chargeRate, d.between(2000, 60000));
    d.set(&p->waterChargeRate, d.between(2000, 60000));
    d.set(&p->kiRegenRate, d.between(0, 10000));
    d.set(&p->kiRecoverRate, d.between(5000, 30000));
    d.set(&p->blastGainRate, d.between(1000, 50000));
    d.set(&p->recoverKiCost, d.between(0, 20000));
    d.set(&p->kiDrainRate, d.between(0, 30000));
    d.set(&p->maxPowerChargeTime, d.between(0.5f, 6.f));
    d.set(&p->maxPowerTime, d.between(5.f, 40.f));
    d.set(&p->switchGaugeTime, d.between(5.f, 40.f));
}

// Each place in a list is drawn on its own, so an option may turn up twice in one list. The lists
// for finishes have a wider range than the others, and the two chains hold a single value each.
void drawFollowUps(ThemeDraw &d, BtlParamBlock *p)
{
    for (u8 &option : p->rushOption)
        d.set(&option, d.between(0, 6)); // the last one of each list is none
    for (u8 &option : p->chainOption)
        d.set(&option, d.between(0, 6));
    for (u8 &option : p->finishOption)
        d.set(&option, d.between(0, 12));
    for (u8 &option : p->comboFinishOption)
        d.set(&option, d.between(0, 6));
    d.set(&p->poweredDashChain, d.between(0, 5));
    d.set(&p->poweredVanishChain, d.between(0, 5));
}

void drawParameters(ThemeDraw &d, BtlParamBlock *p)
{
    constexpr u32 kTraits = BtlParamBlock::kHasBolts | BtlParamBlock::kHasManyBolts | BtlParamBlock::kArtificial |
                            BtlParamBlock::kOtherChargeSounds;
    // These bits are taken out of the mask for the flags below, so they come out clear in each
    // fighter drawn.
    constexpr u32 kUnknownFlags = 1 << 0 | 1 << 13 | 1 << 22 | 1 << 23;

    d.set(&p->traitBits, d.flags(kTraits));
    d.set(&p->bodyType, d.between(0, BtlParamBlock::kGiant));
    d.set(&p->auraKind, d.between(0, 10));
    // The 0 is a case of its own that the range from 2 cannot give, and the same holds for the
    // radius below.
    d.set(&p->stageRadius, d.chance(20) ? 0.f : d.between(2.f, 8.f));
    d.set(&p->radius, d.chance(20) ? 0.f : d.between(2.f, 10.f));
    d.set(&p->flags, drawFew(d, ~kUnknownFlags));
    d.set(&p->feats, d.flags(~0u));
    d.set(&p->poweredFeats, d.flags(~0u));
    drawKi(d, p);
    drawFollowUps(d, p);
    for (i8 &type : p->searchType)
        d.set(&type, d.between(0, 9));
    d.set(&p->hitReactScale, d.between(0.5f, 1.5f));
    d.set(&p->stepCancel, d.between(0.2f, 1.f));
    d.set(&p->backStepCancel, d.between(0.2f, 1.f));
    d.set(&p->smashChargeRate, d.between(0.5f, 2.f));
    d.set(&p->topSmashChargeRate, d.between(1.f, 4.5f));
    d.set(&p->damageTakenScale, d.between(0.5f, 1.5f));
    d.set(&p->blastStock, d.between(0, 10));
    d.set(&p->chargedBlastStock, d.between(0, 4));
    d.set(&p->guardBreakPct, d.between(0, 100));
}

// Fills the lists of movement values, with each element drawn by itself. Speeds, accelerations,
// jump heights and turn rates start above 0, so every kind of movement still gets somewhere, while
// the turn acceleration and its limit may be 0.
void drawMoves(ThemeDraw &d, BtlMoveParams *m)
{
    // Against a full 100000 of ki, the least cost fits in ten times and the greatest, 40000, two
    // and a half times. With a cost of 0 a dash could go on forever.
    constexpr i32 kLeastDashCost = 10000; // nothing else ends a dash

    for (Real &speed : m->speed)
        d.set(&speed, d.between(10.f, 400.f));
    for (Real &acceleration : m->accel)
        d.set(&acceleration, d.between(20.f, 200.f));
    d.set(&m->liftAngle, d.between(10.f, 80.f));
    for (Real &height : m->jumpHeight)
        d.set(&height, d.between(1.f, 15.f));
    for (i32 &cost : m->kiCost)
        d.set(&cost, d.between(kLeastDashCost, 40000));
    for (Real &rate : m->turnRate)
        d.set(&rate, d.between(30.f, 720.f));
    for (Real &rate : m->turnAccel)
        d.set(&rate, d.between(0.f, 360.f));
    for (Real &angle : m->turnMax)
        d.set(&angle, d.between(0.f, 180.f));
}

// Sets how a blow meets a guard. The four kinds are drawn apart from each other, so the same blow
// may be guarded at one height and unguardable at another.
void drawGuards(ThemeDraw &d, BtlAtkRecord *blow)
{
    // The plain guard is listed twice to make it more likely: 2 of the 7 places, against 1 for
    // each other kind. The last entry is one past kCountered, so that a value above the named one
    // comes up too.
    constexpr i8 kKinds[] = {BtlAtkRecord::kGuarded,      BtlAtkRecord::kGuarded,     BtlAtkRecord::kBreaksGuard,
                             BtlAtkRecord::kRepelled,     BtlAtkRecord::kUnguardable, BtlAtkRecord::kCountered,
                             BtlAtkRecord::kCountered + 1};
    for (i8 *kind :
         {&blow->guardKindLevel, &blow->guardKindUpwards, &blow->guardKindDownwards, &blow->guardKindCounter})
        d.set(kind, d.any(kKinds));
    d.set(&blow->guardFlagSel, d.between(0, 2));
    d.set(&blow->guardDamage, d.between(0, 1000));
    d.set(&blow->guardKiCost, d.between(0, kFullKi / 2));
    d.set(&blow->pushOnGuard, d.between(0, 120));
}

// The main reaction is always a real one, as its list has no 0. Those for special states go
// through drawSpecialReaction and are mostly 0. drawBlow calls this for blows that are not throws.
void drawReactions(ThemeDraw &d, BtlAtkRecord *blow)
{
    // Dragging has a small chance of its own instead of a place in the list, which keeps it rare.
    d.set(&blow->reaction, d.chance(4) ? i8{kReactDrag} : d.any(kReactions));
    for (i8 *reaction : {&blow->reactionDown, &blow->reactionBlownAway, &blow->reactionLying, &blow->reactionFalling,
                         &blow->reactionCharging, &blow->reactionShooting})
        d.set(reaction, drawSpecialReaction(d));
    d.set(&blow->reactionSub, drawSpecialReaction(d));
    d.set(&blow->launchYaw, d.between(-90, 90));
    d.set(&blow->launchPitch, d.between(-90, 90));
    d.set(&blow->pushOnHit, d.between(0, 255));
}

// Draws one entry of the attack table. What all blows share comes first, then a throw gets its
// drains and is done, while another blow goes on to its reactions and guards and keeps the drains
// it had.
void drawBlow(ThemeDraw &d, BtlAtkRecord *blow, bool isThrow)
{
    // Left out of the mask, so these three bits are never drawn.
    constexpr u32 kUnused = 1 << 7 | 1 << 30 | 1u << 31;

    d.set(&blow->flags, drawFew(d, ~kUnused));
    // A throw may do up to 10000, more than three times the 3000 of another blow.
    d.set(&blow->damage, d.between(0, isThrow ? 10000 : 3000));
    d.set(&blow->kiGain, d.between(0, 10000));
    d.set(&blow->momentumGain, d.between(0, 30000));
    d.set(&blow->lungeSpeed, d.between(0, 255));
    d.set(&blow->hitFxKind, d.between(0, 10));
    d.set(&blow->hitSoundLevel, d.between(1, 14));
    d.set(&blow->voiceKind, d.between(0, 3));
    d.set(&blow->priority, d.between(0, 10));
    d.set(&blow->armourBreak, d.between(0, 5));
    for (u8 *shake : {&blow->shakePower, &blow->shakeTime, &blow->guardShakePower, &blow->guardShakeTime})
        d.set(shake, d.between(0, 20));
    if (isThrow) {
        d.set(&blow->healthDrain, d.between(0, 5000));
        d.set(&blow->kiDrain, d.between(0, kFullKi / 2));
        // Leaving here keeps the reactions and guard values that the throw had on the disc.
        return; // how it catches belongs to the throw's own motions
    }
    drawReactions(d, blow);
    drawGuards(d, blow);
}

// Thrown objects and bombs need a model in the fighter's effects.
void drawKiBlast(ThemeDraw &d, BtlKiBlastRecord *blast)
{
    // Only these four bits can be drawn; the last one has no name here.
    constexpr u32 kFlags =
        BtlKiBlastRecord::kUnguardable | BtlKiBlastRecord::kCannotBeTurned | BtlKiBlastRecord::kArmourHelps | 1 << 5;
    constexpr i8 kTypes[] = {BtlKiBlastRecord::kBall, BtlKiBlastRecord::kChargedBall, BtlKiBlastRecord::kDisc,
                             BtlKiBlastRecord::kNodeDisc};

    d.set(&blast->flags, drawFew(d, kFlags));
    // This works both ways: an object or bomb keeps its type, and since neither is in kTypes, no
    // other blast can turn into one and lack its model. The remaining values are drawn for all
    // types alike.
    if (blast->type != BtlKiBlastRecord::kObject && blast->type != BtlKiBlastRecord::kBomb)
        d.set(&blast->type, d.any(kTypes));
    d.set(&blast->variant, d.between(0, 6));
    d.set(&blast->damage, d.between(0, 5000));
    d.set(&blast->guardDamage, d.between(0, 1000));
    d.set(&blast->kiCost, d.between(0, 20000));
    d.set(&blast->speed, d.between(50.f, 1500.f));
    d.set(&blast->turnRate, d.between(0.f, 180.f));
    d.set(&blast->life, d.between(0.2f, 5.f));
    d.set(&blast->push, d.between(0.f, 200.f));
    d.set(&blast->guardPush, d.between(0.f, 100.f));
    d.set(&blast->react, d.any(kReactions));
    for (i8 *reaction : {&blast->reactDown, &blast->reactBlownAway, &blast->reactShooting})
        d.set(reaction, drawSpecialReaction(d));
    // The field is an integer that holds the bits of a float, so 1.0 has to be stored as
    // 0x3F800000. Plain conversion would store 1, which read back as a float is almost 0.
    d.set(&blast->sizeBits, std::bit_cast<u32>(d.between(0.3f, 3.f)));
    d.set(&blast->shots, d.between(0, 8));
    d.set(&blast->spread, d.between(0, 7));
}

// Draws what a skill does to whoever it hits. It has to run after drawSkill for the same slot,
// because it may replace the duration drawn there.
void drawSkillsHits(ThemeDraw &d, BtlSkillBlock *s, i32 i)
{
    d.set(&s->hitDirKind[i], d.between(0, 4));
    d.set(&s->react[i], d.any(kReactions));
    d.set(&s->reactDown[i], drawSpecialReaction(d));
    // The range includes kReactStun and ends just before kReactCaught, so it depends on the order
    // of the reactions' numbers.
    const auto stuns = [](i8 reaction) { return reaction >= kReactStun && reaction < kReactCaught; };
    // Either reaction is enough. If drawSkill gave 40 and the skill stuns, the duration is drawn
    // again between 1 and 5; without a stun the 40 stays.
    if (stuns(s->react[i]) || stuns(s->reactDown[i]))
        d.set(&s->duration[i], d.between(1.f, 5.f)); // or it comes again before he is free
    d.set(&s->extraHits[i], d.between(0, 10));
    d.set(&s->hitInterval[i], d.between(1, 15));
    d.set(&s->hitSound[i], d.between(0, 4));
    d.set(&s->hitPush[i], d.between(0.f, 300.f));
    d.set(&s->guardPush[i], d.between(0.f, 100.f));
    d.set(&s->guardDamage[i], d.between(0, 2000));
}

// Draws one slot of the skills. The block holds a list for each value rather than a record for
// each skill, so the same index must be used throughout.
void drawSkill(ThemeDraw &d, BtlSkillBlock *s, i32 i)
{
    constexpr i16 kIds[] = {1, 2, 3, 12, 23, 24, 38, 50, 51, 55, 65}; // with rules of their own, but for some
    // Bits that are 0 in this mask are never drawn, whatever they were before.
    constexpr u32 kFlags = 0x0F840F9F;

    d.set(&s->flags[i], drawFew(d, kFlags));
    d.set(&s->skillId[i], d.any(kIds));
    d.set(&s->sequence[i], d.between(BtlSkillBlock::kBasic, BtlSkillBlock::kInstant));
    d.set(&s->statKind[i], d.between(0, 4));
    d.set(&s->oppKind[i], d.between(0, 8));
    d.set(&s->skillPower[i], d.between(0, 200));
    // About half of the levels are 0, so that many skills change only some of the four; the others
    // may raise or lower them.
    for (i8 *level : {&s->attackLevel[i], &s->speedLevel[i], &s->defenceLevel[i], &s->techniqueLevel[i]})
        d.set(level, d.chance(50) ? 0 : d.between(-20, 20));
    // The least is 1, so no skill comes free of stocks.
    d.set(&s->blastCost[i], d.between(1, kMostStocks));
    d.set(&s->duration[i], d.between(0.f, 60.f));
    d.set(&s->healthPct[i], d.between(-50, 50));
    d.set(&s->kiChange[i], d.chance(50) ? 0 : d.between(-kFullKi, kFullKi));
    d.set(&s->momentumFloor[i], d.chance(70) ? 0 : d.between(0, kFullKi));
    d.set(&s->kiChargeBonus[i], d.chance(70) ? 0 : d.between(0, 60000));
}

// Draws what a technique sends out. The kind comes before the flags, as it decides which of them
// are allowed.
void drawShot(ThemeDraw &d, BtlSuperBlock *t, i32 i)
{
    constexpr u32 kWithModels = EftShotParam::kHasModel | EftShotParam::kHasRings;
    constexpr i32 kNone = -1, kPieces = 5, kRushShot = 9;

    const i32 kind = d.between(kNone, kRushShot);
    // Models and rings are ruled out for every kind. For kind 5 the mask loses kStays as well,
    // while kind 4, say, may still get it.
    const u32 unfit = kind == kPieces ? kWithModels | EftShotParam::kStays : kWithModels; // pieces are there to fly
    // kHits is added after the draw, since drawFew could leave it out and the technique would then
    // have no such flag.
    d.set(&t->moreFlags[i], drawFew(d, ~unfit) | BtlSuperBlock::kHits);
    d.set(&t->shotKind[i], kind);
    d.set(&t->shotTime[i], d.between(0.3f, 6.f));
    d.set(&t->shotSpeed[i], d.between(50.f, 1000.f));
    d.set(&t->shotTurnRate[i], d.between(0.f, 180.f));
    d.set(&t->sizeBits[i], std::bit_cast<u32>(d.between(0.3f, 4.f)));
    d.set(&t->shots[i], d.chance(50) ? 1 : d.between(2, 10)); // single ones can push against each other
    d.set(&t->hitsPerShot[i], d.between(0, 8));
    d.set(&t->hitShape[i], d.between(0, 1));
    d.set(&t->extraHits[i], d.between(0, 10));
    d.set(&t->hitInterval[i], d.between(1, 15));
    d.set(&t->beamPower[i], d.between(0.5f, 2.f));
    d.set(&t->hitScale[i], d.between(0.f, 1.f));
    d.set(&t->extraByte[i], d.between(0, 3));
}

// Draws the course of a technique. The values are independent, so a count of 2 may go with a last
// step of 5, and a cut may be given an end before its start.
void drawSequence(ThemeDraw &d, BtlSuperBlock *t, i32 i)
{
    d.set(&t->stepCount[i], d.between(0, 6));
    // Here -1 lies outside the steps, which count from 0, so 5 is the last of six.
    for (i8 *step : {&t->lastStep[i], &t->loadWaitStep[i], &t->effectStepLimit[i]})
        d.set(step, d.between(-1, 5));
    d.set(&t->finishCutStart[i], d.between(-1.f, 2.f));
    d.set(&t->finishCutEnd[i], d.between(-1.f, 4.f));
    d.set(&t->landingKind[i], d.between(0, 7));
    d.set(&t->rushSpeed[i], d.between(50.f, 400.f));
    d.set(&t->throwYaw[i], d.between(-180.f, 180.f));
    d.set(&t->throwPitch[i], d.between(-90.f, 90.f));
    d.set(&t->recoilDamage[i], d.chance(80) ? 0 : d.between(0, 3000));
    d.set(&t->drain[i], d.chance(80) ? 0 : d.between(0, 3000));
    // The outer list goes over the partners and the index picks the technique. Most get -1 for
    // nobody; the others are taken from the sample's fighters, the same ones whose packs
    // drawFighters changes.
    for (auto &partners : t->throwChara)
        d.set(&partners[i], d.chance(90) ? -1 : d.any(sampleFighters()).character);
}

// Draws one slot of the techniques: what happens on a hit or guard and what it costs here, then
// the shot and the sequence through two helpers that fill other lists at the same index.
void drawTechnique(ThemeDraw &d, BtlSuperBlock *t, i32 i)
{
    // Half of the draws use the catches, which blows do not get from kReactions. The rush sequence
    // fills 2 of those 5 places, so it makes up about a fifth of all results.
    const auto reaction = [&d] { return d.chance(50) ? d.any(kCatches) : d.any(kReactions); };

    d.set(&t->type[i], d.between(BtlSuperBlock::kBeam, BtlSuperBlock::kRushStrike));
    d.set(&t->flags[i], drawFew(d, ~0u));
    // Values from 0 to 2 can come from either branch, the higher ones only from the second.
    d.set(&t->hitDirKind[i], d.chance(50) ? d.between(0, 2) : d.between(0, 9)); // more beams than others
    d.set(&t->react[i], reaction());
    d.set(&t->reactWhenDown[i], reaction());
    // The alternatives are mostly 0, unlike the two main reactions, which are always drawn from
    // the lists.
    for (i8 *other : {&t->reactAlt[i], &t->reactAltWhenDown[i]})
        d.set(other, d.chance(70) ? i8{0} : reaction());
    d.set(&t->oppKind[i], d.between(0, 6));
    d.set(&t->guardKind[i], d.between(0, 6));
    d.set(&t->power[i], d.between(0, 200));
    d.set(&t->damage[i], d.between(0, 25000));
    d.set(&t->guardDamage[i], d.between(0, 5000));
    for (auto &sound : t->hitSound)
        d.set(&sound[i], d.between(0, 4));
    d.set(&t->kiCost[i], d.between(0, kFullKi));
    d.set(&t->push[i], d.between(0.f, 300.f));
    d.set(&t->guardPush[i], d.between(0.f, 100.f));
    d.set(&t->cooldown[i], d.between(0.f, 20.f));
    d.set(&t->chargeLimit[i], d.between(0.5f, 5.f));
    d.set(&t->chargeScale[i], d.between(1.f, 2.f));
    drawShot(d, t, i);
    drawSequence(d, t, i);
}

// Goes through the sample's fighters and redraws each one's pack in place: parameters, movement,
// blows, ki blasts, skills and techniques. Packs of other characters are left alone.
void drawFighters(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kCharacterPacks = 4150, kParameters = 2, kFirstThrow = 85, kLastThrow = 86;

    for (const Fighter &fighter : sampleFighters()) {
        // The file number follows from the character, so character 10 has its pack in file 4160.
        auto *pack = disc.record<BtlParamPack>(kCharacterPacks + fighter.character, kParameters);
        drawParameters(d, &pack->parameters);
        drawMoves(d, &pack->moves);
        // Blows are told apart by their place in the table alone: 85 and 86 are throws, both ends
        // included.
        for (i32 blow = 0; blow < BtlAtkRecord::kCount; blow++)
            drawBlow(d, &pack->attacks[blow], kFirstThrow <= blow && blow <= kLastThrow);
        for (BtlKiBlastRecord &blast : pack->kiBlasts)
            drawKiBlast(d, &blast);
        for (i32 skill = 0; skill < BtlSkillBlock::kSlots; skill++) {
            // This order matters, as drawSkillsHits shortens the duration of skills that stun.
            drawSkill(d, &pack->skills, skill);
            drawSkillsHits(d, &pack->skills, skill);
        }
        for (i32 technique = 0; technique < BtlSuperBlock::kSlots; technique++)
            drawTechnique(d, &pack->techniques, technique);
    }
}

// Nothing else here refers to drawFighters, so this object is what makes it available, under the
// name given.
const DiscTheme fighters("fighters", drawFighters);

} // namespace
