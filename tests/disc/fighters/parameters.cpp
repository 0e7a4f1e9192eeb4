/*
 * Makes up all the battle numbers of a fighter from his character number alone. Its remainder
 * picks one of three builds, whose speed and strength scale his moves and the damage of his blows,
 * ki blasts and techniques. Tables are mostly filled with a plain entry first and then overwritten
 * where something differs, so later steps win and their order matters. makeFighterParameters runs
 * the helpers in turn: special shots change techniques that must be there already, and the
 * computer's choices depend on the feats settled before.
 */
#include "tests/disc/fighters/parameters.h"

#include "ai/data.h"
#include "battle/hits/reactions.h"
#include "battle/member.h"
#include "effects/shots/slot.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <iterator>

namespace {

constexpr i32 kKiBar = BtlGauge::kKiBar;
constexpr u8 kNobody = BtlParamBlock::kNobody;

using enum BtlParamBlock::Flag;
using enum BtlParamBlock::Feat;
using enum BtlParamBlock::PoweredFeat;

// Who is quick strikes less hard.
struct Build {
    float speed, strength;
    u32 feats, poweredFeats;
    u8 lastFinisher; // after the fourth blow of a rush
    u8 chains[2];    // out of a counter stance
    u32 flags = 0;
};
// Added to the feats of each build in makeParameters, so the builds list only what sets them
// apart.
constexpr u32 kEverybody = kFeatStepIn | kFeatFireMoving | kFeatMashRecovery;
constexpr Build kBuilds[] = {
    {1,
     1,
     kFeatVanish | kFeatDeflect | kFeatFinishUp | kFeatFinishDown | kFeatFollowUpwards,
     kPoweredFullSmash,
     3,
     {0, 1}},
    {1.1f, 0.9f, kFeatVanish | kFeatSway | kFeatFinishUp | kFeatVanishingSmash, kPoweredVanishDash, 5, {1, 2}, kSlams},
    {0.9f, 1.1f, kFeatGrab | kFeatFinishDown | kFeatStrikeDashing | kFeatDeflect, kPoweredFullSmash, 4, {3, 4}},
};

// What becomes of a fighter: by transforming, or by fusing with a partner.
struct Form {
    i32 character;
    u8 transformed, staging;
    u8 fused, partner;
};
constexpr i32 kSailor = 0, kCaptain = 32;
// Found by the character who starts it, so a fusion stands here twice, once from each partner's
// side, with the same outcome. kNobody marks the way that isn't open to him.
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
    // Cuts the fraction off. The result has to fit T: the hardest blow, 8000 at strength 1.1,
    // makes 8800 and still fits a u16.
    return static_cast<T>(value * factor);
}

BtlParamBlock makeParameters(i32 character, const Build &build)
{
    BtlParamBlock parameters{};
    parameters.auraKind = static_cast<i8>(character % 3);
    if (character == kCaptain)
        parameters.traitBits = BtlParamBlock::kHasManyBolts;
    parameters.stageRadius = 4.0_r;
    parameters.radius = 5.0_r;

    parameters.kiRegenLimit = parameters.kiRecoverTo = 2 * kKiBar;
    parameters.chargeRate = parameters.waterChargeRate = kKiBar;
    parameters.kiRegenRate = 3000;
    parameters.kiRecoverRate = 9000;
    parameters.blastGainRate = BtlGauge::kBlastStock / 8;
    parameters.recoverKiCost = parameters.kiDrainRate = 10000;
    parameters.maxPowerChargeTime = 2.0_r;
    parameters.maxPowerTime = 20.0_r;
    parameters.switchGaugeTime = 20.0_r;

    parameters.hitReactScale = parameters.damageTakenScale = 1.0_r;
    parameters.stepCancel = parameters.backStepCancel = 0.6_r;
    parameters.poweredDashChain = parameters.poweredVanishChain = 1;
    parameters.smashChargeRate = Real(build.speed);
    parameters.topSmashChargeRate = 2.0_r;
    parameters.blastStock = 5;
    parameters.chargedBlastStock = 2;
    parameters.flags = build.flags;
    parameters.feats = kEverybody | build.feats;
    parameters.poweredFeats = build.poweredFeats;
    // The first three are the same for all builds. The copy doesn't look at the size of its
    // target, which needs room for four.
    std::ranges::copy(std::initializer_list<u8>{0, 1, 2, build.lastFinisher}, parameters.rushOption);
    std::ranges::copy(build.chains, parameters.chainOption);

    // A zero would mean the sailor, who is character 0, so empty places must be filled with
    // kNobody before the forms are entered.
    std::ranges::fill(parameters.transformTarget, kNobody);
    std::ranges::fill(parameters.fusionTarget, kNobody);
    for (auto &partners : parameters.fusionPartner)
        std::ranges::fill(partners, kNobody);
    for (const Form &form : kForms) {
        if (form.character != character)
            continue;
        // For a row that only fuses, such as the cook's, the target written here is kNobody again,
        // and the cost and motion beside it belong to no transformation.
        parameters.transformTarget[0] = form.transformed;
        parameters.transformCost[0] = 3;
        parameters.transformMotion[0] = form.staging;
        parameters.transformKind[0] = 1;
        // Both slots offer the same fusion with the same partner and differ only in their kind, 2
        // for the first and 1 for the other. The slot between them keeps kNobody.
        for (const i32 slot : {0, 2}) {
            parameters.fusionTarget[slot] = form.fused;
            parameters.fusionPartner[slot][0] = form.partner;
            parameters.fusionExtra[slot] = form.partner; // the model that dances with him
            parameters.fusionCost[slot] = 1;
            parameters.fusionKind[slot] = slot ? 1 : 2;
        }
    }
    return parameters;
}

BtlMoveParams makeMoves(const Build &build)
{
    // These go into moves.speed by position, so an entry put in between shifts all behind it. The
    // first, 45, becomes 49.5 for the quick build and 40.5 for the heavy one.
    constexpr float kSpeeds[] = {45, 30, 25, 20, 140, 100, 180, 200, 60, 120, 120, 90, 90, 60, 0, 0, 60, 60, 150, 150};
    constexpr i32 kKiCosts[] = {kKiBar, kKiBar, kKiBar / 2, kKiBar}; // of fast dashes, a second
    BtlMoveParams moves{};
    std::ranges::copy(kKiCosts, moves.kiCost);
    // Only speeds depend on the build. Acceleration, jumps and turning are alike for everybody.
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

// Who guards in time isn't there any more, and strikes back.
constexpr u32 kIsCountered = BtlAtkRecord::kCanBeDodged | 1 << 20;

// The plain blow that setAttacks puts into every record first. Whatever a special attack doesn't
// set, such as its guard damage or ki gain, comes from here.
BtlAtkRecord makeBlow(const Build &build)
{
    BtlAtkRecord blow{};
    blow.damage = scaled<u16>(800, build.strength);
    blow.guardDamage = 80;
    blow.kiGain = blow.momentumGain = 1000;
    blow.pushOnHit = blow.pushOnGuard = 30;
    blow.lungeSpeed = 60;
    blow.reaction = kReactStagger;
    blow.reactionLying = kReactHitGround; // when he lies already
    blow.hitFxKind = blow.hitSoundLevel = 1;
    return blow;
}

// A run of records that are alike: first 34 and count 6 mean 34 to 39. The damage is that before
// the build's strength.
struct Strike {
    i32 first, count;
    float damage;
    i8 reaction;
    u32 flags = 0;
};
// The numbered runs meet neither each other nor those of kSmashes. Keep it so, since smashes are
// set later and would overwrite a strike.
constexpr Strike kStrikes[] = {
    {5, 1, 800, kReactLaunch},                              // the fifth blow of a rush, and
    {10, 1, 800, kReactBlowAway},                           // the last one
    {11, 3, 1200, kReactCrumple, BtlAtkRecord::kSkipsRush}, // finishers; after this one a rush goes on
    {18, 1, 1200, kReactBlowAway},
    {34, 6, 1500, kReactBlowAway}, // a kick out of a dash, and
    {40, 6, 1500, kReactLaunch},   // one that lifts
    {46, 3, 1500, kReactKnockBack},
    {49, 3, 1800, kReactBlowAway},
    {72, 3, 1200, kReactLaunch},
    {75, 3, 1200, kReactBounce},
    {82, 1, 1200, kReactBlowAway},
    {89, 6, 1500, kReactKnockBack},
    {102, 1, 500, kReactBlowAway},  // whoever is near when he bursts with ki
    {128, 1, 1500, kReactBlowAway}, // the last blows of a burst, by its charge
    {131, 1, 2000, kReactBlowAway},
    {134, 1, 2500, kReactBlowAway},
    {kEvasionAttacks, 4, 1000, kReactKnockBack, kIsCountered},
    {kLaunchingAttack, 1, 1500, kReactBlowAway},
};

// Smashes to the left, to the right, up, down and ahead. A light one doesn't send him far.
constexpr struct {
    // The place in this table is also the offset within a group of smashes: 19 + 2 = 21 is the
    // light one upwards. Changing the order would turn the smashes round.
    i8 yaw, pitch; // degrees
    BtlReaction light;
} kDirections[] = {{-45, 0, kReactKnockBack},
                   {45, 0, kReactKnockBack},
                   {0, 60, kReactLaunch},
                   {0, -45, kReactBounce},
                   {0, 0, kReactKnockBack}};

constexpr struct {
    i32 first;
    float damage;
    bool isLight;
} kSmashes[] = {
    {19, 1000, true},   {24, 1500, true},  {29, 2000, false}, // by their charge
    {52, 1000, true},   {57, 1500, false}, {62, 1500, false}, // out of a dash, plain, charged and chained
    {103, 2500, false},                                       // let go in the moment of the full charge
};

// Turns a plain blow into a smash and leaves its other fields alone, so the record must have been
// filled by makeBlow before.
void setSmash(BtlAtkRecord *smash, i32 direction, float damage, bool isLight, const Build &build)
{
    const auto &[yaw, pitch, light] = kDirections[direction];
    smash->flags = BtlAtkRecord::kLaunches | kIsCountered;
    smash->damage = scaled<u16>(damage, build.strength);
    // Light ones react by their direction. The others blow him away wherever they point, and only
    // yaw and pitch tell them apart.
    smash->reaction = isLight ? light : kReactBlowAway;
    smash->launchYaw = yaw;
    smash->launchPitch = pitch;
    smash->lungeSpeed = 100;
    smash->shakePower = 3;
    smash->shakeTime = 2;
}

void setAttacks(BtlAtkRecord (&attacks)[BtlAtkRecord::kCount], const Build &build)
{
    constexpr i32 kThrow = 85, kStandingThrow = 86;
    constexpr i32 kVanishingSmashes = 67;

    // Has to come first, as it covers the whole table.
    std::ranges::fill(attacks, makeBlow(build));
    for (const Strike &strike : kStrikes) {
        for (i32 i = 0; i < strike.count; i++) {
            BtlAtkRecord &attack = attacks[strike.first + i];
            attack.flags = strike.flags | BtlAtkRecord::kLaunches;
            attack.damage = scaled<u16>(strike.damage, build.strength);
            attack.reaction = strike.reaction;
        }
    }
    for (const auto &[first, damage, isLight] : kSmashes) {
        for (i32 i = 0; i < std::ssize(kDirections); i++)
            setSmash(&attacks[first + i], i, damage, isLight, build);
    }
    // 55 is 52 + 3, the smash downwards out of a dash. It takes over the whole record of 56, the
    // one ahead, so this must wait until the loop above has set both.
    for (const i32 down : {55, 60, 65}) // also a plain strike on the way
        attacks[down] = attacks[down + 1];
    // Only the first four directions, 67 to 70: there is none straight ahead.
    for (i32 i = 0; i < 4; i++)
        setSmash(&attacks[kVanishingSmashes + i], i, 1500, false, build);

    for (const i32 attack : {kThrow, kStandingThrow}) {
        BtlAtkRecord &thrown = attacks[attack];
        // Replaces the flags, so a throw has neither kLaunches nor the bits of kIsCountered.
        thrown.flags = BtlAtkRecord::kHitsAllAround;
        thrown.damage = scaled<u16>(8000, build.strength);
        thrown.reaction = attack == kThrow ? kReactThrow : kReactStandingThrow;
        thrown.reactionLying = kReactNone; // nobody lifts who lies
        thrown.reactionSub = kReactBlowAway;
        thrown.guardKindLevel = thrown.guardKindUpwards = thrown.guardKindDownwards = thrown.guardKindCounter =
            BtlAtkRecord::kUnguardable;
    }
    attacks[kStandingThrow].kiDrain = kKiBar;
}

BtlKiBlastRecord makeKiBlast(i32 kind, const Build &build, bool hasBombs)
{
    // The volley counts as uncharged whatever its number is, and so does each multiple of four.
    const i32 charge = kind == kKiBlastVolley ? 0 : kind % 4; // 1 to 3 for those that were charged
    BtlKiBlastRecord blast{};
    const BtlKiBlastRecord::Type charged = hasBombs ? BtlKiBlastRecord::kBomb : BtlKiBlastRecord::kChargedBall;
    // Who throws bombs does so only with a charge. His quick ones stay ordinary balls.
    blast.type = charge ? charged : BtlKiBlastRecord::kBall;
    // A charge of 2 does 2000 damage before strength is applied, and costs 4000 ki below.
    blast.damage = scaled<i32>(static_cast<float>(1000 + 500 * charge), build.strength);
    blast.guardDamage = 200;
    blast.kiCost = 2000 + 1000 * charge;
    blast.speed = 600.0_r;
    blast.turnRate = 30.0_r;
    blast.life = 2.0_r;
    blast.push = 20.0_r;
    blast.react = kReactStagger;
    // The field holds the bits of a float. A plain conversion would store the number 1, which read
    // as a float is next to nothing.
    blast.sizeBits = std::bit_cast<u32>(1.0f);
    blast.shots = 1;
    blast.spread = 1; // straight
    return blast;
}

// The first one is a beam, the second a dash into a rush, and the ultimate a heavy ball.
BtlSuperBlock makeTechniques(const Build &build)
{
    constexpr i32 kRush = 1, kUltimate = 2;
    constexpr i8 kTumbles = 2;
    // This and kBars are read by slot, so they need an entry for each of kSlots.
    constexpr float kDamage[] = {10000, 10000, 16000};
    constexpr i32 kBars[] = {2, 2, 3};
    BtlSuperBlock techniques{};
    for (i32 i = 0; i < BtlSuperBlock::kSlots; i++) {
        techniques.moreFlags[i] = BtlSuperBlock::kHits;
        techniques.flags[i] = BtlSuperBlock::kNoPitch;
        techniques.id[i] = 1;
        techniques.power[i] = 100;
        techniques.damage[i] = scaled<i32>(kDamage[i], build.strength);
        techniques.guardDamage[i] = 2000;
        techniques.kiCost[i] = kBars[i] * kKiBar;
        techniques.cooldown[i] = techniques.chargeScale[i] = 1.0_r;
        techniques.react[i] = kReactBlowAway;
        techniques.oppKind[i] = 3;

        techniques.shotTime[i] = 2.0_r;
        techniques.shotSpeed[i] = 300.0_r;
        techniques.sizeBits[i] = std::bit_cast<u32>(i == kUltimate ? 1.5f : 1.0f);
        techniques.beamPower[i] = techniques.stageImpactScale[i] = techniques.fighterImpactScale[i] = 1.0_r;
        techniques.hitScale[i] = 0.1_r;
        techniques.shots[i] = techniques.hitsPerShot[i] = 1;
        techniques.hitShape[i] = 1; // along the whole beam
        // Meant to last only for some: makeFighterParameters clears it in slot 0 of everybody but
        // 39, and setSpecialShots for sweeps and for shots of several balls.
        techniques.extraHits[i] = 5;
        techniques.hitInterval[i] = 3;

        techniques.stepCount[i] = 1;
        techniques.lastStep[i] = techniques.loadWaitStep[i] = techniques.effectStepLimit[i] = -1;
        techniques.finishCutStart[i] = techniques.finishCutEnd[i] = -1.0_r;
        for (auto &partners : techniques.throwChara)
            partners[i] = -1;
    }
    // What sets the ultimate and the rush apart has to follow the loop, which writes the same
    // fields for every slot.
    techniques.hitShape[kUltimate] = 0; // only where it is
    techniques.type[kRush] = BtlSuperBlock::kStraightDash;
    techniques.react[kRush] = kReactRushSequence;
    techniques.stepCount[kRush] = 2; // blows in plenty, and a last one
    techniques.landingKind[kRush] = kTumbles;
    // The one place where speed counts for techniques: 330 for the quick build, 270 for the heavy
    // one.
    techniques.rushSpeed[kRush] = Real(300 * build.speed);
    return techniques;
}

void setSpecialShots(BtlSuperBlock *techniques, i32 character)
{
    for (i32 i = 0; i < BtlSuperBlock::kSlots; i++) {
        const SpecialShot *shot = findSpecialShot(character, i);
        // Without a special shot the technique stays as makeTechniques left it.
        if (!shot)
            continue;
        techniques->shotKind[i] = shot->kind;
        techniques->hitsPerShot[i] = shot->balls;
        // 1 for a sweep, which hits along its whole length, and 0 for the rest, which hit only
        // where they are.
        techniques->hitShape[i] = shot->kind == SpecialShot::kSweep;
        techniques->shotTurnRate[i] = 120.0_r;
        if (shot->balls > 1) {
            // Added with |= because kHits is in the same field already and must stay.
            techniques->moreFlags[i] |= EftShotParam::kNoStruggle;
            techniques->extraHits[i] = 0;
        }
        if (shot->kind == SpecialShot::kSweep) {
            techniques->moreFlags[i] |= EftShotParam::kGoesOn;
            techniques->extraHits[i] = 0;
            techniques->shotTime[i] = 0.8_r; // a sixth of a turn
        }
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

// The better the computer plays, the more often it guards in time. It likes to end a rush, with what he knows.
void setComputer(u8 (&block)[512], u32 feats)
{
    constexpr i32 kBlow = 12; // an option after each blow of a rush
    // The numbers are places in a row of twelve, so the gaps at 3 and 5 have to stay.
    enum Option : i32 { kFinish, kFinishUp, kFinishDown, kSmash = 4, kLeave = 6, kThrow };
    // The longer the rush, the likelier its end: with all the feats the chances add up to 30
    // percent after the first blow, 55 after the second and 85 after the third.
    constexpr struct {
        i32 blow;
        Option option;
        i8 percent;
        u32 feat; // that it needs, if any
    } kEndings[] = {
        {1, kFinish, 10, 0},
        {1, kFinishUp, 10, kFeatFinishUp},
        {1, kLeave, 10, kFeatVanish},
        {2, kFinish, 10, 0},
        {2, kFinishUp, 10, kFeatFinishUp},
        {2, kFinishDown, 10, kFeatFinishDown},
        {2, kSmash, 25, 0},
        {3, kFinish, 15, 0},
        {3, kFinishUp, 10, kFeatFinishUp},
        {3, kFinishDown, 10, kFeatFinishDown},
        {3, kSmash, 40, 0},
        {3, kThrow, 10, 0},
    };
    constexpr i32 kOptions[] = {BtlAiFighterParam::kRushOptions, BtlAiFighterParam::kAirRushOptions,
                                BtlAiFighterParam::kOptionsAgainstGuard, BtlAiFighterParam::kOptionsAgainstAttack};
    constexpr i8 kAfterStepIn[] = {30, 15, 15, 30}; // finishers, and a rush

    BtlAiFighterParam computer{};
    // The levels differ in this rate alone. The loop below writes the same choices into each of
    // them.
    computer.rates[0][BtlAiFighterParam::kRates] = 5;
    computer.rates[1][BtlAiFighterParam::kRates] = 85;
    for (auto &rates : computer.rates) {
        for (const auto &[blow, option, percent, feat] : kEndings) {
            // A smash after the second blow is at 2 * 12 + 4 = 28 from the start of each table. An
            // option whose feat he lacks gets 0 percent, and a feat of 0 asks for nothing.
            for (const i32 options : kOptions)
                rates[options + blow * kBlow + option] = feat && !(feats & feat) ? i8{0} : percent;
        }
        std::ranges::copy(kAfterStepIn, rates + BtlAiFighterParam::kFollowUps);
        std::ranges::copy(kAfterStepIn, rates + BtlAiFighterParam::kDashFollowUps);
    }
    // The parameters must fit into the 512 bytes. What lies behind them in the block isn't
    // touched.
    std::memcpy(block, &computer, sizeof computer);
}

} // namespace

const SpecialShot *findSpecialShot(i32 character, i32 technique)
{
    // Static because callers get a pointer into the table, which has to outlive the call.
    static constexpr SpecialShot kShots[] = {
        {5, 2, SpecialShot::kVolley, 6}, {10, 2, SpecialShot::kSweep, 1},  {23, 2, SpecialShot::kDiscs, 1},
        {25, 2, SpecialShot::kCage, 8},  {30, 2, SpecialShot::kOnBody, 1}, {37, 1, SpecialShot::kRush, 1},
    };

    const SpecialShot *shot = std::ranges::find_if(
        kShots, [=](const SpecialShot &s) { return s.character == character && s.technique == technique; });
    // Null for a technique without a special shot, so callers have to check.
    return shot == std::end(kShots) ? nullptr : shot;
}

bool throwsBombs(i32 character)
{
    constexpr i32 kCabinBoy = 147;
    return character == kCabinBoy;
}

BtlParamPack makeFighterParameters(i32 character)
{
    // The sailor, 0, gets the first build and the captain, 32, the third, as 32 % 3 is 2.
    // Transforming thus changes his feats and strength too.
    const Build &build = kBuilds[character % std::size(kBuilds)];
    BtlParamPack pack{};
    pack.parameters = makeParameters(character, build);
    pack.moves = makeMoves(build);
    setAttacks(pack.attacks, build);
    for (i32 kind = 0; kind < BtlKiBlastRecord::kCount; kind++)
        pack.kiBlasts[kind] = makeKiBlast(kind, build, throwsBombs(character));
    pack.techniques = makeTechniques(build);
    // Only after makeTechniques, whose assignment would wipe out the changes.
    setSpecialShots(&pack.techniques, character);
    BtlSuperBlock &t = pack.techniques;
    // Slot 1 was made a dash into a rush. Taking type, reaction and speed from slot 0 turns it
    // into a wide wave, and the five extra hits stay in both slots.
    if (character == 39) { // beams that go on hitting, and a wave that takes in who stands beside the target
        t.type[1] = t.type[0];
        t.react[1] = t.react[0];
        t.rushSpeed[1] = t.rushSpeed[0];
        t.sizeBits[1] = std::bit_cast<u32>(2.5f);
    } else {
        // For all others the beam hits a single time, so the extra hits have to go as well.
        t.moreFlags[0] |= EftShotParam::kHitsOnce;
        t.extraHits[0] = 0;
    }
    if (character == kSailor || character == kCaptain)
        pack.techniques.moreFlags[0] |= EftShotParam::kChangesStage; // it blows the weak to the next one
    pack.skills = makeSkills();
    // Takes the finished feats, with those of kEverybody in them, so makeParameters must have run.
    setComputer(pack.computer, pack.parameters.feats);
    return pack;
}
