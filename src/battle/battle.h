// One battle from its setup to its result.
#pragma once

#include "battle/work.h"
#include "platform/types.h"

i32 Battle_Main(i32 unused);
