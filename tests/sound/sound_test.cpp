/*
 * Drives the game's sound calls with banks built in memory and reads the outcome from the command
 * queue, the driver's bank slots and its sample memory. A test writes a bank with SoundBank,
 * damages its bytes where needed, and hands it over through load, or through place and one of the
 * Snd calls. Slots are single bits, so slot 16 is entry 4 of the bank arrays. Snd_Update makes
 * room in the queue and takes waiting uploads a step further, so the number of calls to it
 * matters.
 */
#include "audio/driver.h"
#include "sound/commands.h"
#include "sound/sound_memory.h"
#include "sys/disc_table.h"
#include "sys/memory.h"
#include "tests/audio/effects.h"

#include <gmock/gmock.h>

extern i32 gSndBankVolume[8];

namespace {

constexpr i32 kVoices = 16;
constexpr i32 kOffsetFields = 4; // in a bank's file

class Sound : public EffectsTest {
protected:
    static const SndCmdQueue &queue() { return gSndRpc->queue; }
    static const SndCmd &lastCommand() { return queue().commands[queue().count - 1]; }

    // With as many samples, in the given number of bytes.
    static Bytes bankOfSize(u32 bodySize, i32 loopingEffect = -1)
    {
        // A block of 16 bytes holds 28 samples, and one block is left out: 1600 bytes give 100 *
        // 28 - 28 = 2772 samples. Below 16 bytes the unsigned subtraction would wrap.
        SoundBank bank;
        bank.add(0, {Samples(bodySize / 16 * 28 - 28)});
        if (loopingEffect >= 0)
            bank.add(loopingEffect, {{}, 22050, true});
        return bank.write();
    }
};

TEST_F(Sound, QueuesWhatTheDriverCanPlay)
{
    EXPECT_EQ(Snd_PlaySe(2, 0), -1) << "no bank is loaded";
    load(2, SoundBank().add(1, {{}, 22050, true}).write());

    gSndSerial = 0xFFFF;
    EXPECT_EQ(Snd_PlaySeEx(2, 1, 100, -100, 64), 0xFFFF);
    EXPECT_EQ(lastCommand().kind, SndCmd::kPlay);
    EXPECT_EQ(lastCommand().banks, 2);
    EXPECT_EQ(lastCommand().effect, 1);
    EXPECT_EQ(lastCommand().loop, 1);
    EXPECT_EQ(lastCommand().volume, 100);
    // Snd_PlaySeEx clamps what is out of range: pans of -100 and 100 become 0 and 127, pitches of
    // 64 and -70 become 1200 and -1200.
    EXPECT_EQ(lastCommand().pan, 0);
    EXPECT_EQ(lastCommand().pitch, 1200);

    EXPECT_EQ(Snd_PlaySeEx(2, 0, 64, 100, -70), 0) << "handles have 16 bits";
    EXPECT_EQ(lastCommand().loop, 0);
    EXPECT_EQ(lastCommand().pan, 127);
    EXPECT_EQ(lastCommand().pitch, -1200);

    EXPECT_EQ(Snd_PlaySe(2, 256), -1);
    EXPECT_EQ(Snd_PlaySe(2, -1), -1);
    EXPECT_EQ(queue().count, 2u);

    gPortSeSilent = 1;
    Snd_PlaySe(2, 0);
    EXPECT_EQ(lastCommand().volume, 0);
}

TEST_F(Sound, TakesThirtyTwoCommandsAFrame)
{
    load(1, SoundBank().write());
    for (i32 i = 0; i < 32; i++)
        EXPECT_EQ(Snd_PlaySe(1, 0), i);
    // Neither this play nor the stop finds room. The refused play uses up no handle, as the first
    // one after Snd_Update is 32.
    EXPECT_EQ(Snd_PlaySe(1, 0), -1);
    Snd_StopHandle(0);
    EXPECT_EQ(queue().count, 32u);
    Snd_Update();
    EXPECT_EQ(Snd_PlaySe(1, 0), 32);
}

TEST_F(Sound, ScalesVolumes)
{
    // The results fit volume * factor * option / 1152, rounded down, with 1152 = 128 * 9. So 1 *
    // 1151 * 1 gives 0, 1 * 1152 * 1 gives 1, and 127 * 256 * 9 gives 254, which is capped at 127.
    const struct {
        i32 volume, factor, option, result;
    } cases[] = {{64, 128, 9, 64}, {1, 1151, 1, 0}, {1, 1152, 1, 1}, {127, 256, 9, 127}, {64, 128, 0, 0}};
    for (const auto &c : cases) {
        gSndBankVolume[3] = c.factor;
        gSaveData->effectVolume = c.option;
        EXPECT_EQ(Snd_ScaleVolume(3, c.volume), c.result) << c.factor;
    }
}

TEST_F(Sound, UploadsOneBankAfterTheOther)
{
    const Bytes bank = SoundBank().write();
    SndBankImage *image = place(bank);
    Snd_LoadBank(4, image, 0);
    Snd_LoadBank(8, image, 0);
    EXPECT_EQ(Snd_PlaySe(4, 0), -1);
    Snd_Update(); // starts the first
    EXPECT_EQ(Snd_PlaySe(4, 0), -1);
    Snd_Update(); // starts the second
    // A bank can play from the update after the one that started it, and that same update starts
    // the next in line.
    EXPECT_GE(Snd_PlaySe(4, 0), 0);
    EXPECT_EQ(Snd_PlaySe(8, 0), -1);
    EXPECT_FALSE(Snd_IsUploadDone());
    Snd_Update();
    EXPECT_GE(Snd_PlaySe(8, 0), 0);
    EXPECT_TRUE(Snd_IsUploadDone());
}

TEST_F(Sound, AnUnloadedBankIsNoLongerUploaded)
{
    const i32 free = SpuHeap_GetFreeSize();
    Snd_LoadBank(4, place(SoundBank().write()), 0);
    // No Snd_Update has run, so the upload is still waiting and has to leave the queue with its
    // bank. Slot 4 is entry 2.
    Snd_UnloadBank(4);
    EXPECT_TRUE(Snd_IsUploadDone());
    EXPECT_EQ(SpuHeap_GetFreeSize(), free);
    EXPECT_FALSE(sBanks[2].active);
}

TEST_F(Sound, AReloadedBankForgetsTheOldLoops)
{
    load(kVoices, bankOfSize(1600, 151));
    EXPECT_TRUE(Snd_IsLoopSe(kVoices, 151));
    EXPECT_FALSE(Snd_IsLoopSe(kVoices, 150));
    EXPECT_EQ(Snd_GetVagMax(kVoices), 151);
    // The new bank ends at effect 7, so clearing only the flags of its own effects would leave 151
    // set.
    Snd_ReloadBank(kVoices, place(bankOfSize(1600, 7)), 1);
    EXPECT_TRUE(Snd_IsLoopSe(kVoices, 7));
    EXPECT_FALSE(Snd_IsLoopSe(kVoices, 151));
}

// The table of some banks sends their effects on to other samples. It may lie where the next bank has nothing.
TEST_F(Sound, AReloadedBankForgetsTheOldTable)
{
    constexpr std::string_view kTable = "IECSbteS";
    constexpr std::size_t kFirstEntry = 36;

    Bytes first = bankOfSize(1600, 7), next = SoundBank().add(0, {{}, 11025}).write();
    const auto tableOf = [=](const Bytes &bank) {
        return std::string_view(reinterpret_cast<const char *>(bank.data()), bank.size()).find(kTable);
    };
    // Sends effect 0 on to sample 7, which the second bank lacks. If this table outlived the
    // reload, effect 0 would not be found at 11025.
    first.set(tableOf(first) + kFirstEntry, u16{7});
    next.set(tableOf(next), u64{0});
    for (const i32 slot : {8, kVoices}) {
        load(slot, first);
        Snd_ReloadBank(slot, place(next), 1);
        const BankParts &parts = sBanks[Snd_BankIndex(slot)].parts;
        const auto played = Bank_Effect(parts.header, parts.sequence, 0);
        ASSERT_TRUE(played) << slot;
        EXPECT_EQ(played->rate, 11025) << slot;
    }
}

// Commands name 256 effects. Behind a slot's loop bits lie other slots.
TEST_F(Sound, ABankWithMoreEffectsThanLoopBitsStaysInItsSlot)
{
    // Slot 16 is entry 4, so entry 5 lies right behind it, where a flag for effect 256 would land.
    const SndBank next = gSndMgr->banks[5];
    load(kVoices, SoundBank().add(255, {{}, 22050, true}).add(256, {{}, 22050, true}).write());
    EXPECT_TRUE(Snd_IsLoopSe(kVoices, 255));
    EXPECT_FALSE(Snd_IsLoopSe(kVoices, 256));
    EXPECT_EQ(std::memcmp(&gSndMgr->banks[5], &next, sizeof next), 0);
}

TEST_F(Sound, OnlyBanksThatBattlesRefillCanBeReloaded)
{
    load(4, SoundBank().write());
    Snd_ReloadBank(4, place(bankOfSize(1600, 7)), 1);
    EXPECT_FALSE(Snd_IsLoopSe(4, 7));
    // No Snd_LoadBank came first. Even one without a bank would do, see
    // ABankThatBattlesRefillCanComeLater.
    Snd_ReloadBank(kVoices, place(SoundBank().write()), 1);
    EXPECT_FALSE(Snd_IsBankLoaded(kVoices)) << "there was nothing to replace";
}

TEST_F(Sound, ABankThatIsTooLargeTouchesNothing)
{
    load(kVoices, bankOfSize(1600));
    load(32, bankOfSize(1600));
    const u32 neighbour = gSndMgr->banks[5].memory;
    // Marks the samples of slot 32, so that a write running over the end of slot 16 shows.
    std::memset(sSpu + neighbour, 0x55, 1600);

    const Bytes tooLarge = bankOfSize(0x8F000 + 1600);
    Snd_ReloadBank(kVoices, place(tooLarge), 1);
    EXPECT_EQ(sSpu[neighbour], 0x55);
    EXPECT_FALSE(sBanks[4].active) << "what it holds is not what the game wants";

    Snd_UnloadBank(32);
    load(32, tooLarge);
    EXPECT_FALSE(sBanks[5].active);
}

// The first fighter of a side may have no voices, or damaged ones. Whoever takes his place must be heard.
TEST_F(Sound, ABankThatBattlesRefillCanComeLater)
{
    const i32 free = SpuHeap_GetFreeSize();
    const Bytes damaged = bankOfSize(1600, 7).set(4 * kOffsetFields, 0xFFFFFFFF);
    for (const i32 slot : {8, 16, 32}) {
        for (SndBankImage *first : {static_cast<SndBankImage *>(nullptr), place(damaged)}) {
            // Even a load that yields no bank keeps its turn: the first update starts it and the
            // second ends it, just as with a good one.
            Snd_LoadBank(slot, first, 0);
            Snd_Update();
            EXPECT_FALSE(Snd_IsUploadDone());
            Snd_Update();
            EXPECT_TRUE(Snd_IsUploadDone()) << "a battle loads for as many frames as with a bank";
            EXPECT_FALSE(sBanks[Snd_BankIndex(slot)].active) << slot;
            Snd_ReloadBank(slot, place(bankOfSize(1600, 7)), 1);
            EXPECT_TRUE(sBanks[Snd_BankIndex(slot)].active) << slot;
            EXPECT_TRUE(Snd_IsLoopSe(slot, 7));
            Snd_ReloadBank(slot, first, 1);
            EXPECT_FALSE(sBanks[Snd_BankIndex(slot)].active) << slot;
            EXPECT_FALSE(Snd_IsLoopSe(slot, 7));
            Snd_UnloadBank(slot);
        }
    }
    EXPECT_EQ(SpuHeap_GetFreeSize(), free);
}

TEST_F(Sound, ABankMayHaveNoSamples)
{
    const Bytes good = SoundBank().add(1, {{}, 22050, true}).write();
    // With both offsets equal no bytes lie between them, which is valid, unlike the offset of 0 in
    // DamagedBanksAreNotLoaded.
    const u32 header = Mem_ReadU32(good.data() + 8);
    for (const i32 slot : {1, 8}) {
        load(slot, Bytes(good).set(4, header));
        EXPECT_TRUE(sBanks[Snd_BankIndex(slot)].active);
        EXPECT_TRUE(Snd_IsLoopSe(slot, 1));
        EXPECT_GE(Snd_PlaySe(slot, 1), 0);
    }
}

TEST_F(Sound, DamagedBanksAreNotLoaded)
{
    const Bytes good = SoundBank().write();
    const i32 free = SpuHeap_GetFreeSize();
    // The offsets are words 1 to 4, at bytes 4 to 16. Besides 0, each gets the largest signed
    // value and one that wraps around when 1 is added.
    for (u32 field = 1; field <= kOffsetFields; field++) {
        for (const u32 value : {0u, 0x7FFFFFFFu, 0xFFFFFFFFu}) {
            load(1, Bytes(good).set(4 * field, value));
            EXPECT_FALSE(Snd_IsBankLoaded(1)) << field << " " << value;
        }
    }
    load(1, Bytes(good).cut(good.size() - 16));
    EXPECT_FALSE(Snd_IsBankLoaded(1)) << "its end is missing";
    EXPECT_EQ(SpuHeap_GetFreeSize(), free);
}

TEST_F(Sound, ReadsTheHeaderOfABank)
{
    SndBankImage *image = place(SoundBank().add(2, {{}, 22050, true}).add(9, {{}, 22050, true}).write());
    EXPECT_EQ(SndHd_GetVagMax(image), 9);
    // SndHd_GetLoopFlags is told no size, so the array needs one byte more than SndHd_GetVagMax
    // says: effects 0 to 9.
    u8 flags[10];
    SndHd_GetLoopFlags(image, flags);
    EXPECT_THAT(flags, testing::ElementsAre(0, 0, 1, 0, 0, 0, 0, 0, 0, 1));
}

TEST_F(Sound, ChecksPlainCommands)
{
    // Snd_QueuePlay refuses what Snd_PlaySeEx would clamp. The first two cases are the ends of the
    // ranges, the others lie just outside.
    const struct {
        i32 effect, volume, pan, pitch;
        bool accepted;
    } cases[] = {
        {0, 127, 127, 1200, true}, {0, 0, 0, -1200, true}, {256, 0, 0, 0, false},  {0, 128, 0, 0, false},
        {0, 0, 128, 0, false},     {0, -1, 0, 0, false},   {0, 0, 0, 1201, false},
    };
    for (const auto &c : cases)
        EXPECT_EQ(Snd_QueuePlay(1, c.effect, c.volume, c.pan, c.pitch, 0) >= 0, c.accepted) << c.pitch;
}

} // namespace
