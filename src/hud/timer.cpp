/*
 * Shows a time limit or a count as up to three digits over a frame, inside a root node that slides
 * out and back in. The setters store the value and choose the frame; the update callbacks of the
 * two nodes then turn it into sprite positions, and the draw callback paints the result. All of
 * this shares one heap block, so HudTimer_Init must come before the other calls and HudTimer_Term
 * after them.
 */
#include "hud/timer.h"

#include "hud/hud.h"
#include "hud/node.h"
#include "hud/pictures.h"
#include "hud/sprites.h"
#include "sys/heap.h"
#include "sys/ramp.h"
#include "ui/panels.h"

#include <algorithm>

namespace {

// The digits take places 1 to 3, so the label has to start at 4; the mark is then 5 and the total
// 6.
enum Sprite : i32 { kFrame, kDigits, kLabel = 4, kMark, kSprites }; // three digits, the ones first
constexpr i32 kDigitCount = 3;

struct HudTimerWork {
    Ref<TexSet> texSet;
    HudSprite sprites[kSprites];
    HudNode nodes[2];
    i32 value;
    // Holds the value from before the latest HudTimer_SetTime. While it differs from value, pulse
    // restarts its ramp.
    i32 prevValue;
    Ramp pulseRamp;
    Ramp slideRamp;
    i32 isTime; // otherwise a count
    i32 markShown;
};

} // namespace

static Ref<HudTimerWork> gHudTimer;

static void HudTimer_UpdateRoot(HudNode *root)
{
    if (!Hud_IsPaused())
        Ramp_Step(&gHudTimer->slideRamp);
    HudNode_SetPos(root, 0, i32(gHudTimer->slideRamp.value * -224.0_r));
}

static void putDigit(i32 digit, i32 cell, i32 x)
{
    constexpr i32 kCell = 32, kCellsInRow = 4;
    HudSprite *sprite = &gHudTimer->sprites[kDigits + digit];
    // Cells are counted along rows of four: cell 10 is column 2 of row 2, so u and v are both 64.
    const i32 u = cell % kCellsInRow * kCell, v = cell / kCellsInRow * kCell;
    HudSprite_SetRect(sprite, x, x + kCell, -kCell, 0);
    HudSprite_SetUv(sprite, u, u + kCell, v, v + kCell);
}

static void showDigits(i32 count)
{
    for (i32 i = 0; i < kDigitCount; i++)
        HudSprite_Show(&gHudTimer->sprites[kDigits + i], i < count);
}

static void moveDigits(i32 x, i32 y)
{
    for (i32 i = 0; i < kDigitCount; i++)
        HudSprite_Move(&gHudTimer->sprites[kDigits + i], x, y);
}

static void writeNumber(i32 number)
{
    constexpr i32 kAdvance = 11, kCell = 32;
    // For 57, count is 2 and ones is 11: the 7 goes to x 11, the 5 to x 0, and the unused third
    // digit is hidden. The pair is 43 wide, so moving it by -21 centres it.
    const i32 count = number >= 100 ? 3 : number >= 10 ? 2 : 1;
    const i32 ones = kAdvance * (count - 1);
    for (i32 i = 0, rest = number; i < kDigitCount; i++, rest /= 10)
        putDigit(i, rest % 10, ones - i * kAdvance);
    showDigits(count);
    moveDigits(-((ones + kCell) / 2), 0);
}

static void writeInfinity()
{
    constexpr i32 kLeftHalf = 10;
    // The sign is two neighbouring cells that meet at x 1, the left one from -31 and the right one
    // up to 33. The third digit gets a valid cell but stays hidden.
    putDigit(0, kLeftHalf + 1, 1);
    putDigit(1, kLeftHalf, -31);
    putDigit(2, 0, 0);
    showDigits(2);
}

// Each of the last seconds makes the digits jump.
static void pulse(i32 seconds)
{
    Ramp *ramp = &gHudTimer->pulseRamp;
    // The jump runs down only after HudTimer_SetTime has been given the same second again; until
    // then the ramp restarts on each update.
    if (seconds != gHudTimer->prevValue)
        Ramp_Start(ramp, 0.5_r, 1.0_r, 0.0_r);
    const Real size = ramp->value + 1.0_r;
    // The digits span y -32 to 0, so a shift of 16 puts their middle on the origin for the
    // scaling, and the opposite shift follows.
    moveDigits(0, 16);
    for (i32 i = 0; i < kDigitCount; i++)
        HudSprite_Scale(&gHudTimer->sprites[kDigits + i], size, size);
    moveDigits(0, -16);
    if (!Hud_IsPaused())
        Ramp_Step(ramp);
}

static void HudTimer_UpdateDigits(HudNode *)
{
    constexpr i32 kLate = 9, kLast = 3;
    const i32 number = std::min(gHudTimer->value, 999);
    const bool runsOut = gHudTimer->isTime && number >= 0 && number <= kLate;
    // Any negative value means no limit. Both writers set the digit rectangles afresh, so the
    // moves and the scaling that follow do not add up from one update to the next.
    if (number < 0)
        writeInfinity();
    else
        writeNumber(number);
    if (runsOut && number <= kLast)
        pulse(number);
    for (i32 i = 0; i < kDigitCount; i++)
        HudSprite_SetTex(&gHudTimer->sprites[kDigits + i], kHudDigits, !runsOut ? 0 : number > kLast ? 1 : 2);
    moveDigits(-2, 4);
    HudSprite_Show(&gHudTimer->sprites[kMark], gHudTimer->markShown);
}

static void HudTimer_Draw(HudNode *node)
{
    for (i32 i = 0; i < node->spriteCount; i++)
        HudSprite_Draw(node->spriteList[i], gHudTimer->texSet, kHudPaint);
}

static void setFrame(const HudBox &uv, i32 y)
{
    HudSprite *frame = &gHudTimer->sprites[kFrame];
    HudSprite_InitPart(frame, kHudTimerFrame, 0, uv, uv);
    HudSprite_Center(frame);
    HudSprite_Move(frame, 0, y);
}

static void initCentred(i32 sprite, i32 tex, i32 y)
{
    HudSprite *picture = &gHudTimer->sprites[sprite];
    HudSprite_InitTex(picture, gHudTimer->texSet, tex, 0);
    HudSprite_Center(picture);
    HudSprite_Move(picture, 0, y);
}

void HudTimer_Init(Ref<HudNode> *root, TexSet *set)
{
    static constexpr HudNodePlan kPlan[] = {
        {0, 0, {}, {1}, HudTimer_UpdateRoot, nullptr},
        {256, 37, {0, 1, 2, 3, 4, 5}, {}, HudTimer_UpdateDigits, HudTimer_Draw},
    };
    gHudTimer = Heap_New<HudTimerWork>();
    gHudTimer->texSet = set;
    for (i32 i = 0; i < kDigitCount; i++)
        HudSprite_InitPart(&gHudTimer->sprites[kDigits + i], kHudDigits, 0, {}, {});
    initCentred(kLabel, kHudCountLabel, 26);
    initCentred(kMark, kHudTimerMark, 16);
    // The root handed out lies inside the work block, so it is no longer valid after
    // HudTimer_Term.
    HudNode_Build(gHudTimer->nodes, gHudTimer->sprites, kPlan);
    *root = gHudTimer->nodes;
}

void HudTimer_Term()
{
    Heap_Free(gHudTimer);
    gHudTimer = nullptr;
}

void HudTimer_Reset()
{
    // Equal values keep a jump from starting. The frame, the label and isTime stay as they were
    // until the next setter.
    gHudTimer->value = gHudTimer->prevValue = 0;
    gHudTimer->markShown = 0;
    gHudTimer->pulseRamp = gHudTimer->slideRamp = {};
}

void HudTimer_SetTime(i32 seconds)
{
    Port_HudFeed(kFeedTimer, 0, seconds, 1);
    gHudTimer->prevValue = gHudTimer->value;
    gHudTimer->value = seconds;
    gHudTimer->isTime = 1;
    setFrame({0, 64, 0, 30}, -7);
    HudSprite_Show(&gHudTimer->sprites[kLabel], 0);
}

void HudTimer_SetCount(i32 count)
{
    Port_HudFeed(kFeedTimer, 0, count, 0);
    gHudTimer->prevValue = gHudTimer->value = count;
    gHudTimer->isTime = 0;
    setFrame({0, 64, 32, 64}, -6);
    HudSprite_Show(&gHudTimer->sprites[kLabel], 1);
}

void HudTimer_SlideOut(Real seconds)
{
    Ramp_Start(&gHudTimer->slideRamp, seconds, 0.0_r, 1.0_r);
}

void HudTimer_SlideIn(Real seconds)
{
    Ramp_Start(&gHudTimer->slideRamp, seconds, 1.0_r, 0.0_r);
}

void HudTimer_ShowMark()
{
    gHudTimer->markShown = 1;
}
