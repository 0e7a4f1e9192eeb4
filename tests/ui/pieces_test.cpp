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
    EXPECT_TRUE(saving_due(5000));
    Port_UiSaving(0);
    EXPECT_TRUE(saving_due(5200));
    EXPECT_TRUE(saving_due(6399));
    EXPECT_FALSE(saving_due(6400));

    Port_UiSaving(1);
    EXPECT_TRUE(saving_due(7000));
    EXPECT_TRUE(saving_due(70000));
    EXPECT_TRUE(saving_due(70001));
    Port_UiSaving(-1);
    EXPECT_TRUE(saving_due(80000));
    EXPECT_FALSE(saving_due(80400));
}

TEST(OverlayPieces, BannersStayUntilTheyAreTakenAwayOrGetAnEnd)
{
    const u64 now = Clock_Ms();
    Port_UiBanner("Wait", 0);
    EXPECT_TRUE(banner_due(now + 1000000));
    Port_UiBanner(nullptr, 0);
    EXPECT_FALSE(banner_due(now));

    Port_UiBanner("Wait", 0);
    Port_UiBanner(nullptr, 3000);
    EXPECT_TRUE(banner_due(now + 2900));
    EXPECT_FALSE(banner_due(now + 60000));
    EXPECT_FALSE(banner_due(now));
}

TEST(OverlayPieces, ANoticeCountsFromThePictureThatFirstShowsIt)
{
    Port_UiNotice("One");
    Port_UiNotice("Two");
    EXPECT_TRUE(notice_due(1000));
    EXPECT_TRUE(notice_due(6999));
    EXPECT_FALSE(notice_due(7000));
}
