/*
 * Keeps and draws the card of the fighter that a side can switch to, with his health, the switch
 * gauge and a badge. One set of nodes and sprites serves both sides: setters store values by side,
 * and HudTeam_SelectSide picks the side that the node callbacks then read, so it must come before
 * that side's update and drawing. HudTeam_Init has to run before the other functions. A flip is
 * started before the new target is set, because it copies the old target to the second card.
 */
#include "hud/team.h"

#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "core/math/library.h"
#include "gs/placement/placement.h"
#include "hud/hud.h"
#include "hud/node.h"
#include "hud/passes.h"
#include "hud/pictures.h"
#include "hud/sprites.h"
#include "sys/gfx/texture_set.h"
#include "sys/heap.h"
#include "sys/ramp.h"

namespace {

// There are two cards: the one of the target, and while it comes in, the one that it replaces.
enum Sprite : i32 {
    // Some names stand for two sprites, one for each card: the covers are 1 and 2, the bars 3 and
    // 4, the faces 8 and 9. Code adds the card's number to the first.
    kCardFrame,
    kHealthCovers,
    kHealthBars = 3,
    kGaugeCover = 5,
    kGaugeBar,
    kGaugeGlow,
    kFaces,
    kBadge = 10,
    kBadgeMark,
    kSprites,
};
// Holders, cards and healths are pairs too. The order is that of kPlan, and callbacks find their
// card by the distance from kCards or kHealths.
enum Node : i32 { kRoot, kHolders, kCards = 3, kHealths = 5, kGauge = 7, kBadgeNode, kNodes };

constexpr i32 kBarWidth = 30;

struct Target {
    i32 member; // -1 for none
    i32 hp;
    i32 hpMax;
};

struct TeamSide {
    Target targets[2]; // on the two cards
    i32 switchGauge;
    i32 reserveCount;
    // The set of the face last drawn, kept so that HudTeam_ClearFaceTexMark can reach it.
    Ref<TexSet> faceSet;
    Ramp gaugeRamp;
    Ramp switchRamp;
    i32 switching;
    Ramp flipRamps[2];
};

struct HudTeamWork {
    Ref<TexSet> texSet;
    HudSprite sprites[kSprites];
    HudNode nodes[kNodes];
    i32 side; // being brought up to date and drawn
    TeamSide sides[2];
    Ramp slideRamp;
};

} // namespace

static Ref<HudTeamWork> gHudTeam;

static TeamSide *getSide()
{
    return &gHudTeam->sides[gHudTeam->side];
}

static void coverFrom(i32 cover, Real part)
{
    // The cover starts where the filled part ends: half gives 15, full 30 and empty 0, where it
    // lies over the whole bar.
    const i32 width = i32(part * Real(kBarWidth));
    HudSprite_SetRect(&gHudTeam->sprites[cover], width, width + 32, 0, 16);
}

static void HudTeam_DrawSprites(HudNode *node)
{
    for (i32 i = 0; i < node->spriteCount; i++)
        HudSprite_Draw(node->spriteList[i], gHudTeam->texSet, kHudPaint);
}

static void placeHolders(TeamSide *side)
{
    bool isFlipDone = false;
    for (i32 card = 0; card < 2; card++) {
        Ramp *ramp = &side->flipRamps[card];
        // A pause leaves the ramp unstepped and only reads its state. Both ramps start together
        // and last equally long, so the second card's answer, which remains after the loop, stands
        // for both.
        isFlipDone = Hud_IsPaused() ? ramp->state == Ramp::kStopped : Ramp_Step(ramp);
        if (isFlipDone)
            Ramp_Stop(ramp);
        // At a value of 1 the card is at -128, 32, at 0.5 at -64, 16 and at 0 in place. The sign
        // turns only the vertical way.
        HudNode_SetPos(&gHudTeam->nodes[kHolders + card], i32(-Port_fabsf(ramp->value) * 128.0_r),
                       i32(ramp->value * 32.0_r));
    }
    HudNode_Show(&gHudTeam->nodes[kHolders + 1], !isFlipDone);
}

static void HudTeam_UpdateRoot(HudNode *root)
{
    TeamSide *side = getSide();
    if (!Hud_IsPaused()) {
        Ramp_Step(&side->switchRamp);
        // The shared ramp is stepped with side 0 alone; stepping it for both sides would double
        // its speed.
        if (gHudTeam->side == 0)
            Ramp_Step(&gHudTeam->slideRamp);
    }
    // The two ways out add up: at rest the root is at 12, 66, and with one ramp at 1 it is at
    // -244, -158.
    const auto away = [&](Real distance) {
        return i32(side->switchRamp.value * distance) + i32(gHudTeam->slideRamp.value * distance);
    };
    HudNode_SetPos(root, away(-256.0_r) + 12, away(-224.0_r) + 66);
    placeHolders(side);
}

// A badge beside the card tells that there are more than this one.
static void HudTeam_UpdateFace(HudNode *card)
{
    const bool hasMore = getSide()->reserveCount > 1;
    HudNode_SetPos(card, hasMore ? 14 : 0, 0);
    HudNode_Show(&gHudTeam->nodes[kBadgeNode], hasMore);
}

static void HudTeam_DrawFace(HudNode *node)
{
    const i32 card = static_cast<i32>(node - gHudTeam->nodes) - kCards;
    HudSprite_Draw(&gHudTeam->sprites[kCardFrame], gHudTeam->texSet, kHudPaint);
    TeamSide *side = getSide();
    const i32 member = side->targets[card].member;
    // Without a target the frame stays, empty.
    if (member < 0)
        return;
    u8 *picture = BattleSide_GetMember(gHudTeam->side, member)->facePicture;
    side->faceSet = reinterpret_cast<TexSet *>(picture);
    if (!side->faceSet)
        return;
    HudRes_ClearMark(side->faceSet, 0); // all faces share one place
    HudSprite *face = &gHudTeam->sprites[kFaces + card];
    HudSprite_InitTex(face, side->faceSet, 0, 0);
    HudSprite_Move(face, -10, -11);
    HudSprite_DrawAt(face, side->faceSet, kHudPaint, kHudFaceImage, kHudFaceClut);
}

static void HudTeam_UpdateHp(HudNode *node)
{
    const i32 card = static_cast<i32>(node - gHudTeam->nodes) - kHealths;
    const Target &target = getSide()->targets[card];
    // A maximum of zero, as before it is first set, empties the bar instead of dividing by zero.
    coverFrom(kHealthCovers + card, target.hpMax > 0 ? Real(target.hp) / Real(target.hpMax) : 0.0_r);
}

static void HudTeam_DrawHp(HudNode *node)
{
    // The plan lists the cover first and the bar second, hence the indices.
    HudGfx_DrawCovered(node->spriteList[1], node->spriteList[0], gHudTeam->texSet);
}

static void HudTeam_UpdateGauge(HudNode *)
{
    TeamSide *side = getSide();
    coverFrom(kGaugeCover, Real(side->switchGauge) / Real(BtlChar::kFullSwitchGauge));
    const bool isFull = side->switchGauge == BtlChar::kFullSwitchGauge;
    // The ramp runs only while the gauge is full and swings back at its end, so the glow pulses; a
    // pause holds it.
    if (isFull && !Hud_IsPaused() && Ramp_Step(&side->gaugeRamp))
        HudRamp_SwingBack(&side->gaugeRamp, 1.0_r);
    HudSprite *glow = &gHudTeam->sprites[kGaugeGlow];
    HudSprite_Show(glow, isFull);
    HudSprite_SetColor(glow, 128, 128, 128, HudRamp_GetAlpha(&side->gaugeRamp));
}

static void HudTeam_DrawGauge(HudNode *)
{
    const HudSprite *sprites = gHudTeam->sprites;
    HudGfx_DrawCovered(&sprites[kGaugeBar], &sprites[kGaugeCover], gHudTeam->texSet);
    HudSprite_Draw(&sprites[kGaugeGlow], gHudTeam->texSet, kHudPaint);
}

// The gauge and the badge hang on both cards.
static constexpr HudNodePlan kPlan[] = {
    {12, 66, {}, {kHolders, kHolders + 1}, HudTeam_UpdateRoot, nullptr},
    {0, 0, {}, {kCards, kBadgeNode}, nullptr, nullptr},
    {0, 0, {}, {kCards + 1, kBadgeNode}, nullptr, nullptr},
    {14, 0, {}, {kHealths, kGauge}, HudTeam_UpdateFace, HudTeam_DrawFace},
    {14, 0, {}, {kHealths + 1, kGauge}, HudTeam_UpdateFace, HudTeam_DrawFace},
    {46, 4, {kHealthCovers, kHealthBars}, {}, HudTeam_UpdateHp, HudTeam_DrawHp},
    {46, 4, {kHealthCovers + 1, kHealthBars + 1}, {}, HudTeam_UpdateHp, HudTeam_DrawHp},
    {41, 12, {}, {}, HudTeam_UpdateGauge, HudTeam_DrawGauge},
    {0, 0, {kBadge, kBadgeMark}, {}, nullptr, HudTeam_DrawSprites},
};
// The plan is matched by position, so a new node needs its row at the same place as in the enum.
// This catches a wrong count, not a wrong order.
static_assert(std::size(kPlan) == kNodes);

static void initSprites(HudSprite *sprites)
{
    constexpr HudBox kBar = {0, 32, 0, 16}, kCoverUv = {0, 32, 16, 32};
    HudSprite_InitPart(&sprites[kCardFrame], kHudCard, 0, {0, 94, 0, 20}, {0, 94, 0, 20});
    // The additions turn the enumerators into integers, as the list needs a single type.
    for (const i32 cover : {kHealthCovers + 0, kHealthCovers + 1, i32{kGaugeCover}})
        HudSprite_InitPart(&sprites[cover], kHudCardBars, 0, kBar, kCoverUv);
    for (const i32 bar : {kHealthBars + 0, kHealthBars + 1})
        HudSprite_InitPart(&sprites[bar], kHudCardBars, 0, kBar, kBar);
    HudSprite_InitPart(&sprites[kGaugeBar], kHudCardBars, 0, kBar, {64, 96, 0, 16});
    HudSprite_InitPart(&sprites[kGaugeGlow], kHudLamps, 0, {-3, 45, -3, 13}, {0, 48, 32, 48});
    HudSprite_InitPart(&sprites[kBadge], kHudCard, 0, {0, 30, 0, 20}, {96, 126, 0, 20});
    HudSprite_InitPart(&sprites[kBadgeMark], kHudCardBars, 0, {-1, 15, 3, 19}, {64, 80, 16, 32});
}

void HudTeam_Init(Ref<HudNode> *root, TexSet *set)
{
    gHudTeam = Heap_New<HudTeamWork>();
    gHudTeam->texSet = set;
    initSprites(gHudTeam->sprites);
    // The root handed out lies inside gHudTeam, so it must not be used after HudTeam_Term.
    HudNode_Build(gHudTeam->nodes, gHudTeam->sprites, kPlan);
    *root = gHudTeam->nodes;
}

void HudTeam_Term()
{
    Heap_Free(gHudTeam);
    gHudTeam = nullptr;
}

void HudTeam_Reset()
{
    // An emptied side has no reserves, so HudTeam_SelectSide hides its card until a count is set.
    for (TeamSide &side : gHudTeam->sides)
        side = {};
    gHudTeam->slideRamp = {};
}

void HudTeam_SelectSide(i32 side)
{
    gHudTeam->side = side;
    const i32 mirror = !Hud_IsLeft(side);
    Port_GsMarker(mirror ? kMarkerHudRight : kMarkerHudLeft);
    HudNode_SetMirror(gHudTeam->nodes, mirror);
    HudNode_Show(gHudTeam->nodes, getSide()->reserveCount);
    for (i32 card = 0; card < 2; card++)
        HudSprite_SetMirror(&gHudTeam->sprites[kFaces + card], mirror);
}

void HudTeam_SetTargetHp(i32 side, i32 hp)
{
    // Card 0 is the current target; during a flip the outgoing one keeps its old health on card 1.
    gHudTeam->sides[side].targets[0].hp = hp;
}

void HudTeam_SetTargetHpMax(i32 side, i32 hp)
{
    gHudTeam->sides[side].targets[0].hpMax = hp;
}

void HudTeam_SetTarget(i32 side, i32 member)
{
    gHudTeam->sides[side].targets[0].member = member;
}

void HudTeam_SetReserveCount(i32 side, i32 count)
{
    gHudTeam->sides[side].reserveCount = count;
}

void HudTeam_SetSwitchGauge(i32 number, i32 value)
{
    TeamSide *side = &gHudTeam->sides[number];
    // Only the step to full starts the pulse; a repeated full value would otherwise restart it.
    if (value == BtlChar::kFullSwitchGauge && side->switchGauge != BtlChar::kFullSwitchGauge)
        Ramp_Start(&side->gaugeRamp, 1.0_r, 1.0_r, 0.0_r);
    side->switchGauge = value;
}

void HudTeam_SetSwitching(i32 number, i32 isSwitching)
{
    TeamSide *side = &gHudTeam->sides[number];
    if (side->switching == isSwitching)
        return;
    side->switching = isSwitching;
    Ramp_Start(&side->switchRamp, 0.3_r, isSwitching ? 0.0_r : 1.0_r, isSwitching ? 1.0_r : 0.0_r);
}

// Both cards move the same way: up for the next one, down for the previous one.
static void startFlip(i32 number, Real from)
{
    constexpr Real kSeconds = 0.25_r;
    TeamSide *side = &gHudTeam->sides[number];
    // For the next one, card 0 goes from 1 to 0 and card 1 from 0 to -1: both values fall, so both
    // cards move up.
    Ramp_Start(&side->flipRamps[0], kSeconds, from, 0.0_r);
    Ramp_Start(&side->flipRamps[1], kSeconds, 0.0_r, -from);
    side->targets[1] = side->targets[0];
}

void HudTeam_StartFlipNext(i32 side)
{
    startFlip(side, 1.0_r);
}

void HudTeam_StartFlipPrev(i32 side)
{
    startFlip(side, -1.0_r);
}

void HudTeam_SlideOut(Real seconds)
{
    // A value of 1 is fully away, for both sides at once; HudTeam_SlideIn runs the same way back.
    Ramp_Start(&gHudTeam->slideRamp, seconds, 0.0_r, 1.0_r);
}

void HudTeam_SlideIn(Real seconds)
{
    Ramp_Start(&gHudTeam->slideRamp, seconds, 1.0_r, 0.0_r);
}

void HudTeam_ClearFaceTexMark(i32 side)
{
    HudRes_ClearMark(gHudTeam->sides[side].faceSet, 0);
}
