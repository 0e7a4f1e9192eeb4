// What a tournament's owner does with its bracket and with those in it.
#pragma once

#include "platform/types.h"

void t_resolve();           // after each change: who goes on without playing, what comes next, and who has won it all
void t_tokens();            // forgets those that nobody needs any more
void t_gone_e(i32 entrant); // he won't come back
void tok_draw(i32 entrant); // a new one
i32 Entrants_Of(u32 memberId); // or Bracket::kNone
