// Leads both fighters along the stage's boundary, so that its wall can be looked at.
#include "watch/traces/scenes.h"

#include "core/environment.h"
#include "core/math/library.h"
#include "net/session.h"
#include "stages/stage.h"
#include "watch/traces/battle.h"
#include "watch/traces/puppets.h"

void WallScene_Step()
{
    constexpr Real kQuarter = 1.5707963_r, kHalf = 3.1415927_r;
    if (!Port_GetTestEnv("KLX_WALL_SCENE_TEST") || !Watch_IsFighting() || Port_NetSession())
        return;
    // Keeps both 8 units inside the stage's inner radius.
    const Real radius = BtlStage_GetInnerRadius() - 8.0_r;
    // The angle follows the battle's clock, so a tick gives the same place in every run. A full
    // round takes about 3142 ticks, and the second fighter is 0.015 radians ahead.
    const Real first = 0.002_r * Real(Watch_BattleTicks()), second = first + 0.015_r;
    const auto place = [&](i32 actor, Real angle, Real yaw) {
        Puppets_Place(actor, radius * Port_cosf(angle), -100.0_r, radius * Port_sinf(angle), yaw);
    };
    // The yaw turns back as the angle grows, which keeps each fighter's bearing to the wall the
    // same all the way round. The second is turned by a further half circle.
    place(0, first, kQuarter - first);
    place(1, second, kQuarter - second + kHalf);
}
