/*
 * Runs a stage's screen effects in a fixed order, at three moments of a frame. The switch
 * gStgFxAreOff silences them, apart from one fade, until StgFx_Reset clears it. StgFx_Init comes
 * before any drawing: it tells the effects where their palettes lie and ends with that reset,
 * which also loads the stage's parameters.
 */
#include "stages/filters/filters.h"

#include "battle/work.h"
#include "post/depth_fog.h"
#include "post/depth_tint.h"
#include "post/glare.h"
#include "post/lens.h"
#include "post/pan_blur.h"
#include "post/water.h"
#include "stages/filters/blur.h"
#include "stages/filters/cross_fade.h"
#include "stages/filters/fog.h"
#include "stages/filters/haze.h"
#include "stages/filters/tint.h"
#include "stages/filters/warp.h"
#include "stages/stage.h"
#include "sys/screen/fade.h"

i32 gStgFxAreOff; // while the stage is exchanged

// Where the palettes lie in GS memory, in blocks.
enum Palette : i32 {
    // The gaps between the numbers are the room that each palette has: 32 blocks for the tint, 4
    // for the fog.
    kPaletteTint = 15968,
    kPaletteDepth = 16000,
    kPaletteFog = 16004,
    kPaletteGlare = 16008,
    kPalettePanBlur = 16024,
    kPaletteHaze = 16028,
};

void StgFx_Init()
{
    StgHaze_Init(kPaletteHaze);
    StgFog_Init(kPaletteFog);
    GfxWater_Init();
    GfxDepthFog_Init(kPaletteDepth);
    StgDepthTint_Init(kPaletteTint);
    StgGlare_Init(kPaletteGlare);
    GfxLens_Init();
    StgPanBlur_Init(kPalettePanBlur);
    StgTint_Init();
    StgFx_Reset();
}

void StgFx_Term()
{
    ScrXfade_Reset();
    GfxWater_Term();
    StgPanBlur_Term();
}

void StgFx_Reset()
{
    gStgFxAreOff = 0;
    StgHaze_Reset();
    StgBlur_Reset();
    ScrXfade_Reset();
    ScrWarp_Reset();
    StgGlare_Reset();
    GfxLens_Clear();
    StgTint_Reset();

    // The parameters follow the resets, which would otherwise put defaults over them.
    StgHaze_SetParams(BtlStage_GetHaze());
    StgFog_SetParams(BtlStage_GetFog());
    StgDepthTint_LoadParams();
    GfxWater_LoadStageColor();
    StgGlare_LoadParams();
}

void StgFx_SetDisabled(i32 off)
{
    gStgFxAreOff = off;
}

void StgFx_DrawPre()
{
    if (gStgFxAreOff)
        return;
    StgTint_Update();
    GfxDepthFog_Draw();
    StgDepthTint_Draw();
    if (!(gBattleWork.flags & BattleWork::kNoGlareOrFog)) {
        StgGlare_Update();
        StgGlare_Draw();
        if (BtlStage_HasFeature(kStageFog))
            StgFog_Draw();
    }
    if (BtlStage_HasFeature(kStagePanBlur))
        StgPanBlur_Draw();
    if (BtlStage_HasFeature(kStageHaze))
        StgHaze_DrawAll();
    StgTint_DrawBack();
}

// Glare and fog ignore the battle's flags and the stage's features here; pan blur, haze and the
// tint's back part are left out.
void StgFx_DrawPreNoCheck()
{
    if (gStgFxAreOff)
        return;
    StgTint_Update();
    GfxDepthFog_Draw();
    StgDepthTint_Draw();
    StgGlare_Update();
    StgGlare_Draw();
    StgFog_Draw();
}

void StgFx_DrawPost()
{
    // Stands before the check, so this fade is drawn even while the effects are off.
    Fade_DrawSlot2();
    if (gStgFxAreOff)
        return;
    GfxWater_Draw();
    StgBlur_DrawAll();
    GfxLens_DrawFull();
    ScrWarp_Update();
}

void StgFx_DrawOverlay()
{
    if (gStgFxAreOff)
        return;
    // A requested picture is taken first, so that the fade can begin in this same frame.
    ScrXfade_PostDraw();
    ScrXfade_Update();
    StgTint_DrawFront();
    StgTint_Release();
}
