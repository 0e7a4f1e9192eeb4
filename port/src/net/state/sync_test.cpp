/*
 * Runs each stretch of the game twice from the same saved state and compares hashes of the memory,
 * to find whatever doesn't repeat exactly. Port_SyncTest drives it blank by blank: startWindow
 * saves, endFirstRunStep counts the blanks, hashes the result and goes back, and endSecondRunStep
 * compares and lets the next window begin. Going back doesn't return to its caller, since control
 * comes out of the save in startWindow a second time. The phase and the step therefore have to be
 * set before the load.
 */
#include "core/environment.h"
#include "core/pace.h"
#include "net/rollback.h"
#include "net/state/hash.h"
#include "net/state/snapshot.h"
#include "platform/clock.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace {

// A window makes one save for each of its blanks, so this can't exceed the 64 entries of the ring
// in rollback.cpp.
constexpr i32 kMaxDepth = 64;
constexpr u32 kReportEvery = 600;
constexpr u32 kMaxToldMismatches = 8;
constexpr i32 kMaxToldRuns = 6;
constexpr u64 kSkippedAfterRun = 66;

struct AverageTime {
    u64 ns;
    u32 count;

    void add(u64 duration)
    {
        ns += duration;
        count++;
    }
    // In milliseconds. Needs a count above 0, which tellTotals checks before it asks.
    double average() const { return static_cast<double>(ns) / count / 1e6; }
};

enum class Phase { kNone, kFirstRun, kSecondRun };

struct SyncTest {
    bool isOn;
    bool rolls; // with the saves that online play uses, instead of copies of everything
    bool isLoud;
    i32 firstBlank;
    i32 depth;

    Phase phase;
    i32 step;
    u64 hash; // of where the first run has led
    u32 total;
    u32 mismatches;

    AverageTime firstRun, secondRun, saving, restoring;
    u64 last; // when the game went on
    // The end is only filled at depth 1 without rolling saves, for showing where the memory
    // differs.
    StateSnapshot start, end;
};

SyncTest *readSettings()
{
    auto *test = new SyncTest{};
    const char *first = Port_GetEnv("KLW_SYNCTEST");
    const char *depth = Port_GetEnv("KLW_SYNCTEST_DEPTH");
    test->isOn = first != nullptr;
    test->firstBlank = first ? std::atoi(first) : 0;
    // Unset, 0 and unreadable values give 1, and 100 gives 64.
    test->depth = std::clamp(depth ? std::atoi(depth) : 1, 1, kMaxDepth);
    test->rolls = Port_GetEnv("KLW_SYNCTEST_ROLL") != nullptr;
    test->isLoud = Port_GetEnv("KLW_SYNCTEST_LOUD") != nullptr;
    return test;
}

u64 parts_hash()
{
    const StateRegionList all = State_GetAllRegions();
    return State_Hash({all.begin(), all.end()});
}

// Tells where the memory differs from what the first run left. Returns how many more places may be told.
i32 tellDifferences(const StatePart &part, i32 left)
{
    const u8 *before = part.bytes.get();
    const u8 *now = static_cast<const u8 *>(part.region.data());
    const u64 size = part.region.size;
    for (u64 i = 0; i < size && left > 0; i++) {
        if (before[i] == now[i])
            continue;
        u64 end = i;
        while (end < size && before[end] != now[end])
            end++;
        // Four bytes are shown even if fewer differ. Past the end of the region they stay 0.
        u8 bytes[2][4] = {};
        std::memcpy(bytes[0], before + i, std::min<u64>(4, size - i));
        std::memcpy(bytes[1], now + i, std::min<u64>(4, size - i));
        const auto &[a, b] = bytes;
        std::fprintf(stderr, "sync:   %s %p, %u bytes: %02x %02x %02x %02x -> %02x %02x %02x %02x\n", part.region.name,
                     static_cast<const void *>(now + i), static_cast<u32>(end - i), a[0], a[1], a[2], a[3], b[0], b[1],
                     b[2], b[3]);
        left--;
        // The loop adds one more, so after a run at 100 to 103 the search goes on at 170.
        // Differences close behind a run aren't told, which keeps one changed area from using up
        // all the places.
        i = end - 1 + kSkippedAfterRun;
    }
    return left;
}

void tellMismatch(const SyncTest &test, i32 blank)
{
    std::fprintf(stderr, "sync: blank %u (%d after the restore): run again from the saved state it ends differently\n",
                 blank, test.depth);
    // Only in this case has goBack kept the end of the first run to compare with.
    if (test.depth != 1 || test.rolls)
        return;
    i32 left = kMaxToldRuns;
    // Leaves out the last part, the stack. The places left are shared by all parts.
    for (i32 i = 0; i < test.end.partCount - 1; i++)
        left = tellDifferences(test.end.parts[i], left);
}

void tellTotals(SyncTest *test)
{
    std::fprintf(stderr, "sync: %u blanks each run twice, rewinding %d at a time; %u ended differently\n", test->total,
                 test->depth, test->mismatches);
    if (Port_GetEnv("KLW_GS_VERBOSE") && test->firstRun.count && test->secondRun.count && test->saving.count &&
        test->restoring.count) {
        std::fprintf(stderr,
                     "sync:   per blank: re-run without output %.2f ms, with output %.2f ms; saving the state %.2f ms, "
                     "restoring it %.2f ms\n",
                     test->firstRun.average(), test->secondRun.average(), test->saving.average(),
                     test->restoring.average());
    }
    test->firstRun = test->secondRun = test->saving = test->restoring = {};
}

[[noreturn]] void goBack(SyncTest *test)
{
    test->phase = Phase::kSecondRun;
    test->step = 0;
    // This snapshot is only compared, never loaded, so the result of the save doesn't matter.
    if (test->depth == 1 && !test->rolls)
        state_save(&test->end);
    // startWindow measures from here when its save returns for the second time, which gives the
    // time of restoring.
    test->last = Clock_Now();
    if (test->rolls)
        Port_RollBack(test->depth);
    state_load(&test->start);
}

void endFirstRunStep(SyncTest *test)
{
    test->firstRun.add(Clock_Now() - test->last);
    // goBack doesn't return, so what follows runs only for the blanks inside the window.
    if (++test->step == test->depth) {
        test->hash = parts_hash();
        goBack(test);
    }
    const u64 begin = Clock_Now();
    if (test->rolls) {
        Port_RollSave();
        test->saving.add(Clock_Now() - begin);
    }
    test->last = Clock_Now();
}

// Returns whether the window is done.
bool endSecondRunStep(SyncTest *test, i32 blank)
{
    test->secondRun.add(Clock_Now() - test->last);
    if (++test->step < test->depth) {
        // Going back left the first save of the window as the newest in the ring, so the later
        // ones are made anew.
        if (test->rolls)
            Port_RollSave();
        test->last = Clock_Now();
        return false;
    }
    // Every differing window is counted, once whatever its depth, but only the first 8 are told.
    if (parts_hash() != test->hash && ++test->mismatches <= kMaxToldMismatches)
        tellMismatch(*test, blank);
    const u32 before = std::exchange(test->total, test->total + static_cast<u32>(test->depth));
    // The total grows by the depth and may step over a multiple of 600. At depth 64 it goes from
    // 576 to 640, and the quotient changes from 0 to 1.
    if (before / kReportEvery != test->total / kReportEvery)
        tellTotals(test);
    return true;
}

void startWindow(SyncTest *test)
{
    test->phase = Phase::kFirstRun;
    test->step = 0;
    test->last = Clock_Now();
    // Comes back twice for each window: false after the save, and true after goBack, when the
    // phase is already kSecondRun and the step 0 again.
    const bool isBack = test->rolls ? Port_RollSave() != 0 : state_save(&test->start);
    // Only the second run is to be seen and heard.
    gPortResim = !isBack && !test->isLoud;
    (isBack ? test->restoring : test->saving).add(Clock_Now() - test->last);
    test->last = Clock_Now();
}

} // namespace

void Port_SyncTest(i32 vblank)
{
    static SyncTest *const test = readSettings();
    if (!test->isOn || vblank < test->firstBlank)
        return;
    // When the second run is done, the next window starts in the same call, so no blank between
    // windows goes untested.
    if (test->phase == Phase::kFirstRun)
        endFirstRunStep(test);
    else if (test->phase == Phase::kNone || endSecondRunStep(test, vblank))
        startWindow(test);
}
