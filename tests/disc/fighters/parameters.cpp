#include "tests/disc/fighters/parameters.h"

#include "ai/data.h"
#include "battle/member.h"
#include "effects/aura/bolts.h"
#include "effects/shots/slot.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <iterator>

namespace {

constexpr i32 kKiBar = BtlGauge::kKiBar;
constexpr u8 kNobody = BtlParamBlock::kNobody;

// Who is quick strikes less hard.
struct Build {
    float speed, strength;
};
constexpr Build kBuilds[] = {{1, 1}, {1.1f, 0.9f}, {0.9f, 1.1f}};

// What becomes of a fighter: by transforming, or by fusing with a partner.
struct Form {
    i32 character;
    u8 transformed, staging;
    u8 fused, partner;
};
constexpr i32 kSailor = 0, kCaptain = 32;
constexpr Form kForms[] = {
    {kSailor, kCaptain, 0, kNobody, kNobody}, // the sailor becomes a captain, and the captain a sailor again
    {kCaptain, 0, 1, kNobody, kNobody},
    {37, 50, 4, kNobody, kNobody}, // the messenger dives
    {5, kNobody, 0, 73, 114},      // the cook and the baker make a miller
    {114, kNobody, 0, 73, 5},
};

template <class T>
T scaled(float value, float factor)
{
    return static_cast<T>(value * factor);
}

BtlParamBlock makeParameters(i32 character, const Build &build)
{
    BtlParamBlock parameters{};
    parameters.auraKind = static_cast<i8>(character % 3);
    parameters.traitBits = character == kCaptain ? kHasManyBolts : 0;
    parameters.stageRadius = 4.0_r;
    parameters.radius = 5.0_r;

    parameters.kiRegenLimit = parameters.kiRecoverTo = 2 * kKiBar;
    parameters.chargeRateGround = parameters.chargeRateAir = kKiBar;
    parameters.kiRegenRate = 3000;
    parameters.kiRecoverRate = 9000;
    parameters.blastGainRate = 30000;
    parameters.recoverKiCost = parameters.kiDrainRate = 10000;
    parameters.maxPowerChargeTime = 2.0_r;
    parameters.maxPowerTime = 20.0_r;
    parameters.switchGaugeTime = 20.0_r;

    parameters.hitReactScale = parameters.damageTakenScale = 1.0_r;
    parameters.stepCancel = parameters.backStepCancel = 0.6_r;
    parameters.poweredDashChain = parameters.poweredVanishChain = 1;
    parameters.chargeRateA = Real(build.speed);
    parameters.chargeRateB = 2.0_r;
    parameters.blastStock = 5;
    parameters.chargedBlastStock = 2;
    for (u8 i = 0; i < std::size(parameters.rushOption); i++)
        parameters.rushOption[i] = i;

    std::ranges::fill(parameters.transformTarget, kNobody);
    std::ranges::fill(parameters.fusionTarget, kNobody);
    for (auto &partners : parameters.fusionPartner)
        std::ranges::fill(partners, kNobody);
    for (const Form &form : kForms) {
        if (form.character != character)
            continue;
        parameters.transformTarget[0] = form.transformed;
        parameters.transformCost[0] = 3;
        parameters.transformMotion[0] = form.staging;
        parameters.transformKind[0] = 1;
        parameters.fusionTarget[0] = form.fused;
        parameters.fusionPartner[0][0] = form.partner;
        parameters.fusionCost[0] = 1;
        parameters.fusionKind[0] = 1;
    }
    return parameters;
}

BtlMoveParams makeMoves(const Build &build)
{
    constexpr float kSpeeds[] = {45, 30, 25, 20, 140, 100, 180, 200, 60, 120, 120, 90, 90, 60, 0, 0, 60, 60, 150, 150};
    BtlMoveParams moves{};
    std::ranges::transform(kSpeeds, moves.speed, [&build](float speed) { return Real(speed * build.speed); });
    std::ranges::fill(moves.accel, 60.0_r);
    moves.liftAngle = 45.0_r;
    moves.jumpHeight[0] = 5.0_r;
    moves.jumpHeight[1] = 8.0_r;
    moves.turnRate[0] = 360.0_r;
    moves.turnRate[1] = moves.turnRate[2] = 180.0_r;
    std::ranges::fill(moves.turnAccel, 90.0_r);
    std::ranges::fill(moves.turnMax, 45.0_r);
    return moves;
}

enum Reaction : i8 { kStaggers = 3, kIsLaunched = 10, kIsBlownAway = 17, kIsCaught = 20, kIsCaughtB = 22 };

BtlAtkRecord makeBlow(const Build &build)
{
    BtlAtkRecord blow{};
    blow.damage = scaled<u16>(800, build.strength);
    blow.guardDamage = 80;
    blow.kiGain = blow.momentumGain = 1000;
    blow.pushOnHit = blow.pushOnGuard = 30;
    blow.lungeSpeed = 60;
    blow.reaction = kStaggers;
    blow.hitFxKind = blow.hitSoundLevel = 1;
    return blow;
}

void setAttacks(BtlAtkRecord (&attacks)[BtlAtkRecord::kCount], const Build &build)
{
    constexpr i32 kFifthRush = 5, kLastRush = 10, kThrow = 85, kThrowB = 86;
    constexpr i32 kSmashes = 19, kSmashesOfALevel = 5, kPerfectSmashes = 103; // three levels of charge
    constexpr Reaction kSmashReactions[] = {kIsLaunched, kIsLaunched, kIsBlownAway};

    std::ranges::fill(attacks, makeBlow(build));
    attacks[kFifthRush].reaction = kIsLaunched;
    attacks[kLastRush].reaction = kIsBlownAway;
    for (i32 i = 0; i < 3 * kSmashesOfALevel; i++) {
        const i32 level = i / kSmashesOfALevel;
        BtlAtkRecord &smash = attacks[kSmashes + i];
        smash.damage = scaled<u16>(static_cast<float>(1000 + 500 * level), build.strength);
        smash.reaction = kSmashReactions[level];
        smash.lungeSpeed = 100;
    }

    for (i32 i = 0; i < kSmashesOfALevel; i++) { // let go in the moment of the full charge
        attacks[kPerfectSmashes + i].damage = scaled<u16>(2500, build.strength);
        attacks[kPerfectSmashes + i].reaction = kIsBlownAway;
        attacks[kPerfectSmashes + i].lungeSpeed = 100;
    }

    for (const i32 attack : {kThrow, kThrowB}) {
        BtlAtkRecord &thrown = attacks[attack];
        thrown.flags = BtlAtkRecord::kHitsAllAround;
        thrown.damage = scaled<u16>(8000, build.strength);
        thrown.reaction = attack == kThrow ? kIsCaught : kIsCaughtB;
        thrown.reactionSub = kIsBlownAway;
        thrown.guardKindA = thrown.guardKindB = thrown.guardKindC = thrown.guardKindE = BtlAtkRecord::kUnguardable;
    }
}

BtlKiBlastRecord makeKiBlast(i32 kind, const Build &build)
{
    const i32 charge = kind == kKiBlastVolley ? 0 : kind % 4; // 1 to 3 for those that were charged
    BtlKiBlastRecord blast{};
    blast.type = charge ? BtlKiBlastRecord::kChargedBall : BtlKiBlastRecord::kBall;
    blast.damage = scaled<i32>(static_cast<float>(1000 + 500 * charge), build.strength);
    blast.guardDamage = 200;
    blast.kiCost = 2000 + 1000 * charge;
    blast.speed = 600.0_r;
    blast.turnRate = 30.0_r;
    blast.life = 2.0_r;
    blast.push = 20.0_r;
    blast.react = kStaggers;
    blast.sizeBits = std::bit_cast<u32>(1.0f);
    blast.shots = 1;
    blast.spread = 1; // straight
    return blast;
}

// The first one is a beam, the second a dash into a rush, and the ultimate a heavy ball.
BtlSuperBlock makeTechniques(const Build &build)
{
    constexpr i32 kRush = 1, kUltimate = 2;
    constexpr float kDamage[] = {10000, 10000, 16000};
    constexpr i32 kBars[] = {2, 2, 3};
    BtlSuperBlock techniques{};
    for (i32 i = 0; i < BtlSuperBlock::kSlots; i++) {
        techniques.flagsA[i] = BtlSuperBlock::kHits;
        techniques.flags[i] = BtlSuperBlock::kNoPitch;
        techniques.id[i] = 1;
        techniques.power[i] = 100;
        techniques.damage[i] = scaled<i32>(kDamage[i], build.strength);
        techniques.guardDamage[i] = 2000;
        techniques.kiCost[i] = kBars[i] * kKiBar;
        techniques.cooldown[i] = techniques.chargeScale[i] = 1.0_r;
        techniques.react[i] = kIsBlownAway;
        techniques.oppKind[i] = 3;

        techniques.shotTime[i] = 2.0_r;
        techniques.shotSpeed[i] = 300.0_r;
        techniques.sizeBits[i] = std::bit_cast<u32>(i == kUltimate ? 1.5f : 1.0f);
        techniques.beamPower[i] = techniques.stageImpactScale[i] = techniques.fighterImpactScale[i] = 1.0_r;
        techniques.hitScale[i] = 0.1_r;
        techniques.shots[i] = techniques.hitsPerShot[i] = 1;
        techniques.hitShape[i] = 1; // along the whole beam
        techniques.extraHits[i] = 5;
        techniques.hitInterval[i] = 3;

        techniques.stepCount[i] = 1;
        techniques.lastStep[i] = techniques.loadWaitStep[i] = techniques.effectStepLimit[i] = -1;
        techniques.finishCutStart[i] = techniques.finishCutEnd[i] = -1.0_r;
        for (auto &partners : techniques.throwChara)
            partners[i] = -1;
    }
    techniques.hitShape[kUltimate] = 0; // only where it is
    techniques.type[kRush] = BtlSuperBlock::kStraightDash;
    techniques.react[kRush] = BtlSuperBlock::kThrowReaction;
    techniques.rushSpeed[kRush] = Real(300 * build.speed);
    return techniques;
}

void setSpecialShots(BtlSuperBlock *techniques, i32 character)
{
    for (i32 i = 0; i < BtlSuperBlock::kSlots; i++) {
        const SpecialShot *shot = findSpecialShot(character, i);
        if (!shot)
            continue;
        techniques->shotKind[i] = shot->kind;
        techniques->hitsPerShot[i] = shot->balls;
        techniques->shots[i] = shot->kind == SpecialShot::kVolley ? shot->balls : i8{1};
        techniques->hitShape[i] = shot->kind == SpecialShot::kSweep;
        techniques->shotTurnRate[i] = 120.0_r;
        if (shot->balls > 1)
            techniques->extraHits[i] = 0;
        if (shot->kind == SpecialShot::kSweep)
            techniques->shotTime[i] = 0.8_r; // a sixth of a turn
    }
}

BtlSkillBlock makeSkills()
{
    constexpr i32 kHeal = 0, kPowerUp = 1;
    BtlSkillBlock skills{};
    skills.skillId[kHeal] = 2;
    skills.blastCost[kHeal] = 1;
    skills.healthPct[kHeal] = 25;
    skills.skillId[kPowerUp] = 3;
    skills.blastCost[kPowerUp] = 2;
    skills.flags[kPowerUp] = BtlSkillBlock::kMaxPower;
    return skills;
}

// The better the computer plays, the more often it guards in time. It likes to end a rush with a smash.
void setComputer(u8 (&block)[512])
{
    constexpr i32 kBlow = 12, kSmashes = 4; // an option after each blow
    constexpr i32 kOptions[] = {BtlAiFighterParam::kRushOptions, BtlAiFighterParam::kAirRushOptions,
                                BtlAiFighterParam::kOptionsAgainstGuard, BtlAiFighterParam::kOptionsAgainstAttack};

    BtlAiFighterParam computer{};
    computer.rates[0][BtlAiFighterParam::kRates] = 5;
    computer.rates[1][BtlAiFighterParam::kRates] = 85;
    for (auto &rates : computer.rates) {
        for (const i32 options : kOptions) {
            rates[options + 2 * kBlow + kSmashes] = 40;
            rates[options + 3 * kBlow + kSmashes] = 80;
        }
    }
    std::memcpy(block, &computer, sizeof computer);
}

} // namespace

const SpecialShot *findSpecialShot(i32 character, i32 technique)
{
    static constexpr SpecialShot kShots[] = {
        {5, 2, SpecialShot::kVolley, 6}, {10, 2, SpecialShot::kSweep, 1},  {23, 2, SpecialShot::kDiscs, 1},
        {25, 2, SpecialShot::kCage, 8},  {30, 2, SpecialShot::kOnBody, 1}, {37, 1, SpecialShot::kRush, 1},
    };

    const SpecialShot *shot = std::ranges::find_if(
        kShots, [=](const SpecialShot &s) { return s.character == character && s.technique == technique; });
    return shot == std::end(kShots) ? nullptr : shot;
}

BtlParamPack makeFighterParameters(i32 character)
{
    const Build &build = kBuilds[character % std::size(kBuilds)];
    BtlParamPack pack{};
    pack.parameters = makeParameters(character, build);
    pack.moves = makeMoves(build);
    setAttacks(pack.attacks, build);
    for (i32 kind = 0; kind < BtlKiBlastRecord::kCount; kind++)
        pack.kiBlasts[kind] = makeKiBlast(kind, build);
    pack.techniques = makeTechniques(build);
    setSpecialShots(&pack.techniques, character);
    if (character == kSailor || character == kCaptain)
        pack.techniques.flagsA[0] |= EftShotParam::kChangesStage; // it blows the weak to the next one
    pack.skills = makeSkills();
    setComputer(pack.computer);
    return pack;
}
