// A limit for work that may never end, such as other people's code within a library.
//
// Too long work is left wherever it is, by a jump. So it must own nothing that has a destructor, nobody may use what it
// was changing, and a TimeLimitPause stands wherever it holds a lock or changes something that lives on: the heap, too.
#pragma once

#include "platform/types.h"

// Takes what the work uses from the time that is left, in nanoseconds of the processor. Returns false, with no time
// left, when the work didn't come to its end. One thread may use it, for one work at a time.
bool TimeLimit_Run(u64 *timeLeft, void (*work)(void *context), void *context);

// Nobody leaves the work while one of these lives.
class TimeLimitPause {
public:
    TimeLimitPause();
    ~TimeLimitPause();
    TimeLimitPause(const TimeLimitPause &) = delete;
    TimeLimitPause &operator=(const TimeLimitPause &) = delete;
};
