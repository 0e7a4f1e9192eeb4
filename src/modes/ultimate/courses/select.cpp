/*
 * Shows the five courses on a plate menu and turns the chosen one into a battle. UbzSel_Run makes
 * gUbzSel, gives four of the functions here to UbScreen_Run, and sets up the battle if the result
 * isn't 0. The menu's cursor is the one record of the choice while the screen runs: drawing, input
 * and setup all take the course from it.
 */
#include "modes/ultimate/courses/select.h"

#include "battle/work.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/screens.h"
#include "sys/files/archive.h"
#include "sys/heap.h"

Ref<UbzSelWork> gUbzSel;

namespace {

constexpr i32 kFile = 28;

constexpr PlateStyle kStyle = {
    .menuPage = kPageCourses,
    .plates = UbzSelWork::kCourses,
    .greeting = UbTalk::kNoLine,
    .animation = 1,
    .background = 4,
    .icons = 2,
    .iconWindow = 7,
    .lipTable = 0,
    .open = "fl_menu%d_in",
    .close = "fl_menu%d_cansel",
    .firstNumber = 0,
    .cancel = "fl_menu_cansel",
};

// Slots 15 and 18 to 24 stay empty here; UbzSel_Draw fills them with the foes' names.
constexpr ScreenPicture kPictures[UbzSelWork::kTextures] = {
    {3, 0}, {3, 1},  {3, 13}, {3, 12}, {3, 16}, {3, 17}, {3, 21}, {3, 18}, {3, 9}, {},      {3, 20}, {3, 19}, {3, 5},
    {3, 4}, {3, 6},  {},      {3, 2},  {3, 3},  {},      {},      {},      {},     {},      {},      {},      {3, 11},
    {},     {3, 15}, {3, 14}, {3, 8},  {3, 7},  {3, 10}, {5, 0},  {5, 1},  {5, 3}, {3, 22}, {3, 23}, {3, 24},
};

// The animation's bitmaps that show the foes' names.
constexpr i32 sUbzFoeTex[UbzCourseRow::kFoes] = {15, 18, 19, 20, 21, 22, 23, 24};

const UbzCourseRow &currentCourse()
{
    return gUbzSel->courses[gUbzSel->menu.cursor];
}

} // namespace

i32 UbzSel_Run()
{
    UbzSel_Init();
    const i32 result =
        UbScreen_Run(&gUbzSel->menu.screen, {UbzSel_Update, UbzSel_UpdateVoice, UbzSel_Draw, UbzSel_Input});
    // This comes before UbzSel_Term, because it reads the course and the foes from gUbzSel.
    if (result)
        UbzSel_SetupBattle();
    UbzSel_Term();
    return result;
}

void UbzSel_Init()
{
    gUbzSel = Heap_New<UbzSelWork>();
    UbzSelWork *work = gUbzSel;
    UbScreen_InitFromFile(&work->menu.screen, kFile);
    const u8 *sprites = work->menu.screen.sprites;
    work->courses = Archive_GetEntry<const UbzCourseRow>(sprites, 8);
    work->foes = Archive_GetEntry<const UbFoeRow>(sprites, 9);
    work->names = Archive_GetEntry(sprites, 6);
    Screen_BindPictures(sprites, kPictures, UbzSelWork::kTextures, work->textures);
    PlateMenu_Init(&work->menu, &kStyle, work->textures);
    for (TextBox &title : work->titles)
        TextBox_Init(&title, Archive_GetEntry<const TextTable>(sprites, 10), 0);
}

void UbzSel_Term()
{
    PlateMenu_Term(&gUbzSel->menu);
    Heap_Free(gUbzSel);
    gUbzSel = nullptr;
}

void UbzSel_Update()
{
    UbScreen_Update(&gUbzSel->menu.screen);
}

void UbzSel_UpdateVoice()
{
    PlateMenu_UpdateTalk(&gUbzSel->menu);
}

void UbzSel_Draw()
{
    PlateMenu *menu = &gUbzSel->menu;
    const CourseRecord *records = gSaveData->courses;
    PlateMenu_BeginDraw(menu);
    for (i32 i = 0; i < UbzSelWork::kCourses; i++)
        PlateMenu_DrawPlate(menu, i, kUbTextCourses + i, &gUbzSel->titles[i], records[i].best[0]);
    // All eight names are set again in each frame, as the cursor may have moved. A place with
    // nobody asks for a name too and gets the blank one, so a short course shows none left from a
    // longer one.
    for (i32 i = 0; i < UbzCourseRow::kFoes; i++) {
        const i32 character = UbFoe_Get(gUbzSel->foes, currentCourse().foes[i]).character;
        gUbzSel->textures[sUbzFoeTex[i]] = UbNames_Get(gUbzSel->names, character);
    }
    Clip_SetCell(&menu->screen.player, "mc_mission_plate01", "mc_mission_plate_text", {0, 32, 256, 32});
    PlateMenu_DrawBest(menu, records[menu->cursor].best, records[menu->cursor].bestScore);
    PlateMenu_EndDraw(menu);
}

void UbzSel_Input(i32 *result)
{
    PlateMenu *menu = &gUbzSel->menu;
    // The place is written only for a confirmed plate, so cancelling leaves the last one in the
    // record.
    if (PlateMenu_BeginInput(menu) && PlateMenu_Input(menu, result) == kPlateConfirmed)
        gProgress->ub.place = menu->cursor;
}

void UbzSel_SetupBattle()
{
    const UbzCourseRow &course = currentCourse();
    // Counts up to the first place with nobody, so the loop below meets only real foes.
    const i32 count = UbFoe_Count(gUbzSel->foes, course.foes);
    Battle_ClearWork();
    UbRuleRow_Apply(course.rule, kModePool, 1);
    BattleSetup_SetSide(0, BattleSide::kHuman, 0, 1, 1, 1, 0, nullptr);
    for (i32 i = 0; i < count; i++) {
        const UbFoeRow &foe = UbFoe_Get(gUbzSel->foes, course.foes[i]);
        const ItemSet items = UbFoe_GetItems(foe);
        // The first foe is set twice: as the one member of side 1, with costume 0 and no items,
        // and as pool entry 0 with his own. Three foes make one call for the side and entries 0 to
        // 2 of the pool.
        if (i == 0)
            BattleSetup_SetMember(1, 0, foe.character, 0, 0, foe.cpuLevel, 100.0_r, nullptr);
        BattleSetup_SetPoolMember(count, i, foe.character, foe.costume, 0, foe.cpuLevel, 100.0_r, &items);
    }
    gProgress->ub.members = 1;
    gProgress->ub.costLimit = 0;
}
