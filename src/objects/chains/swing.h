// What both kinds of chains do alike.
#pragma once

#include "objects/object.h"

// Objects that are updated at half the rate swing as far in one frame as others in two.
struct ChainPace {
    explicit ChainPace(const BtlObj *object);
    Real step, rate;
};

// How far the node was moved in this frame, which it resists; none when that was too far to swing.
Vec4 Chain_GetDrag(const BtlObj *object, const ObjChainLink *link, Real share);

// What moves it besides: the stage's breeze, pushes, and a sway along its rest direction.
Vec4 Chain_GetBreeze(const BtlObj *object, const ObjChainLink *link, Real offset, const Vec4 &drag, const Mtx &toParent,
                     const Vec4 &rest);

// The breeze reaches the links of a chain one after another.
void Chain_AdvanceBreeze(const BtlObj *object, ObjChainLink *link, Real speed);

// Turns the breeze about the body's cross axis, then about the upright one.
void Chain_Turn(const BtlObj *object, Vec4 *breeze, Real across, Real upright);

void Chain_SetRotation(BtlObj *object, ObjChainLink *link, const Quat &rotation, const Mtx *parent, Mtx *out);

Real Chain_NextSway(BtlObj *object, i32 angle); // how fast one of the three sway angles grows now
Real Chain_Limit(Real value, Real limit);       // to both sides
Real Chain_Radians(i32 degrees);

// From the parent's matrix to that of the link.
void BObjChain_StepFree(BtlObj *object, ObjFreeChain *link, const Mtx *parent, Mtx *out);
void BObjChain_StepHinged(BtlObj *object, ObjHingedChain *link, const Mtx *parent, Mtx *out);
