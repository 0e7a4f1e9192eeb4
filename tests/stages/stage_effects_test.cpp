/*
 * Draws the effects that belong to a stage, its boundary and the sprite for transformations, and
 * counts or reads pixels of the result. The fixture sets up the scene's stage layer, and each look
 * moves the scene on by one update before it draws.
 */
#include "stages/effects/stage_effects.h"

#include "battle/fighter/flags.h"
#include "battle/load.h"
#include "battle/scene.h"
#include "gs/draw/settings.h"
#include "stages/model.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/ordering_table.h"
#include "tests/effects/shots/shot_scene.h"
#include "tests/models/model_scene.h"
#include "tests/sys/game_picture.h"

namespace {

class StageEffects : public ShotScene {
protected:
    static constexpr float kBeforeWall = 390;

    StageEffects()
    {
        gsFxOff = kEffectWeather; // petals would fly through the pictures
        BtlScene_Init(kLayerStage);
    }

    // How much of the boundary one sees.
    static u32 lookAtWall(ModelPoint from = {300, -20, 0}, ModelPoint to = {400, -12, 0})
    {
        // The picture is cleared to black and no stage model is drawn, so a pixel that isn't black
        // belongs to the effect.
        lookFrom(from, to);
        BtlScene_Update();
        const Screenshot picture = drawGameFrame([] {
            Gfx_ClearScreen(0, 0x80000000);
            Gfx_AddDefaultEnv();
            BtlScene_Draw(1);
            Ot_Draw();
        });
        u32 seen = 0;
        for (u32 i = 0; i < Screenshot::kWidth * Screenshot::kHeight; i++)
            seen += picture.at(i % Screenshot::kWidth, i / Screenshot::kWidth) != 0;
        return seen;
    }
};

TEST_F(StageEffects, TheBoundaryShowsBeforeAFighterWhoComesNearIt)
{
    EXPECT_EQ(lookAtWall(), 0u);
    // At 320 the fighter is still some way off and the boundary only begins to show; at 390 it
    // fills much of the picture.
    place(1, 320);
    const u32 far = lookAtWall();
    place(1, kBeforeWall);
    const u32 near = lookAtWall();
    EXPECT_GT(far, 100u);
    EXPECT_GT(near, 10000u);
    // The camera stands beyond the boundary and looks back at it, with the fighter still near.
    EXPECT_EQ(lookAtWall({480, -20, 0}, {400, -12, 0}), 0u) << "from outside";

    EftStage_SetDrawOn(0);
    EXPECT_EQ(lookAtWall(), 0u);
    EftStage_SetDrawOn(1);
    // Switching it on again is enough; nothing has to be rebuilt.
    EXPECT_GT(lookAtWall(), 10000u);
}

TEST_F(StageEffects, TheNewStageHasItsOwnAfterAnExchange)
{
    constexpr i32 kEveningGreen = 1525;
    place(1, kBeforeWall);
    BtlLoad_BeginStageSwap();
    // The fighter stands near the boundary, so it is missing only because the exchange has begun.
    EXPECT_EQ(lookAtWall(), 0u);
    gCommonRes->stage = static_cast<u8 *>(File_LoadSync(kEveningGreen, nullptr));
    // The model is set up from the new file before the effects are made again for it.
    StgModel_InitStage();
    EftStage_Recreate();
    EXPECT_GT(lookAtWall(), 10000u);
}

TEST_F(StageEffects, TransformationsShowTheStagesOwnPicture)
{
    const auto draw = [] {
        EftStage_UpdateSprite();
        return drawGameFrame([] {
            Gfx_ClearScreen(0, 0x80000000);
            Gfx_AddDefaultEnv();
            BtlScene_Draw(1);
            const Vec4 place = {50.0_r, -12.0_r, 0.0_r, 1.0_r};
            EftStage_DrawSprite(&place);
            Ot_Draw();
        });
    };
    // The camera's settings put the sprite over the middle of the 512 by 448 picture, which was
    // cleared to black.
    EXPECT_NE(draw().at(256, 224), 0u);
}

} // namespace
