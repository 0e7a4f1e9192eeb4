/*
 * Lets the player pick one of the prepared missions and sets up its battle. MisSel_Run loads the
 * tables, runs the screen unless MisSel_Test has already chosen, and fills the battle from the
 * chosen row before the work is freed. The list and detail views come from PlateMenu; added here
 * are the pages, turned with left and right. A mission's index is page * kMissionsOnPage + cursor,
 * kept in `chosen` and, on confirming, split into page and position in gProgress. The result is 0
 * when cancelled, 2 for a scripted battle and 1 for the others.
 */
#include "modes/ultimate/missions/select.h"

#include "battle/work.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <iterator>

Ref<MisSelWork> gMisSel;

namespace {

constexpr PlateStyle kStyle = {
    .menuPage = kPageMissions,
    .plates = kMissionsOnPage,
    .greeting = 51,
    .animation = 1,
    .background = 4,
    .icons = 8,
    .iconWindow = 7,
    .lipTable = 17,
    .open = "fl_mission_%02d_in",
    .close = "fl_mission_%02d_cansel",
    .firstNumber = 1,
    .cancel = "fl_mission100_menu_cansel",
};

constexpr ScreenPicture kPictures[MisSelWork::kTextures] = {
    {3, 0},  {3, 1},  {3, 15}, {3, 14}, {3, 18}, {3, 19}, {3, 23}, {3, 20}, {3, 11}, {},     {},      {3, 22}, {3, 21},
    {3, 2},  {3, 16}, {3, 9},  {3, 6},  {3, 5},  {3, 7},  {},      {3, 3},  {3, 4},  {},     {},      {},      {},
    {3, 13}, {},      {3, 24}, {3, 17}, {3, 10}, {3, 8},  {3, 12}, {5, 0},  {5, 1},  {5, 3}, {3, 25}, {3, 26}, {3, 27},
};

// How many fighters the player sends, by kind; 0 for a battle that doesn't ask for a team.
constexpr i32 kMissionTeamSize[] = {1, 2, 3, 4, 0, 0, 5, 5, 0, 0, 5};

// Kind 2 sends three fighters and kind 10 five. The scripted kind 9 asks for none, and neither
// does a kind beyond the table.
i32 teamSizeOf(u16 kind)
{
    return kind < std::size(kMissionTeamSize) ? kMissionTeamSize[kind] : 0;
}

void initTexts()
{
    constexpr i32 kTitleWidth = 235;
    for (TextBox &title : gMisSel->titles) {
        TextBox_Init(&title, gMisSel->texts, 0);
        TextBox_SetMaxWidth(&title, kTitleWidth);
        TextBox_SetLineOffsets(&title, 0, -10, 0, 0, 0);
    }
    TextBox_Init(&gMisSel->kind, gMisSel->texts, 0);
    TextBox_Init(&gMisSel->costLimit, gMisSel->texts, 0);
}

// Whether the player asked for another page. There is none beside the outer ones.
bool turnPage()
{
    const u32 buttons = gPad[0].gameRepeat;
    // Up and down take precedence, so a diagonal press moves the cursor and leaves the page alone.
    const bool turns = buttons & (kGameLeft | kGameRight) && !(buttons & (kGameUp | kGameDown));
    // Pages stay put in the detail view, where `chosen` has already been fixed.
    if (gMisSel->menu.view != kPlateList || !turns)
        return false;
    const i32 page = gMisSel->page + (buttons & kGameLeft ? -1 : 1);
    if (0 <= page && page < gMisSel->openPages) {
        gMisSel->page = page;
        PlateMenu_PlayMove(&gMisSel->menu);
    }
    // Also true at an outer page, where nothing moves: the press counts as handled, and
    // MisSel_Input skips the plates for this frame.
    return true;
}

} // namespace

i32 MisSel_Run(i32 member)
{
    MisSel_Init(member);
    i32 result = 1;
    // When the test has chosen a mission, the result stays 1 and the battle is set up without the
    // screen.
    if (!MisSel_Test())
        result = UbScreen_Run(&gMisSel->menu.screen, {MisSel_Update, MisSel_UpdateVoice, MisSel_Draw, MisSel_Input});
    // Reads the tables through gMisSel and therefore has to come before MisSel_Term.
    if (result) {
        MisSel_SetupBattle();
        result = gMisSel->missions[gMisSel->chosen].kind == MissionRow::kScripted ? 2 : 1;
    }
    MisSel_Term();
    return result;
}

void MisSel_Init(i32 member)
{
    gMisSel = Heap_New<MisSelWork>();
    MisSelWork *work = gMisSel;
    UbScreen_Init(&work->menu.screen, member);
    u8 *sprites = work->menu.screen.sprites;
    work->missions = Archive_GetEntry<const MissionRow>(sprites, 10);
    work->foes = Archive_GetEntry<const UbFoeRow>(sprites, 11);
    work->faces = Archive_GetEntry(sprites, 15);
    work->texts = Archive_GetEntry<const TextTable>(sprites, 18);
    Screen_BindPictures(sprites, kPictures, MisSelWork::kTextures, work->textures);
    PlateMenu_Init(&work->menu, &kStyle, work->textures);
    // The text boxes are given work->texts, so the table must be loaded by now.
    initTexts();
    // At least one page is open, and at most 20. The page is then limited to the open ones: with 4
    // open, a stored page 7 becomes 3.
    work->openPages = std::clamp(gSaveData->missionOpen, 1, kMissionPages);
    work->page = std::clamp(gProgress->ub.missionPage, 0, work->openPages - 1);
    work->menu.cursor = std::clamp(gProgress->subMenuPosition, 0, kMissionsOnPage - 1);
}

void MisSel_Term()
{
    PlateMenu_Term(&gMisSel->menu);
    Heap_Free(gMisSel);
    gMisSel = nullptr;
}

void MisSel_Update()
{
    UbScreen_Update(&gMisSel->menu.screen);
}

void MisSel_UpdateVoice()
{
    PlateMenu_UpdateTalk(&gMisSel->menu);
}

void MisSel_Input(i32 *result)
{
    PlateMenu *menu = &gMisSel->menu;
    if (!PlateMenu_BeginInput(menu) || turnPage())
        return;
    const PlateChoice choice = PlateMenu_Input(menu, result);
    if (choice == kPlateOpened) {
        // Page 3 with the cursor on 2 is mission 17, counted from 0.
        gMisSel->chosen = gMisSel->page * kMissionsOnPage + menu->cursor;
    } else if (choice == kPlateConfirmed) {
        // Stored on confirming, not on opening. MisSel_Init returns to this place, and
        // MisResult_Init works out the mission from it.
        gProgress->ub.missionPage = gMisSel->page;
        gProgress->subMenuPosition = menu->cursor;
    }
}

// Splits the index the way MisSel_Input joins it: 17 becomes page 3, cursor 2. No check is made
// against the open pages.
void MisSel_Choose(i32 mission)
{
    gMisSel->chosen = mission;
    gMisSel->page = mission / kMissionsOnPage;
    gMisSel->menu.cursor = mission % kMissionsOnPage;
}

// Takes the distance between the two tables, so it relies on the foes lying directly behind the
// missions. 5200 bytes at 52 a row are 100 rows; a remainder shorter than a row is dropped.
i32 MisSel_CountRows()
{
    const auto *end = reinterpret_cast<const u8 *>(gMisSel->foes.get());
    const auto *start = reinterpret_cast<const u8 *>(gMisSel->missions.get());
    return static_cast<i32>((end - start) / sizeof(MissionRow));
}

void MisSel_SetupBattle()
{
    const MissionRow &row = gMisSel->missions[gMisSel->chosen];
    const i32 foes = UbFoe_Count(gMisSel->foes, row.foes);
    // Empties the battle's work before the calls below fill it, so it has to stay ahead of them.
    Battle_ClearWork();
    if (row.kind == MissionRow::kScripted)
        BattleSetup_SetScript(row.script);
    UbRuleRow_Apply(row.rule, row.rule.announcer, foes);
    // Puts the row's foes on side 1 in their order, each with the costume, computer level and
    // items of its own foe row.
    for (i32 i = 0; i < foes; i++) {
        const UbFoeRow &foe = UbFoe_Get(gMisSel->foes, row.foes[i]);
        const ItemSet items = UbFoe_GetItems(foe);
        BattleSetup_SetMember(1, i, foe.character, foe.costume, 0, foe.cpuLevel, 100.0_r, &items);
    }
    // Leaves the player's team size and cost limit in the progress, as the player's own side isn't
    // filled here. A size of 0 means that no team is asked for.
    gProgress->ub.members = teamSizeOf(row.kind);
    gProgress->ub.costLimit = row.costLimit;
}
