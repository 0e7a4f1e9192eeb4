/*
 * Gives birth to strands, in bursts that Strand_Emit starts whenever the emitter's wait has run
 * out. A burst looks for unused strands in the emitter's fixed array, fills them with nodes from
 * the shared free list and lays these out along a bending path. The emitter carries state from one
 * strand to the next: the arm whose turn it is, the angles of the arms and the roll. A strand
 * therefore reads these before they are moved on.
 */
#include "console/console.h"
#include "effects/maths.h"
#include "effects/particles/lines/strand.h"
#include "effects/random.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <initializer_list>

// The first and last nodes are narrowed to tips, so three is the least that leaves a node of full
// width.
static constexpr i32 kFewestNodes = 3;

// One random number per call: a base of 10 and an extra of 4 give 12 for a fraction of 0.5.
static Real pick(const EftKeys &keys, const StrandRange &range)
{
    return EftKeys_Get(keys, range.base) + EftKeys_Get(keys, range.extra) * EftRand_Fraction();
}

static Vec4 pickColour(const EftKeys &keys, const Vec4 (&base)[3], const Vec4 (&spread)[3])
{
    Vec4 colour = EftKeys_Get(keys, base), extra = EftKeys_Get(keys, spread);
    // One fraction scales the whole spread, so the channels vary together and not each by itself.
    Vec4_Scale(&extra, &extra, EftRand_Fraction());
    Vec4_Add(&colour, &colour, &extra);
    return colour;
}

void Strand_Jitter(StrandNode *node)
{
    for (Real Vec4::*axis : {&Vec4::x, &Vec4::y, &Vec4::z}) {
        // Drawn in a statement of its own because C++ doesn't fix which side of a subtraction is
        // worked out first. The difference of two fractions centres on zero, so nodes are thrown
        // to both sides.
        const Real forth = EftRand_Fraction();
        node->jitter.*axis = node->amplitude * (forth - EftRand_Fraction());
    }
}

static Vec4 getDirection(const StrandEmitter &emitter, Real pitch, Real yaw, Real roll)
{
    const StrandDef &definition = emitter.definition();
    Mtx turn;
    Mtx_StoreIdentity(&turn);
    Mtx_RotateX(&turn, &turn, pitch);
    Mtx_RotateY(&turn, &turn, yaw);
    Mtx_RotateZ(&turn, &turn, roll);
    // The turned z axis: with the three angles at zero the strand points along z.
    Vec4 direction = turn.row[2];
    if (definition.mode == StrandDef::kSpirals || definition.flags & StrandDef::kFollowsDirection)
        Mtx_MulVec3(&direction, &emitter.aim, &direction);
    return direction;
}

static void setWidths(StrandNode *node, const StrandEmitter &emitter, bool isTip)
{
    constexpr Real kTip = 0.2_r;

    for (Real &width : node->widths)
        width = pick(emitter.keys, emitter.definition().width) * (isTip ? kTip : 1.0_r);
}

static void layOut(const StrandEmitter &emitter, Strand *strand)
{
    const StrandDef &definition = emitter.definition();
    const EftKeys &keys = emitter.keys;
    const Real start = pick(keys, definition.startLength), end = pick(keys, definition.endLength);
    // Divided by the number of nodes, so the last one stops a step short of the end: from 10 to 50
    // with 4 nodes they lie at 10, 20, 30 and 40.
    const Real size = emitter.request.size, length = (end - start) / Real(strand->nodes.count) * size;
    Real distance = start * size;
    const StrandNode *before = nullptr;
    EftPieces_ForEach<StrandNode>(strand->nodes, [&](StrandNode *node) {
        const Vec4 direction = getDirection(emitter, strand->pitch, strand->yaw, strand->roll);
        node->distance = distance;
        Vec3_Scale(&node->place, &direction, distance);
        if (before) {
            node->amplitude = Vec3_Dist(&node->place, &before->place) * EftKeys_Get(keys, definition.jitter);
            Strand_Jitter(node);
            // Overwritten at each node, so what stays is the last segment, the way the head
            // points. aim scales it afterwards.
            Vec3_Sub(&strand->drift, &node->place, &before->place);
        }
        setWidths(node, emitter, !before || !node->next);
        distance += length;
        // Bending after each node curves the strand and leaves its angles one bend past the last
        // node.
        strand->pitch = EftMath_WrapAngle(strand->pitch + strand->bendX);
        strand->yaw = EftMath_WrapAngle(strand->yaw + strand->bendY);
        before = node;
    });
}

static void aim(StrandEmitter *emitter, Strand *strand)
{
    const StrandDef &definition = emitter->definition();
    const EftKeys &keys = emitter->keys;
    // Taken before the emitter's roll moves on below, so the new roll is for the next strand.
    strand->roll = emitter->roll;
    if (definition.mode == StrandDef::kSpirals) {
        strand->pitch = EftMath_WrapAngle(pick(keys, definition.pitch) * kPi);
        emitter->roll = EftMath_WrapAngle(emitter->roll + pick(keys, definition.roll) * kPi);
    } else {
        strand->pitch = emitter->armPitch[emitter->arm];
        strand->yaw = emitter->armYaw[emitter->arm];
    }
    // Odd arms bend and steer the other way. The factor also turns half-turns into radians.
    const Real side = emitter->arm & 1 ? -kPi : kPi;
    strand->bendX = pick(keys, definition.bendX) * side;
    strand->bendY = pick(keys, definition.bendY) * side;
    // Needs the bends set above, and leaves in drift the direction that is scaled below.
    layOut(*emitter, strand);
    strand->steerX = pick(keys, definition.steerX) * side;
    strand->steerY = pick(keys, definition.steerY) * side;
    const Real drift = pick(keys, definition.drift);
    // The drift factor slows or speeds up the steering along with the movement.
    strand->steerX *= drift;
    strand->steerY *= drift;
    Vec3_Scale(&strand->drift, &strand->drift, drift);
}

static void setTimes(const StrandEmitter &emitter, Strand *strand)
{
    const StrandDef &definition = emitter.definition();
    const EftKeys &keys = emitter.keys;
    strand->life = pick(keys, definition.life) * 30.0_r;
    strand->flashAt = strand->life * EftKeys_Get(keys, definition.flashAt);
    strand->fadeIn = EftKeys_Get(keys, definition.fadeIn) * 30.0_r;
    strand->fadeOut = strand->fadeOutLeft = EftKeys_Get(keys, definition.fadeOut) * 30.0_r;
    strand->fadeOutAt = strand->life - strand->fadeOut;
    const Real retraction = EftKeys_Get(keys, definition.retraction);
    // Without a retraction speed the strand counts as retracted from the start, which also avoids
    // a division by zero.
    if (retraction <= 0.0_r)
        strand->flags |= Strand::kRetracted;
    else
        strand->retractAt = strand->life - Real(strand->nodes.count) / retraction;
}

static void setColours(const StrandEmitter &emitter, Strand *strand)
{
    const EftPieceColours &colours = emitter.colours();
    strand->startColour = pickColour(emitter.keys, colours.start, colours.startSpread);
    const Vec4 end = pickColour(emitter.keys, colours.end, colours.endSpread);
    Vec4_Sub(&strand->colourChange, &end, &strand->startColour);
}

// Only kChangesForSome draws a random number, and it keeps the colour of about half of the
// strands.
static bool keepsColour(u8 colouring)
{
    return colouring == StrandDef::kChangesForSome ? Port_Rand() & 1 : colouring != StrandDef::kChanges;
}

// Expects an unused strand: the reset empties its node list without giving nodes back.
static void begin(StrandEmitter *emitter, Strand *strand, List *free)
{
    *strand = {};
    strand->flags = Strand::kAlive;
    // The free list may hold fewer nodes than wanted, so the steps below go by the count the
    // strand really got. setTimes and layOut both divide by or with it and must come after this.
    for (i32 i = 0; i < emitter->nodes; i++)
        EftPieces_Take<StrandNode>(free, &strand->nodes);
    setTimes(*emitter, strand);
    setColours(*emitter, strand);
    aim(emitter, strand);
    // Cleared only now, so the end colour's random number is drawn either way.
    if (keepsColour(emitter->definition().colouring))
        strand->colourChange = {};
}

static void turnArm(StrandEmitter *emitter)
{
    // Runs after the strand has used the arm's angles, so the change shows when this arm's turn
    // comes again, four strands later.
    const StrandDef &definition = emitter->definition();
    const Real side = emitter->arm & 1 ? -kPi : kPi;
    Real *pitch = &emitter->armPitch[emitter->arm], *yaw = &emitter->armYaw[emitter->arm];
    *pitch = EftMath_WrapAngle(*pitch + pick(emitter->keys, definition.pitch) * side);
    *yaw = EftMath_WrapAngle(*yaw + pick(emitter->keys, definition.yaw) * side);
    emitter->arm = (emitter->arm + 1) % StrandEmitter::kArms;
}

static Strand *findFree(StrandEmitter *emitter)
{
    // Flags of 0 mark an unused strand; begin sets kAlive, which takes it out of this search.
    for (Strand &strand : emitter->strands)
        if (!strand.flags)
            return &strand;
    return nullptr;
}

// False when there is no room for all of its strands.
static bool startBurst(StrandEmitter *emitter, List *free)
{
    const StrandDef &definition = emitter->definition();
    i32 count = definition.count;
    // Adds 0 to extraCount - 1: a count of 2 with an extra of 3 gives 2 to 4 strands. The test
    // also keeps a 0 out of the remainder.
    if (definition.extraCount > 1)
        count += Port_Rand() % definition.extraCount;
    for (i32 i = 0; i < count; i++) {
        Strand *strand = findFree(emitter);
        // Strands already started in this burst stay; only the rest is given up.
        if (!strand || free->count < kFewestNodes)
            return false;
        begin(emitter, strand, free);
        turnArm(emitter);
    }
    return true;
}

void Strand_Emit(StrandEmitter *emitter, List *free)
{
    const StrandDef &definition = emitter->definition();
    const Real interval = EftKeys_Get(emitter->keys, definition.interval) * 30.0_r;
    bool hasRoom = true;
    // Catches up when the interval is shorter than a frame: from -1 with an interval of 0.5, three
    // bursts bring the wait to 0.5. An interval of 0 would never get above zero, so the burst
    // limit ends the loop.
    for (i32 burst = 0; emitter->untilNext <= 0.0_r && hasRoom && burst < kEftMostBursts; burst++) {
        hasRoom = startBurst(emitter, free);
        emitter->untilNext += interval;
    }
}
