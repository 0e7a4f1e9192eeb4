// A disc as rich as the game allows: the largest fights must have room for all of it.
#include "sys/dma.h"
#include "tests/random/random_disc.h"
#include "tests/random/watch.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// Packets that no longer fit are written behind the end.
const FightCheck packets("takes part in a fight that needs more packets than a frame has", 0, [](const BtlChar &) {
    constexpr i32 kBytes = 64;
    return std::ranges::any_of(gDmaBufEnd,
                               [](const u8 *end) { return std::any_of(end, end + kBytes, std::identity()); });
});

// Of GS memory, that effects' pictures have taken at most.
u32 findLastBlock(std::string_view errors)
{
    constexpr std::string_view kPlace = "image_end=";
    u32 last = 0;
    for (std::size_t at = errors.find(kPlace); at != errors.npos; at = errors.find(kPlace, at + 1))
        last = std::max(last,
                        static_cast<u32>(std::stoul(std::string(errors.substr(at + kPlace.size(), 4)), nullptr, 16)));
    return last;
}

TEST(RichDisc, HasRoomInEveryFight)
{
    constexpr u32 kEnd = 0x4000, kLargestPicture = 68;
    const RandomDisc disc(1, "rich-fighters rich-stages");
    for (const char *fight : {"OfComputers", "OfTen", "OfTenInTwoViews"}) {
        const ProgramRun run = disc.fight(fight);
        EXPECT_EQ(run.exitCode, 0) << fight << ": " << run.output << run.errors;
        EXPECT_GT(findLastBlock(run.errors), 0u) << fight;
        EXPECT_LE(findLastBlock(run.errors), kEnd - kLargestPicture) << fight;
    }
}

} // namespace
