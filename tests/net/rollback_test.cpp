/*
 * Counts moments up by one, saves after each, then goes back to earlier saves and checks that
 * globals, heap, stack and allocator have all returned. Going back re-enters the loop condition in
 * the first test, so sStep, which is not restored, tells the arrivals apart.
 */
#include "net/rollback.h"

#include "core/host_state.h"
#include "core/memory_map.h"

#include <gtest/gtest.h>

namespace {

constexpr i32 kMoments = 70;
constexpr i32 kKept = 64;
constexpr i32 kPages = 7;
constexpr i32 kPageWords = 1024;

// What goes back with the game.
PORT_GAME_STATE i32 sMoment;
PORT_GAME_STATE i32 *sInHeap;

// What doesn't.
i32 *sBlocks[kMoments + 2];
i32 sStep;

i32 *takeBlock()
{
    return static_cast<i32 *>(Port_LowAlloc(3 * kPageWords * sizeof(i32)));
}

// Each moment writes one of the heap's pages and takes a new block.
void live(i32 moment)
{
    sMoment = moment;
    // The heap is written page by page in turn: moment 9 goes to page 2, word 2048.
    sInHeap[moment % kPages * kPageWords] = moment;
    sBlocks[moment] = takeBlock();
    *sBlocks[moment] = moment;
}

void expectMoment(i32 moment)
{
    EXPECT_EQ(sMoment, moment);
    for (i32 last = moment; last > moment - kPages; last--)
        EXPECT_EQ(sInHeap[last % kPages * kPageWords], last);
    EXPECT_EQ(*sBlocks[moment], moment);
    EXPECT_EQ(takeBlock(), sBlocks[moment + 1]) << "the block was taken after moment " << moment;
}

TEST(Rollback, GoesBackToEachMomentThatIsKept)
{
    ASSERT_TRUE(Port_RollCan());
    static constexpr struct {
        // The newest save counts as 1, and the one reached stays. From 70, back 5 reaches 66. From
        // there, back 60 reaches 7, the oldest of the 64 kept.
        i32 back, reached;
    } kSteps[] = {{1, kMoments}, {5, kMoments - 4}, {kKept - 4, kMoments - kKept + 1}, {1, kMoments - kKept + 1}};

    sInHeap = static_cast<i32 *>(Port_Malloc(kPages * kPageWords * sizeof(i32)));
    i32 moment = 0;
    do
        live(++moment);
    while (!Port_RollSave() && moment < kMoments);

    // Each step back arrives here again.
    if (!sStep) {
        // expectMoment(70) needs the address of block 71.
        sBlocks[kMoments + 1] = takeBlock();
    } else {
        const i32 reached = kSteps[sStep - 1].reached;
        EXPECT_EQ(moment, reached) << "on the stack";
        expectMoment(reached);
    }
    if (sStep < std::ssize(kSteps))
        Port_RollBack(kSteps[sStep++].back);
}

TEST(Rollback, EndsTheProgramRatherThanGoingBackTooFar)
{
    EXPECT_EXIT(Port_RollBack(1), testing::ExitedWithCode(2), "asked to go back 1 saves, the ring holds 0");
}

} // namespace
