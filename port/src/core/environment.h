// Environment variables, looked up once each: what a variable held when it was first asked for is what it keeps for the
// run.
#pragma once

#include "platform/types.h"

const char *Port_GetEnv(const char *name);

// For what is on unless the variable says 0.
bool Port_EnvIsZero(const char *name);

// The same for switches that only a render test (KLX_RENDER_TEST) may use.
const char *Port_GetTestEnv(const char *name);

// Sleeps for as long as a test wants it at this point.
enum SlowPoint : i32 { kSlowRead, kSlowSessionStart, kSlowBlank };
void Port_TestSlow(i32 point);
