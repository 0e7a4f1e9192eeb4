// What the tournament menu draws.
#include "gs/placement/placement.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"
#include "modes/tournament/menu/menu.h"
#include "sys/flash/timeline.h"

#include <string_view>

namespace {

constexpr i32 kIcon = 64, kRow = 32;

FlashPlayer *player()
{
    return &gTourMenu->player;
}

// The sheet has four icons to a row: icon 5 lies at x 64, y 64.
ClipCell iconCell(i32 icon)
{
    return {icon % 4 * kIcon, icon / 4 * kIcon, kIcon, kIcon};
}

// The clips of the prize money are named after the game's currency, so they are found by the digits in them.
bool showsMoney(const FlashClip &clip)
{
    // Only what stands in the timeline's slots at this moment is seen; a slot may be empty.
    for (u16 i = 0; i < clip.timeline.depthCount; i++) {
        const FlashClip *child = clip.timeline.slots[i].clip;
        if (child && std::string_view(child->name) == "menu_text_num0")
            return true;
    }
    return false;
}

const char *findMoney(i32 number)
{
    const FlashClipList *list = player()->clips;
    for (i32 i = 0; i < list->count; i++) {
        // The count goes down only at clips that show money, because && stops before it at the
        // others. Number 1 thus passes over the first such clip and returns the second, so the
        // winner's clip must come before the runner-up's in the list.
        if (showsMoney(list->clips[i]) && number-- == 0)
            return list->clips[i].name;
    }
    return "";
}

void drawPrizes()
{
    constexpr i32 kDigits = 7;
    const auto &prizes = gTourMenu->prizes->tournaments[gTourMenu->tournament].prizes;
    // Free entry gives no prizes, so its digits stay blank.
    const i32 zeros = gTourMenu->entry == kFreeEntry ? kAllBlank : kZerosHidden;
    // The prize is both the row in the table and the number of the clip that shows it. The column
    // is tourPick from the save, not the menu's own difficulty, and must be 0 to 2.
    for (i32 prize = kPrizeWinnerMoney; prize <= kPrizeRunnerUpMoney; prize++) {
        Num_DrawChild(player(), findMoney(prize), "menu_text_num%d", 0, kDigits, prizes[prize][gSaveData->tourPick],
                      kRow, kRow, zeros, 0);
    }
}

void drawEntryPlates()
{
    for (i32 entry = 0; entry < 2; entry++) {
        // The plates are named from 1, the entries count from 0.
        const ClipName plate = Clip_Number("mc_menu_plate_%02d", entry + 1);
        Clip_SetText(player(), plate.text, "mc_menu_text", {0, entry * kRow, 512, kRow});
    }
}

void drawTournamentPlates()
{
    for (i32 tournament = 0; tournament < kTournaments; tournament++) {
        const ClipName plate = Clip_Number("mc_taikai_plate_%02d", tournament + 1);
        // The shift binds before the &, so this tests the tournament's own bit: flags of 0x05
        // light up tournaments 0 and 2 and dim the others. Free entry opens them all.
        const bool isOpen = gTourMenu->entry == kFreeEntry || gSaveData->tourFlags >> tournament & 1;
        Clip_SetColor(player(), nullptr, plate.text, isOpen ? 1.0_r : 0.5_r);
        // The texts begin at row 2: tournament 0 at y 64, tournament 4 at y 192.
        Clip_SetText(player(), plate.text, "mc_taikai_text", {0, (tournament + 2) * kRow, 512, kRow});
        Clip_SetCell(player(), plate.text, "mc_taikai_icon_s", {tournament * kIcon, 0, kIcon, kIcon});
    }
}

void drawTitle()
{
    const i32 tournament = gTourMenu->tournament;
    // Four titles stand below one another, and the quotient passed with the cell counts the groups
    // of four. Tournament 4 starts again at y 0, with 1 as the quotient.
    const ClipCell title = {0, tournament % 4 * 64, 512, 64};
    Clip_SetCell(player(), "mc_taikaititle_plate", "mc_taikaititle_text", title, tournament / 4);
    Clip_SetCell(player(), "mc_taikaititle_plate", "mc_plate_icon_mark", iconCell(tournament));
    Clip_SetCell(player(), nullptr, "mc_taikai_icon", iconCell(tournament), tournament);
}

void drawSettings()
{
    const bool isFree = gTourMenu->entry == kFreeEntry;
    const struct {
        const char *name;
        i32 x;
    } kArrows[] = {{"mc_yajirusi_r", 0}, {"mc_yajirusi_l", kIcon}};
    for (const auto &arrow : kArrows) {
        Clip_SetCell(player(), "mc_yajirusi_u_l", arrow.name, {arrow.x, 0, kIcon, kIcon});
        // Both arrows are set up in either case, but seen only with free entry.
        Clip_Show(player(), "mc_yajirusi_u_l", arrow.name, isFree);
    }
    for (i32 difficulty = 0; difficulty < 3; difficulty++) {
        const ClipName plate = Clip_Number("mc_zephraball_off_%02d", difficulty + 1);
        Clip_SetText(player(), plate.text, "mc_zephraball", {difficulty * kIcon, 0, kIcon, kIcon});
    }
    // The field holds one less than the number of players: 7 stands for eight and takes cell 8, at
    // x 0, y 128.
    Clip_SetCell(player(), nullptr, "mc_suji_01", iconCell(gTourMenu->entrants + 1));
}

void drawCaptions()
{
    constexpr struct {
        const char *name;
        i32 row;
    } kCaptions[] = {
        {"mc_plate_text_01_1", 1}, {"mc_plate_text_01_2", 0}, {"mc_menu_text_01_1", 1}, {"mc_menu_text_01_2", 2}};
    for (const auto &caption : kCaptions)
        Clip_SetCell(player(), nullptr, caption.name, {0, caption.row * kRow, 256, kRow});
}

void drawShip()
{
    constexpr i32 kFirstCell[4] = {0, 0, kIcon, kIcon};
    const FlashClipRef ship = Clip_Find(player(), nullptr, "mc_icon_ship");
    // The timer and the frame live in gTourMenu, as the animation has to go on from one draw to
    // the next.
    FlashAnim_Sheet(player(), &ship, &gTourMenu->shipTimer, &gTourMenu->shipFrame, kFirstCell, 4, 1, 4);
}

} // namespace

void TourMenu_Draw()
{
    // Holds for all that is drawn below, and is set back to 0 at the end.
    Port_MenuPage(kPageTournament);
    Screen_DrawBackground(gTourMenu->background);

    FlashAnim_Face(player(), Clip_FindFace(player(), "_eye"), Clip_FindFace(player(), "_mouth"), &gTourMenu->blink,
                   &gTourMenu->talk, true);
    // Two digits are enough for hours 0 to 23; hour 7 shows as 07.
    Num_DrawChild(player(), "mc_timer", "mc_timer_num%02d", 2, 2, gSaveData->tourClock, kIcon, kIcon, kZerosShown, 0);
    drawPrizes();
    drawEntryPlates();
    drawTournamentPlates();
    drawTitle();
    drawSettings();
    drawCaptions();
    drawShip();

    // The calls above only prepare the clips, so they must come before this for the frame to show
    // them. The card follows the menu, and the windows follow both.
    Flash_Draw(player());
    Flash_Draw(&gTourMenu->cardPlayer);
    IconWin_Draw();
    MsgWin_Draw(gTourMenu->line);
    Port_MenuPage(0);
}
