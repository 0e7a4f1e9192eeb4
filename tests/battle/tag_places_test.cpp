// Where allies stand beside each other when one of them has his back to the stage's border.
#include "battle/fighter.h"
#include "battle/tag/assist.h"
#include "battle/tag/fusion_record.h"
#include "stages/stage.h"
#include "tests/effects/shots/shot_scene.h"

namespace {

class AtTheBorder : public ShotScene {
protected:
    AtTheBorder()
    {
        border = static_cast<float>(BtlStage_GetInnerRadius()) - 5;
        place(0, border);
        place(1, border - 60);
    }

    float border;
};

TEST_F(AtTheBorder, ThereIsRoomForAJointAttack)
{
    Vec4 place;
    EXPECT_TRUE(TagAssist_Formation(0, 1, 1, &place));
    EXPECT_GT(static_cast<float>(place.x), border);
}

TEST_F(AtTheBorder, FusedAlliesPartSideBySide)
{
    constexpr i32 kLeave = 3;

    sFusion[0].state = TagFusionRecord::kLeaves;
    sFusion[0].partner = 1;
    TagFusion_Action(BtlChar_Get(0), kLeave);
    EXPECT_NEAR(static_cast<float>(BtlChar_Get(1)->pose.position.x), border, 0.1f);
}

} // namespace
