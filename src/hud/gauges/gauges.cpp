/*
 * Keeps the gauges' values for both sides and builds the one node tree that shows them. The
 * setters store into the numbered side's record; HudGauge_SelectSide then makes one side current,
 * and the callbacks in kPlan read it through HudGauge_GetSide and HudGauge_GetActor. Nodes and
 * sprites are shared, so an update must set afresh whatever differs between the sides.
 * HudGauge_Init has to come first and HudGauge_Term last, because the rest work through gHudGauge.
 */
#include "hud/gauges/gauges.h"

#include "gs/placement/placement.h"
#include "hud/gauges/record.h"
#include "hud/hud.h"
#include "hud/pictures.h"
#include "sys/heap.h"

Ref<HudGaugeWork> gHudGauge;

namespace {

// An entry gives a node's position, sprites, children, update and drawing. The first one becomes
// the root that HudGauge_Init hands out.
constexpr HudNodePlan kPlan[] = {
    {0, 0, {}, {kPanelNode}, HudGauge_UpdateRoot, nullptr},
    {-2,
     8,
     {kPanel, kBlastFrame, 39, 40, 41, 42},
     {kAuraNode, kBarLampNode, kHealthNode, kKiNode, kMaxPowerNode, kBlastNode, kIconNode, kFaceNode},
     HudGauge_UpdatePanel,
     HudGauge_DrawSprites},
    {73, 2, {9, 10, 11, 12, 13, 14}, {}, nullptr, HudGauge_DrawHpBarCount},
    {69, 9, {}, {}, HudGauge_UpdateHpTrail, HudGauge_DrawHp},
    {64,
     27,
     {15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29},
     {kKiLampNode},
     HudGauge_UpdateKi,
     HudGauge_DrawSprites},
    {-3, -3, {65, 66, 67, 68, 69}, {}, HudGauge_UpdateKiLamps, HudGauge_DrawSprites},
    {64, 27, {30, 31, 32, 33, 34}, {kMaxPowerLampNode}, HudGauge_UpdateMaxPower, HudGauge_DrawSprites},
    // After the ki lamps, some of which it puts out.
    {-3, -3, {70, 71, 72, 73, 74}, {}, HudGauge_UpdateMaxPowerLamps, HudGauge_DrawSprites},
    {29, 46, {}, {}, HudGauge_UpdateBlast, HudGauge_DrawBlast},
    {102, 24, {43, 44, 45, 46}, {}, HudGauge_UpdateStatIcons, HudGauge_DrawSprites},
    {0, 0, {53, 54, 55, 56, 57, 58, 59, 60, 61, 62}, {}, HudGauge_UpdateAura, HudGauge_DrawAura},
    {3, -2, {kFace}, {}, nullptr, HudGauge_DrawFace},
};
// Catches a missing or extra entry, but not two that have changed places.
static_assert(std::size(kPlan) == kHudGaugeNodes);

void initPart(i32 sprite, i32 tex, i32 clutOfs, const HudBox &box, const HudBox &uv)
{
    HudSprite_InitPart(HudGauge_GetSprite(sprite), tex, clutOfs, box, uv);
}

void initWhole(i32 sprite, i32 tex)
{
    HudSprite_InitTex(HudGauge_GetSprite(sprite), gHudGauge->texSet, tex, 0);
}

void initHealth()
{
    // The covers start one bar's width, 160, to the right of the bars, so at first they hide
    // nothing.
    constexpr HudBox kBar = {0, 160, 0, 16}, kBehindBar = {160, 320, 0, 16}, kCoverUv = {0, 160, 48, 64};
    for (const i32 cover : {kLowerCover, kTrailCover, kHealthCover})
        initPart(cover, kHudBars, kBarOwn, kBehindBar, kCoverUv);
    for (const i32 trail : {kLowerTrail, kTrail})
        initPart(trail, kHudBars, kBarTrail, kBar, kBar);
    for (const i32 bar : {kLowerBar, kHealth})
        initPart(bar, kHudBars, kBarThird, kBar, kBar);
    initPart(kBarShade, kHudBars, kBarOwn, kBar, kBar);

    // One colour for each lamp; the third and fourth share one, as do the last two. Lamps stand 9
    // apart, which puts the sixth at 45.
    constexpr HudBarColour kLampColours[] = {kBarFirst, kBarSecond, kBarThird, kBarThird, kBarFifth, kBarFifth};
    for (i32 i = 0; i < 6; i++) {
        initPart(kBarLamps + i, kHudBars, kLampColours[i], {0, 16, 0, 16}, {0, 16, 16, 32});
        HudSprite_Move(HudGauge_GetSprite(kBarLamps + i), 9 * i, 0);
    }
}

void initKi()
{
    // Both kinds of lamp take the same places, 8 apart, and differ only in their picture, 32
    // further right in the texture. All start hidden.
    constexpr HudBox kKiLamp = {0, 19, 0, 22}, kMaxPowerLamp = {32, 51, 0, 22};
    for (i32 i = 0; i < 5; i++) {
        // The cells have empty boxes here, so they show nothing until an update gives them a size.
        initPart(kReserveCells + i, kHudBars, kBarFirst, {}, {});
        initPart(kKiTrailCells + i, kHudBars, kBarTrail, {}, {});
        initPart(kKiCells + i, kHudBars, kBarThird, {}, {});
        initPart(kMaxPowerCells + i, kHudBars, kBarFifth, {}, {});
        initPart(kKiLamps + i, kHudLamps, 0, kKiLamp, kKiLamp);
        initPart(kMaxPowerLamps + i, kHudLamps, 0, kKiLamp, kMaxPowerLamp);
        for (const i32 lamp : {kKiLamps, kMaxPowerLamps}) {
            HudSprite_Move(HudGauge_GetSprite(lamp + i), 8 * i, 0);
            HudSprite_Show(HudGauge_GetSprite(lamp + i), 0);
        }
    }
}

void initBlast()
{
    initPart(kBlastDigit, kHudBlastDigits, 0, {77, 109, -26, 6}, {0, 32, 0, 32});
    initPart(kBlastGlow, kHudBlastGlow, 0, {77, 109, -26, 6}, {0, 32, 0, 32});
    initPart(kBlastFrame, kHudSmallFrames, 0, {132, 180, 25, 37}, {0, 48, 0, 12});
    initPart(kBlastShape, kHudSmallFrames, 0, {132, 180, 26, 36}, {0, 48, 12, 22});
    // The cover starts right over the fill, as for an empty stock. HudGauge_UpdateBlast repeats
    // these box numbers when it moves the cover, so change both together.
    initPart(kBlastCover, kHudBars, kBarOwn, {111, 137, -18, -12}, {192, 218, 0, 6});
    initPart(kBlastFill, kHudBars, kBarThird, {111, 137, -18, -12}, {161, 187, 0, 6});
}

void initAura()
{
    // Ten flames share the first eight cells at the start, so the last two repeat cells 1 and 2.
    // HudGauge_UpdateAura replaces these pictures.
    constexpr i32 kFirstCells[] = {0, 1, 2, 3, 4, 5, 6, 7, 1, 2};
    initWhole(kPanelShape, kHudPanelShape);
    for (i32 i = 0; i < 10; i++)
        initPart(kFlames + i, kHudFlames, 0, {0, 64, 0, 64}, kHudGaugeCells[kFirstCells[i]]);
}

// The ramp's value is how far the node is away: 0 leaves it at x and y, 1 puts it 256 left and 224
// up. With x = -2, y = 8 and a value of 0.5 it stands at -130, -104.
void slide(HudNode *node, const Ramp *ramp, i32 x, i32 y)
{
    HudNode_SetPos(node, i32(ramp->value * -256.0_r) + x, i32(ramp->value * -224.0_r) + y);
}

} // namespace

// Two textures share this table: first the flames' cells, 64 wide, then the blast digits, 32 wide,
// in order from 0. Digit 5 is entry kFlameCells + 5, {32, 64, 32, 64}.
const HudBox kHudGaugeCells[kFlameCells + kMaxBlastDigit + 1] = {
    {0, 64, 0, 64},     {64, 128, 0, 64},    {128, 192, 0, 64},   {192, 256, 0, 64}, {0, 64, 64, 128},
    {64, 128, 64, 128}, {128, 192, 64, 128}, {192, 256, 64, 128}, {0, 64, 128, 192}, {64, 128, 128, 192},
    {0, 32, 0, 32},     {32, 64, 0, 32},     {64, 96, 0, 32},     {96, 128, 0, 32},  {0, 32, 32, 64},
    {32, 64, 32, 64},   {64, 96, 32, 64},    {96, 128, 32, 64},
};

// A negative sTagHudActor means that the tag-team display isn't the one being drawn.
bool HudGauge_IsTag()
{
    return sTagHudActor >= 0;
}

HudGaugeSide *HudGauge_GetSide()
{
    return &gHudGauge->sides[gHudGauge->side];
}

// Outside the tag-team display the side's number is also the actor's. Use this for questions to
// the battle, and HudGauge_GetSide for the stored values.
i32 HudGauge_GetActor()
{
    return HudGauge_IsTag() ? sTagHudActor : gHudGauge->side;
}

HudSprite *HudGauge_GetSprite(i32 sprite)
{
    return &gHudGauge->sprites[sprite];
}

void HudGauge_DrawSprite(i32 sprite, i32 context)
{
    HudSprite_Draw(HudGauge_GetSprite(sprite), gHudGauge->texSet, context);
}

void HudGauge_PutMarker(u32 left, u32 right)
{
    Port_GsMarker(HudGauge_IsTag() ? u32{kMarkerHudFree} : Hud_IsLeft(gHudGauge->side) ? left : right);
}

void HudGauge_Init(Ref<HudNode> *root, TexSet *set)
{
    gHudGauge = Heap_New<HudGaugeWork>();
    // Must come before initWhole, which takes its textures from here.
    gHudGauge->texSet = set;
    initWhole(kPanel, kHudPanel);
    initHealth();
    initKi();
    initBlast();
    initAura();
    HudNode_Build(gHudGauge->nodes, gHudGauge->sprites, kPlan);
    for (HudGaugeSide &side : gHudGauge->sides)
        side.icons.state = HudStatIconsState::kIdle;
    *root = gHudGauge->nodes;
}

void HudGauge_Term()
{
    Heap_Free(gHudGauge);
    gHudGauge = nullptr;
}

// Clears the values, ramps and shakes, but keeps the nodes, sprites and texture set, so no new
// HudGauge_Init is needed. The fighters' pointers are gone too until they are set again.
void HudGauge_Reset()
{
    for (HudGaugeSide &side : gHudGauge->sides) {
        side = {};
        side.icons.state = HudStatIconsState::kIdle;
    }
    gHudGauge->slideRamp = {};
}

void HudGauge_SelectSide(i32 side)
{
    gHudGauge->side = side;
    const i32 mirror = HudGauge_IsTag() ? sTagHudMirror : !Hud_IsLeft(side);
    HudGauge_PutMarker(kMarkerHudLeft, kMarkerHudRight);
    HudNode_SetMirror(gHudGauge->nodes, mirror);
    // The digit and the stat icons get a mirror of their own against that of the tree, so that
    // they stay readable on the mirrored side.
    for (const i32 readable : {i32{kBlastDigit}, i32{kBlastGlow}, kIcons + 0, kIcons + 1, kIcons + 2, kIcons + 3})
        HudSprite_SetMirror(HudGauge_GetSprite(readable), mirror);
}

void HudGauge_SetHp(i32 side, i32 hp)
{
    gHudGauge->sides[side].hp = hp;
}

void HudGauge_SetMaxPower(i32 side, i32 power)
{
    gHudGauge->sides[side].maxPower = power;
}

void HudGauge_SetKiReserve(i32 side, i32 ki)
{
    gHudGauge->sides[side].kiReserve = ki;
}

void HudGauge_SetFighter(i32 side, BtlObj *fighter)
{
    gHudGauge->sides[side].fighter = fighter;
}

void HudGauge_SetSwitching(i32 number, i32 isSwitching)
{
    HudGaugeSide *side = &gHudGauge->sides[number];
    // The value is fed again and again; without this return each call would start the slide over
    // and the panel would never arrive.
    if (side->switching == isSwitching)
        return;
    side->switching = isSwitching;
    // Takes 0.3 seconds: the panel leaves as the switch begins and returns when it ends.
    Ramp_Start(&side->switchRamp, 0.3_r, isSwitching ? 0.0_r : 1.0_r, isSwitching ? 1.0_r : 0.0_r);
    if (!isSwitching)
        side->hpShown = side->kiShown = 0; // the new member's bars don't fall to their values
}

void HudGauge_ShakeHp(i32 side, i32 frames, i32 amplitude)
{
    // The panel shakes with the bar. HudGauge_ShakeKi writes the same panelShake, so the later
    // call decides how the panel moves, while each bar keeps its own shake.
    gHudGauge->sides[side].panelShake = gHudGauge->sides[side].hpShake = {frames, amplitude};
}

void HudGauge_ShakeKi(i32 side, i32 frames, i32 amplitude)
{
    gHudGauge->sides[side].panelShake = gHudGauge->sides[side].kiShake = {frames, amplitude};
}

void HudGauge_SlideOut(Real seconds)
{
    // The slide always begins with the panels fully in place, wherever an earlier slide had got
    // to; HudGauge_SlideIn likewise begins with them fully away.
    Ramp_Start(&gHudGauge->slideRamp, seconds, 0.0_r, 1.0_r);
}

void HudGauge_SlideIn(Real seconds)
{
    Ramp_Start(&gHudGauge->slideRamp, seconds, 1.0_r, 0.0_r);
}

void HudGauge_UpdateRoot(HudNode *node)
{
    // Both sides share this ramp, and the tree is updated once for each. Stepping it for side 0
    // only keeps the slide from running at double speed.
    if (!Hud_IsPaused() && gHudGauge->side == 0)
        Ramp_Step(&gHudGauge->slideRamp);
    slide(node, &gHudGauge->slideRamp, 0, 0);
}

void HudGauge_UpdatePanel(HudNode *node)
{
    // This ramp belongs to the side, so it steps each time the side's panel is updated.
    Ramp *ramp = &HudGauge_GetSide()->switchRamp;
    if (!Hud_IsPaused())
        Ramp_Step(ramp);
    // The -2 and 8 are the panel's position in kPlan. The slide sets the position anew at each
    // update, so the two places must agree.
    slide(node, ramp, -2, 8);
}

void HudGauge_DrawSprites(HudNode *node)
{
    for (i32 i = 0; i < node->spriteCount; i++) {
        const HudSprite *sprite = node->spriteList[i];
        // The panel is the one sprite here that needs the wide frame's own drawing, so it is
        // picked out by its address.
        if (sprite == HudGauge_GetSprite(kPanel))
            HudGauge_DrawWideFrame(sprite, 0);
        else
            HudSprite_Draw(sprite, gHudGauge->texSet, kHudPaint);
    }
}
