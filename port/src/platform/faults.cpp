#include "platform/faults.h"

#include "platform/mappings.h"

#include <atomic>
#include <csignal>
#include <dlfcn.h>
#include <execinfo.h>
#include <memory>
#include <pthread.h>
#include <string_view>
#include <ucontext.h>
#include <unistd.h>

namespace {

constexpr int kSignals[] = {SIGSEGV, SIGBUS, SIGILL, SIGFPE};
constexpr std::size_t kSignalStackSize = 32768;
constexpr std::size_t kSmallStack = 8 * kSignalStackSize;

// The processor's numbers: a general protection fault, and the bits of a page fault's error code.
constexpr greg_t kGeneralProtection = 13;
constexpr greg_t kWriteBit = 2;
constexpr greg_t kFetchBit = 16;

// A frame may reach this far beyond a stack's end before anything is touched there.
constexpr u64 kOverflowReach = 0x10000;

void (*sReport)(const Fault &);
struct sigaction sBefore[NSIG];
std::atomic_flag sReported;

void useSignalStack(void *stack)
{
    const stack_t signalStack = {.ss_sp = stack, .ss_flags = stack ? 0 : SS_DISABLE, .ss_size = kSignalStackSize};
    sigaltstack(&signalStack, nullptr);
}

// hlt, cli, sti and the port instructions are all that a program meets in practice.
bool isPrivileged(u64 instruction)
{
    constexpr std::string_view kPrivileged = "\xF4\xFA\xFB\xE4\xE5\xE6\xE7\xEC\xED\xEE\xEF";
    Mapping code;
    return Mapping_Find(instruction, &code) && code.readable &&
           kPrivileged.find(*reinterpret_cast<char *>(instruction)) != kPrivileged.npos;
}

FaultKind kindOf(int signal, const siginfo_t &information, const Fault &fault, greg_t trap)
{
    switch (signal) {
    case SIGBUS:
        return FaultKind::kInPageError;
    case SIGILL:
        return FaultKind::kIllegalInstruction;
    case SIGFPE:
        return FaultKind::kDivisionByZero;
    }
    if (trap == kGeneralProtection && isPrivileged(fault.instruction))
        return FaultKind::kPrivilegedInstruction;
    const bool overflow = information.si_code > 0 && fault.accessed < fault.stackStart &&
                          fault.stackStart - fault.accessed <= kOverflowReach &&
                          fault.rsp < fault.stackStart + kOverflowReach;
    return overflow ? FaultKind::kStackOverflow : FaultKind::kAccessViolation;
}

// The stack that the pointer belongs to, also when it has run out of it at the lower end.
void findStack(Fault *fault)
{
    Mapping stack;
    for (u64 address = fault->rsp; address <= fault->rsp + kOverflowReach; address += 0x1000) {
        if (!Mapping_Find(address, &stack) || !stack.readable)
            continue;
        fault->stackStart = stack.start;
        fault->stackEnd = stack.end;
        return;
    }
}

Fault describe(int signal, const siginfo_t &information, const ucontext_t &context)
{
    const greg_t *registers = context.uc_mcontext.gregs;
    const auto at = [=](int index) { return static_cast<u64>(registers[index]); };
    Fault fault = {};
    fault.instruction = at(REG_RIP);
    fault.thread = static_cast<u64>(gettid());
    fault.rsp = at(REG_RSP), fault.rbp = at(REG_RBP);
    fault.rax = at(REG_RAX), fault.rbx = at(REG_RBX), fault.rcx = at(REG_RCX), fault.rdx = at(REG_RDX);
    fault.rsi = at(REG_RSI), fault.rdi = at(REG_RDI), fault.r8 = at(REG_R8), fault.r9 = at(REG_R9);

    const greg_t error = registers[REG_ERR];
    fault.accessed = reinterpret_cast<u64>(information.si_addr);
    fault.access = error & kFetchBit   ? FaultAccess::kExecute
                   : error & kWriteBit ? FaultAccess::kWrite
                                       : FaultAccess::kRead;
    findStack(&fault);
    fault.kind = kindOf(signal, information, fault, registers[REG_TRAPNO]);
    return fault;
}

void onSignal(int signal, siginfo_t *information, void *context)
{
    // The first report ends the process; a thread that fails meanwhile must not end it before.
    if (sReported.test_and_set())
        for (;;)
            pause();
    sReport(describe(signal, *information, *static_cast<ucontext_t *>(context)));
    sigaction(signal, &sBefore[signal], nullptr);
    const bool sentByProgram = information->si_code <= 0;
    if (sentByProgram)
        raise(signal);
}

struct ThreadStart {
    void *(*function)(void *);
    void *argument;
};

// A thread that has run out of its stack needs another to report it. It takes the room at the far end of its own.
void *runThread(void *argument)
{
    const ThreadStart start = *std::unique_ptr<ThreadStart>(static_cast<ThreadStart *>(argument));
    struct SignalStack {
        SignalStack() { useSignalStack(memory); }
        ~SignalStack() { useSignalStack(nullptr); }
        alignas(16) u8 memory[kSignalStackSize];
    } stack;
    return start.function(start.argument);
}

bool hasSmallStack(const pthread_attr_t *attributes)
{
    std::size_t size = 0;
    return attributes && !pthread_attr_getstacksize(attributes, &size) && size && size < kSmallStack;
}

} // namespace

// Stands before the C library's, also for the threads that libraries start.
extern "C" int pthread_create(pthread_t *thread, const pthread_attr_t *attributes, void *(*function)(void *),
                              void *argument) noexcept
{
    static const auto create = reinterpret_cast<decltype(&pthread_create)>(dlsym(RTLD_NEXT, "pthread_create"));
    if (hasSmallStack(attributes))
        return create(thread, attributes, function, argument);
    auto start = std::make_unique<ThreadStart>(function, argument);
    const int error = create(thread, attributes, runThread, start.get());
    if (!error)
        start.release();
    return error;
}

// PulseAudio and graphics drivers block all signals in their threads. A fault would end the program without a report.
extern "C" int pthread_sigmask(int how, const sigset_t *signals, sigset_t *before) noexcept
{
    static const auto mask = reinterpret_cast<decltype(&pthread_sigmask)>(dlsym(RTLD_NEXT, "pthread_sigmask"));
    if (!signals || how == SIG_UNBLOCK)
        return mask(how, signals, before);
    sigset_t blocked = *signals;
    for (const int signal : kSignals)
        sigdelset(&blocked, signal);
    return mask(how, &blocked, before);
}

void Fault_Catch(void (*report)(const Fault &))
{
    static u8 sSignalStack[kSignalStackSize];
    useSignalStack(sSignalStack);

    // The first backtrace loads a library, which must not happen in a crash.
    void *unused[1];
    backtrace(unused, 1);

    sReport = report;
    struct sigaction action = {};
    action.sa_sigaction = onSignal;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    // A fault within the report ends the program at once.
    for (const int signal : kSignals)
        sigaddset(&action.sa_mask, signal);
    for (const int signal : kSignals)
        sigaction(signal, &action, &sBefore[signal]);
}

i32 Fault_Backtrace(void **addresses, i32 capacity)
{
    return backtrace(addresses, capacity);
}
