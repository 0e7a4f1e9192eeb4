/*
 * Drives two hardware line counters and turns their counts into time. Timer_Init sets the mode and
 * compare value, Timer_Start enables counting from 0, and the reading calls add the count to
 * gTimerLines, which carries what earlier matches were worth.
 */
#include "sys/timer.h"

namespace {

// The gaps put count, mode and compare 16 bytes apart, at offsets 0, 0x10 and 0x20.
struct TimerRegisters {
    volatile u32 count;
    u32 unused1[3];
    volatile u32 mode;
    u32 unused2[3];
    volatile u32 compare;
};

constexpr u32 kRegisters = 0x10000000;
constexpr u32 kRegisterStep = 0x800;

constexpr u32 kCountEnable = 0x80;
constexpr u32 kCompareMatch = 0x400; // acknowledged by writing it

// Horizontal blanks, back to 0 on a match, interrupts on both, not counting yet.
constexpr u32 kInitialMode = 0x343;
constexpr u32 kLongest = 0xFFFF;
constexpr u32 kLinesPerSecond = 15734;

// What the matches so far add to a 16-bit count.
u32 gTimerLines[2];

TimerRegisters *registers(i32 timer)
{
    if (timer != 0 && timer != 1)
        return nullptr;
    return reinterpret_cast<TimerRegisters *>(std::uintptr_t{kRegisters + timer * kRegisterStep});
}

} // namespace

void Timer_Init(i32 timer)
{
    if (TimerRegisters *regs = registers(timer)) {
        regs->mode = kInitialMode;
        regs->compare = kLongest;
    }
}

void Timer_Start(i32 timer)
{
    Timer_SetMode(timer, kCountEnable, '|');
    Timer_Reset(timer);
}

void Timer_Stop(i32 timer)
{
    Timer_SetMode(timer, ~kCountEnable, '&');
}

void Timer_Reset(i32 timer)
{
    Timer_SetCount(timer, 0);
}

void Timer_SetCount(i32 timer, u32 count)
{
    if (TimerRegisters *regs = registers(timer)) {
        regs->count = count;
        // The carried lines go too, or matches from before would be added to the new count.
        gTimerLines[timer] = 0;
    }
}

void Timer_SetCompare(i32 timer, u32 value)
{
    if (TimerRegisters *regs = registers(timer))
        regs->compare = value;
}

void Timer_SetMode(i32 timer, u32 value, char op)
{
    TimerRegisters *regs = registers(timer);
    if (!regs)
        return;
    if (op == '&')
        regs->mode = regs->mode & value;
    else if (op == '|')
        regs->mode = regs->mode | value;
    else if (op == '=')
        regs->mode = value;
}

u32 Timer_GetMode(i32 timer)
{
    const TimerRegisters *regs = registers(timer);
    return regs ? regs->mode : 0;
}

u32 Timer_GetMicros(i32 timer)
{
    TimerRegisters *regs = registers(timer);
    if (!regs)
        return 0;
    const u32 count = regs->count;
    const u32 mode = regs->mode;
    // A call adds one match at most, so a running timer must be read at least once in 65535 lines,
    // about 4.2 seconds.
    if (mode & kCompareMatch) {
        gTimerLines[timer] += kLongest;
        regs->mode = mode;
    }
    // Widened before the multiplication, as 65535 * 1000000 does not fit in 32 bits. 7867 lines
    // give 500000 microseconds, which Timer_GetFrames turns into 30.
    return static_cast<u32>(u64{count + gTimerLines[timer]} * 1000000 / kLinesPerSecond);
}

u32 Timer_ReadMicros(i32 timer)
{
    return Timer_GetMicros(timer);
}

Real Timer_GetFrames(i32 timer)
{
    return Real(Timer_GetMicros(timer) * 60) / 1000000.0_r;
}
