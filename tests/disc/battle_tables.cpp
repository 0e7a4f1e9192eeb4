#include "tests/disc/battle_tables.h"

#include "actions/attack_rows.h"
#include "actions/ids.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"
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
    {112, kBlast},
    {115, kBlastUp, kLaunchingAttack},
    {116, kBlast},
    {126, kBlastUp, kLaunchingAttack},
    {128, kBlastUp, kLaunchingAttack},
    {130, kBlast, kLaunchingAttack, 60, kBehindHim},
    {132, kBlast, kLaunchingAttack},
    {133, kBlast, kLaunchingAttack},
    {150, kBlast},
    {153, kBlastUp, kSharedAttack, 200},
    // After a kick out of a dash.
    {119, kStrikeDown},
    {135, kStrikeUp, kLaunchingAttack},
    // After a step in.
    {141, kStrikeUp},
    {142, kStrikeDown},
    {143, kStrike},
    // In pursuit.
    {155, kStrike, kLaunchingAttack, 240},
    {156, kBlast, kLaunchingAttack},
    {157, kBlast, kLaunchingAttack},
    {172, kBlast, kLaunchingAttack},
    // By himself: when he dodges, and out of a counter stance.
    {121, kNone, kSharedAttack, 60, kBehindHim},
    {122, kNone, kSharedAttack, 60, kBehindHim},
    {137, kNone, kEvasionAttacks, 60, kBehindHim},
    {138, kNone, kEvasionAttacks + 1, 60, kBehindHim},
    {139, kNone, kEvasionAttacks + 2, 60, kBehindHim},
    {140, kNone, kEvasionAttacks + 3, 60, kBehindHim},
    {158, kNone},
    {159, kNone, kLaunchingAttack},
    {160, kNone, kSharedAttack, 60, kBehindHim},
    {161, kNone, kLaunchingAttack, 60, kBehindHim},
    {162, kNone, kLaunchingAttack},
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
    row.followA = row.followB = row.poweredFollowA = row.poweredFollowB = -1;
    row.cutA = row.cutB = -1;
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
