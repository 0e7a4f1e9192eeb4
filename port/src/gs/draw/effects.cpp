/*
 * Acts on the marker values that the game writes between its draws. GsGpu_Native sorts them by
 * their top bits, by single values and by ranges: some set state for the draws that follow, such
 * as the anchor, the nudges and the HUD scope, others append a record for the outline or the
 * grade. The object and the HUD scope are followed even when nothing is drawn, the other markers
 * are not. Tag anchors go the opposite way, back to the game through Port_TagRenderAllyAnchor.
 */
#include "gs/draw/effects.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/look.h"
#include "gs/draw/markers.h"
#include "gs/draw/records.h"
#include "gs/draw/settings.h"
#include "gs/draw/state.h"
#include "gs/draw/utilities.h"
#include "gs/frame.h"
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "gs/registers.h"
#include "gs/window/video.h"
#include "ui/mods.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstdlib>
#include <cstring>

u32 sPresentationObject;
i32 sPresentationHudScope;
u32 sHudScope;
i32 sInGlowChain;
i32 sEdgeTop;
i32 sFillWide;
float sNudge;
float sNudgeY;
i32 sMenuFree;

GsLight gsGradeLights[kGradeLightSets][kMaxLights];
i32 gsGradeLightCount[kGradeLightSets];

namespace {

constexpr u32 kMarkerKind = 0xF0000000; // of markers that carry a value

constexpr i32 kTagAnchors = 10;
// The HUD reads them on the game thread while the next ones come in.
struct TagAnchors {
    std::atomic<u32> known; // a bit for each
    // Both coordinates share one word, x in the 12 bits from bit 11 up and y in the 11 below, so a
    // reader never gets x from one place and y from another.
    std::atomic<u32> place[kTagAnchors];
};
TagAnchors sTagRenderAnchors[2];

struct MarkerAnchor {
    u32 marker;
    i32 anchor;
};
constexpr MarkerAnchor kMarkerAnchors[] = {
    {kMarkerPartNone, kAnchorNone},
    {kMarkerHudLeft, kAnchorHudLeft},
    {kMarkerHudRight, kAnchorHudRight},
    {kMarkerHudMiddle, kAnchorHudMiddle},
    {kMarkerHudByPlace, kAnchorHudByPlace},
    {kMarkerHudHealthLeft, kAnchorHudHealthLeft},
    {kMarkerHudHealthRight, kAnchorHudHealthRight},
    {kMarkerHudNotice, kAnchorHudNotice},
    {kMarkerHudFree, kAnchorHudFree},
    {kMarkerLoadingScreen, kAnchorLoadingScreen},
    {kMarkerHalves, kAnchorHalves},
    {kMarkerTopEdgeColumn, kAnchorTopEdge},
    {kMarkerTopEdgeRight, kAnchorTopEdge},
    {kMarkerPanelShifted, kAnchorPanel},
    {kMarkerLeftEdgeRaised, kAnchorLeftEdge},
    {kMarkerFooterOff, kAnchorFooterOff},
    {kMarkerFooterOn, kAnchorFooterOn},
};

u32 sLightSet;
// A number that no early frame has, so that a grade is possible in frame 0 as well.
u32 sGradeFrame = ~0u;

void setTagAnchor(u32 value)
{
    // Bits 24 to 27 hold the anchor, bit 23 the side and the rest the place: with 0x3800000 in the
    // lower bits it is anchor 3 of side 1. Four bits reach 15, hence the test below.
    const u32 n = value >> 24 & 15;
    if (n >= kTagAnchors)
        return;
    TagAnchors &side = sTagRenderAnchors[value >> 23 & 1];
    side.place[n] = value & 0x7FFFFF;
    // Set after the place is stored, so a reader that sees the bit also finds a place.
    side.known |= 1 << n;
}

void addOutline()
{
    if (gsDrawCount >= kMaxDraws || gsFxOff & kEffectOutline)
        return;
    gsNative++;
    const i32 target = GsDraw_TargetGet(std::bit_cast<GsFrame>(gGs.frame[0]).page, 0);
    if (target < 0)
        return;
    GsDraw *pass = addPass(kDrawOutline, target);
    pass->object = sPresentationObject;
    scissorRect(0, gsScale, pass->scissor);
}

// Copies the lights for the back end, which draws after the next frame's may have begun to gather.
i32 handOverLights()
{
    // The sets are used in turn, so one is written again only after seven other grades. The record
    // keeps the index in nativeArg.
    const i32 set = sLightSet++ % kGradeLightSets;
    std::memcpy(gsGradeLights[set], sLights, sizeof sLights);
    // Lights left from an earlier frame do not count, as sLightFrame changes only when a light is
    // added.
    gsGradeLightCount[set] = sLightFrame == gGsFrame ? sLightCount : 0;
    // Emptied here because lights added later in the same frame would otherwise join those already
    // handed over.
    sLightCount = 0;
    return set;
}

void fillGrade(GsDraw *pass, const ModsLook &look)
{
    static const float debug = [] {
        const char *text = Port_GetEnv("KLW_AO_DEBUG");
        return text ? static_cast<float>(std::atoi(text)) : 0.0f;
    }();
    const float vivid = static_cast<float>(look.vivid) / 100;
    const float aspect = static_cast<float>(Port_PageAspectMilli());
    // These go over the fields of GsDraw from alphaRef up to scissor, in this order. The assertion
    // below notices a changed size but not two fields that trade places. A vivid of 100 gives 1.3,
    // 0.35 and 1.1 for the first three.
    const float values[] = {0.3f * vivid + 1,
                            0.35f * vivid,
                            0.1f * vivid + 1,
                            look.vivid > 0 ? 1.0f : 0.0f,
                            -0.4f,
                            -0.2f,
                            0.9f,
                            aspect / 1000 * 448 / 512,
                            static_cast<float>(look.ambient) / 100 * 0.85f,
                            26.04166f / aspect,
                            0.0223214f,
                            debug,
                            0,
                            0,
                            depthMaximum(0) / 65536};
    static_assert(sizeof values == offsetof(GsDraw, scissor) - offsetof(GsDraw, alphaRef));
    std::memcpy(reinterpret_cast<char *>(pass) + offsetof(GsDraw, alphaRef), values, sizeof values);
    pass->texMode = look.vivid / 2;
    pass->tfx = look.energyLight;
    pass->scissor[2] = static_cast<i32>(512 * gsScale);
    pass->scissor[3] = static_cast<i32>(448 * gsScale);
}

// The HUD begins: what is drawn until now gets the colours that mods ask for.
void addGrade()
{
    const ModsLook &look = *Mods_Look();
    const bool wanted = look.vivid >= 1 || look.ambient >= 1 || look.energyLight >= 1;
    // One grade for each frame at most, and none before the first swap has named a frame buffer.
    if (!wanted || GsGpu_BackendIsGl() || sGradeFrame == gGsFrame || gsDrawCount >= kMaxDraws || gGsMainFbp < 0)
        return;
    // When only the energy lights are wanted and none were gathered in this frame, the pass would
    // change nothing and is left out.
    const bool lit = sLightFrame == gGsFrame && sLightCount > 0;
    if (look.vivid <= 0 && look.ambient <= 0 && !lit)
        return;
    const i32 target = GsDraw_TargetGet(gGsMainFbp, 0);
    if (target < 0)
        return;
    GsDraw *pass = addPass(kDrawGrade, target);
    pass->nativeArg = handOverLights();
    fillGrade(pass, look);
    // Noted only once the record exists, so after an early return a later HUD marker of the same
    // frame can try again.
    sGradeFrame = gGsFrame;
}

// A shape without a texture passes for the port's own, which is never moved, while the last texture was one of the
// port's pictures. What a menu places after them is the game's again.
void forgetPortPicture()
{
    for (u64 &texture : gGs.tex0) {
        if (std::bit_cast<GsTex0>(texture).psm == kPortPicture)
            texture = 0;
    }
}

void setPlacement(u32 value)
{
    // The table holds the markers whose anchors follow no common order. Some of them also set an
    // edge or a nudge below.
    const auto *known = std::ranges::find(kMarkerAnchors, value, &MarkerAnchor::marker);
    if (known != std::end(kMarkerAnchors))
        gsAnchor = known->anchor;
    if (value >= kMarkerMiddle && value <= kMarkerUnclipped) {
        // Markers and anchors run in step here: kMarkerMiddle + 2 gives kAnchorMiddle + 2. Both
        // lists have to keep the same order.
        gsAnchor = static_cast<i32>(value - kMarkerMiddle) + kAnchorMiddle;
        // Edge, fill and nudge last over the following draws until a marker of this range clears
        // them or another one changes them.
        sEdgeTop = sFillWide = 0;
        sNudge = sNudgeY = 0;
        forgetPortPicture();
    } else if (value == kMarkerTopEdgeColumn || value == kMarkerTopEdgeRight) {
        sEdgeTop = value == kMarkerTopEdgeColumn ? 1 : 2;
    } else if (value == kMarkerDuelMenu) {
        sFillWide = 1;
    } else if (value == kMarkerPanelShifted) {
        sNudge = 18;
        sNudgeY = 0;
    } else if (value == kMarkerLeftEdgeRaised) {
        sNudge = 0;
        sNudgeY = -24;
    }
}

void setHudGroup(u32 value)
{
    // Markers come in pairs, one bit for each: the first two give bit 0, the next two bit 1. The
    // even value sets the bit and the odd one clears it.
    const u32 group = 1u << (value - kMarkerHudGauges) / 2;
    sHudScope = value % 2 == 0 ? sHudScope | group : sHudScope & ~group;
}

} // namespace

void GsGpu_Native(u32 value)
{
    if ((value & kMarkerKind) == kMarkerObject) {
        sPresentationObject = value & ~kMarkerKind;
        return;
    }
    const bool drawn = !gGsResim && !gsSkipFrame;
    if (value == kMarkerHudBegin || value == kMarkerHudEnd) {
        sPresentationHudScope = value == kMarkerHudBegin;
        // The grade has to be recorded before the first HUD draw, or it would colour the HUD as
        // well.
        if (sPresentationHudScope && drawn)
            addGrade();
        return;
    }
    // In a repeated or skipped frame the remaining markers must not append records or move
    // anchors.
    if (!drawn)
        return;
    if (value == kMarkerTagAnchorReset)
        sTagRenderAnchors[0].known = sTagRenderAnchors[1].known = 0;
    else if ((value & kMarkerKind) == kMarkerTagAnchor)
        setTagAnchor(value);
    else if (value == kMarkerOutline)
        addOutline();
    else if (value == kMarkerGlowBegin || value == kMarkerGlowEnd)
        sInGlowChain = value == kMarkerGlowBegin;
    else if (value == kMarkerFreeOn || value == kMarkerFreeOff)
        sMenuFree = value == kMarkerFreeOn;
    else if (value >= kMarkerHudGauges && value <= kMarkerHudTeam + 1)
        setHudGroup(value);
    else
        setPlacement(value);
}

i32 Port_TagRenderAllyAnchor(i32 side, i32 n, float *x, float *y)
{
    // The bit is tested before the place is read, the reverse of the order in setTagAnchor. On 0,
    // x and y stay as they were.
    if (side < 0 || side > 1 || n < 0 || n >= kTagAnchors || !(sTagRenderAnchors[side].known >> n & 1))
        return 0;
    // The largest values, 4095 and 2047, become exactly 1.
    const u32 place = sTagRenderAnchors[side].place[n];
    *x = static_cast<float>(place >> 11) / 4095;
    *y = static_cast<float>(place & 0x7FF) / 2047;
    return 1;
}
