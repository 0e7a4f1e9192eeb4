// Five figures stand in a row. One of them shows himself; then they close up and change places, and the player says
// where he is.
#include "menus/clips.h"
#include "menus/screen.h"
#include "modes/sim/board/commands.h"
#include "modes/sim/day.h"
#include "modes/sim/games/games.h"
#include "sys/pads/pad.h"
#include "sys/random.h"

#include <utility>

// The target is a place in the row, not a figure, so it changes whenever he is swapped. The speed
// is an index into sSimTiboSpeed.
i32 gSimTiboTarget, gSimTiboSpeed;

namespace {

constexpr i32 kFigures = 5;
constexpr i32 sSimTiboX[kFigures] = {76, 150, 224, 298, 372};
constexpr i32 sSimTiboSpeed[] = {6, 10, 14}; // in pixels a frame

// The path of a swap: both figures rise, pass each other, come down, and are then put back with
// their looks exchanged.
enum SwapPhase : i32 {
    kUp,
    kAcross,
    kDown,
    kDone,
};

// The offset of the left figure of the pair; the right one gets the same height and the opposite
// way across.
i32 gSimTiboState, gSimTiboDx, gSimTiboDy;
i32 gSimTiboFirst, gSimTiboSecond, gSimTiboCount;
// sSwaps is set while a pair is on its way, and keeps shuffle from picking another.
bool gSimTiboWon, sSwaps;

i32 &cursor()
{
    return gSimDay->cursors[kSimEvent];
}

ClipName figureAt(i32 place)
{
    return Clip_Number("mc_tibo%02d", place);
}

const SimGameRow &row()
{
    return gSimTiboRanks[gSimDay->ranks[2]];
}

bool begin()
{
    gSimTiboTarget = static_cast<i32>(Rand_Range(kFigures));
    gSimTiboSpeed = row().speed;
    gSimTiboCount = gSimTiboState = gSimTiboDx = gSimTiboDy = 0;
    gSimTiboWon = sSwaps = false;
    cursor() = 0;
    SimGame_Begin(kSimTextFollow, kSimShufflePlay);
    return true;
}

void pickPair()
{
    constexpr u32 kDraws = 256, kOthers = 169;
    constexpr i32 kSoundSwap = 30;
    // A draw of 170 to 255, about one in three, takes the target at once. Otherwise any of the
    // five is drawn, the target among them, so he takes part in nearly half of the swaps.
    i32 a = Rand_Range(kDraws) > kOthers ? gSimTiboTarget : static_cast<i32>(Rand_Range(kFigures));
    i32 b = a;
    // The second figure is neither the first nor the target. At least three others remain, so the
    // loop finds one.
    while (b == a || b == gSimTiboTarget)
        b = static_cast<i32>(Rand_Range(kFigures));
    // SimTibo_Swap needs the left one first: with a negative way, the figures would cross in a
    // single step.
    if (a > b)
        std::swap(a, b);
    gSimTiboFirst = a;
    gSimTiboSecond = b;
    Screen_PlayEffect(kSoundSwap);
}

// Returns true when all swaps are done.
bool shuffle()
{
    if (!sSwaps) {
        // Tested before a new pair is picked, so the phase ends in the frame after the last swap.
        if (gSimTiboCount == row().size)
            return true;
        pickPair();
        sSwaps = true;
    }
    if (SimTibo_Swap(gSimTiboFirst, gSimTiboSecond)) {
        sSwaps = false;
        gSimTiboCount++;
    }
    return false;
}

// Returns true when he has chosen.
bool choose()
{
    const PadState &pad = gPad[0];
    if (pad.gamePressed & kGameCross) {
        // Compares places, and the target's place has followed all the swaps.
        gSimTiboWon = cursor() == gSimTiboTarget;
        SimDay_Cmd(kSimFigureOpens);
        return true;
    }
    if (pad.gameRepeat & (kGameLeft | kGameRight)) {
        // The label goes to the figure under the cursor, so the old one is switched off before the
        // cursor moves and the new one on after it.
        SimTibo_CursorOff();
        // The row is closed to a ring: left from 0 adds 4 and gives 4.
        cursor() = (cursor() + (pad.gameRepeat & kGameRight ? 1 : kFigures - 1)) % kFigures;
        SimTibo_CursorOn();
    }
    return false;
}

void moveFigure(i32 place, i32 dx, i32 dy)
{
    FlashPlayer *player = SimDay_GetPlayer(kSimShuffle);
    const FlashClipRef figure = Clip_Find(player, nullptr, figureAt(place).text);
    Flash_ClipSetOffset(player, &figure, dx, dy);
}

enum Trigger : u32 { kEntered = 1 << 0, kToldOutcome = 1 << 1, kOpened = 1 << 2, kClosed = 1 << 4, kGone = 1 << 5 };

// The balloon shows the target for 120 frames. The figures must have closed before the shuffle
// starts, and the cursor appears only after it, so that it doesn't disturb the eye.
constexpr SimGamePhase kPhases[] = {
    {.play = begin},
    {.trigger = kEntered, .then = [] { SimDay_Cmd(kSimBalloonIn); }},
    {.frames = 120, .then = [] { SimDay_Cmd(kSimBalloonOut); }},
    {.frames = 10, .then = [] { SimDay_Cmd(kSimFiguresClose); }},
    {.trigger = kClosed},
    {.frames = 60},
    {.play = shuffle, .then = SimTibo_CursorOn},
    {.play = choose},
    {.trigger = kOpened},
    {.frames = 30, .then = [] { SimGame_ShowOutcome(kSimShuffleWon, gSimTiboWon); }},
    {.trigger = kToldOutcome, .then = [] { SimGame_End(kSimShuffleWon); }},
    {.trigger = kGone, .then = [] { SimDay_Cmd(kSimShuffleWon + 3); }},
};

} // namespace

SimGameTurn SimTibo_Play(SimDayWork *)
{
    if (!SimGame_Run(kSimShuffle, kPhases))
        return kSimPlaying;
    return gSimTiboWon ? kSimWon : kSimLost;
}

void SimTibo_Draw()
{
    constexpr i32 kCell = 64;
    FlashPlayer *player = SimDay_GetPlayer(kSimShuffle);
    const FlashClipRef balloon = Clip_Find(player, nullptr, "mc_fukidasi_tibo");
    // The x of the target's place puts the balloon over him.
    Flash_ClipSetOffset(player, &balloon, sSimTiboX[gSimTiboTarget], 0);
    Clip_SetCell(player, nullptr, "mc_lose_text", {0, 128, 512, 128});
    for (i32 i = 0; i < kFigures; i++) {
        const ClipName figure = figureAt(i);
        const bool target = i == gSimTiboTarget;
        // The looks depend on the place alone. When a swap changes the target, the picture that
        // marks him changes place with it.
        Clip_SetCell(player, figure.text, "mc_maru_batsu", {target ? 0 : kCell, 0, kCell, kCell});
        Clip_SetCell(player, figure.text, "mc_tibo_anime00", {target ? kCell : 0, 0, kCell, 2 * kCell});
    }
}

void SimTibo_Close()
{
    for (i32 i = 0; i < kFigures; i++)
        Clip_Goto(SimDay_GetPlayer(kSimShuffle), nullptr, figureAt(i).text, "fl_off_start");
}

void SimTibo_SendChosen(const char *label)
{
    Clip_Goto(SimDay_GetPlayer(kSimShuffle), nullptr, figureAt(cursor()).text, label);
}

void SimTibo_CursorOn()
{
    SimTibo_SendChosen("fl_select_loop");
}

void SimTibo_CursorOff()
{
    SimTibo_SendChosen("fl_select_off");
}

i32 SimTibo_Swap(i32 left, i32 right)
{
    constexpr i32 kHeight = -110;
    // The distance between the two places in pixels: 0 and 3 are 298 - 76 = 222 apart.
    const i32 speed = sSimTiboSpeed[gSimTiboSpeed], way = sSimTiboX[right] - sSimTiboX[left];
    // Read before the switch, whose last case sets the state back to kUp. The call that finds
    // kDone is the one to report the end.
    const bool done = gSimTiboState == kDone;
    switch (gSimTiboState) {
    case kUp:
        gSimTiboDy -= speed;
        if (gSimTiboDy > kHeight)
            break;
        // Takes off what the last step went too far: at speed 14 the eighth step reaches -112 and
        // is set to -110.
        gSimTiboDy = kHeight;
        gSimTiboState = kAcross;
        break;
    case kAcross:
        gSimTiboDx += speed;
        if (gSimTiboDx < way)
            break;
        gSimTiboDx = way;
        gSimTiboState = kDown;
        break;
    case kDown:
        gSimTiboDy += speed;
        if (gSimTiboDy < 0)
            break;
        gSimTiboDy = 0;
        gSimTiboState = kDone;
        break;
    default:
        gSimTiboState = kUp;
        gSimTiboDx = gSimTiboDy = 0;
        // Done together with clearing the offsets: the figures jump back home and the target takes
        // the other place, so it looks as if they had really changed. Their sum less the target
        // gives the other one: for 1 and 3, a target of 1 becomes 3.
        if (gSimTiboTarget == left || gSimTiboTarget == right)
            gSimTiboTarget = left + right - gSimTiboTarget;
        break;
    }
    moveFigure(left, gSimTiboDx, gSimTiboDy);
    moveFigure(right, -gSimTiboDx, gSimTiboDy);
    return done;
}
