// What a slot's shots are like, out of the fighter's records of skills and techniques.
#include "actions/skills.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "effects/shots/manager.h"

#include <algorithm>
#include <iterator>

// Cuts off the fraction: 1.99 seconds make 59.7 and give 59 frames, and less than a thirtieth of a
// second gives 0.
i32 EftShot_GetFrames(Real seconds)
{
    return static_cast<i32>(seconds * 30.0_r);
}

static constexpr Real kHitScale = 0.1_r, kLastScale = 1.0_r;

// Fills the parameters of a slot without a pack, though EftShot_Request doesn't fire such a slot.
// The 120 frames are four seconds.
static EftShotParam makeEmpty()
{
    constexpr i16 kEventFrames[] = {0, 10, 20, -1, -1, -1};

    EftShotParam shot{};
    shot.power = 100;
    shot.kind = EftShotParam::kTechnique;
    shot.pieces = 1;
    std::ranges::fill(shot.nodes, 3);
    shot.extraByte = 255;
    std::ranges::copy(kEventFrames, shot.eventFrames);
    shot.shotTime = 120;
    shot.size = shot.fighterImpactScale = shot.stageImpactScale = 1.0_r;
    shot.speed = 40.0_r;
    shot.shots = 1;
    std::ranges::fill(shot.streaks, 255);
    shot.hitScale = kHitScale;
    shot.lastScale = kLastScale;
    return shot;
}

// Skills and techniques have the same fields under the same names, in records of their own.
template <class Block>
static EftShotParam takeCommon(const Block &block, i32 i)
{
    // Starts from zeros. What isn't set here, such as kind, power, technique and the event frames,
    // is left to takeSkill and takeTechnique.
    EftShotParam shot{};
    shot.attackKind = static_cast<u8>(block.hitDirKind[i]);
    shot.hitShape = static_cast<u8>(block.hitShape[i]);
    // The names cross over: the record's shots become pieces, and its hitsPerShot become shots
    // further down.
    shot.pieces = static_cast<u8>(block.shots[i]);
    shot.extraHits = block.extraHits[i];
    shot.hitInterval = block.hitInterval[i];
    shot.shotKind = block.shotKind[i];
    for (u32 event = 0; event < std::size(shot.nodes); event++)
        shot.nodes[event] = static_cast<u8>(block.eventNodes[event][i]);
    // Time, speed and turn rate are only first values, since EftShot_Request overwrites the three
    // with each shot it starts. The size stays as it is read here.
    shot.shotTime = EftShot_GetFrames(Real(block.shotTime[i]));
    // The record holds the number's bit pattern in an integer; converting that integer by value
    // would give another size.
    shot.size = Real::fromBits(static_cast<u32>(block.sizeBits[i]));
    shot.speed = block.shotSpeed[i];
    shot.turnRate = block.shotTurnRate[i];
    shot.flags = block.moreFlags[i];
    shot.fighterImpact = block.fighterImpact[i];
    shot.stageImpact = block.stageImpact[i];
    shot.shots = block.hitsPerShot[i];
    shot.blurStart = block.blurStart[i];
    shot.blurStop = block.blurStop[i];
    return shot;
}

// Impact scales, streaks and hit scales are the same for each skill and don't come from the
// record. The fields blastLife, step and streakAngles stay zero.
static EftShotParam takeSkill(const BtlSkillBlock &skills, i32 i)
{
    EftShotParam shot = takeCommon(skills, i);
    shot.technique = skills.skillId[i];
    shot.power = skills.skillPower[i];
    shot.kind = EftShotParam::kSkill;
    shot.hitKind = static_cast<u8>(skills.hitsKind[i]);
    shot.extraByte = 255;
    for (u32 event = 0; event < std::size(shot.eventFrames); event++)
        shot.eventFrames[event] = skills.eventFrames[event][i];
    shot.fighterImpactScale = shot.stageImpactScale = 1.0_r;
    std::ranges::fill(shot.streaks, 255);
    shot.hitScale = kHitScale;
    shot.lastScale = kLastScale;
    return shot;
}

static EftShotParam takeTechnique(const BtlSuperBlock &techniques, i32 i)
{
    EftShotParam shot = takeCommon(techniques, i);
    shot.technique = techniques.id[i];
    shot.power = techniques.power[i];
    shot.kind = EftShotParam::kTechnique;
    // The names are shifted here, too: the record's extraByte goes to hitKind, and its effectByte
    // to extraByte.
    shot.hitKind = static_cast<u8>(techniques.extraByte[i]);
    shot.extraByte = static_cast<u8>(techniques.effectByte[i]);
    std::ranges::fill(shot.eventFrames, -1);
    shot.blastLife = techniques.shotFrames[i];
    shot.step = techniques.shotStep[i];
    shot.fighterImpactScale = techniques.fighterImpactScale[i];
    shot.stageImpactScale = techniques.stageImpactScale[i];
    for (u32 step = 0; step < std::size(shot.streaks); step++) {
        shot.streaks[step] = static_cast<u8>(techniques.streaks[step][i]);
        shot.streakAngles[step] = techniques.streakAngles[step][i];
    }
    shot.streakParam = techniques.streakParam[i];
    shot.hitScale = techniques.hitScale[i];
    shot.lastScale = techniques.beamPower[i];
    return shot;
}

// A skill's slot is its index in the record, while techniques count from kFirstSlot: were that 2,
// slot 3 would read technique 1.
void EftShot_BuildParam(i32 fighter, i32 slot, EftShotParam *out, i32 isEmpty)
{
    if (isEmpty) {
        *out = makeEmpty();
    } else if (slot < BtlSuperBlock::kFirstSlot) {
        *out = takeSkill(*BtlCharApi_GetPlayerSkillData(fighter), slot);
    } else {
        *out = takeTechnique(*BtlCharApi_GetPlayerSuperData(fighter), slot - BtlSuperBlock::kFirstSlot);
        // The ultimate is read like the other techniques, and its kind must be changed afterwards
        // because takeTechnique sets kTechnique. The lead time in the manager depends on it.
        if (slot == BtlSuperBlock::kUltimate)
            out->kind = EftShotParam::kUltimate;
    }
}
