/*
 * Turns numbered commands into moves of the simulation's Flash animations. SimDay_Cmd looks a
 * number up in one table, whose rows either name a label to jump to or hold a function for work
 * that needs more than one jump. Those functions also change the shared gSimDay: the state,
 * cursors, plate bits and screen flags, which the day's update reads to decide what comes next.
 * Some start animations whose triggers bring later commands, so a sequence may span several
 * updates.
 */
#include "modes/sim/board/commands.h"

#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "modes/sim/day.h"
#include "modes/sim/games/games.h"
#include "sound/sound.h"

#include <bit>

namespace {

constexpr i32 kSoundSurprise = 25;
constexpr i32 kItemPlates = 3;

void send(i32 player, const char *parent, const char *format, i32 number, const char *label)
{
    Clip_Goto(SimDay_GetPlayer(player), parent, Clip_Number(format, number).text, label);
}

void sendRoot(i32 player, const char *label)
{
    Flash_GotoLabel(SimDay_GetPlayer(player), label, 1);
}

void sendStars(const char *label)
{
    // Stars light from the highest number down, one more than the level: level 0 lights one, level
    // 2 lights three.
    for (i32 star = kSimLastLevel; star >= kSimLastLevel - gProgress->sim.simLevel; star--)
        send(kSimBoard, "mc_chara_pt_plate", "mc_star_anime%02d", star, label);
}

void sendLamps(const char *label)
{
    // The current day counts too: lamps at 3 sends 00 to 03.
    for (i32 lamp = 0; lamp <= gSimDay->lamps; lamp++)
        send(kSimBoard, "mc_icon_timer", "mc_turn_lamp%02d", lamp, label);
}

void sendCards(const char *label)
{
    for (i32 card = 0; card < SimCards_Count(); card++)
        send(kSimCards, nullptr, "mc_card_anime%02d", card, label);
}

void sendMarks()
{
    for (i32 mark = 0; mark < 3; mark++)
        send(kSimChanges, nullptr, "mc_mark%02d", mark, "fl_start");
}

void showItem()
{
    // The lowest clear bit is the next free plate: bits 011 give plate 2, and 111 gives 3, which
    // is past the last plate and stops here.
    const i32 plate = std::countr_one(gSimDay->itemPlates);
    if (plate >= kItemPlates)
        return;
    gSimDay->itemPlates |= 1u << plate;
    send(kSimBoard, nullptr, "mc_plate_orrelin%d", plate, "fl_on_start");
}

void hideItem()
{
    // The highest set bit goes first, so plates empty in the reverse of the order they filled and
    // the bits stay without gaps. Bits 011 give plate 1 and leave 001; no bits give -1.
    const i32 plate = std::bit_width(gSimDay->itemPlates) - 1;
    if (plate < 0)
        return;
    gSimDay->itemPlates &= ~(1u << plate);
    send(kSimBoard, nullptr, "mc_plate_orrelin%d", plate, "fl_off_start");
}

// Picks the label by whether a visitor is on the screen, since he has to leave with the picture.
// kMonitorOff then stays set until updateBoard sees the board's trigger for a finished monitor.
void switchMonitorOff()
{
    u32 &flags = gSimDay->screen.flags;
    const bool visitor = flags & SimDayWork::kVisitorShown;
    Clip_Goto(SimDay_GetPlayer(kSimBoard), nullptr, "mc_sim_monita", visitor ? "fl_chara_out" : "fl_monita_off");
    flags = (flags & ~SimDayWork::kVisitorShown) | SimDayWork::kMonitorOff;
}

void showVisitor()
{
    // The picture is put in its slot before the clip brings it into view.
    SimDay_SetVisitorPicture(gSimDay->visitor);
    Clip_Goto(SimDay_GetPlayer(kSimBoard), nullptr, "mc_sim_monita", "fl_chara_in");
    gSimDay->screen.flags |= SimDayWork::kVisitorShown;
}

void hideVisitor()
{
    Clip_Goto(SimDay_GetPlayer(kSimBoard), nullptr, "mc_sim_monita", "fl_chara_only_out");
    gSimDay->screen.flags &= ~SimDayWork::kVisitorShown;
}

void startTimer()
{
    Clip_Goto(SimDay_GetPlayer(kSimBoard), nullptr, "mc_icon_timer", "fl_start");
    Clip_Goto(SimDay_GetPlayer(kSimBoard), "mc_icon_timer", "mc_icon_zephra_00", "fl_turn_on");
}

void warnOfRival()
{
    if (SimDay_IsBattleDay())
        Clip_Goto(SimDay_GetPlayer(kSimBoard), nullptr, "mc_icon_timer", "fl_enemy_on");
}

void lightRedLamps()
{
    sendLamps("fl_red_on");
    Clip_Goto(SimDay_GetPlayer(kSimBoard), "mc_icon_timer", "mc_icon_zephra_00", "fl_enemy_on");
}

void resetCursor(i32 state)
{
    // SimDay_ClipGoto finds the button through the cursor, so the old one must be switched off
    // before the cursor returns to 0 and the first is lit.
    SimDay_ClipGoto(kSimBoard, state, "fl_off_start");
    gSimDay->cursors[state] = 0;
    SimDay_ClipGoto(kSimBoard, state, "fl_on_start");
}

void openTrainings()
{
    sendRoot(kSimBoard, "fl_syugyo_botan_in");
    resetCursor(kSimTraining);
}

void cancelTrainings()
{
    sendRoot(kSimBoard, "fl_syugyo_cancel");
    gSimDay->state = kSimAction;
}

void askQuestion()
{
    gSimDay->state = kSimQuestion;
    sendRoot(kSimBoard, "fl_select_in");
    resetCursor(kSimQuestion);
}

void closeQuestion()
{
    sendRoot(kSimBoard, "fl_select_out");
    gSimDay->state = kSimEvent;
}

void openMenu()
{
    // After a declined quit the menu opens again, and menuReturn must keep the state from before
    // the first opening; storing kSimQuitDeclined would send the player back there.
    if (gSimDay->state != kSimQuitDeclined)
        gSimDay->menuReturn = gSimDay->state;
    gSimDay->state = kSimMenu;
    gSimDay->screen.flags |= SimDayWork::kMenuOpen;
    gSimDay->itemView = 0;
    sendRoot(kSimWindow, "fl_window_in");
    SimDay_ClipGoto(kSimWindow, kSimMenu, "fl_on_start");
    Snd_PlaySe(kSndMenus, kScreenOpen);
}

// Leaves the state and kMenuOpen alone; updateWindow deals with both when the window's animation
// has ended.
void sendMenu(const char *label, i32 sound)
{
    sendRoot(kSimWindow, label);
    Snd_PlaySe(kSndMenus, sound);
}

void surprise()
{
    Clip_Goto(SimDay_GetPlayer(kSimChanges), nullptr, "mc_surprise_icon", "fl_start");
    gSimDay->state = kSimChange;
    Screen_PlayEffect(kSoundSurprise);
}

void showChange()
{
    SimDay_ShowChange();
    gSimDay->state = kSimChange;
}

// A template, so that each player's version is a plain function without arguments that fits
// Command::run.
template <i32 player>
void play()
{
    Flash_Play(SimDay_GetPlayer(player), 1);
}

template <i32 player>
void reset()
{
    Flash_Reset(SimDay_GetPlayer(player), 0);
    Flash_Stop(SimDay_GetPlayer(player));
}

// A row works in one of three ways, tried in this order: run if set, then the clip with its label,
// then the label on the animation's own root.
struct Command {
    i32 number;
    i32 player = kSimBoard;
    const char *clip = nullptr; // the animation itself without one
    const char *label = nullptr;
    void (*run)() = nullptr; // instead
};

constexpr Command call(i32 number, void (*run)())
{
    return {.number = number, .run = run};
}

// The results of a game sit at offsets from its Won number: for the cards 40 is won, 41 lost, 42
// out and 43 reset. Those numbers have to stay free of other commands.
constexpr Command kCommands[] = {
    call(kSimLightStars, [] { sendStars("fl_on_start"); }),
    call(kSimLoopStars, [] { sendStars("fl_on_loop"); }),
    call(kSimShowItem, showItem),
    call(kSimHideItem, hideItem),
    {kSimMonitorOn, kSimBoard, "mc_sim_monita", "fl_start"},
    call(kSimMonitorOff, switchMonitorOff),
    call(kSimVisitorIn, showVisitor),
    call(kSimVisitorOut, hideVisitor),
    call(kSimStartTimer, startTimer),
    call(kSimLightLamps, [] { sendLamps("fl_on_start"); }),
    call(kSimWarnOfRival, warnOfRival),
    call(kSimRedLamps, lightRedLamps),
    {kSimActionsIn, kSimBoard, nullptr, "fl_botan_in"},
    {kSimActionsOut, kSimBoard, nullptr, "fl_botan_out"},
    call(kSimTrainingsIn, openTrainings),
    {kSimTrainingsOut, kSimBoard, nullptr, "fl_syugyo_botan_out"},
    call(kSimTrainingsCancelled, cancelTrainings),
    call(kSimQuestionIn, askQuestion),
    call(kSimQuestionOut, closeQuestion),
    call(kSimOpenMenu, openMenu),
    call(kSimCloseMenu, [] { sendMenu("fl_window_out", kScreenClose); }),
    call(kSimWidenMenu, [] { sendMenu("fl_wide", kScreenOpen); }),
    call(kSimNarrowMenu, [] { sendMenu("fl_normal", kScreenClose); }),
    call(kSimSurprise, surprise),
    call(kSimShowChange, showChange),
    {kSimStatIn, kSimChanges, nullptr, "fl_at_df_in"},
    call(kSimStatMarks, sendMarks),
    {kSimHealthIn, kSimChanges, "mc_pt_up_down", "fl_start"},
    {kSimHealthOut, kSimChanges, "mc_pt_up_down", "fl_out"},
    {kSimScoreIn, kSimChanges, "mc_score_up_down", "fl_start"},
    {kSimScoreOut, kSimChanges, "mc_score_up_down", "fl_out"},
    call(kSimLevelUp, SimDay_RaiseLevel),
    call(kSimCardsPlay, play<kSimCards>),
    call(kSimCardsShow, [] { sendCards("fl_on_start"); }),
    call(kSimCardsHide, [] { sendCards("fl_off_start"); }),
    call(kSimCardsMark, [] { SimCards_SendChosen("fl_on_maru_batsu"); }),
    {kSimCardsWon, kSimCards, "mc_win_text", "fl_start"},
    {kSimCardsWon + 1, kSimCards, "mc_lose_text", "fl_start"},
    {kSimCardsWon + 2, kSimCards, nullptr, "fl_card_out"},
    call(kSimCardsWon + 3, reset<kSimCards>),
    call(kSimShufflePlay, play<kSimShuffle>),
    {kSimBalloonIn, kSimShuffle, "mc_fukidasi_tibo", "fl_on"},
    {kSimBalloonOut, kSimShuffle, "mc_fukidasi_tibo", "fl_end"},
    call(kSimFiguresClose, SimTibo_Close),
    call(kSimFigureOpens, [] { SimTibo_SendChosen("fl_on_stop"); }),
    {kSimShuffleWon, kSimShuffle, "mc_win_text", "fl_start"},
    {kSimShuffleWon + 1, kSimShuffle, "mc_lose_text", "fl_start"},
    {kSimShuffleWon + 2, kSimShuffle, nullptr, "fl_game_out"},
    call(kSimShuffleWon + 3, reset<kSimShuffle>),
    call(kSimRocksPlay, play<kSimRocks>),
    {kSimShoot, kSimRocks, "mc_shot", "fl_shot_fait"},
    call(kSimShotHits, SimRocks_Burst),
    call(kSimRockBack, SimRocks_Renew),
    {kSimRocksWon, kSimRocks, "mc_win_text", "fl_start"},
    {kSimRocksWon + 1, kSimRocks, "mc_lose_text", "fl_start"},
    {kSimRocksWon + 2, kSimRocks, nullptr, "fl_game_out"},
    call(kSimRocksWon + 3, reset<kSimRocks>),
};

} // namespace

// A run function may send a further command from inside this loop, as showChange does through
// SimDay_ShowChange. The scan goes on after a match, so a number entered twice would run both
// rows.
void SimDay_Cmd(i32 number)
{
    for (const Command &command : kCommands) {
        if (command.number != number)
            continue;
        if (command.run)
            command.run();
        else if (command.clip)
            Clip_Goto(SimDay_GetPlayer(command.player), nullptr, command.clip, command.label);
        else
            sendRoot(command.player, command.label);
    }
}
