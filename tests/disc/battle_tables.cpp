#include "tests/disc/battle_tables.h"

#include "actions/attack_rows.h"
#include "actions/ids.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"
#include "objects/animation/clip.h"
#include "objects/files.h"
#include "tests/disc/fighters/parameters.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr i32 kCharacters = 250;

template <class T>
Bytes repeated(const T &row, i32 count)
{
    Bytes rows;
    for (i32 i = 0; i < count; i++)
        rows.put(row);
    return rows;
}

// What a player presses for an attack that all fighters share, by its row's numbers.
enum AttackButton : u8 { kNone, kStrike, kBlast, kStrikeUp = 4, kBlastUp, kStrikeDown = 7 };

struct SharedAttack {
    i32 action;
    AttackButton button;
    u8 record = kSharedAttack;
    u8 speed = 60; // km/h
    u8 leadIn = 0;
};
constexpr SharedAttack kUsualAttack = {0, kStrike};
constexpr u8 kBehindHim = 2; // a lead-in: he vanishes and comes back there
constexpr SharedAttack kSharedAttacks[] = {
    // After finishers.
    {kActionAfterFinishDownOther, kBlast},
    {kActionAfterFinishCharged, kBlastUp, kLaunchingAttack},
    {kActionAfterFinishPlainOther, kBlast},
    {kActionAfterFinishPlain, kBlastUp, kLaunchingAttack},
    {kActionAfterFinishDown, kBlastUp, kLaunchingAttack},
    {kActionAfterFinishLast, kBlast, kLaunchingAttack, 60, kBehindHim},
    {kActionAfterFinishEven, kBlast, kLaunchingAttack},
    {kActionAfterFinishOdd, kBlast, kLaunchingAttack},
    {kActionAfterFinishChargedOther, kBlast},
    {kActionVolleyDash, kBlastUp, kSharedAttack, 200},
    // After a kick out of a dash.
    {kActionAfterKickOther, kStrikeDown},
    {kActionAfterKick, kStrikeUp, kLaunchingAttack},
    // After a step in.
    {kActionAfterStepIn, kStrikeUp},
    {kActionAfterStepIn + 1, kStrikeDown},
    {kActionAfterStepIn + 2, kStrike},
    // In pursuit.
    {kActionPursuit, kStrike, kLaunchingAttack, 240},
    {kActionAfterRushDash, kBlast, kLaunchingAttack},
    {kActionAfterQuickRush, kBlast, kLaunchingAttack},
    {kActionAfterPoweredRush, kBlast, kLaunchingAttack},
    // By himself: when he dodges, and out of a counter stance.
    {kActionAfterDodge, kNone, kSharedAttack, 60, kBehindHim},
    {kActionAfterDodgeOnRing, kNone, kSharedAttack, 60, kBehindHim},
    {kActionEvasionAttack, kNone, kEvasionAttacks, 60, kBehindHim},
    {kActionEvasionAttack + 1, kNone, kEvasionAttacks + 1, 60, kBehindHim},
    {kActionEvasionAttack + 2, kNone, kEvasionAttacks + 2, 60, kBehindHim},
    {kActionEvasionAttack + 3, kNone, kEvasionAttacks + 3, 60, kBehindHim},
    {kActionAfterCounter, kNone},
    {kActionAfterCounter + 1, kNone, kLaunchingAttack},
    {kActionAfterCounter + 2, kNone, kSharedAttack, 60, kBehindHim},
    {kActionAfterCounter + 3, kNone, kLaunchingAttack, 60, kBehindHim},
    {kActionAfterLunge, kNone, kLaunchingAttack},
};

} // namespace

// What the game must know of each motion, such as which ones are those of somebody who was hit from behind.
Bytes writeMotionFlags()
{
    constexpr u32 kIsFree = 1, kRests = kIsFree | kMotionRegainsKi | kMotionGainsBlast;
    constexpr struct {
        i32 first, last;
        u32 flags;
    } kFlags[] = {
        {0, 1, kRests},
        {2, 11, kIsFree},
        {2, 51, kMotionGainsBlast}, // whatever he does himself, but for charging
        {55, 147, kMotionGainsBlast},
        {38, 39, kRests},
        {55, 112, kMotionStrikes},
        {73, 73, kMotionNoRootX}, // a rush goes on after it
        {144, 147, kMotionStrikes},
        {150, 150, kMotionDrains}, // throws, and the blows that end techniques
        {282, 282, kMotionDrains},
        {316, 316, kMotionDrains},
        {350, 350, kMotionDrains},
        {392, 392, kMotionDrains},
        {156, 182, kMotionStagger},
        {183, 183, kMotionStagger | kMotionRegainsKi},
        {184, 184, kMotionStagger},
        {188, 188, kMotionOnFace},
        {192, 194, kMotionOnFace},
        {195, 196, kMotionBlownAway},
        {196, 196, kMotionOnFace},
        {198, 199, kMotionFalls},
        {199, 199, kMotionOnFace},
        {201, 201, kMotionOnFace},
        {202, 207, kMotionDown},
        {203, 203, kMotionOnFace},
        {205, 205, kMotionOnFace},
        {207, 207, kMotionOnFace},
        {209, 209, kMotionOnFace},
        {210, 211, kMotionRegainsKi | kMotionDown},
        {211, 211, kMotionOnFace},
        {212, 212, kMotionRegainsKi},
        {213, 216, kMotionDown | kMotionLies},
        {214, 214, kMotionOnFace},
        {216, 216, kMotionOnFace},
        {218, 219, kMotionFalls},
        {223, 225, kMotionStagger},
        {236, 247, kIsFree}, // on guard
        {381, 381, kMotionOnFace},
    };

    u32 flags[BtlObjFiles::kMotions] = {};
    for (const auto &range : kFlags) {
        for (i32 motion = range.first; motion <= range.last; motion++)
            flags[motion] |= range.flags;
    }
    return Bytes().put(flags);
}

Bytes writeVoiceTable()
{
    return repeated(BtlVoiceRow{0, 1, 1.0_r}, BtlChar::kVoices);
}

// Single blows. Those that aren't listed follow others only, and ask for the button that strikes.
Bytes writeAttackRows()
{
    constexpr i32 kRushMotion = 55, kRushMotions = 10;

    BtlAtkRow row{};
    row.motionCount = 1;
    row.cancelAt = 0.6_r;
    row.firstFollow = row.secondFollow = row.firstPoweredFollow = row.secondPoweredFollow = -1;
    row.firstCut = row.secondCut = -1;
    row.skillSel = BtlAtkRow::kAlwaysKnown;

    Bytes rows;
    for (i32 i = 0; i < BtlAtkRow::kCount; i++) {
        const SharedAttack *attack = std::ranges::find(kSharedAttacks, kActionAttack + i, &SharedAttack::action);
        const SharedAttack &made = attack == std::end(kSharedAttacks) ? kUsualAttack : *attack;
        row.inputPredicate = made.button;
        row.atkRecord = made.record;
        row.approachSpeed = made.speed;
        row.leadIn = made.leadIn;
        row.motion = static_cast<u16>(kRushMotion + i % kRushMotions);
        rows.put(row);
    }
    return rows;
}

Bytes writeGaugeRows()
{
    return repeated(BtlGaugeRow{40000, 60000, 0, 3}, kCharacters);
}

Bytes writePromptRows()
{
    constexpr u8 kButton = 2;
    Bytes rows;
    for (u8 direction = 0; direction < 4; direction++)
        rows.put(BtlPromptRow{{kButton, kButton}, direction, {}});
    return rows;
}

// Where its nodes are. Motions that all share were made for it; those of the sample move no other node.
Bytes writeCommonBody()
{
    constexpr i32 kCenter = 2;
    Vec3 places[BtlMotion::kTracks] = {};
    places[kCenter].y = -10.09_r;
    return Bytes().put(places);
}
