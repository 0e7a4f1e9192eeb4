// Gauges of the fighters in a tag battle. Each has a record of his own, made when he is first shown.
#include "battle/fighter.h"
#include "battle/side.h"
#include "core/environment.h"
#include "gs/placement/placement.h"
#include "hud/gauges/gauges.h"
#include "hud/gauges/record.h"
#include "hud/hud.h"
#include "hud/passes.h"
#include "objects/object.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"

#include <algorithm>
#include <cstdio>

i32 sTagHudActor = -1;
i32 sTagHudMirror;

static constexpr u32 kActors = 10;
// By actor. A record stays from the first drawing until HudGauge_TagTerm.
static Ref<HudGaugeWork> sTagGauge[kActors];
static i32 sDrawCounts[kActors];

namespace {

void create(u32 actor)
{
    Ref<HudNode> root;
    HudGauge_Init(&root, gHud->texSetMain);
    // HudGauge_Init leaves the new record in gHudGauge, from where it is kept for later frames.
    sTagGauge[actor] = gHudGauge;
    HudNode *aura = &gHudGauge->nodes[kAuraNode];
    // The aura is left out of tag gauges: its node stays in the tree, but without calls and
    // sprites.
    aura->update = aura->draw = nullptr;
    aura->spriteCount = 0;
}

// A tag record uses only side 0, whichever actor it belongs to. Health below zero is raised to 0,
// since the bars are worked out by division and remainder.
void feed(i32 actor, BtlObj *object)
{
    HudGauge_SetHp(0, std::max(BtlCharApi_GetHp(actor), 0));
    HudGauge_SetKi(0, BtlSide_GetKi(actor));
    HudGauge_SetBlast(0, BtlSide_GetBlast(actor));
    HudGauge_SetMaxPower(0, BtlSide_GetMaxPower(actor));
    HudGauge_SetFighter(0, object);
    Hud_FeedStats(0, actor);
}

void showParts(i32 actor, const BtlObj *object, bool isCompact)
{
    HudNode *nodes = gHudGauge->nodes;
    HudNode_Show(&nodes[kFaceNode], object && object->files.gaugeFace);
    // With more health than the lamps can count, they are hidden altogether.
    HudNode_Show(&nodes[kBarLampNode], BtlCharApi_GetHpMax(actor) <= kHudMostHealth);
    HudNode_Show(&nodes[kBlastNode], !isCompact);
    HudNode_Show(&nodes[kIconNode], !isCompact);
}

void draw(Real x, Real y, Real scaleX, Real scaleY)
{
    HudNode *root = gHudGauge->nodes;
    HudNode_SetMirror(root, 0); // the matrix turns it over
    const Vec4 place = {x, y, 0.0_r, 1.0_r};
    Mtx m;
    Mtx_StoreIdentity(&m);
    // Mirroring is a negative x scale about the gauge's own origin: with x 100 and scale 2, a
    // point at 10 lands at 80 instead of 120. The nodes' own mirror is off, or the gauge would be
    // turned twice.
    m.row[0].x = sTagHudMirror ? -scaleX : scaleX;
    m.row[1].y = scaleY;
    Mtx_SetTrans(&m, &place);
    Vu0Cur_Push();
    Vu0Cur_MulMtx(&m);
    // Other drawing may have come in between, so the pictures are sent again and the alpha starts
    // cleared.
    Hud_ClearTexMarks();
    HudGfx_ClearAlpha();
    Port_GsMarker(kMarkerHudGauges);
    Port_GsMarker(kMarkerHudFree);
    HudNode_Draw(root, 0);
    Port_GsMarker(kMarkerHudGauges + 1);
    Port_GsMarker(kMarkerPartNone);
    Vu0Cur_Pop();
}

} // namespace

void HudGauge_TagDraw(u32 actor, Real x, Real y, Real scaleX, Real scaleY, i32 compact, i32 mirror)
{
    // An actor out of range or without a fighter returns here, before any shared state has been
    // changed.
    const BtlChar *fighter = actor < kActors ? BtlChar_Get(static_cast<i32>(actor)) : nullptr;
    if (!fighter)
        return;
    BtlObj *object = BtlChar_GetObj(fighter);
    // The gauge functions work on whatever gHudGauge points to, so the fighter's record is put
    // there for the length of this call. The pointer, actor and mirror must all be set back at the
    // end, or the two sides' gauges would go on with his.
    const Ref<HudGaugeWork> main = gHudGauge;
    sTagHudActor = static_cast<i32>(actor);
    sTagHudMirror = mirror != 0;
    gHudGauge = sTagGauge[actor];
    const bool isNew = !gHudGauge;
    if (isNew)
        create(actor);
    HudGauge_SelectSide(0);
    feed(sTagHudActor, object);

    HudGaugeSide *side = HudGauge_GetSide();
    const bool isDown = side->hp == 0;
    // Must follow feed, which has just stored his ki, and precede the update, which fills the
    // cells from it.
    if (isDown)
        side->ki = side->kiReserve = 0;
    // A new record would otherwise start with trails from values never shown. For a fighter at
    // zero health the trails are dropped in each frame.
    if (isNew || isDown) {
        side->hpShown = side->hp;
        side->kiShown = side->ki;
    }
    HudNode_Update(gHudGauge->nodes);
    showParts(sTagHudActor, object, compact);
    draw(x, y, scaleX, scaleY);

    sTagHudActor = -1;
    sTagHudMirror = 0;
    gHudGauge = main;
}

void HudGauge_TagTerm()
{
    const Ref<HudGaugeWork> main = gHudGauge;
    for (Ref<HudGaugeWork> &gauge : sTagGauge) {
        if (!gauge)
            continue;
        // HudGauge_Term ends the record in gHudGauge, so each takes its turn there. Clearing the
        // entry lets the next HudGauge_TagDraw create a new one.
        gHudGauge = gauge;
        HudGauge_Term();
        gauge = nullptr;
    }
    gHudGauge = main;
}

void HudGauge_TagTrace()
{
    if (!HudGauge_IsTag() || !Port_GetEnv("KLX_TAG_ASSIST_TEST"))
        return;
    // Counts for the whole run, also across HudGauge_TagTerm, so each actor prints at his first
    // and hundredth drawing only.
    const i32 count = ++sDrawCounts[sTagHudActor];
    if (count != 1 && count != 100)
        return;
    const HudGaugeSide &side = gHudGauge->sides[0];
    const HudSprite *health = HudGauge_GetSprite(kHealth);
    std::fprintf(stderr, "tag gauge state: actor=%d hp=%d shown=%d tex=%d sub=%d\n", sTagHudActor, side.hp,
                 side.hpShown, health->tex, health->clutOfs);
}
