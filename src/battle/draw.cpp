/*
 * Draws one frame of a battle, either as a single view or as two views in turn. Both ways keep one
 * order: the stage, the objects, the default environment, the scene with its ordering table, and
 * last what lies over it.
 */
#include "models/draw.h"
#include "battle/frame.h"
#include "battle/game.h"
#include "battle/scene.h"
#include "cameras/battle_camera.h"
#include "core/environment.h"
#include "stages/filters/filters.h"
#include "stages/model.h"
#include "sys/font/font.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/ordering_table.h"

static void drawStage()
{
    StgModel_Cull(gBtlCamView);
    StgModel_Draw(gBtlCamView);
}

static void drawScene(i32 uploads)
{
    BtlScene_Draw(uploads);
    Ot_Draw();
}

static void selectHalf(i32 view)
{
    BtlCam_SelectView(view);
    BtlCam_ApplyView(1);
}

// What lies over the scene stands on the screen once, however many views there are.
static void drawOverScene()
{
    StgFx_DrawPost();
    BtlGame_Draw();
    Font_FlushAll();
    StgFx_DrawOverlay();
}

i32 Battle_Draw()
{
    TagBattle_HudCaptureView(gBtlCamView);
    drawStage();
    // Leaves before the objects and the scene, so the picture holds the stage alone.
    if (Port_GetTestEnv("KLX_MAP_ART_CAPTURE")) // pictures of the stages for their maps
        return 0;

    StgFx_DrawPre();
    BtlObjDraw_Draw();
    Gfx_AddDefaultEnv();
    drawScene(1);
    drawOverScene();
    return 0;
}

i32 Battle_DrawSplit()
{
    for (i32 view = 0; view < 2; view++) {
        selectHalf(view);
        drawStage();
    }
    StgFx_DrawPre();
    BtlObjDraw_Draw();
    Gfx_AddDefaultEnv();
    // The first loop leaves view 1 selected, so each view is selected again for its scene.
    for (i32 view = 0; view < 2; view++) {
        selectHalf(view);
        // Uploads are asked for with view 0 only, once a frame.
        drawScene(view == 0);
    }
    drawOverScene();
    return 0;
}
