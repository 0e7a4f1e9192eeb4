/*
 * Shows the hits, damage, messages and texts of a combo for both sides. The setters store a value
 * for one side and start its ramp; the updates of the nodes then step the states and place the
 * sprites. Both sides share one tree of nodes and one set of sprites, so HudCombo_SelectSide must
 * come before the tree is updated and drawn for a side. Texts are the exception: their node only
 * notes where they belong, and HudCombo_DrawText draws them for both sides afterwards.
 */
#include "hud/combo.h"

#include "battle/setup.h"
#include "battle/tag.h"
#include "gs/placement/placement.h"
#include "hud/hud.h"
#include "hud/menu/text_list.h"
#include "hud/node.h"
#include "hud/sprites.h"
#include "sys/heap.h"
#include "sys/math/matrix_stack.h"
#include "sys/ramp.h"
#include "sys/random.h"
#include "ui/mods.h"
#include "ui/panels.h"

#include <algorithm>

namespace {

// kMessages is the first of several pictures: message 4 is picture 7.
enum Picture : i32 { kHitDigits, kDamageDigits, kLabels, kMessages };
// The five digits of the damage are sprites 2 to 6, the label of the hits is 7 and their three
// digits are 8 to 10. The plan in HudCombo_Init names them by number and must follow.
enum Sprite : i32 { kMessage, kDamageLabel, kDamageNumber, kHitLabel = kDamageNumber + 5, kHitNumber, kSprites = 11 };
enum Node : i32 { kRoot, kGroup, kMessageNode, kTextNode, kDamageNode, kHitNode, kNodes };

constexpr Real kSlideTime = 0.1_r, kHoldTime = 1.2_r;
constexpr i32 kWidth = 128;

// Hits and damage: slides in, jumps whenever it changes, and slides out.
struct Panel {
    // kGone must stay 0: a cleared side shows nothing, and HudCombo_TagOccupied tests for it.
    enum State : i32 { kGone, kEnters, kRests, kJumps, kLeaves };

    i32 state;
    Ramp ramp;

    // A panel that leaves no longer counts, so a change at that time makes it enter again instead
    // of jumping.
    bool isThere() const { return state == kEnters || state == kRests || state == kJumps; }
};

// Messages and texts: come, stay a moment and go.
struct Passer {
    enum State : i32 { kGone, kComes, kStays, kGoes };

    i32 state;
    Ramp ramp;
};

struct ComboSide {
    Panel hits, damage;
    Passer message, text;
    i32 messageId, textId;
    // The number on show, at most 999, and the one before it.
    i32 hitsShown, hitsBefore;
    // The last count as it was given, also when it was too small to show.
    u32 hitsFed;
    i32 damageFrom, damageTarget; // what is shown runs from one to the other
    Ramp countRamp;
    i32 rollingDigit;
    i32 textX, textY;
    Real textAlpha;
};

struct HudComboWork {
    Ref<TexSet> texSet;
    HudSprite sprites[kSprites];
    HudNode nodes[kNodes];
    i32 side; // whose turn it is with the sprites
    ComboSide sides[2];
    Ramp slideRamp;
};

// Digits in cells of 32, the ones first.
struct NumberPlan {
    i32 sprite, digits, tex;
    HudBox box, cell;
    i32 x, advance;
};
constexpr NumberPlan kHitPlan = {kHitNumber, 3, kHitDigits, {1, 30, -32, 0}, {1, 31, 0, 32}, 36, 22};
constexpr NumberPlan kDamagePlan = {kDamageNumber, 5, kDamageDigits, {1, 31, 1, 31}, {1, 31, 1, 31}, 96, 12};

} // namespace

static Ref<HudComboWork> gHudCombo;

static ComboSide *currentSide()
{
    return &gHudCombo->sides[gHudCombo->side];
}

static HudSprite *spriteOf(i32 sprite)
{
    return &gHudCombo->sprites[sprite];
}

static void putDigit(const NumberPlan &plan, i32 place, i32 digit)
{
    constexpr i32 kCell = 32, kCellsInRow = 4;
    HudSprite *sprite = spriteOf(plan.sprite + place);
    HudSprite_InitPart(sprite, plan.tex, 0, plan.box, plan.cell);
    // Place 0 is the ones, and higher places go to the left: the tens of the hits stand at 36 - 22
    // = 14.
    HudSprite_Move(sprite, plan.x - plan.advance * place, 0);
    // The picture has four digits in a row, so 6 is in column 2 of row 1, at 64, 32.
    HudSprite_MoveUv(sprite, digit % kCellsInRow * kCell, digit / kCellsInRow * kCell);
}

static void writeNumber(const NumberPlan &plan, i32 number)
{
    for (i32 place = 0, rest = number; place < plan.digits; place++, rest /= 10) {
        putDigit(plan, place, rest % 10);
        // Hides leading zeros but keeps the ones, so 0 is still written. For 7 only the first
        // sprite shows; for 120 all three do.
        HudSprite_Show(spriteOf(plan.sprite + place), place == 0 || rest > 0);
    }
}

static void placeAtSide(HudNode *node, Real x, i32 y)
{
    constexpr Real kMargin = 5.0_r;
    constexpr i32 kRightEdge = 372;
    const i32 fromEdge = i32(x + kMargin);
    // The right side mirrors the left. An x of 0 gives 5 or 367, and an x of -128 gives -123 or
    // 495.
    HudNode_SetOfs(node, Hud_IsLeft(gHudCombo->side) ? fromEdge : kRightEdge - fromEdge, y);
}

static void showPanel(Panel *panel, bool isNew)
{
    const bool enters = isNew || !panel->isThere();
    panel->state = enters ? Panel::kEnters : Panel::kJumps;
    // For entering, 1 is away and 0 is in place; a jump starts in place and goes out to 1.
    Ramp_Start(&panel->ramp, kSlideTime, enters ? 1.0_r : 0.0_r, enters ? 0.0_r : 1.0_r);
}

static void hidePanel(Panel *panel)
{
    if (!panel->isThere())
        return;
    panel->state = Panel::kLeaves;
    Ramp_Start(&panel->ramp, kSlideTime, 0.0_r, 1.0_r);
}

// `jump` is how far it moves from its place when it changes.
static void updatePanel(HudNode *node, Panel *panel, Real jump)
{
    if (panel->state != Panel::kGone && panel->state != Panel::kRests && HudRamp_Step(&panel->ramp)) {
        // A jump has two halves. A value other than 0 at the end of the ramp means that the way
        // out is done, so it swings back; at 0 it is home and rests.
        if (panel->state == Panel::kJumps && panel->ramp.value != 0.0_r)
            HudRamp_SwingBack(&panel->ramp, kSlideTime);
        else
            panel->state = panel->state == Panel::kLeaves ? Panel::kGone : Panel::kRests;
    }
    HudNode_Show(node, panel->state != Panel::kGone);
    // The ramp moves a panel by its whole width when it enters or leaves, but only by `jump` when
    // it jumps.
    placeAtSide(node, panel->ramp.value * (panel->state == Panel::kJumps ? jump : Real(-kWidth)), 0);
}

static void HudCombo_UpdateHits(HudNode *node)
{
    ComboSide *side = currentSide();
    // Written anew in each update, since the other side has used the same sprites.
    writeNumber(kHitPlan, side->hitsShown);
    updatePanel(node, &side->hits, 0.0_r);
    // Hits don't move when they change but stretch, up to one and a half times their height.
    const Real height = side->hits.state == Panel::kJumps ? side->hits.ramp.value * 0.5_r + 1.0_r : 1.0_r;
    for (i32 i = 0; i < kHitPlan.digits; i++)
        HudSprite_Scale(spriteOf(kHitNumber + i), 1.0_r, height);
}

static bool isCounting(const ComboSide *side)
{
    return side->countRamp.value != side->countRamp.target;
}

static i32 countDamage(const ComboSide *side)
{
    const i32 more = side->damageTarget - side->damageFrom;
    // From 1000 to 3000, a ramp at 0.25 shows 1500. At the end the target itself is taken, so no
    // rounding remains.
    return isCounting(side) ? side->damageFrom + i32(side->countRamp.value * Real(more)) : side->damageTarget;
}

// While the number runs up, its last digit is a blur.
static void rollLastDigit(ComboSide *side)
{
    i32 digit;
    // Draws again until the digit differs from the last one, so that the blur never stands still.
    do
        digit = Rand_IntRange(0, 9);
    while (digit == side->rollingDigit);
    side->rollingDigit = digit;
    putDigit(kDamagePlan, 0, digit);
}

static void HudCombo_UpdateDamage(HudNode *node)
{
    constexpr i32 kMostShown = 99999, kRollsFrom = 100;
    ComboSide *side = currentSide();
    HudRamp_Step(&side->countRamp);
    const i32 damage = std::min(countDamage(side), kMostShown);
    writeNumber(kDamagePlan, damage);
    // Must come after writeNumber, which would put the true digit back. Numbers below 100 and the
    // highest one don't roll, nor does anything during a pause.
    if (isCounting(side) && damage >= kRollsFrom && damage < kMostShown && !Hud_IsPaused())
        rollLastDigit(side);
    updatePanel(node, &side->damage, -10.0_r);
    // Cleared only once the panel is out of sight, so that the number stays while it slides away.
    // The next one then counts from 0.
    if (side->damage.state == Panel::kGone)
        side->damageFrom = side->damageTarget = 0;
}

static void startPasser(Passer *passer, Real away, Real there)
{
    passer->state = Passer::kComes;
    Ramp_Start(&passer->ramp, kSlideTime, away, there);
}

// How far it has come, between `away` and `there`.
static Real stepPasser(Passer *passer, Real away, Real there)
{
    if (passer->state == Passer::kGone)
        return away;
    if (HudRamp_Step(&passer->ramp)) {
        // Relies on the order of the states: coming, staying, going.
        passer->state = passer->state == Passer::kGoes ? i32{Passer::kGone} : passer->state + 1;
        // While it stays the ramp is only a clock, which is why `there` is returned below and not
        // its value.
        if (passer->state == Passer::kStays)
            Ramp_Start(&passer->ramp, kHoldTime, 0.0_r, 1.0_r);
        else if (passer->state == Passer::kGoes)
            Ramp_Start(&passer->ramp, kSlideTime, there, away);
    }
    return passer->state == Passer::kStays ? there : passer->ramp.value;
}

static void HudCombo_UpdateMessage(HudNode *node)
{
    constexpr i32 kPromptAnswered = 4, kNearPrompts = 310;
    ComboSide *side = currentSide();
    HudSprite_InitTex(spriteOf(kMessage), gHudCombo->texSet, kMessages + side->messageId, 0);
    // Comes in from its own width beyond the edge, so a wide picture starts further out.
    const Real x = stepPasser(&side->message, 1.0_r, 0.0_r) * Real(-spriteOf(kMessage)->uv.right);
    HudNode_Show(node, side->message.state != Passer::kGone);
    placeAtSide(node, x, side->messageId == kPromptAnswered ? kNearPrompts : 0);
}

static void HudCombo_UpdateText(HudNode *node)
{
    constexpr i32 kLeft = 15, kRight = 497;
    ComboSide *side = currentSide();
    side->textAlpha = stepPasser(&side->text, 0.0_r, 1.0_r);
    HudNode_SetOfs(node, Hud_IsLeft(gHudCombo->side) ? kLeft : kRight, 0);
}

static void HudCombo_StoreTextPos(HudNode *)
{
    // Runs as the node's draw, when the current matrix holds the node's place; drawText needs that
    // place later, outside the tree.
    Vec4 place;
    Vu0Cur_GetTrans(&place);
    currentSide()->textX = i32(place.x);
    currentSide()->textY = i32(place.y);
}

static void HudCombo_UpdateRoot(HudNode *root)
{
    constexpr Real kAway = 256.0_r;
    // The root is updated for each side but the ramp is shared, so only side 0 steps it. Otherwise
    // it would run twice as fast.
    if (gHudCombo->side == 0)
        HudRamp_Step(&gHudCombo->slideRamp);
    HudNode_SetPos(root, i32(gHudCombo->slideRamp.value * (Hud_IsLeft(gHudCombo->side) ? -kAway : kAway)), 0);
}

static void HudCombo_DrawSprites(HudNode *node)
{
    for (i32 i = 0; i < node->spriteCount; i++)
        HudSprite_Draw(node->spriteList[i], gHudCombo->texSet, kHudPaint);
}

void HudCombo_Init(Ref<HudNode> *root, TexSet *set)
{
    // The nodes must stand in the order of Node, as the children are named by it; the assertion
    // below only checks their number.
    static constexpr HudNodePlan kPlan[] = {
        {0, 0, {}, {kGroup}, HudCombo_UpdateRoot, nullptr},
        {0, 85, {}, {kMessageNode, kTextNode, kDamageNode, kHitNode}, nullptr, nullptr},
        {0, 16, {kMessage}, {}, HudCombo_UpdateMessage, HudCombo_DrawSprites},
        {0, 4, {}, {}, HudCombo_UpdateText, HudCombo_StoreTextPos},
        {0, 80, {1, 2, 3, 4, 5, 6}, {}, HudCombo_UpdateDamage, HudCombo_DrawSprites},
        {0, 80, {7, 8, 9, 10}, {}, HudCombo_UpdateHits, HudCombo_DrawSprites},
    };
    static_assert(std::size(kPlan) == kNodes);
    gHudCombo = Heap_New<HudComboWork>();
    gHudCombo->texSet = set;
    HudSprite_InitPart(spriteOf(kDamageLabel), kLabels, 0, {0, kWidth, 0, 32}, {0, kWidth, 32, 64});
    HudSprite_InitPart(spriteOf(kHitLabel), kLabels, 0, {0, kWidth, -30, 2}, {0, kWidth, 2, 32});
    HudNode_Build(gHudCombo->nodes, gHudCombo->sprites, kPlan);
    *root = gHudCombo->nodes;
}

void HudCombo_Term()
{
    Heap_Free(gHudCombo);
    gHudCombo = nullptr;
}

void HudCombo_Reset()
{
    // The selected side is left as it is.
    std::fill_n(gHudCombo->sides, 2, ComboSide{});
    gHudCombo->slideRamp = {};
}

void HudCombo_SelectSide(i32 side)
{
    gHudCombo->side = side;
    Port_GsMarker(Hud_IsLeft(side) ? kMarkerHudLeft : kMarkerHudRight);
}

// One hit is no combo.
void HudCombo_SetHits(i32 side, u32 hits)
{
    constexpr u32 kMostShown = 999;
    // The feed gets the count as given, before the limit.
    Port_HudFeed(kFeedHits, static_cast<u32>(side), static_cast<i32>(hits), 0);
    ComboSide *combo = &gHudCombo->sides[side];
    combo->hitsFed = hits;
    // hitsShown stays, so that the panel slides out with its last number.
    if (hits <= 1) {
        hidePanel(&combo->hits);
        return;
    }
    const i32 shown = static_cast<i32>(std::min(hits, kMostShown));
    // A smaller number means another combo: 2 after 5 slides in anew, while 6 after 5 jumps. This
    // must be compared before hitsShown is replaced.
    showPanel(&combo->hits, shown < combo->hitsShown);
    combo->hitsBefore = combo->hitsShown;
    combo->hitsShown = shown;
}

void HudCombo_SetDamage(i32 side, i32 damage, i32 isNewHit)
{
    constexpr i32 kMost = 199998, kSmall = 6000;
    Port_HudFeed(kFeedDamage, static_cast<u32>(side), damage, isNewHit);
    ComboSide *combo = &gHudCombo->sides[side];
    // A negative damage hides the panel and leaves the number to slide out with it.
    if (damage < 0) {
        hidePanel(&combo->damage);
        return;
    }
    // HudCombo_SetHits must have run for the same hit. After a combo of 5, a count of 2 leaves 5
    // before and 2 fed, so the damage starts from 0. The next hit gives 2 and 3, and the count
    // goes on.
    const bool isNewCombo = isNewHit && static_cast<u32>(combo->hitsBefore) >= combo->hitsFed;
    // Goes on from the number on show, even in the middle of a count. It has to be read before the
    // target and the ramp change.
    combo->damageFrom = isNewCombo ? 0 : countDamage(combo);
    combo->damageTarget = std::min(damage, kMost);
    const i32 more = combo->damageTarget - combo->damageFrom;
    // Up to 6000 more takes 0.6 seconds, 9500 takes 1, and from 14250 on it stays at 1.5.
    Ramp_Start(&combo->countRamp, more <= kSmall ? 0.6_r : std::min(Real(more) / 9500.0_r, 1.5_r), 0.0_r, 1.0_r);
    showPanel(&combo->damage, false);
}

void HudCombo_SetMessage(i32 side, i32 message)
{
    Port_HudFeed(kFeedMessage, static_cast<u32>(side), message, 0);
    gHudCombo->sides[side].messageId = message;
    // A new message starts over even if the last one is still there.
    startPasser(&gHudCombo->sides[side].message, 1.0_r, 0.0_r);
}

void HudCombo_SetText(i32 side, i32 text)
{
    gHudCombo->sides[side].textId = text;
    startPasser(&gHudCombo->sides[side].text, 0.0_r, 1.0_r);
}

void HudCombo_SlideOut(Real seconds)
{
    // 1 is off the screen and 0 in place, for both sides at once.
    Ramp_Start(&gHudCombo->slideRamp, seconds, 0.0_r, 1.0_r);
}

void HudCombo_SlideIn(Real seconds)
{
    Ramp_Start(&gHudCombo->slideRamp, seconds, 1.0_r, 0.0_r);
}

static void drawText(i32 side)
{
    struct Place {
        i32 x, y;
    };
    constexpr Place kModernPlaces[] = {{120, 111}, {120, 130}};

    const ComboSide &combo = gHudCombo->sides[side];
    // Texts that are faded out, or whose node lies beyond the left or upper edge, are not drawn.
    if (combo.textAlpha <= 0.0_r || combo.textX < 0 || combo.textY < 0)
        return;
    const bool isModern = TagBattle_Active() && !Battle_IsSplitScreen() && Port_ModernHudActive();
    // With fixed places both sides' texts begin at the left, one below the other.
    const bool isLeft = isModern || Hud_IsLeft(side);
    const Place place = isModern ? kModernPlaces[side] : Place{combo.textX, combo.textY};
    Port_GsMarker(isLeft ? kMarkerHudLeft : kMarkerHudRight);
    Hud_SelectNames(side);
    BtlText_DrawEntryName(place.x, place.y, combo.textId, !isLeft, combo.textAlpha);
}

void HudCombo_DrawText()
{
    for (i32 side = 0; side < 2; side++)
        drawText(side);
}

i32 HudCombo_TagOccupied()
{
    if (!gHudCombo)
        return 0;
    const ComboSide &first = gHudCombo->sides[0], &second = gHudCombo->sides[1];
    const bool hasPanels = first.hits.state || first.damage.state || first.message.state;
    // Bit 0 stands for the first side's panels and message, bit 1 for its text and bit 2 for the
    // second side's text. Damage on the first side with a text on the second gives 5.
    return hasPanels | (first.textAlpha > 0.0_r) << 1 | (second.textAlpha > 0.0_r) << 2;
}
