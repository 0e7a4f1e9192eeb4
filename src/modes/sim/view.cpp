// What the board shows.
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/sim/day.h"
#include "modes/sim/games/games.h"
#include "sys/flash/draw.h"
#include "sys/screen/dialog.h"

#include <algorithm>

namespace {

constexpr i32 kDigit = 32;

FlashPlayer *board()
{
    return SimDay_GetPlayer(kSimBoard);
}

void drawHealth(i32 health)
{
    const char *plate = "mc_chara_pt_plate";
    const FlashClipRef red = Clip_Find(board(), plate, "mc_gauge_red");
    // Full health leaves the red gauge in place, and each point less moves it 1.55 to the left: at
    // 50 the offset is -77.5, cut to -77.
    Flash_ClipSetOffset(board(), &red, i32(Real(health - 100) * 1.55_r), 0);
    Num_DrawChild(board(), plate, "mc_status_num%02d", 0, 3, health, kDigit, kDigit, kZerosHidden, 0);
}

void drawStat(const char *plate, const char *digits, i32 value)
{
    // Both numbers share one set of digit clips: the value starts at digit 2, the cap at digit 0,
    // with two digits each.
    Num_DrawChild(board(), plate, digits, 2, 2, value, kDigit, kDigit, kZerosHidden, 0);
    Num_DrawChild(board(), plate, digits, 0, 2, SimDay_GetCap(), kDigit, kDigit, kZerosHidden, 0);
}

void drawNumbers()
{
    // The day is counted from 0 and shown from 1, so simDay 0 reads as day 1.
    const SimProgress &sim = gProgress->sim;
    Num_DrawChild(board(), "mc_icon_timer", "mc_sim_time_num%02d", 0, 3, sim.simDay + 1, kDigit, kDigit, kZerosHidden,
                  0);
    drawHealth(sim.simHealth);
    drawStat("mc_at_plate", "mc_at_num%02d", sim.simAttack);
    drawStat("mc_df_plate", "mc_df_num%02d", sim.simDefence);

    // The two zeros behind them are part of the plate.
    Num_DrawChild(board(), "mc_point_plate", "mc_score_num%02d", 2, 7, sim.simScore, kDigit, kDigit, kZerosHidden, 0);
}

// The carried items without gaps, then nothing.
void drawItemNames()
{
    constexpr i32 kNone = SimDayWork::kNone;
    i32 items[] = {SimDay_GetCarriedItem(0), SimDay_GetCarriedItem(1), SimDay_GetCarriedItem(2)};
    // remove() closes the gaps but leaves old values in the tail it returns, so these are
    // overwritten. Empty, 7, 3 becomes 7, 3, empty; without the fill the last name would show
    // twice.
    std::ranges::fill(std::ranges::remove(items, kNone), kNone);
    FlashPlayer *player = SimDay_GetPlayer(kSimWindow);
    for (i32 i = 0; i < 3; i++)
        Clip_SetLine(player, nullptr, Clip_Number("mc_item_name_%d", i + 1).text, items[i], &gSimDay->itemBoxes[i]);
}

void drawMenu()
{
    constexpr i32 kPlates = 3, kWordWidth = 512, kWordHeight = 32;
    FlashPlayer *player = SimDay_GetPlayer(kSimWindow);
    SimDay_SetMenuAlpha(gSimDay->itemView);
    for (i32 plate = 0; plate < kPlates; plate++)
        Clip_SetText(player, Clip_Number("mc_menu_plate_%d", plate + 1).text, "mc_menu_text",
                     {0, plate * kWordHeight, kWordWidth, kWordHeight});
    // Without any item the plate is dimmed to 0.4 instead of hidden.
    Clip_SetColor(player, nullptr, "mc_menu_plate_2", SimDay_CountItems() ? 1.0_r : 0.4_r); // the items
    drawItemNames();
}

void drawRound()
{
    if (gSimDay->state == kSimRoundStarts)
        Num_Draw(SimDay_GetPlayer(kSimRound), "mc_round_num%02d", 0, 2, gProgress->sim.simDay / kSimBlock + 1, kDigit,
                 kDigit, kZerosHidden);
}

// The order of the calls is the order of the layers: the board and the players up to kSimRocks,
// the message, the menu window, the round, and the dialog last. The loop counts on the enum's
// order, so a player put between those two is drawn here as well.
void drawPlayers()
{
    for (i32 player = kSimBoard; player <= kSimRocks; player++)
        Flash_Draw(SimDay_GetPlayer(player));
    MsgWin_Draw(gSimDay->message);
    // The call returns the part that was set before, which is put back once the window is drawn.
    const i32 part = Port_MenuPart(kPartPanel);
    Flash_Draw(SimDay_GetPlayer(kSimWindow));
    Port_MenuPart(part);
    // The portraits hold for the round's player alone and are taken back right after it, so that
    // the dialog is drawn without them.
    Flash_PortPortraits(gSimDay->textures[kSimRound][0], gSimDay->textures[kSimRound][1]);
    Flash_Draw(SimDay_GetPlayer(kSimRound));
    Flash_PortPortraits(nullptr, nullptr);
    Dialog_Draw(1);
}

} // namespace

// The helpers set numbers, texts and colours on the players first; drawPlayers comes last so that
// this frame already shows them.
void SimDay_Draw()
{
    Port_MenuPage(kPageSimDay);
    Screen_DrawBackground(gSimDay->screen.background);
    drawNumbers();
    drawMenu();
    SimDay_DrawChanges();
    SimCards_Draw();
    SimRocks_Draw();
    SimTibo_Draw();
    drawRound();
    drawPlayers();
    Port_MenuPage(0);
}

// Item names and menu plates are three pairs of clips in the same window. One set gets full alpha
// and the other none, so both must be changed together. drawMenu repeats this each frame from
// itemView.
void SimDay_SetMenuAlpha(i32 itemView)
{
    FlashPlayer *player = SimDay_GetPlayer(kSimWindow);
    for (i32 i = 1; i <= 3; i++) {
        const FlashClipRef item = Clip_Find(player, nullptr, Clip_Number("mc_item_name_%d", i).text);
        const FlashClipRef plate = Clip_Find(player, nullptr, Clip_Number("mc_menu_plate_%d", i).text);
        Flash_ClipSetAlpha(player, &item, itemView ? 1.0_r : 0.0_r);
        Flash_ClipSetAlpha(player, &plate, itemView ? 0.0_r : 1.0_r);
    }
}
