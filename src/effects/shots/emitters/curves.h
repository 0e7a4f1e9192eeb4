// Values of emitter sets that change over time.
#pragma once

#include "effects/shots/emitters/set.h"

Real EftEmit_Evaluate(const EftEmitCurve &curve, Real frame);
