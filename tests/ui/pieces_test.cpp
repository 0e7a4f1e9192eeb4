// When the overlay's small pieces come and go.
#include "gs/backends/backend.h"
#include "platform/clock.h"
#include "ui/frame/pieces.h"
#include "ui/overlay.h"

#include <gtest/gtest.h>

TEST(OverlayPieces, TheSavingMarkStaysForASecondAndFades)
{
    gUiPresentW = 512;
    gUiPresentH = 448;
    Port_UiSaving(1);
    EXPECT_TRUE(Saving_Due(5000));
    // Saving ends at once, but the mark stays a second from its first picture at 5000 and then
    // fades for 400: still due at 6399, gone at 6400.
    Port_UiSaving(0);
    EXPECT_TRUE(Saving_Due(5200));
    EXPECT_TRUE(Saving_Due(6399));
    EXPECT_FALSE(Saving_Due(6400));

    Port_UiSaving(1);
    EXPECT_TRUE(Saving_Due(7000));
    EXPECT_TRUE(Saving_Due(70000));
    EXPECT_TRUE(Saving_Due(70001));
    // Shown for long enough by now, the mark has just the fade left, from 80000 to 80400.
    Port_UiSaving(-1);
    EXPECT_TRUE(Saving_Due(80000));
    EXPECT_FALSE(Saving_Due(80400));
}

TEST(OverlayPieces, BannersStayUntilTheyAreTakenAwayOrGetAnEnd)
{
    const u64 now = Clock_Ms();
    Port_UiBanner("Wait", 0);
    EXPECT_TRUE(Banner_Due(now + 1000000));
    Port_UiBanner(nullptr, 0);
    EXPECT_FALSE(Banner_Due(now));

    Port_UiBanner("Wait", 0);
    // Without a text but with a time, the banner that stands gets an end instead of going at once.
    Port_UiBanner(nullptr, 3000);
    EXPECT_TRUE(Banner_Due(now + 2900));
    EXPECT_FALSE(Banner_Due(now + 60000));
    // Once it has ended it stays away, even when asked about an earlier time.
    EXPECT_FALSE(Banner_Due(now));
}

TEST(OverlayPieces, ANoticeCountsFromThePictureThatFirstShowsIt)
{
    Port_UiNotice("One");
    Port_UiNotice("Two");
    EXPECT_TRUE(Notice_Due(1000));
    EXPECT_TRUE(Notice_Due(6999));
    // Both notices are gone 6000 after the first question at 1000.
    EXPECT_FALSE(Notice_Due(7000));
}
