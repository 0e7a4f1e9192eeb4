// The faults that end a program: bad memory accesses, bad instructions, divisions by zero.
#pragma once

#include "platform/types.h"

// The setup program knows them by these numbers.
enum class FaultKind : u32 {
    kAccessViolation = 0xC0000005,
    kInPageError = 0xC0000006,
    kIllegalInstruction = 0xC000001D,
    kDivisionByZero = 0xC0000094,
    kPrivilegedInstruction = 0xC0000096,
    kStackOverflow = 0xC00000FD,
};

enum class FaultAccess { kRead, kWrite, kExecute };

struct Fault {
    FaultKind kind;
    FaultAccess access;
    u64 accessed;
    u64 instruction;
    u64 thread;
    u64 stackStart;
    u64 stackEnd;
    u64 rsp, rbp, rax, rbx, rcx, rdx, rsi, rdi, r8, r9;
};

// Calls report for the first fault, on a stack of its own, whatever the thread. Then the fault takes its usual course.
void Fault_Catch(void (*report)(const Fault &fault));

// The return addresses of the caller and its callers. Returns their number.
i32 Fault_Backtrace(void **addresses, i32 capacity);
