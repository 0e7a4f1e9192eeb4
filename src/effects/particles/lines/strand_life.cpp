/*
 * Ages, moves and draws an emitter's strands, each a list of nodes drawn as a band of segments.
 * Strand_StepAll takes a live strand through length, width and light, colour, then movement, and
 * raises its age last. The results stay in the strand, and Strand_DrawAll builds the band from
 * them without changing anything. A finished strand keeps its slot until the next Strand_StepAll,
 * which returns its nodes to the free list.
 */
#include "cameras/view.h"
#include "effects/maths.h"
#include "effects/particles/lines/band.h"
#include "effects/particles/lines/strand.h"
#include "effects/particles/strips.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>

// The length is counted in nodes, with fractions. From 0, with 5 nodes and a growth of 2, it goes
// 2, 4, 5, and kGrown then ends the growth for good. Retraction waits for retractAt, not for
// kGrown.
static void grow(Strand *strand, const StrandDef &definition, const EftKeys &keys)
{
    const Real nodes = Real(strand->nodes.count);
    if (!(strand->flags & Strand::kGrown)) {
        strand->shown = std::min(strand->shown + EftKeys_Get(keys, definition.growth), nodes);
        if (strand->shown >= nodes)
            strand->flags |= Strand::kGrown;
    }
    if (strand->flags & Strand::kRetracted || strand->age < strand->retractAt)
        return;
    strand->shown = std::max(strand->shown - EftKeys_Get(keys, definition.retraction), 0.0_r);
    if (strand->shown <= 0.0_r)
        strand->flags |= Strand::kRetracted;
}

static void appear(Strand *strand, const StrandDef &definition, const EftKeys &keys)
{
    strand->width = 1.0_r;
    // The flash lasts one step: the first at or past flashAt takes its width and light, and the
    // next finds kFlashed and puts the light back to 1.
    if (strand->flags & Strand::kFlashed) {
        strand->light = 1.0_r;
    } else if (strand->age >= strand->flashAt) {
        strand->flags |= Strand::kFlashed;
        strand->width = EftKeys_Get(keys, definition.flashWidth);
        strand->light = EftKeys_Get(keys, definition.flashLight);
    }
    if (definition.flags & StrandDef::kPulses)
        strand->width *= EftPulse_Step(&strand->widthPulse, keys, definition.widthPulse);
}

static void fade(Strand *strand)
{
    Real *alpha = &strand->colour.w;
    // With a fadeIn of 4, ages 0, 1 and 2 leave 0, 1/4 and 1/2 of the alpha, and age 3 already has
    // all of it.
    if (strand->age + 1.0_r < strand->fadeIn)
        *alpha *= strand->age / strand->fadeIn;
    if (strand->age < strand->fadeOutAt)
        return;
    // The value before the countdown sets the share. From 4, with a fadeOut of 4, the steps give
    // 1, 3/4, 1/2 and then 0, because the fourth brings fadeOutLeft to 0.
    const Real left = strand->fadeOutLeft;
    strand->fadeOutLeft -= 1.0_r;
    *alpha = strand->fadeOutLeft > 0.0_r ? *alpha * left / strand->fadeOut : 0.0_r;
}

static void colour(const StrandEmitter &emitter, Strand *strand)
{
    // Made anew from startColour in each step, so the cuts that fade() makes in the alpha do not
    // pile up.
    Vec4_Scale(&strand->colour, &strand->colourChange, std::min(strand->age / strand->life, 1.0_r));
    Vec4_Add(&strand->colour, &strand->colour, &strand->startColour);
    EftColour_Clamp(&strand->colour);
    fade(strand);
    if (!(emitter.definition().flags & StrandDef::kGlows))
        return;
    EftPulse_StepColour(&strand->colourPulse, emitter.keys, emitter.colours().pulse, &strand->colour);
    EftColour_Clamp(&strand->colour);
}

static void drift(Strand *strand)
{
    EftPieces_ForEach<StrandNode>(strand->nodes, [=](StrandNode *node) {
        Vec3_Add(&node->place, &node->place, &strand->drift);
        Strand_Jitter(node);
    });
}

// Each node goes where the next one was, behind the head.
static void crawl(Strand *strand, Real jitter)
{
    // The walk must go from head to tail: a node has to read its next one before that is
    // overwritten. The list's tail is the strand's leading end and gets its new place below.
    EftPieces_ForEach<StrandNode>(strand->nodes, [](StrandNode *node) {
        if (const auto *next = static_cast<const StrandNode *>(node->next.get())) {
            node->place = next->place;
            node->jitter = next->jitter;
        }
    });
    auto *head = static_cast<StrandNode *>(strand->nodes.tail.get());
    const Vec4 before = head->place;
    Mtx turn;
    Mtx_StoreIdentity(&turn);
    Mtx_RotateX(&turn, &turn, strand->pitch);
    Mtx_RotateY(&turn, &turn, strand->yaw);
    // The leading node lies on a sphere around the emitter's position: the turned Z axis times its
    // distance. Pitch and yaw are steered only afterwards, so the new angles count from the next
    // step.
    Vec3_Scale(&head->place, &turn.row[2], head->distance);
    head->amplitude = Vec3_Dist(&before, &head->place) * jitter;
    Strand_Jitter(head);
    strand->pitch = EftMath_WrapAngle(strand->pitch + strand->steerX);
    strand->yaw = EftMath_WrapAngle(strand->yaw + strand->steerY);
}

static void step(const StrandEmitter &emitter, Strand *strand)
{
    const StrandDef &definition = emitter.definition();
    grow(strand, definition, emitter.keys);
    appear(strand, definition, emitter.keys);
    colour(emitter, strand);
    // Nodes keep their places until the strand has its full length.
    if (strand->flags & Strand::kGrown) {
        if (definition.mode == StrandDef::kCrawls)
            crawl(strand, EftKeys_Get(emitter.keys, definition.jitter));
        else
            drift(strand);
    }
    strand->age += 1.0_r;
    // Age alone does not end a strand. Its alpha must be 0 too, or it would vanish while still
    // lit.
    if (strand->life <= strand->age && strand->colour.w <= 0.0_r)
        strand->flags |= Strand::kFinished;
}

void Strand_StepAll(StrandEmitter *emitter, List *free)
{
    for (Strand &strand : emitter->strands) {
        if (strand.flags & Strand::kFinished) {
            // The nodes go back before the reset, which would lose the list. The reset also clears
            // the flags, which marks the slot as empty.
            EftPieces_GiveAll(free, &strand.nodes);
            strand = {};
        } else if (strand.flags & Strand::kAlive) {
            step(*emitter, &strand);
        }
    }
}

static Vec4 getPosition(const StrandEmitter &emitter, const StrandNode &node)
{
    Vec4 position;
    Vec3_Add(&position, &emitter.request.position, &node.place);
    Vec3_Add(&position, &position, &node.jitter);
    position.w = 1.0_r;
    return position;
}

// All but crawling strands have a soft tip.
static Vec4 getColour(const Strand &strand, const StrandDef &definition, i32 node)
{
    Vec4 colour = strand.colour;
    colour.w = std::min(colour.w * strand.light, 255.0_r);
    if (definition.mode != StrandDef::kDrifts && definition.mode != StrandDef::kSpirals)
        return colour;
    // With 5 shown, node 4 is transparent, node 3 has half its alpha and node 2 all of it.
    const Real place = Real(node);
    if (strand.shown - 1.0_r <= place)
        colour.w = 0.0_r;
    else if (strand.shown - 2.0_r <= place)
        colour.w *= 0.5_r;
    return colour;
}

static void drawSegment(const StrandEmitter &emitter, const EftBandQuad &segment)
{
    const StrandDef &definition = emitter.definition();
    const i32 inFront = emitter.request.inFront;
    ClipVtx corners[4];
    EftBand_GetCorners(corners, segment);
    if (!(definition.flags & StrandDef::kClipped)) {
        EftStrip_Draw(corners, definition.layer, inFront, emitter.tex0);
        return;
    }
    EftGfx_DrawPolyScaledZ(corners, definition.layer, inFront, 0, emitter.tex0, 1.0_r);
    EftGfx_DrawPolyScaledZ(corners + 1, definition.layer, inFront, 0, emitter.tex0, 1.0_r);
}

static void draw(const StrandEmitter &emitter, const Strand &strand)
{
    const StrandDef &definition = emitter.definition();
    EftBandQuad segment{{}, {}, {}, {}, {0.0_r, 1.0_r, 1.0_r, 0.0_r}};
    i32 i = 0;
    for (const ListNode *link = strand.nodes.head; link->next && Real(i) < strand.shown; link = link->next, i++) {
        const auto &node = *static_cast<const StrandNode *>(link);
        const auto &next = *static_cast<const StrandNode *>(link->next.get());
        const Vec4 from = getPosition(emitter, node), to = getPosition(emitter, next);
        const Vec4 side = EftBand_GetSide(from, to, gBtlCamView->eye);
        const auto getEdge = [&](const Vec4 &point, const StrandNode &at) {
            return EftBand_GetEdge(point, side, at.widths[1] * strand.width, at.widths[0] * strand.width);
        };
        // A segment starts on the very edge where the one before ended. An edge from its own side
        // vector would differ at a bend and break the band.
        segment.from = i ? segment.to : getEdge(from, node);
        segment.to = getEdge(to, next);
        segment.fromColour = getColour(strand, definition, i);
        segment.toColour = getColour(strand, definition, i + 1);
        drawSegment(emitter, segment);
    }
}

void Strand_DrawAll(const StrandEmitter &emitter)
{
    for (const Strand &strand : emitter.strands)
        if (strand.flags & Strand::kAlive && strand.colour.w * strand.light > 0.0_r && strand.width > 0.0_r)
            draw(emitter, strand);
}
