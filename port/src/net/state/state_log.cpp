/*
 * Writes a line for each call of Port_StateLog to the file that KLW_HASH names, with a hash of the
 * game's state and the values of the battle, so that the logs of two runs can be compared. At the
 * blank given in KLW_HASH_AT it also writes a hash for each page and a raw dump beside the log, to
 * narrow a difference down. Without KLW_HASH nothing is written, but Port_StateHash still works.
 */
#include "console/pads.h"
#include "core/environment.h"
#include "net/rollback.h"
#include "net/state/hash.h"
#include "platform/file.h"
#include "platform/write_watch.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>

namespace {

constexpr i32 kFlushEvery = 600;

// What the battle trace passes.
struct BattleRecord {
    i32 health[2];
    u32 positions[2][3]; // the bits of the coordinates
    i32 clock;
    u32 unused;
    u64 random;
};
// The record comes as an untyped pointer and is cast, so the layout has to match the caller's: 8 +
// 24 + 4 + 4 + 8 bytes, without gaps.
static_assert(sizeof(BattleRecord) == 48);

std::FILE *openLog()
{
    const char *path = Port_GetEnv("KLW_HASH");
    return path ? File_Open(path, "w") : nullptr;
}

std::FILE *openBeside(const char *ending, const char *mode)
{
    // Needs KLW_HASH to be set, which holds because Port_StateLog returns earlier without a log.
    // "run.txt" leads to "run.txt.pages".
    return File_Open((std::string(Port_GetEnv("KLW_HASH")) + ending).c_str(), mode);
}

void writePages()
{
    std::FILE *file = openBeside(".pages", "w");
    if (!file)
        return;
    for (const StateRegion &region : State_GetRegions()) {
        for (u64 page = 0; page < region.size; page += kPageSize) {
            // The last page of a region may be short: with pages of 4096 bytes, a region of 10000
            // is hashed as 4096, 4096 and 1808.
            const StateRegion part = {region.base + page, std::min(kPageSize, region.size - page), region.name, 0};
            std::fprintf(file, "%s %llx %016llx\n", region.name, static_cast<unsigned long long>(part.base),
                         static_cast<unsigned long long>(State_Hash({&part, 1})));
        }
    }
    std::fclose(file);
}

void writeDump()
{
    std::FILE *file = openBeside(".dump", "wb");
    if (!file)
        return;
    for (const StateRegion &region : State_GetRegions()) {
        // The raw bytes follow this line directly and may contain line ends themselves, so a
        // reader has to go by the size, which is in hexadecimal.
        std::fprintf(file, "%s %llx %llx\n", region.name, static_cast<unsigned long long>(region.base),
                     static_cast<unsigned long long>(region.size));
        std::fwrite(region.data(), region.size, 1, file);
    }
    std::fclose(file);
}

void writeBattle(std::FILE *log, const BattleRecord &record)
{
    const auto &[first, second] = record.positions;
    std::fprintf(log, " hp %d %d pos %08x %08x %08x  %08x %08x %08x clock %d rnd %08x%08x", record.health[0],
                 record.health[1], first[0], first[1], first[2], second[0], second[1], second[2], record.clock,
                 static_cast<u32>(record.random >> 32), static_cast<u32>(record.random));
}

} // namespace

u64 Port_StateHash()
{
    return State_Hash(State_GetRegions());
}

void Port_StateLog(i32 vblank, const void *record, u32 size)
{
    static std::FILE *const log = openLog();
    if (!log)
        return;
    static const char *const detailed = Port_GetEnv("KLW_HASH_AT");
    const StateRegion recordBytes = {reinterpret_cast<u64>(record), size, "record", 0};
    // Without a record the hash column holds 0, and the battle values are left out of the line.
    const u64 recordHash = record ? State_Hash({&recordBytes, 1}) : 0;
    std::fprintf(log, "%u %016llx %016llx", vblank, static_cast<unsigned long long>(Port_StateHash()),
                 static_cast<unsigned long long>(recordHash));
    if (record)
        writeBattle(log, *static_cast<const BattleRecord *>(record));
    if (const i32 position = Port_PadPlayPos(); position >= 0)
        std::fprintf(log, " pad %d", position);
    std::fputc('\n', log);

    const bool isDetailed = detailed && vblank == std::atoi(detailed);
    if (isDetailed) {
        writePages();
        writeDump();
    }
    // Flushing at the detailed blank brings the log up to date with the pages and the dump.
    // Otherwise up to 600 blanks may wait in the buffer.
    if (isDetailed || vblank % kFlushEvery == 0)
        std::fflush(log);
}
