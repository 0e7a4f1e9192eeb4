// Runs the tests as the program runs the game: with the console's memory mapped, on a stack below 4 GB.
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

int main(int argc, char **argv)
{
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
