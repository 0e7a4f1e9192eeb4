/*
 * Checks that the connection banner speaks its news once, although it is called twice after each
 * change.
 */
#include "net/match/banner.h"

#include "net/match/match.h"
#include "tests/speech/heard.h"

#include <gtest/gtest.h>

namespace {

class RivalBanner : public testing::Test, protected SpeechLog {};

TEST_F(RivalBanner, IsHeardOnceForEachNews)
{
    sSession = true;
    Banner_Forget();
    session_banner();
    session_banner();
    EXPECT_EQ(hear(), "+ Connecting to your rival...\n");
    Clock_Forward(5'000 * kNsPerMs);
    session_banner();
    session_banner();
    EXPECT_TRUE(folder.read("said").ends_with("\nSTART: leave\n"));
    // What was said so far is dropped here, so the last expectation covers only the rival's
    // arrival.
    hear();
    sNet.names[Match_OtherSeat()] = PlayerName("Bob");
    session_banner();
    session_banner();
    EXPECT_EQ(hear(), "+ Your rival \"Bob\" is here! The match begins.\n");
}

} // namespace
