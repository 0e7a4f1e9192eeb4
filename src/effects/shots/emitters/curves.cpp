/*
 * Works out values that run from a start over a middle to an end, and steps a set's trail width
 * and speed by one frame per call.
 */
#include "effects/shots/emitters/curves.h"

#include "effects/shots/emitters/spawn.h"

#include <algorithm>

Real EftEmit_Evaluate(const EftEmitCurve &curve, Real frame)
{
    const Real frames = curve.seconds * 30.0_r;
    const Real middle = frames * curve.middleAt;
    // With 2 seconds and middleAt 0.25, the middle is at frame 15 of 60. Neither division meets a
    // zero: middleAt 0 skips the first, and middleAt 1 returns the end before the second.
    if (frame < middle)
        return std::max(curve.start + (curve.middle - curve.start) * frame / middle, 0.0_r);
    if (frame >= frames)
        return curve.end;
    return std::max(curve.middle + (curve.end - curve.middle) * (frame - middle) / (frames - middle), 0.0_r);
}

static void advance(const EftEmitCurve &curve, EftEmitState::Value *value)
{
    value->frame += 1.0_r;
    value->value = EftEmit_Evaluate(curve, value->frame);
}

void EftEmit_UpdateTrailWidth(const EftEmitBind *bind, EftEmitState *state)
{
    const EftEmitSet &set = *bind->set;
    if (set.width.seconds > 0.0_r) {
        advance(set.width, &state->width);
        return;
    }
    // Without a curve, the width grows steadily, and a positive end serves as its upper limit.
    state->width.value += set.widthChange;
    if (set.width.end > 0.0_r)
        state->width.value = std::min(state->width.value, set.width.end);
}

void EftEmit_UpdateSpeed(const EftEmitBind *bind, EftEmitState *state)
{
    if (bind->set->speedCurve.seconds > 0.0_r)
        advance(bind->set->speedCurve, &state->speedCurve);
}
