/*
 * Lets the player choose a survival course and sets up its battle. PlateMenu handles the plates,
 * the cursor and the talk, while the courses, foes and texts come from the screen's archive. On
 * confirmation the course goes to gProgress->subMenuPosition, where the result screen later finds
 * it to save the record. The battle is set up after the loop, and the player's fighter follows on
 * the next screen.
 */
#include "modes/ultimate/survival/select.h"

#include "battle/work.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/random.h"

Ref<SurvSelWork> gSurvSel;

namespace {

// The range of the draw from randomFighters, so that table in the archive has to hold this many
// entries.
constexpr i32 kRandomFighters = 102;

constexpr PlateStyle kStyle = {
    .menuPage = kPageSurvival,
    .plates = kSurvivalCourses,
    .greeting = 52,
    .animation = 2,
    .background = 4,
    .icons = 9,
    .iconWindow = 7,
    .lipTable = 17,
    .open = "fl_survival_%02d_in",
    .close = "fl_survival_%02d_cansel",
    .firstNumber = 1,
    .cancel = "fl_furvival_menu_cancel",
};

constexpr ScreenPicture kPictures[SurvSelWork::kTextures] = {
    {3, 0},  {3, 1},  {3, 15}, {3, 14}, {3, 18}, {3, 19}, {3, 23}, {3, 20}, {3, 11}, {},
    {},      {3, 22}, {3, 21}, {3, 6},  {3, 5},  {3, 7},  {3, 13}, {},      {3, 17}, {3, 16},
    {3, 10}, {3, 8},  {3, 12}, {5, 0},  {5, 1},  {5, 3},  {3, 25}, {3, 26}, {3, 27},
};

FlashPlayer *player()
{
    return &gSurvSel->menu.screen.player;
}

void drawRecord(const SurvivalRecord &record)
{
    constexpr i32 kDigit = 32;
    Clip_SetLine(player(), nullptr, "mc_missionkari01", kUbTextSurvivalCaption, &gSurvSel->caption);
    Clip_SetCell(player(), "mc_mission_plate01", "mc_misson_plate_text", {0, 32, 256, 32});
    Clip_SetCell(player(), nullptr, "mc_gekiha_text01", {0, 96, 256, 32});
    Num_Draw(player(), "mc_gekiha_suji%02d", 0, 3, record.beaten, kDigit, kDigit, kZerosHidden);
    PlateMenu_DrawBest(&gSurvSel->menu, record.best, record.bestScore);
}

// A foe whose character is kAny is drawn anew each time the battle is set up, so such a course
// differs from run to run. The draws don't depend on each other, and one fighter can come up
// several times. Costume, level and items still come from the row.
void setFoe(i32 place, const UbFoeRow &foe)
{
    const ItemSet items = UbFoe_GetItems(foe);
    const i32 fighter = foe.character == kAny ? gSurvSel->randomFighters[Rand_Range(kRandomFighters)] : foe.character;
    BattleSetup_SetPoolMember(kSurvivalFoes, place, fighter, foe.costume, 0, foe.cpuLevel, 100.0_r, &items);
}

} // namespace

i32 SurvSel_Run(i32 member)
{
    SurvSel_Init(member);
    const i32 result =
        UbScreen_Run(&gSurvSel->menu.screen, {SurvSel_Update, SurvSel_UpdateVoice, SurvSel_Draw, SurvSel_Input});
    if (result)
        SurvSel_SetupBattle();
    SurvSel_Term();
    return result;
}

void SurvSel_Init(i32 member)
{
    gSurvSel = Heap_New<SurvSelWork>();
    SurvSelWork *work = gSurvSel;
    UbScreen_Init(&work->menu.screen, member);
    const u8 *sprites = work->menu.screen.sprites;
    // These tables are used in place in the archive, and so are good only as long as the screen
    // keeps its sprites.
    work->courses = Archive_GetEntry<const SurvCourseRow>(sprites, 12);
    work->foes = Archive_GetEntry<const UbFoeRow>(sprites, 13);
    work->randomFighters = Archive_GetEntry<const i32>(sprites, 14);
    work->texts = Archive_GetEntry<const TextTable>(sprites, 18);
    Screen_BindPictures(sprites, kPictures, SurvSelWork::kTextures, work->textures);
    PlateMenu_Init(&work->menu, &kStyle, work->textures);
    for (TextBox &title : work->titles)
        TextBox_Init(&title, work->texts, 0);
    TextBox_Init(&work->caption, work->texts, 0);
}

void SurvSel_Term()
{
    PlateMenu_Term(&gSurvSel->menu);
    Heap_Free(gSurvSel);
    gSurvSel = nullptr;
}

void SurvSel_Update()
{
    UbScreen_Update(&gSurvSel->menu.screen);
}

void SurvSel_UpdateVoice()
{
    PlateMenu_UpdateTalk(&gSurvSel->menu);
}

void SurvSel_Draw()
{
    PlateMenu *menu = &gSurvSel->menu;
    PlateMenu_BeginDraw(menu);
    // The titles are texts 316 to 318, one for each course, and each plate also gets the best
    // entry of its own record.
    for (i32 plate = 0; plate < kSurvivalCourses; plate++)
        PlateMenu_DrawPlate(menu, plate, kUbTextSurvival + plate, &gSurvSel->titles[plate],
                            gSaveData->survivalBest[plate].best[0]);
    // The animation has more plates than there are courses, so the fourth and the fifth are
    // hidden.
    Clip_Show(player(), nullptr, "mc_window_plate04", false);
    Clip_Show(player(), nullptr, "mc_window_plate05", false);
    // Reads the record under the cursor in each frame, so it follows the player's moves.
    drawRecord(gSaveData->survivalBest[menu->cursor]);
    PlateMenu_EndDraw(menu);
}

void SurvSel_Input(i32 *result)
{
    PlateMenu *menu = &gSurvSel->menu;
    // PlateMenu_Input is asked only when PlateMenu_BeginInput lets it. Until a course is
    // confirmed, subMenuPosition keeps its old value.
    if (PlateMenu_BeginInput(menu) && PlateMenu_Input(menu, result) == kPlateConfirmed)
        gProgress->subMenuPosition = menu->cursor;
}

void SurvSel_SetupBattle()
{
    const SurvCourseRow &course = gSurvSel->courses[gSurvSel->menu.cursor];
    Battle_ClearWork();
    UbRuleRow_Apply(course.rule, kModePool, 1);
    BattleSetup_SetSide(0, BattleSide::kHuman, 0, 1, 1, 1, 0, nullptr);
    // The fighter isn't known yet. It is chosen on the next screen, after which selectLastFighter
    // calls Ub_SetupSolo.
    BattleSetup_SetMember(1, 0, 0, 0, 0, 0, 100.0_r, nullptr);
    for (i32 i = 0; i < kSurvivalFoes; i++)
        setFoe(i, UbFoe_Get(gSurvSel->foes, course.foes[i]));
    // Replaces what an earlier mission may have left, since survival is for one fighter without a
    // cost limit.
    gProgress->ub.members = 1;
    gProgress->ub.costLimit = 0;
}
