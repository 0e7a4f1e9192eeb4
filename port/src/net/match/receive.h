// Takes what has come: the one reader of the session's socket while a session runs.
#pragma once

#include "platform/types.h"

// True when anything of the session was among it. Callers that wait call net_idle_wait otherwise.
bool receive();
