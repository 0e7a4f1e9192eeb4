// How the linker lays out the program: what saved states hold, and what the disc may fill.
#include "audio/driver.h"
#include "core/host_state.h"
#include "core/pace.h"
#include "core/real.h"
#include "core/start/start.h"
#include "gs/placement/aspect.h"
#include "platform/process.h"
#include "sys/disc_table.h"
#include "watch/start/start_battle.h"
#include "watch/start/start_options.h"
#include "watch/traces/trace.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

extern u32 gRandState[];
extern Real gMathfSinCoef[4];
extern "C" const char gDiscTablesStart[], gDiscTablesEnd[];

namespace {

DISC_TABLE u32 sDiscTable[2];
PORT_HOST_STATE i32 sHostState = 1;
PORT_GAME_STATE i32 sGameState = 1;
i32 sOrdinary = 1;

struct Range {
    u64 start;
    u64 size;
    bool holds(const void *address) const { return reinterpret_cast<u64>(address) - start < size; }
};

TEST(ProgramLayout, SavedStatesHoldTheGamesGlobalsOnly)
{
    char path[1024];
    ASSERT_TRUE(Process_ProgramPath(path, sizeof(path)));
    std::FILE *file = std::fopen((std::string(path) + ".mem").c_str(), "r");
    ASSERT_TRUE(file);
    unsigned long long words[6];
    for (unsigned long long &word : words)
        ASSERT_EQ(std::fscanf(file, "%llx", &word), 1);
    std::fclose(file);

    const Range globals = {words[0], words[1]};
    EXPECT_TRUE(globals.holds(gRandState));
    EXPECT_TRUE(globals.holds(&sGameState));
    EXPECT_TRUE(globals.holds(sDiscTable));
    // How far the game has come is the game's own, also where the host keeps it.
    for (const void *progress : {static_cast<const void *>(&gPortMenuMode), static_cast<const void *>(&sNetEntered),
                                 static_cast<const void *>(&sNetArrivedAt), static_cast<const void *>(&sBattles),
                                 static_cast<const void *>(sBanks)})
        EXPECT_TRUE(globals.holds(progress));
    EXPECT_FALSE(globals.holds(&sHostState));
    EXPECT_FALSE(globals.holds(&sOrdinary));
    EXPECT_FALSE(globals.holds(&gPortStage));

    // Between a frame and its repetition this differs, and nothing else may.
    EXPECT_FALSE(globals.holds(&gPortResim));

    EXPECT_EQ(words[2], 0u);
    EXPECT_EQ(words[3], reinterpret_cast<u64>(&gPortResim));
    EXPECT_EQ(words[4], 1u);
    EXPECT_EQ(words[5], reinterpret_cast<u64>(&gPortVBlanks));
}

TEST(ProgramLayout, TheStartFillsTheTables)
{
    EXPECT_EQ(gMathfSinCoef[3], -0.16666667_r);
}

TEST(ProgramLayout, ATableThatNobodyWritesIsNotTakenForEmpty)
{
    const Range tables = {reinterpret_cast<u64>(gDiscTablesStart), u64(gDiscTablesEnd - gDiscTablesStart)};
    EXPECT_TRUE(tables.holds(sDiscTable));
    // The start copies to plain addresses, which the compiler must expect.
    *reinterpret_cast<volatile u32 *>(reinterpret_cast<u64>(sDiscTable)) = 7;
    EXPECT_EQ(sDiscTable[0], 7u);
}

} // namespace
