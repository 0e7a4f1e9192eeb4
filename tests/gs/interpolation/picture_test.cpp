// The picture between two ticks, drawn by a real renderer, is the one that the game would have drawn at that time.
#include "core/pace.h"
#include "gs/draw/settings.h"
#include "gs/interpolation/pacing.h"
#include "tests/gs/backends/record_renderer.h"
#include "tests/gs/interpolation/stage.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using Pixels = std::vector<Rgba>;

// Draws the world at a time, and returns the first picture that is shown.
Pixels picture(const RecordRenderer &renderer, float time)
{
    gPortVBlanks += 2;
    Stage stage({{time - 1, 2, -9}, 0.1f * time});
    stage.floor();
    stage.wall(9);
    stage.box({1.5f * time - 2, 0, 0}, 0.8f * time, 0x802020E0);
    stage.box({2, 0, -2}, 0, 0x80E02020);
    stage.box({3, 0, 4}, 0, 0x80E020E0);
    for (i32 i = 0; i < 5; i++)
        stage.particle({static_cast<float>(i - 3), 2.5f, static_cast<float>(i + 2)}, 0.4f, 0x8000FFFF);
    stage.sprite(40 + 4 * time, 40, 32, 32, 0x80FFFFFF);
    stage.end();

    Pixels pixels(512 * 448);
    sBackend->read_target(renderer.target(), reinterpret_cast<u8 *>(pixels.data()));
    GsGpu_InterpPump(0, 1);
    return pixels;
}

TEST(InBetweenPicture, IsWhatTheGameWouldHaveDrawnThen)
{
    setenv("KLW_INTERP", "1", 1);
    setenv("KLW_FRAME_SKIP", "0", 1);
    const RecordRenderer renderer(sGlBackend);
    const Pixels before = picture(renderer, 0);
    const Pixels between = picture(renderer, 1);
    gsInterp = 0;
    const Pixels expected = picture(renderer, 0.5f);

    std::size_t different = 0, moved = 0;
    for (std::size_t i = 0; i < expected.size(); i++) {
        different += between[i] != expected[i];
        moved += between[i] != before[i];
    }
    EXPECT_LT(different, 300u); // along edges
    EXPECT_GT(moved, 20'000u);
}

} // namespace
