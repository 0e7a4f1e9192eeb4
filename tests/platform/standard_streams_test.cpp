#include "platform/standard_streams.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fcntl.h>
#include <unistd.h>

namespace {

// The test program starts as the game does, so the start has seen to this already.
TEST(StandardStreams, AReaderThatGoesAwayEndsNothing)
{
    EXPECT_EXIT(
        {
            int ends[2];
            std::_Exit(pipe(ends) || close(ends[0]) || dup2(ends[1], STDERR_FILENO) < 0 ||
                       std::fputs("lost", stderr) != EOF);
        },
        testing::ExitedWithCode(0), "");
}

TEST(StandardStreams, NoOtherFileGetsTheMessagesOfAClosedStream)
{
    EXPECT_EXIT(
        {
            close(STDOUT_FILENO);
            close(STDERR_FILENO);
            Stream_Occupy(stdout);
            Stream_Occupy(stderr);
            std::_Exit(open("/dev/zero", O_RDWR) <= STDERR_FILENO || Stream_HasPlace(stderr));
        },
        testing::ExitedWithCode(0), "");
}

} // namespace
