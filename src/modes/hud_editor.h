// The editor for the tag team's HUD, in the options.
#pragma once

#include "platform/types.h"

// 1 once a recording of the editor is complete.
i32 TagHudEditor_RecordDone();
