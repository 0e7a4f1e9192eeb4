// Where the fighters of a battle are heard from.
#pragma once

#include "sys/types.h"

struct Vec4;

void PortAudio_World(i32 tag, i32 view, i32 secondView, i32 count, const Vec4 *positions, const i32 *alive);
