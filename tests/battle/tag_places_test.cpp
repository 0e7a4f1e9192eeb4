// Where allies stand beside each other when one of them has his back to the stage's border.
#include "battle/fighter.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/util.h"
#include "battle/tag/assist.h"
#include "battle/tag/fusion_record.h"
#include "battle/tag/state.h"
#include "stages/stage.h"
#include "tests/battle/played_battle.h"
#include "tests/effects/shots/shot_scene.h"
#include "watch/selftests/scene_tools.h"

#include <cmath>

namespace {

class JointAttackAtTheBorder : public PlayedBattle {
protected:
    JointAttackAtTheBorder() : PlayedBattle(kModeDemo, "4") {}

    static i32 partnerOfFirst()
    {
        i32 partner = 1;
        while (!TagBattle_Allied(0, partner))
            partner++;
        return partner;
    }

    // Nobody does anything by himself. The partner goes where he is needed.
    static void ask(i32 partner)
    {
        for (i32 actor = 0; actor < TagBattle_Count(); actor++)
            Scene_MakeHuman(actor, 0);
        run(10);
        BattleSide_Get(partner)->control = BattleSide::kCpu;
        BtlChar_SetAiDriven(BtlChar_Get(partner), 1);
        EXPECT_TRUE(TagAssist_Start(0, partner));
    }
};

// He can't go behind the one who asks, and not as far back as elsewhere.
TEST_F(JointAttackAtTheBorder, Begins)
{
    const struct {
        const char *name;
        Vec4 target;
        float side; // where the partner comes from
    } cases[] = {{"from the place's side", {0.0_r, 0.0_r, 0.0_r, 1.0_r}, -40},
                 {"from the other side", {0.0_r, 0.0_r, 0.0_r, 1.0_r}, 40},
                 {"along the border", {-200.0_r, 0.0_r, 330.0_r, 1.0_r}, 40}};
    run(150);
    sTagLocal = 1;
    const i32 partner = partnerOfFirst();
    const float border = static_cast<float>(BtlStage_GetInnerRadius()) - 5;
    for (const auto &each : cases) {
        SCOPED_TRACE(each.name);
        for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
            Scene_Fill(actor, kSceneHealth);
            Scene_Place(actor, each.target);
        }
        Scene_Place(0, {0.0_r, 0.0_r, Real(border), 1.0_r});
        Scene_Place(partner, {Real(each.side), 0.0_r, Real(border - 20), 1.0_r});
        TagAssist_Reset();
        ask(partner);
        for (i32 frame = 0; frame < TagAssistRecord::kWait && !sTagAssist[0].launchWindow; frame++)
            run(1);
        EXPECT_TRUE(sTagAssist[0].launchWindow);
        Scene_MakeHuman(partner, 0);
        run(200); // until their techniques are over, and he can fire again
    }
}

class AtTheBorder : public ShotScene {};

// Nobody can stand beyond it.
TEST_F(AtTheBorder, FusedAlliesPartSideBySide)
{
    constexpr i32 kLeave = 3;
    constexpr float kBodies = 12;

    const float reach = static_cast<float>(BtlMove_GetReach(BtlChar_Get(1))), border = reach - 1;
    for (const Real yaw : {kHalfPi, kPi, -kHalfPi, 0.0_r}) {
        SCOPED_TRACE(static_cast<float>(yaw));
        place(0, border);
        BtlChar_Get(0)->pose.rotation.y = yaw;
        sFusion[0].state = TagFusionRecord::kLeaves;
        sFusion[0].partner = 1;
        TagFusion_Action(BtlChar_Get(0), kLeave);
        const Vec4 &partner = BtlChar_Get(1)->pose.position;
        EXPECT_LE(static_cast<float>(BtlUtil_LengthXZ(&partner)), reach + 0.1f);
        EXPECT_GT(std::hypot(static_cast<float>(partner.x) - border, static_cast<float>(partner.z)), kBodies);
    }
}

} // namespace
