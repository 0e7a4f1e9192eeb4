#include "platform/types.h"

#include <gtest/gtest.h>

#include <csignal>
#include <dlfcn.h>
#include <thread>

namespace {

using testing::KilledBySignal;

volatile i32 sZero, sSeven = 7;

// Deeper than any stack is.
[[gnu::noinline]] i32 recurse(i32 depth)
{
    if (depth > 100000000)
        return 0;
    volatile char frame[1024];
    frame[0] = static_cast<char>(depth);
    return recurse(depth + 1) + frame[0];
}

void inThread(void (*function)())
{
    std::thread(function).join();
}

void callNothing()
{
    void (*volatile nothing)() = nullptr;
    nothing();
}

// The processor reports such an address as it reports a privileged instruction.
void addAtImpossibleAddress()
{
    asm volatile("addb %b0, (%1)" : : "r"(0), "r"(0x8000000000000000) : "memory");
}

// As libraries do in their threads: they find the function in the running program.
void callNothingWithoutSignals()
{
    sigset_t all;
    sigfillset(&all);
    reinterpret_cast<decltype(&pthread_sigmask)>(dlsym(RTLD_DEFAULT, "pthread_sigmask"))(SIG_BLOCK, &all, nullptr);
    callNothing();
}

TEST(Faults, EachKindHasItsCode)
{
    const struct {
        const char *name;
        void (*fail)();
        i32 signal;
        const char *report;
    } cases[] = {
        {"call of nothing", callNothing, SIGSEGV, "exception 0x00000000C0000005.*executing address 0x0000000000000000"},
        {"division by zero", [] { sZero = sSeven / sZero; }, SIGFPE, "exception 0x00000000C0000094"},
        {"bad instruction", [] { __builtin_trap(); }, SIGILL, "exception 0x00000000C000001D"},
        {"privileged instruction", [] { asm volatile("hlt"); }, SIGSEGV, "exception 0x00000000C0000096"},
        {"ordinary instruction that begins with 0", addAtImpossibleAddress, SIGSEGV, "exception 0x00000000C0000005"},
        {"stack overflow", [] { recurse(0); }, SIGSEGV, "exception 0x00000000C00000FD.*klw_crash.txt"},
        {"stack overflow in a thread", [] { inThread([] { recurse(0); }); }, SIGSEGV,
         "exception 0x00000000C00000FD.*klw_crash.txt"},
        {"fault in a thread that blocks all signals", [] { inThread(callNothingWithoutSignals); }, SIGSEGV,
         "exception 0x00000000C0000005.*klw_crash.txt"},
        {"signal from outside", [] { raise(SIGSEGV); }, SIGSEGV, "exception 0x00000000C0000005.*klw_crash.txt"},
    };
    for (const auto &c : cases)
        EXPECT_EXIT(c.fail(), KilledBySignal(c.signal), c.report) << c.name;
}

} // namespace
