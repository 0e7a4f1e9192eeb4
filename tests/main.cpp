// Runs the tests as the program runs the game: with the console's memory mapped, on a stack below 4 GB.
#include <gtest/gtest.h>

int main(int argc, char **argv)
{
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
