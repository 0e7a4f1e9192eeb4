// Cards show their numbers for a few seconds; then the player turns them over again, the lowest number first.
#include "console/console.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "modes/sim/board/commands.h"
#include "modes/sim/day.h"
#include "modes/sim/games/games.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <numeric>

// Shown has the number at each place on the table, Order the same numbers in ascending order. Next
// is the index in Order of the number to be picked now, or kWrongPick after a mistake.
i32 gSimCardShown[10], gSimCardOrder[10], gSimCardNext;
// One bit for each place on the table, bit 0 for the first.
u32 gSimCardPicked, gSimCardWrong;

namespace {

constexpr i32 kWrongPick = -1, kFrames = 60;
constexpr i32 kSoundTurn = 4;

// The shuffle game uses the same slot, so a game has to set it back to 0 when it begins.
i32 &cursor()
{
    return gSimDay->cursors[kSimEvent];
}

ClipName cardAt(i32 place)
{
    return Clip_Number("mc_card_anime%02d", place);
}

bool isPicked()
{
    return gSimCardPicked >> cursor() & 1;
}

// A picked card stays as it is.
void moveCursor(i32 right)
{
    const i32 next = SimCards_MoveCursor(right);
    // All other cards are picked, so the cursor stays where it is.
    if (next < 0)
        return;
    if (!isPicked())
        SimCards_Unselect();
    // Unselecting has to come before this and selecting after it, since both speak to the card
    // under the cursor.
    cursor() = next;
    SimCards_Select();
}

void pickCard()
{
    // Without this, a second press on a card already turned would count as a mistake.
    if (isPicked())
        return;
    const u32 card = 1u << cursor();
    gSimCardPicked |= card;
    SimDay_Cmd(kSimCardsMark);
    Screen_PlayEffect(kSoundTurn);
    // With 7, 2 and 5 on the table, Order is 2, 5, 7. Picking the 2 moves Next to 1; picking the 7
    // then fails against the 5 and decides the game.
    if (gSimCardShown[cursor()] == gSimCardOrder[gSimCardNext]) {
        gSimCardNext++;
        return;
    }
    gSimCardNext = kWrongPick;
    gSimCardWrong |= card;
}

// Returns true when the game is decided.
bool playCards()
{
    enum Trigger : u32 { kMarked = 1 << 2 };
    const PadState &pad = gPad[0];
    // Tested before the pad is read: after a mistake Next is -1, and another pick would use it as
    // an index.
    if (gSimCardNext == kWrongPick || gSimCardNext == SimCards_Count())
        return true;
    // Once the mark has been shown, the cursor goes on by itself. It then stands on an unpicked
    // card, so a trigger that stays set doesn't move it again.
    if (SimDay_GetPlayer(kSimCards)->triggers & kMarked && isPicked())
        moveCursor(1);
    else if (pad.gamePressed & kGameCross)
        pickCard();
    else if (pad.gameRepeat & (kGameLeft | kGameRight))
        moveCursor((pad.gameRepeat & kGameRight) != 0);
    return false;
}

void turnCards(i32 command)
{
    SimDay_Cmd(command);
    Screen_PlayEffect(kSoundTurn);
}

bool deal()
{
    SimCards_Deal(SimCards_Count());
    cursor() = 0;
    SimGame_Begin(kSimTextMemorise, kSimCardsPlay);
    return true;
}

bool isMemorised()
{
    // SimGame_Run leaves the counter alone during a play function and clears it between phases, so
    // it is free for use here. A speed of 3 gives 180 frames.
    return ++gSimDay->counter >= gSimCardRanks[gSimDay->ranks[0]].speed * kFrames;
}

bool hasWon()
{
    return gSimCardNext != kWrongPick;
}

enum Trigger : u32 { kEntered = 1 << 0, kToldOutcome = 1 << 1, kUp = 1 << 3, kDown = 1 << 4, kGone = 1 << 5 };

// Commands that turn cards are followed by a wait for the animation's signal, so the time to
// memorise starts when the cards are up and the pad counts when they are down again.
constexpr SimGamePhase kPhases[] = {
    {.play = deal},
    {.trigger = kEntered, .then = [] { turnCards(kSimCardsShow); }},
    {.trigger = kUp},
    {.play = isMemorised, .then = [] { turnCards(kSimCardsHide); }},
    {.trigger = kDown, .then = SimCards_Select},
    {.play = playCards},
    {.frames = kFrames, .then = [] { SimGame_ShowOutcome(kSimCardsWon, hasWon()); }},
    {.trigger = kToldOutcome, .then = [] { SimGame_End(kSimCardsWon); }},
    {.trigger = kGone, .then = [] { SimDay_Cmd(kSimCardsWon + 3); }},
};

} // namespace

SimGameTurn SimCards_Play(SimDayWork *)
{
    if (!SimGame_Run(kSimCards, kPhases))
        return kSimPlaying;
    return hasWon() ? kSimWon : kSimLost;
}

void SimCards_Draw()
{
    constexpr i32 kCell = 64;
    FlashPlayer *player = SimDay_GetPlayer(kSimCards);
    for (i32 i = 0; i < SimCards_Count(); i++) {
        const ClipName card = cardAt(i);
        const i32 number = gSimCardShown[i];
        // The picture has four numbers in a row: 6 is in column 2 of row 1, at 128, 64.
        Clip_SetCell(player, card.text, "mc_card_num", {number % 4 * kCell, number / 4 * kCell, kCell, kCell});
        const bool wrong = gSimCardWrong >> i & 1;
        Clip_SetCell(player, card.text, "mc_maru_batsu", {wrong ? kCell : 0, 0, kCell, kCell});
    }
    Clip_SetCell(player, nullptr, "mc_lose_text", {0, 128, 512, 128});
}

i32 SimCards_Count()
{
    return gSimCardRanks[gSimDay->ranks[0]].size;
}

void SimCards_SendChosen(const char *label)
{
    Clip_Goto(SimDay_GetPlayer(kSimCards), nullptr, cardAt(cursor()).text, label);
}

// The count may not exceed ten, the size of both arrays. All ten numbers are shuffled and the
// first ones dealt, so no number appears twice.
void SimCards_Deal(i32 count)
{
    constexpr i32 kNumbers = 10;
    std::iota(gSimCardOrder, gSimCardOrder + kNumbers, 0);
    for (i32 &card : gSimCardOrder)
        std::swap(card, gSimCardOrder[Port_Rand() % kNumbers]);
    // Has to happen before the sort, or the cards would lie on the table in ascending order. A
    // deal of 6, 2, 9 stays so in Shown and becomes 2, 6, 9 in Order.
    std::copy_n(gSimCardOrder, count, gSimCardShown);
    for (i32 i = 0; i < count; i++) {
        for (i32 k = i + 1; k < count; k++) {
            if (gSimCardOrder[k] < gSimCardOrder[i])
                std::swap(gSimCardOrder[i], gSimCardOrder[k]);
        }
    }
    gSimCardNext = 0;
    gSimCardPicked = gSimCardWrong = 0;
}

i32 SimCards_MoveCursor(i32 right)
{
    const i32 count = SimCards_Count();
    i32 place = cursor();
    for (i32 i = 1; i < count; i++) {
        // Going left adds count - 1, which keeps the remainder from being negative: with five
        // cards, place 0 leads to 4. The loop stops short of the place it started from.
        place = (place + (right ? 1 : count - 1)) % count;
        if (!(gSimCardPicked >> place & 1))
            return place;
    }
    return -1;
}

void SimCards_Select()
{
    SimCards_SendChosen("fl_select_in");
}

void SimCards_Unselect()
{
    SimCards_SendChosen("fl_off");
}
