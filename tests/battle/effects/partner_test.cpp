/*
 * Sets event bits on the clip of an object attached as a partner and checks whether he is shown
 * after the update. When both bits come in one frame, showing wins.
 */
#include "battle/fighter/partner.h"

#include "battle/fighter.h"
#include "objects/object.h"
#include "objects/table.h"
#include "tests/effects/shots/shot_scene.h"

namespace {

class Partner : public ShotScene {};

// A clip may hide and show him in one frame.
TEST_F(Partner, IsShownAfterHeWasHidden)
{
    constexpr u64 kHides = 0x2000000, kShows = 0x4000000;
    const struct {
        u64 events;
        bool isShown;
    } cases[] = {{kHides, false}, {kShows, true}, {kHides | kShows, true}};

    BtlObj *partner = BtlObj_Get(1);
    BtlPartner_Attach(BtlChar_Get(0), 0, partner->id);
    partner->animation.activeCount = 1;
    for (const auto &row : cases) {
        // Starts from the opposite state, so that only the event can bring about the expected one.
        partner->flags = row.isShown ? partner->flags & ~BtlObj::kShown : partner->flags | BtlObj::kShown;
        partner->animation.activeMasks[0] = row.events;
        BtlPartner_UpdateEvents(BtlChar_Get(0));
        EXPECT_EQ((partner->flags & BtlObj::kShown) != 0, row.isShown) << row.events;
    }
}

} // namespace
