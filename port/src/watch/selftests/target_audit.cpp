// The directions in which a player changes his target are those of his screen.
#include "actions/ids.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/tag.h"
#include "battle/tag/state.h"
#include "core/math/library.h"
#include "watch/selftests/checks.h"
#include "watch/selftests/roster.h"

namespace {

constexpr i32 kActors = 10, kRight = 4;

struct Offset {
    Real right, up; // on the screen
};

// Around the first enemy.
void place()
{
    // Indexed by actor. Actor 2 is the trap: he stands 20 to the right, nearer than actor 3 at
    // 100, but is an ally and must be passed over.
    constexpr Offset kOffsets[kActors] = {
        {}, {}, {20.0_r, 0.0_r}, {100.0_r, 0.0_r}, {}, {-100.0_r, 0.0_r}, {}, {0.0_r, 100.0_r}, {}, {0.0_r, -100.0_r}};
    Vec4 eye, rotation, centre;
    BtlCharApi_GetCamPose(0, &eye, &rotation);
    BtlCharApi_GetBasePos(1, &centre);
    const Real sinYaw = Port_sinf(rotation.y), cosYaw = Port_cosf(rotation.y);
    const Real sinPitch = Port_sinf(rotation.x), cosPitch = Port_cosf(rotation.x);
    for (i32 actor = 1; actor < kActors; actor++) {
        const auto [right, up] = kOffsets[actor];
        // Turns screen offsets into the world along the camera's right and up axes; y falls as up
        // grows. With yaw and pitch 0, actor 3 lands at centre.x + 100 and actor 7 at centre.y -
        // 100.
        BtlChar_Get(actor)->pose.position = {centre.x + (cosYaw * right + sinYaw * sinPitch * up),
                                             centre.y - cosPitch * up,
                                             centre.z + (cosYaw * sinPitch * up - sinYaw * right), centre.w};
    }
}

i32 checkDirections()
{
    constexpr i32 kExpected[] = {7, 9, 5, 3}; // up, down, left, right

    i32 failures = 0;
    for (i32 direction = 1; direction <= kRight; direction++) {
        // A successful change replaces the target, so each direction starts again from actor 1 in
        // the middle.
        sTagTargets[0] = 1;
        const i32 found = TagBattle_TargetDirection(0, direction), expected = kExpected[direction - 1];
        failures += !found || sTagTargets[0] != expected;
        std::fprintf(stderr, "tag target direction=%d expected=%d actual=%d\n", direction, expected, sTagTargets[0]);
    }
    return failures;
}

// With actor 3 beaten, only ally 2 is left on the right, so the search must find nobody. The
// health is put back before returning.
bool findsNobodyBesideBeaten()
{
    i32 &health = Roster_Health(3);
    const i32 before = health;
    health = 0;
    sTagTargets[0] = 1;
    const bool finds = TagBattle_TargetDirection(0, kRight);
    health = before;
    return !finds;
}

// The pair is still reserved on return; the caller's TagBattle_ResetPairs releases it.
bool staysInPair()
{
    sTagTargets[0] = 1;
    TagBattle_ReservePair(0, 1);
    return !TagBattle_TargetDirection(0, kRight) && sTagTargets[0] == 1;
}

} // namespace

// Returns the number of failures, at most six, or 1 if the roster isn't the ten that the offsets
// are made for. The target chosen before is restored, the fighters' positions aren't.
i32 TagBattle_RunTargetAudit()
{
    constexpr i32 kUnfit = 1;

    if (TagBattle_Count() != kActors)
        return kUnfit;
    const i32 chosen = sTagTargets[0];
    TagBattle_ResetPairs();
    Roster_Act(kActionNeutral); // whoever grabs keeps his target
    place();
    const i32 failures = checkDirections() + !findsNobodyBesideBeaten() + !staysInPair();
    TagBattle_ResetPairs();
    sTagTargets[0] = chosen;
    std::fprintf(stderr, "tag target audit: four directions, allies, KO and pair lock %s\n", verdictOf(!failures));
    return failures;
}
