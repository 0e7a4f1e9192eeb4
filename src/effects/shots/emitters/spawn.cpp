/*
 * Carries out a record's command for the frame: decides whether it may start, works out size,
 * direction and place, and hands these to the emitter. EftEmit_Run gets the command from
 * EftEmit_GetFlags and passes it to EftEmit_Spawn, which keeps the record's flags and size in the
 * run's state; apply places one emitter, or two for a node with both hands. The state also holds
 * the emitters' tasks: EftEmit_UpdateAlive drops those that have ended, EftEmit_KillAll those that
 * it ends itself.
 */
#include "effects/shots/emitters/spawn.h"

#include "actions/parameters.h"
#include "battle/fighter.h"
#include "battle/scene.h"
#include "core/math/library.h"
#include "effects/random.h"
#include "effects/shots/emitters/curves.h"
#include "effects/shots/emitters/emitters.h"
#include "objects/nodes.h"
#include "sys/disc_table.h"
#include "sys/math/angles.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

DISC_TABLE i32 gEftEmitNodeSlot[8]; // of EftEmitNodes, by EftEmitRec::node; negative for none

static bool suitsOpponent(const EftEmitRec &record, i32 actor)
{
    if (!(record.conditions & EftEmitRec::kAsksOpponent))
        return true;
    const bool has = BtlCharApi_ObjGetTraits(BtlCharApi_GetOpponentObjId(actor)) & BtlParamBlock::kArtificial;
    // Equal means a match: the record asks either for an opponent with the trait or for one
    // without it.
    return has == ((record.conditions & EftEmitRec::kOpponentHasFlag) != 0);
}

// What nothing stops must have a life.
static bool mayStart(const EftEmitRec &record)
{
    if (!record.stopPhase)
        return record.life > 0.0_r;
    return record.startPhase != kAtEnd && record.startPhase != kAtMarked;
}

static Real getScale(const EftEmitRec &record, const EftEmitRun &run)
{
    enum ScaleOf : u8 { kFighter = 1, kOpponent };

    switch (record.scaleOf) {
    case kFighter:
        return BtlScene_GetCharScale(run.actor);
    case kOpponent:
        return BtlScene_GetCharScale(BtlCharApi_GetOpponentObjId(run.actor));
    default:
        return run.scale;
    }
}

static Vec4 getDirection(const EftEmitRec &record, const Vec4 &direction)
{
    enum Mode : u8 { kAlong, kAgainst, kAcross, kAgainstAcross, kUp, kDown };

    Vec4 turned = direction;
    switch (record.direction) {
    case kAcross:
    case kAgainstAcross: {
        // Crossing twice gives the axis's part across the direction, reversed: (0, 0, 1) with the
        // y axis becomes (0, -1, 0), which is up, as y points down. Straight up is parallel to y
        // and the product would be zero, so z is the axis there.
        const bool isUp = direction.y == -1.0_r;
        const Vec4 axis = {0.0_r, isUp ? 0.0_r : 1.0_r, isUp ? 1.0_r : 0.0_r, 0.0_r};
        Vec3_Cross(&turned, &direction, &axis);
        Vec3_Cross(&turned, &direction, &turned);
        break;
    }
    case kUp:
        return {0.0_r, -1.0_r, 0.0_r, 0.0_r};
    case kDown:
        return {0.0_r, 1.0_r, 0.0_r, 0.0_r};
    default:
        break;
    }
    if (record.direction == kAgainst || record.direction == kAgainstAcross)
        Vec3_Scale(&turned, &turned, -1.0_r);
    return turned;
}

// Somewhere on a disc across the direction.
static void scatter(Vec4 *position, const Vec4 &direction, Real spread)
{
    Real angle = kTwoPi * EftRand_Fraction();
    // Brought into the range from -pi to pi: a fraction of 0.75 gives 1.5 pi and becomes -0.5 pi.
    if (angle >= kPi)
        angle -= kTwoPi;
    const Vec4 up = {0.0_r, spread * EftRand_Fraction(), 0.0_r, 1.0_r};
    // Pitch and yaw turn the z axis into the direction, the angle rolls the offset around it. The
    // arcsine needs direction.y between -1 and 1.
    const Vec4 turn = {Mathf_Asin(-direction.y), Port_atan2f(direction.x, direction.z), angle, 0.0_r};
    Vec4 offset;
    Vec4_RotateEuler(&offset, &turn, &up);
    Vec3_Add(position, position, &offset);
}

static i32 getSlot(const EftEmitRec &record, u8 state)
{
    const u8 node = state & EftEmitState::kUsesOtherNode ? record.otherNode : record.node;
    // -1, for a node past the table or without a slot, sends getPlace on to the opponent or the
    // effect's own position.
    return node < std::size(gEftEmitNodeSlot) ? gEftEmitNodeSlot[node] : -1;
}

// For an effect with both hands there are two places.
static Vec4 getPlace(const EftEmitRun &run, const EftEmitRec &record, u8 state, i32 hand)
{
    const i32 slot = getSlot(record, state);
    if (slot >= 0) {
        const EftEmitNode &node = run.nodes->slots[slot];
        return record.flags & EftEmitRec::kFixedPlace ? node.fixedPosition : node.positions[hand];
    }
    const u8 node = state & EftEmitState::kUsesOtherNode ? record.otherNode : record.node;
    if (node != EftEmitRec::kOnOpponent)
        return run.position;
    Vec4 place;
    BtlCharApi_GetNodePos(BtlCharApi_GetOpponentObjId(run.actor), kNodeBody, &place);
    return place;
}

static void resize(const EftEmitRec &record, Real *size, Real *frame)
{
    // The frame is counted first, since size.start was already set by EftEmit_InitState: the first
    // call evaluates frame 1.
    if (record.size.seconds > 0.0_r) {
        *frame += 1.0_r;
        *size = EftEmit_Evaluate(record.size, *frame);
        return;
    }
    *size += record.sizeChange;
    // An end of 0 sets no limit. With size 1, a change of 0.5 and an end of 2 the size goes 1.5,
    // 2, 2.
    if (record.size.end == 0.0_r)
        return;
    if (record.sizeChange > 0.0_r)
        *size = std::min(*size, record.size.end);
    else if (record.sizeChange < 0.0_r)
        *size = std::max({*size, record.size.end, 0.0_r});
}

static void apply(const EftEmitRun &run, i32 type, i32 index, u32 command)
{
    const EftEmitBind::Part &part = run.bind->parts[type];
    const EftEmitRec &record = part.records[index];
    const i32 inSet = part.firstRecord + index;
    const u8 state = run.state->flags[inSet];
    const i32 slot = getSlot(record, state);
    const i32 hands = slot >= 0 && run.nodes->slots[slot].isPair ? 2 : 1;
    EftEmitPlacement placement;
    placement.size = run.state->sizes[inSet] * getScale(record, run);
    placement.direction = getDirection(record, run.direction);
    Vec3_ScaleAdd(&placement.end, &placement.direction, &run.position, run.scale * record.offset2);
    for (i32 hand = 0; hand < hands; hand++) {
        placement.node = getPlace(run, record, state, hand);
        // Drawn for each hand by itself, and only with a start; later commands pass the place
        // without it.
        if (command & kEmitStart && record.spread > 0.0_r)
            scatter(&placement.node, placement.direction, record.spread);
        placement.position = placement.node;
        if (!(record.flags & EftEmitRec::kAtNode))
            Vec3_ScaleAdd(&placement.position, &placement.direction, &placement.node, run.scale * record.offset);
        EftEmitter_Apply(run, type, index, command, placement, &run.state->emitters[hand][inSet]);
    }
}

void EftEmit_Spawn(const EftEmitRun &run, i32 type, i32 index, u32 command)
{
    const EftEmitRec &record = *EftEmit_GetRecord(run.bind, type, index);
    const i32 inSet = run.bind->parts[type].firstRecord + index;
    u8 *flags = &run.state->flags[inSet];
    const bool runs = *flags & EftEmitState::kRunning;
    if (!command || (!runs && !suitsOpponent(record, run.actor))) // who may change while it runs
        return;
    if (command & kEmitStart && !runs && !mayStart(record))
        return;
    // The effect's end starts these records, and the same end must not stop them.
    if (record.startPhase == kAtEnd)
        command &= ~u32{kEmitStop};
    apply(run, type, index, command);
    // Start comes before stop: a command with both bits leaves the record marked as running and
    // stopped.
    if (command & kEmitStart)
        *flags = static_cast<u8>((*flags | EftEmitState::kRunning) & ~EftEmitState::kStopped);
    if (command & kEmitStop)
        *flags |= EftEmitState::kStopped;
    // Done after apply, so the emitter gets the old size first: a record begins with size.start
    // and changes from the next command on.
    if (command & kEmitResize && *flags & EftEmitState::kRunning)
        resize(record, &run.state->sizes[inSet], &run.state->sizeFrames[inSet]);
}

void EftEmit_Run(const EftEmitRun &run, i32 type, i32 index, u32 events, i32 ends, i32 isCut)
{
    EftEmit_Spawn(run, type, index, EftEmit_GetFlags(run.bind, run.state, type, index, events, ends, isCut));
}

void EftEmit_RunAll(const EftEmitRun &run, u32 events, i32 ends, i32 isCut)
{
    EftEmit_ForEach(run.bind, [&](i32 type, i32 i) { EftEmit_Run(run, type, i, events, ends, isCut); });
}

template <class Visit>
static void forEachEmitter(const EftEmitBind *bind, EftEmitState *state, Visit visit)
{
    EftEmit_ForEach(bind, [&](i32 type, i32 i) {
        // The outer array has a row for each hand. The visitor gets the reference itself, so that
        // it can clear it.
        for (Ref<BtlTask>(&hand)[kEmitRecords] : state->emitters)
            if (Ref<BtlTask> *emitter = &hand[bind->parts[type].firstRecord + i]; *emitter)
                visit(type, i, emitter);
    });
}

void EftEmit_KillAll(const EftEmitBind *bind, EftEmitState *state)
{
    // The references go, but flags and sizes stay: a record that ran still counts as running.
    forEachEmitter(bind, state, [](i32 type, i32, Ref<BtlTask> *emitter) {
        EftEmitter_Kill(type, *emitter);
        *emitter = nullptr;
    });
}

u32 EftEmit_UpdateAlive(const EftEmitBind *bind, EftEmitState *state)
{
    u32 alive = 0;
    forEachEmitter(bind, state, [&](i32 type, i32 i, Ref<BtlTask> *emitter) {
        // Ended tasks are forgotten for records of the effect's end too; only their bit is left
        // out. Live particles, type 5, give 0x20.
        if (!EftEmitter_IsAlive(type, *emitter))
            *emitter = nullptr;
        else if (EftEmit_GetRecord(bind, type, i)->startPhase != kAtEnd)
            alive |= 1u << type;
    });
    return alive;
}
