// The process's entry. The linker puts __wrap_main in the place of main in every program that holds game code.
#include "core/above.h"
#include "core/host_state.h"
#include "core/memory_map.h"
#include "core/start/crash.h"
#include "core/start/exit.h"
#include "core/start/start.h"

#include <cstdlib>

extern "C" int __real_main(int argc, char **argv);

// Only there with KLEXANE_SANITIZE.
extern "C" [[gnu::weak]] void __sanitizer_start_switch_fiber(void **, const void *bottom, std::size_t size);
extern "C" [[gnu::weak]] void __sanitizer_finish_switch_fiber(void *, const void **, std::size_t *);
extern "C" const char *__asan_default_options()
{
    return "detect_leaks=0"; // much is kept until the process ends
}
extern "C" const char *__asan_default_suppressions()
{
    return "interceptor_via_fun:part_save"; // saved states hold the whole stack
}

namespace {

PORT_HOST_STATE int sArgc;
PORT_HOST_STATE char **sArgv;
int sResult;

// Before all other initialisers, since those may use the console's memory and the game's tables.
[[gnu::constructor(102)]] void initialise()
{
    crash_init();
    Port_SettleUpdate();
    Port_MapMemory();
}

// The sanitizer doesn't know the game's stack, and would take what exceptions leave there for faults.
void tellSanitizer()
{
    constexpr std::size_t kUsed = 15 << 20;
    if (!__sanitizer_start_switch_fiber)
        return;
    __sanitizer_start_switch_fiber(nullptr, static_cast<char *>(Port_GameStackTop()) - kUsed, kUsed);
    __sanitizer_finish_switch_fiber(nullptr, nullptr, nullptr);
}

void game_main()
{
    tellSanitizer();
    sResult = __real_main(sArgc, sArgv);
}

void crash()
{
    u64 *volatile nowhere = reinterpret_cast<u64 *>(8);
    *nowhere = 0;
}

bool isGameAddress(const void *pointer)
{
    return reinterpret_cast<u64>(pointer) < 0xFFF00000;
}

} // namespace

extern "C" int __wrap_main(int argc, char **argv)
{
    sArgc = argc;
    sArgv = argv;
    if (std::getenv("KLW_CRASH_TEST"))
        crash();

    void *frame = __builtin_frame_address(0);
    if (isGameAddress(frame) && !std::getenv("KLW_STACK_TEST")) {
        Port_SetGameStackTop(frame);
        gPortStage = "the game is running (on the process's own stack)";
        return __real_main(argc, argv);
    }

    gPortStage = "moving to a stack below 4 GB";
    void *top = Port_ReserveGameStack();
    if (!top)
        Port_GiveUp(nullptr, "no room for the game's stack below 2 GB");
    Port_SetGameStackTop(top);
    gPortStage = "the game is running (on a stack of its own below 4 GB)";
    Port_CallOnStack(game_main, top);
    return sResult;
}

// Leaves 32 bytes free above the function's frame. The unwinding notes let exceptions and debuggers pass through.
asm(R"(
    .pushsection .text
    .globl Port_CallOnStack
    .type Port_CallOnStack, @function
Port_CallOnStack:
    .cfi_startproc
    push %rbp
    .cfi_def_cfa_offset 16
    .cfi_offset %rbp, -16
    mov %rsp, %rbp
    .cfi_def_cfa_register %rbp
    lea -32(%rsi), %rsp
    and $-16, %rsp
    call *%rdi
    leave
    .cfi_def_cfa %rsp, 8
    ret
    .cfi_endproc
    .size Port_CallOnStack, . - Port_CallOnStack
    .popsection
)");
