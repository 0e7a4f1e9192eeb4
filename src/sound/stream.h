// Streamed music and voices.
#pragma once

#include "sys/types.h"

void Bgm_Play(i32 id);
void Adx_StopAll();
