/*
 * Acts out an online session that goes back and runs blanks again, and checks which sound effects
 * start, carry on or are released. The fixture sets the tick and flags in sNet and starts a voice
 * when PortSe_HeardBefore allows it; PortSe_RunAgainEnds then settles what was not played again.
 * The last test gives a fighter's bank voices from another file, found through file aliases.
 */
#include "audio/driver.h"
#include "audio/mixer.h"
#include "audio/netplay.h"
#include "core/files/host_files.h"
#include "core/pace.h"
#include "net/match/match.h"
#include "tests/disc/sound_bank.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

namespace {

constexpr i32 kBank = 2;

// Effects as the driver starts them, each on the voice of its number.
class HeardEffects : public testing::Test {
protected:
    static void begin(u32 blank)
    {
        sNet.tick = blank;
        sNet.runsAgain = false;
        gPortResim = 0;
        PortSe_BlankBegins(blank);
    }

    // Unlike begin(), it leaves out PortSe_BlankBegins, so what was noted for the blank the first
    // time stays there for comparison.
    static void runAgain(u32 blank)
    {
        sNet.tick = blank;
        sNet.runsAgain = true;
        gPortResim = 1;
    }

    // Returns whether the driver starts a voice.
    static bool play(i32 effect, i32 handle)
    {
        if (PortSe_HeardBefore(kBank, effect, handle))
            return false;
        static i32 serial;
        PortSeVoice &voice = sVoices[effect];
        voice = {};
        voice.active = 1;
        voice.bank = kBank;
        voice.effect = effect;
        voice.handle = handle;
        voice.serial = ++serial;
        PortSe_Started(&voice);
        return true;
    }
};

TEST_F(HeardEffects, ARollbackStartsOnlyWhatIsNewAndStopsWhatIsWrong)
{
    begin(100);
    EXPECT_TRUE(play(1, 10));
    EXPECT_TRUE(play(2, 11));
    begin(101);
    EXPECT_TRUE(play(3, 12));

    // This time, effect 2 isn't played and effect 4 is.
    runAgain(100);
    EXPECT_FALSE(play(1, 20));
    EXPECT_TRUE(play(4, 21));
    runAgain(101);
    EXPECT_FALSE(play(3, 22));
    EXPECT_TRUE(play(3, 23)) << "a second time in one blank";
    // The second number is past the end: blanks 100 and 101 ran again.
    PortSe_RunAgainEnds(100, 102);

    // Effect 1 was not started twice; its voice goes on under the handle of the new run, 20
    // instead of 10.
    EXPECT_EQ(sVoices[1].handle, 20);
    EXPECT_FALSE(sVoices[1].releasing);
    EXPECT_TRUE(sVoices[2].releasing);
    EXPECT_FALSE(sVoices[4].releasing);

    // What was added is known to the next rollback.
    runAgain(100);
    EXPECT_FALSE(play(4, 31));
    PortSe_RunAgainEnds(100, 101);
    EXPECT_TRUE(sVoices[1].releasing);
    EXPECT_FALSE(sVoices[4].releasing);
}

TEST_F(HeardEffects, OnlyTheLastBlanksAreKnown)
{
    begin(1);
    play(1, 10);
    // After these 32 blanks, nothing is known of blank 1: a new effect stays silent there, and its
    // old voice is not held to be wrong.
    for (u32 blank = 2; blank <= 33; blank++)
        begin(blank);
    runAgain(1);
    EXPECT_FALSE(play(5, 11)) << "too late to be heard";
    PortSe_RunAgainEnds(1, 34);
    EXPECT_FALSE(sVoices[1].releasing);

    runAgain(33);
    // Blank 33 is still known, but with gPortResim set and runsAgain cleared even a new effect
    // must not start.
    sNet.runsAgain = false;
    EXPECT_FALSE(play(5, 12)) << "the session catches up";
}

TEST(AlternateVoices, ReplaceAFightersBank)
{
    const Bytes own = SoundBank().add(3, {playSine(500, 0.05f, 22050)}).write();
    const Bytes other = SoundBank().add(4, {playSine(800, 0.07f, 22050)}).write();
    const auto text = [](const Bytes &bytes) {
        return std::string(reinterpret_cast<const char *>(bytes.data()), bytes.size());
    };
    const TestFolder folder;
    // 50257 stands for the fighter's own bank and 50007, which is 250 lower, for its replacement.
    const std::string files = "zuq4us0/50257.bin=" + folder.write("own", text(own)) +
                              ";zuq4us0/50007.bin=" + folder.write("other", text(other));
    setenv("KLW_FILE_ALIAS", files.c_str(), 1);
    ADXF_LoadPartitionNw(0, "zuq4us0.afs", nullptr, nullptr);

    const BankParts ownParts = *bank_parts({own.data(), own.size()});
    const BankParts otherParts = *bank_parts({other.data(), other.size()});
    sBanks[4].parts = ownParts;
    PortSe_BankRegistered(4);
    // Outside a session the bank must stay the very same memory, which equal contents would not
    // prove.
    EXPECT_EQ(sBanks[4].parts.body.data(), ownParts.body.data());

    sMode = kHost;
    sVoiceAlt = true;
    PortSe_BankRegistered(4);
    EXPECT_TRUE(std::ranges::equal(sBanks[4].parts.header, otherParts.header));
    EXPECT_TRUE(std::ranges::equal(sBanks[4].parts.sequence, otherParts.sequence));
    EXPECT_TRUE(std::ranges::equal(sBanks[4].parts.body, otherParts.body));

    sBanks[4].parts = otherParts;
    PortSe_BankRegistered(4);
    EXPECT_EQ(sBanks[4].parts.body.data(), otherParts.body.data()) << "no fighter's voices of the first language";
}

} // namespace
