// The audits of tag-team battles, each the number of its failures.
#pragma once

#include "platform/types.h"

i32 CombatAudit_Camera();  // who sees whose cuts, and whom exchanges of two bind
i32 CombatAudit_Rush();    // the views during rush techniques
i32 CombatAudit_Default(); // techniques that begin stop nobody else
i32 CombatAudit_Warp();    // where a fighter appears behind one who stands still
