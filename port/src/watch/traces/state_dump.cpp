/*
 * Writes the battle's state out for comparing runs: a small record per vertical blank, a text line
 * at intervals, sequence changes, and whole heap images at chosen ticks or after the end. Apart
 * from the plain log entry, everything waits for battleRuns, since the clock and the fighters can
 * be read only then. Statics remember the last tick, the last state and the blank at which the
 * battle ended, so repeated calls do not report the same thing twice.
 */
#include "watch/traces/state_dump.h"

#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/tag/lockstep.h"
#include "battle/work.h"
#include "console/console.h"
#include "core/environment.h"
#include "core/math/types.h"
#include "core/memory_map.h"
#include "core/start/exit.h"
#include "net/rollback.h"
#include "net/state/hash.h"
#include "stages/stage.h"
#include "sys/math/game_math.h"
#include "sys/random.h"
#include "watch/start/start_battle.h"
#include "watch/start/start_options.h"
#include "watch/traces/battle.h"
#include "watch/traces/camera_trace.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace {

// The memory of an ended battle is written when its last effects are gone.
constexpr u32 kDumpDelay = 600;

// What the console's game had for its heap, within the region.
constexpr u64 kHeapOffset = 0x730;
constexpr size_t kHeapSize = 28'559'588;

bool battleRuns()
{
    // The state is -1 without a sequence, so passing this test also means that gBtlSeq is there
    // for the clock.
    return (sBattles > 0 || sFromMenu) && Watch_BattleState() >= kBattleStarted;
}

Vec3 positionOf(i32 actor)
{
    Vec4 position;
    BtlCharApi_GetPos(actor, &position);
    return {position.x, position.y, position.z};
}

StateRegion regionOf(const void *data, u64 size)
{
    return {reinterpret_cast<u64>(data), size, "", 0};
}

// All that the battle knows of its fighters.
u64 hashFighters()
{
    // Covers the raw bytes of as many records as the count gives, so a change in any field changes
    // the input of the hash.
    const StateRegion fighters = regionOf(gBtlChars->fighters, sizeof(BtlChar) * static_cast<u64>(gBtlChars->count));
    return State_Hash({&fighters, 1});
}

u64 hashRandom()
{
    // All the sources go into one hash, so a difference tells that random state has parted but not
    // in which generator.
    const StateRegion sources[] = {regionOf(&gPortRandNext, sizeof gPortRandNext),
                                   regionOf(&gPortVu0R, sizeof gPortVu0R), regionOf(gRandState, sizeof gRandState),
                                   regionOf(&gRandIndex, sizeof gRandIndex)};
    return State_Hash(sources);
}

bool writeHeap(const char *path)
{
    u64 start;
    u32 regionSize;
    Port_HeapRegion(&start, &regionSize);
    std::FILE *file = std::fopen(path, "wb");
    if (!file)
        return false;
    // The heap is written as one element, so a short write returns 0 and counts as a failure.
    const bool written = std::fwrite(reinterpret_cast<const void *>(start + kHeapOffset), kHeapSize, 1, file) == 1;
    // fclose stands first so that the file is closed even after a failed write; its own result
    // matters because buffered data may fail only then.
    return std::fclose(file) == 0 && written;
}

bool isListed(const char *list, i32 tick)
{
    char *end;
    // Numbers may be separated by commas and blanks, and base 0 allows hexadecimal: "600, 0x400"
    // lists the ticks 600 and 1024.
    for (; *list; list = end + std::strspn(end, ", ")) {
        const auto listed = static_cast<i32>(std::strtol(list, &end, 0));
        // Without this, text that is not a number would leave the position unchanged and the loop
        // would never end.
        if (end == list)
            return false;
        if (listed == tick)
            return true;
    }
    return false;
}

} // namespace

void StateDump_Log(u32 vblank)
{
    if (!Port_GetEnv("KLW_HASH") || !battleRuns()) {
        // The blank is logged even without a record, so the log has an entry for it.
        Port_StateLog(vblank, nullptr, 0);
        return;
    }
    struct {
        i32 health[2];
        Vec3 positions[2];
        i32 ticks;
        // Fills the four bytes before the 64-bit number, which would otherwise be padding of
        // unknown content: 8 + 24 + 4 + 4 + 8 = 48.
        u32 unused;
        u64 random;
    } const record = {{BtlCharApi_GetHp(0), BtlCharApi_GetHp(1)},
                      {positionOf(0), positionOf(1)},
                      Watch_BattleTicks(),
                      0,
                      gPortRandNext};
    static_assert(sizeof(record) == 48);
    Port_StateLog(vblank, &record, sizeof(record));
}

void StateDump_AtTicks(u32 vblank)
{
    static i32 previous = -1;
    const char *list = Port_GetEnv("KLW_AT");
    if (!list || !battleRuns())
        return;
    const i32 tick = Watch_BattleTicks();
    // A tick can last over several vertical blanks; the exchange lets only the first of them write
    // the file.
    if (std::exchange(previous, tick) == tick || !isListed(list, tick))
        return;
    char path[64];
    // The path is relative to the working directory, and fopen does not create the folder.
    std::snprintf(path, sizeof(path), "port/build/heap_%u.bin", tick);
    const char *outcome = writeHeap(path) ? "heap dumped" : "the heap could not be written";
    std::printf("klw: tick %u (vblank %u, seq %d): hp %d %d; %s\n", tick, vblank, Watch_BattleState(),
                BtlCharApi_GetHp(0), BtlCharApi_GetHp(1), outcome);
}

void StateDump_AtEnd(u32 vblank)
{
    static u32 endedAt;
    const char *path = Port_GetEnv("KLW_DUMP");
    if (!path || !battleRuns() || Watch_BattleState() != BtlSeqWork::kOver)
        return;
    if (endedAt == 0)
        endedAt = vblank;
    // A battle that ended at blank 5000 is written at 5600. The unsigned difference also holds
    // when the counter wraps round.
    if (vblank - endedAt < kDumpDelay)
        return;
    const char *outcome = writeHeap(path) ? "heap dumped" : "the heap could not be written";
    u32 clock[4];
    // Copies the first 16 bytes of the clock, to print them as raw words whatever its fields are.
    std::memcpy(clock, BtlSeq_GetClock(), sizeof(clock));
    std::printf("klw: end of battle: gBtlSeq %p clock %08x %08x %08x %08x hp %d %d; %s\n",
                static_cast<void *>(gBtlSeq.get()), clock[0], clock[1], clock[2], clock[3], BtlCharApi_GetHp(0),
                BtlCharApi_GetHp(1), outcome);
    Port_Exit(0);
}

void StateDump_Sequence(u32 vblank)
{
    static i32 previous = -1;
    if (!Port_GetEnv("KLW_TRACE_SEQ") || !battleRuns())
        return;
    const i32 state = Watch_BattleState();
    if (std::exchange(previous, state) != state)
        std::printf("seq: state %d begins at vertical blank %u\n", state, vblank);
}

void StateDump_Battle(u32 vblank)
{
    // Read once, at the first call; an unset variable or text without a number gives 0 and turns
    // the trace off.
    static const i32 interval = [] {
        const char *wanted = Port_GetEnv("KLW_TRACE");
        return wanted ? std::atoi(wanted) : 0;
    }();
    // The interval is tested first, because a remainder by 0 must not be computed.
    if (interval <= 0 || vblank % interval != 0 || !battleRuns())
        return;
    CameraTrace_CheckSight(vblank);
    CameraTrace_Log();
    u32 clock[4];
    std::memcpy(clock, BtlSeq_GetClock(), sizeof(clock));
    const Vec3 first = positionOf(0), second = positionOf(1);
    std::printf("vb %7u frame %u menu %d | seq %d clock %08x %08x %08x %08x | hp %6d %6d | p0 %08x %08x %08x | "
                "p1 %08x %08x %08x | stage %d chara %d %d random %016llx fighters %016llx\n",
                vblank, TagOnline_GetFrame(), (gBattleWork.flags & BattleWork::kMenuShown) != 0, Watch_BattleState(),
                clock[0], clock[1], clock[2], clock[3], BtlCharApi_GetHp(0), BtlCharApi_GetHp(1), first.x.bits(),
                first.y.bits(), first.z.bits(), second.x.bits(), second.y.bits(), second.z.bits(), BtlStage_GetId(),
                BtlCharApi_GetChara(0), BtlCharApi_GetChara(1), static_cast<unsigned long long>(hashRandom()),
                static_cast<unsigned long long>(hashFighters()));
    // Pushes the line out at once, so it is not lost in the buffer if the process dies soon after.
    std::fflush(stdout);
}
