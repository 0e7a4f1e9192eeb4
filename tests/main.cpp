// Runs the tests as the program runs the game: with the console's memory mapped, on a stack below 4 GB.
#include "core/memory_map.h"

#include <gtest/gtest.h>

#include <malloc.h>

// Tests keep game records in their fixtures, so the ordinary heap must stay below 4 GB, too. It begins at a random
// place and would move far up if the game's stack, which is mapped next, lay in its way: it takes its room before.
__attribute__((constructor(101))) static void reserveLowHeap()
{
    constexpr int kRoom = 64 << 20;
    mallopt(M_TRIM_THRESHOLD, 2 * kRoom);
    mallopt(M_MMAP_THRESHOLD, kRoom);
    mallopt(M_TOP_PAD, kRoom);
    free(malloc(kRoom / 2));
}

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

// The sanitizer doesn't know the game's stack, and would take what exceptions leave there for faults.
static void tellSanitizer()
{
    constexpr std::size_t kUsed = 15 << 20;
    if (!__sanitizer_start_switch_fiber)
        return;
    __sanitizer_start_switch_fiber(nullptr, static_cast<char *>(Port_GameStackTop()) - kUsed, kUsed);
    __sanitizer_finish_switch_fiber(nullptr, nullptr, nullptr);
}

int main(int argc, char **argv)
{
    tellSanitizer();
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
