/*
 * Sends picture settings through GsGpu_SetSettings and compares what the renderer's globals, the
 * saved settings and GsGpu_GetSettings hold afterwards.
 */
#include "gs/window/video.h"

#include "audio/volume.h"
#include "core/settings.h"
#include "gs/draw/records.h"
#include "gs/window/video_settings.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

TEST(Video, ScalesAreHalvesQuartersOrWhole)
{
    // Below 1 a scale goes up to the next quarter, with 0.5 as the least; above it the fraction is
    // dropped, up to 8. Zero, negative numbers and NAN give 2.
    const float cases[][2] = {{0.6F, 0.75F}, {0.5F, 0.5F}, {0.1F, 0.5F}, {3.9F, 3}, {20, 8}, {-1, 2}, {0, 2}, {NAN, 2}};
    for (const auto &[asked, given] : cases)
        EXPECT_EQ(Video_NormalScale(asked), given) << asked;
}

TEST(Video, PerformanceModeGivesThePlayersOwnValuesBack)
{
    gsScale = 3;
    gsGlowPercent = 80;
    PortVideo video;
    GsGpu_GetSettings(&video);
    video.performanceMode = 1;
    GsGpu_SetSettings(&video);
    EXPECT_EQ(gsPendingScale, 1);
    EXPECT_EQ(gsGlowPercent, 30);
    EXPECT_TRUE(Port_FxOff(kEffectWeather));
    EXPECT_EQ(Port_Setting("scale_percent", 0), 100);

    // Read and written back while the mode is on, the settings must not turn 1 and 30 into the
    // player's own values.
    GsGpu_GetSettings(&video);
    video.performanceMode = 0;
    GsGpu_SetSettings(&video);
    EXPECT_EQ(gsPendingScale, 3);
    EXPECT_EQ(gsGlowPercent, 80);
    EXPECT_FALSE(Port_FxOff(kEffectWeather));
}

TEST(Video, SettingsAreTakenAndSaved)
{
    PortVideo video;
    GsGpu_GetSettings(&video);
    video.scale = 2.5F;
    video.effects = 40;
    video.hudLayout = 7;
    video.windowPercent = 60;
    GsGpu_SetSettings(&video);
    GsGpu_GetSettings(&video);
    EXPECT_EQ(video.scale, 2);
    EXPECT_EQ(gPortSePercent, 40);
    EXPECT_EQ(Port_Setting("effects", 0), 40);
    // A layout of 7 and a window of 60 percent aren't taken over; both end up as 0.
    EXPECT_EQ(video.hudLayout, 0);
    EXPECT_EQ(Port_Setting("window_percent", -1), 0);
}

} // namespace
