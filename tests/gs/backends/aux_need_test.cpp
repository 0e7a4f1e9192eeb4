// The SDL GPU renderer writes alpha bytes only where a later pass reads them. The picture must not show it.
#include "gs/draw/settings.h"
#include "tests/gs/backends/record_renderer.h"

#include <gtest/gtest.h>

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <cstring>
#include <random>

namespace {

constexpr std::size_t kPixels = 512 * 448;

// Sprites in any place, and now and then a pass that reads some of their alpha bytes.
void drawAtRandom(RecordRenderer *renderer, u32 seed)
{
    // The same seed gives the same draws in both processes, which is what makes their pictures
    // comparable.
    std::mt19937 random(seed);
    const auto upTo = [&random](u32 most) { return static_cast<i32>(random() % (most + 1)); };
    // Keeps the cut inside the picture: at most 400 + 110 = 510 of 512 across and 400 + 48 = 448
    // down.
    const auto cut = [&upTo](GsDraw *draw) {
        draw->scissor[0] = upTo(400);
        draw->scissor[1] = upTo(400);
        draw->scissor[2] = 20 + upTo(90);
        draw->scissor[3] = 20 + upTo(28);
    };
    renderer->clear();
    for (i32 i = 0; i < 150; i++) {
        const auto x = static_cast<float>(upTo(500));
        const auto y = static_cast<float>(upTo(440));
        GsDraw &draw = renderer->sprite({x, y, x + 150, y + 100}, random());
        // Three of the 21 values, 0, 10 and 20, turn the test on, and then its mode is 1 or 2.
        draw.dateMode = static_cast<float>(upTo(20) % 10 == 0 ? 1 + upTo(1) : 0);
        if (upTo(3) == 0)
            cut(&draw);
        if (upTo(9) == 0)
            renderer->record(kDrawAlphaCopy);
        if (upTo(9) == 0) {
            renderer->record(kDrawAuxCopy);
            cut(&renderer->record(kDrawOutline));
        }
    }
    // The frame closes with passes that read alpha, so the bytes of the last sprites matter too.
    renderer->record(kDrawAuxCopy);
    for (i32 i = 0; i < 8; i++)
        cut(&renderer->record(kDrawOutline));
}

void draw(Rgba *pixels)
{
    RecordRenderer renderer(sVulkanBackend);
    for (u32 frame = 0; frame < 4; frame++) {
        drawAtRandom(&renderer, frame);
        renderer.frame();
    }
    for (std::size_t i = 0; i < kPixels; i++)
        pixels[i] = renderer.at(static_cast<i32>(i % 512), static_cast<i32>(i / 512));
}

TEST(AuxNeed, LeavesThePictureAsItIs)
{
    // Shared between the processes, so that the parent can read what the child has drawn; ordinary
    // memory would be copied at the fork.
    auto *expected = static_cast<Rgba *>(
        mmap(nullptr, kPixels * sizeof(Rgba), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    // Forks before this process has a renderer. Each side starts its own, and the variable set in
    // the child doesn't reach the parent.
    const pid_t child = fork();
    if (child == 0) {
        setenv("KLW_AUX_ALL", "1", 1);
        draw(expected);
        // Leaves without the exit handlers and the rest of the tests, which belong to the parent.
        _exit(0);
    }
    // Stays 1 if there is no child to wait for, so a failed fork fails the test as well.
    int status = 1;
    waitpid(child, &status, 0);
    ASSERT_EQ(status, 0);

    std::vector<Rgba> seen(kPixels);
    draw(seen.data());
    std::size_t different = 0;
    std::size_t drawn = 0;
    for (std::size_t i = 0; i < kPixels; i++) {
        different += seen[i] != expected[i];
        drawn += seen[i] != 0;
    }
    EXPECT_EQ(different, 0U);
    // Two empty pictures would be equal too; this makes sure that there was something to compare.
    EXPECT_GT(drawn, kPixels / 2);
    munmap(expected, kPixels * sizeof(Rgba));
}

} // namespace
