// What the mission select draws.
#include "menus/clips.h"
#include "menus/numbers.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/missions/select.h"

namespace {

constexpr i32 kDigit = 32;

// The animation's bitmaps that show the foes.
constexpr i32 gMisSelFaceTex[kMissionFoes] = {19, 22, 23, 24, 25};

FlashPlayer *player()
{
    return &gMisSel->menu.screen.player;
}

void drawPageNumber()
{
    // Digits 0 and 1 show how many pages are open, digits 2 and 3 the current page, counted from
    // 1.
    Num_Draw(player(), "mc_pt_suji%02d", 0, 2, gMisSel->openPages, kDigit, kDigit, kZerosShown);
    Num_Draw(player(), "mc_pt_suji%02d", 2, 2, gMisSel->page + 1, kDigit, kDigit, kZerosShown);
    Clip_SetCell(player(), nullptr, "mc_yajirusi_r", {32, 0, 32, 32});
    // Each arrow vanishes at its end: with three open pages, page 0 shows only the right one and
    // page 2 only the left one.
    Clip_Show(player(), nullptr, "mc_yajirusi_l", gMisSel->page > 0);
    Clip_Show(player(), nullptr, "mc_yajirusi_r", gMisSel->page < gMisSel->openPages - 1);
}

void drawMission(i32 plate)
{
    // Plates count within the page, missions through all pages: plate 0 of page 1 is mission
    // kMissionsOnPage. The number drawn below is one higher, as players count from 1.
    const i32 mission = gMisSel->page * kMissionsOnPage + plate;
    PlateMenu_DrawPlate(&gMisSel->menu, plate, kUbTextMissions + mission, &gMisSel->titles[plate],
                        gSaveData->missions[mission].best[0]);
    Num_DrawChild(player(), Clip_Number("mc_window_plate%02d", plate + 1).text, "mc_window_text_off%d", 0, 3,
                  mission + 1, kDigit, kDigit, kZerosShown, 0);
}

void drawConditions(const MissionRow &row)
{
    // A limit of 0 means none and asks for line -1; a limit of 1 takes the line right after
    // kUbTextCostLimits.
    const i32 limit = row.costLimit ? kUbTextCostLimits + row.costLimit : -1;
    Clip_SetLine(player(), nullptr, "mc_missionkari01", kUbTextMissionKinds + row.kind, &gMisSel->kind);
    Clip_SetLine(player(), nullptr, "mc_missionkari02", limit, &gMisSel->costLimit);
    for (i32 i = 0; i < kMissionFoes; i++) {
        const i32 character = UbFoe_Get(gMisSel->foes, row.foes[i]).character;
        // Exchanges the bitmap in the animation's own texture table, so it has to happen before
        // the animation is drawn.
        gMisSel->textures[gMisSelFaceTex[i]] = UbNames_Get(gMisSel->faces, character);
    }
}

} // namespace

void MisSel_Draw()
{
    PlateMenu *menu = &gMisSel->menu;
    // The record and the conditions follow the chosen mission, while the plates follow the page.
    const CourseRecord &record = gSaveData->missions[gMisSel->chosen];
    PlateMenu_BeginDraw(menu);
    drawPageNumber();
    for (i32 plate = 0; plate < kMissionsOnPage; plate++)
        drawMission(plate);
    drawConditions(gMisSel->missions[gMisSel->chosen]);
    Clip_SetCell(player(), "mc_mission_plate01", "mc_misson_plate_text", {0, 32, 256, 32});
    PlateMenu_DrawBest(menu, record.best, record.bestScore);
    PlateMenu_EndDraw(menu);
}
