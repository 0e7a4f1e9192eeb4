#include "console/console.h"

#include "gs/registers.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// A GIF packet that sets one register.
struct Packet {
    alignas(16) u64 words[4];

    // The tag announces one loop with one register and ends the packet; the data then holds the
    // value first and the register's number second.
    Packet(GsRegister reg, u64 value) : words{0x1000000000008001, kGsAd, value, reg} {}
    u32 address() const { return static_cast<u32>(reinterpret_cast<std::uintptr_t>(words)); }
};

void startChannel(i32 channel, u32 address, u32 quadwords, u32 control)
{
    u32 *registers = Port_DmaChcr(channel);
    registers[4] = address;
    registers[8] = quadwords;
    // The address goes into both the data and the tag register, so the helper serves plain and
    // chain mode.
    registers[12] = address;
    // Comes last, as it starts the transfer with what the other registers hold.
    registers[0] = control;
}

TEST(DmaChannel, TransfersWhatWasStartedAtTheNextLook)
{
    setenv("KLW_GS", "software", 1);
    const Packet packet(kGsTexa, 0x8000000040);
    startChannel(2, packet.address(), 2, 0x100);
    EXPECT_EQ(gGs.texa, 0u);
    EXPECT_EQ(*Port_DmaChcr(2) & 0x100, 0u);
    EXPECT_EQ(gGs.texa, 0x8000000040u);
}

TEST(DmaChannel, FollowsTagsInChainMode)
{
    setenv("KLW_GS", "software", 1);
    const struct {
        alignas(16) u64 tag[2] = {0x70000002, 0}; // two quadwords behind this, which is the last tag
        Packet packet{kGsTexa, 0x1234};
    } chain;
    startChannel(2, static_cast<u32>(reinterpret_cast<std::uintptr_t>(&chain)), 0, 0x104);
    Port_DmaChcr(2);
    EXPECT_EQ(gGs.texa, 0x1234u);
}

TEST(DmaChannel, OtherChannelsAreDoneAtOnce)
{
    startChannel(0, 0, 1, 0x101);
    // The start bit 0x100 is cleared and the rest of 0x101 stays.
    EXPECT_EQ(*Port_DmaChcr(0), 0x1u);
}

TEST(Console, TheLibrarysRandomNumbersAreTheConsoles)
{
    Port_Srand(0);
    EXPECT_EQ(Port_Rand(), 0);
    Port_Srand(1);
    EXPECT_EQ(Port_Rand(), 0x5851F42D);
}

TEST(Console, TheSeedTakesAnyBase)
{
    // Must precede the setenv calls, since it checks the seed used without the variable.
    EXPECT_EQ(Port_StartSeed(), 0x12345678);
    setenv("KLW_SEED", "0x10", 1);
    EXPECT_EQ(Port_StartSeed(), 16);
    setenv("KLW_SEED", "010", 1);
    EXPECT_EQ(Port_StartSeed(), 8);
}

TEST(Console, AMissingFunctionEndsTheProcess)
{
    EXPECT_EXIT(Console_Missing("sceCdSearchFile"), testing::ExitedWithCode(3), "");
}

} // namespace
