// How the match runs, for the overlay and the log.
#pragma once

#include "platform/types.h"

void Figures_Begin();
void Figures_Rollback(u32 blanks);
void Figures_Slowed(); // this game, by a millisecond

// Why a blank had to wait.
enum StallCause : i32 { kNoStall, kTheyAreBehind, kNothingCame };
void Figures_Waited(u64 ns, StallCause cause);

void Figures_Blank(u32 blank); // ends it
