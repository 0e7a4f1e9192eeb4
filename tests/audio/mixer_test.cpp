/*
 * Builds small sound banks in memory, plays their effects and examines the mix frame by frame. A
 * request is followed by Snd_Update, which has it carried out, and then by a call that pulls a
 * number of frames; the device is paused, so voices move on just as far as the test asks. Besides
 * the sound, the tests look straight at the tables of voices and banks. Stopped voices fade for
 * some 384 frames, so tests that count voices after a stop pull more than that first.
 */
#include "audio/driver.h"
#include "audio/netplay.h"
#include "audio/tag_cue.h"
#include "sound/commands.h"
#include "tests/audio/effects.h"
#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr i32 kFull = 127;
constexpr i32 kSoundFrames = 28 * 100; // whole blocks, so that lengths are exact

class Mixer : public EffectsTest {
protected:
    // Effect 0 sounds once, effect 1 for ever.
    Mixer()
    {
        sound.resize(kSoundFrames);
        // The first argument is a mask with one bit for each bank, not an index: 1 is bank 0, 2 is
        // bank 1 and 4 is bank 2.
        load(1, SoundBank().add(0, {sound, kMixRate}).add(1, {sound, kMixRate, true}).write());
    }

    static i32 play(i32 effect, i32 volume = kFull, i32 pan = 0, i32 pitch = 0)
    {
        const i32 handle = Snd_PlaySeEx(1, effect, volume, pan, pitch);
        Snd_Update();
        return handle;
    }

    static i32 countVoices()
    {
        return static_cast<i32>(std::ranges::count_if(sVoices, [](const PortSeVoice &v) { return v.active; }));
    }

    Samples sound = playSine(1000, 0.06f, kMixRate);
};

TEST_F(Mixer, DecodesBlocksAsOtherDecodersDo)
{
    const Bytes packed = packSound(sound);
    const auto bigEndian = [](u32 value) { return __builtin_bswap32(value); };
    // With this header around them, ffmpeg can decode the very blocks that the bank holds. Its
    // numbers are big-endian.
    const Bytes file =
        Bytes().text("VAGp").zeros(3).u32s({0, bigEndian(packed.size()), bigEndian(kMixRate)}).zeros(28).add(packed);
    const TestFolder folder;
    const std::string vag = folder.write("a.vag", {reinterpret_cast<const char *>(file.data()), file.size()});
    const ProgramRun run = runProgram(
        {.program = "/usr/bin/ffmpeg", .arguments = {"-v", "error", "-i", vag, "-f", "s16le", folder / "a.raw"}});
    ASSERT_EQ(run.exitCode, 0) << run.errors;
    const std::string raw = folder.read("a.raw");
    ASSERT_EQ(raw.size(), kSoundFrames * sizeof(i16));

    Snd_SetStereo(0); // both sides at full volume
    play(0);
    const std::vector<Stereo> heard = hear(kSoundFrames); // the first frame leads up to the sound
    // The other decoder cuts where this one rounds, and the filters raise that up to 64 times.
    constexpr i32 rounding = 64;
    double signal = 0, noise = 0;
    for (i32 i = 0; i < kSoundFrames - 1; i++) {
        // The mix is one frame late, so frame i + 1 belongs to sample i, and the last sample isn't
        // compared.
        const Stereo &frame = heard[i + 1];
        i16 expected;
        std::memcpy(&expected, raw.data() + i * sizeof(i16), sizeof(i16));
        ASSERT_NEAR(frame.left, expected, rounding) << i;
        EXPECT_EQ(frame.left, frame.right);
        signal += std::pow(sound[i], 2);
        noise += std::pow(frame.left - sound[i], 2);
    }
    // Measured against the sound before it was packed. A ratio of 1000 is 30 dB; the comparison
    // with ffmpeg alone wouldn't show a poor packer, as both decoders would agree.
    EXPECT_GT(signal, 1000 * noise) << "the writer packs sound badly";
}

TEST_F(Mixer, PlaysAnEffectToItsEndAndALoopUntilItIsStopped)
{
    play(0);
    // Twice the length is asked for, so that an effect that runs on too long is noticed.
    EXPECT_NEAR(countSounding(2 * kSoundFrames), kSoundFrames, 30);
    EXPECT_EQ(countVoices(), 0);

    const i32 handle = play(1);
    EXPECT_EQ(countSounding(10 * kSoundFrames), 10 * kSoundFrames);
    Snd_StopHandle(handle);
    Snd_Update();
    // A stopped loop fades out instead of breaking off, which would click.
    EXPECT_NEAR(countSounding(kSoundFrames), 384, 8);
    EXPECT_EQ(countVoices(), 0);
}

TEST_F(Mixer, PlaysAnOctaveHigherInHalfTheTime)
{
    // An octave is 64 steps of pitch: 2800 frames become 1400, and with -64 they become 5600.
    play(0, kFull, 0, 64);
    EXPECT_NEAR(countSounding(2 * kSoundFrames), kSoundFrames / 2, 30);
    play(0, kFull, 0, -64);
    EXPECT_NEAR(countSounding(3 * kSoundFrames), kSoundFrames * 2, 30);
}

TEST_F(Mixer, PansWithEqualPower)
{
    // The squares of both sides add up to 2 in each row. Pan 0 leans slightly to the right,
    // because the middle between -64 and 63 is -0.5.
    const struct {
        i32 pan;
        double left, right;
    } cases[] = {{-64, 1.41421356, 0}, {0, 0.9938, 1.0062}, {63, 0, 1.41421356}};
    for (const auto &c : cases) {
        // Half the volume leaves room for a side that gets 1.41 times as much and might otherwise
        // be cut off.
        play(1, kFull / 2, c.pan);
        double left = 0, right = 0;
        for (const Stereo &frame : hear(kSoundFrames)) {
            left = std::max<double>(left, frame.left);
            right = std::max<double>(right, frame.right);
        }
        const double loudest = *std::ranges::max_element(sound) * (kFull / 2) / static_cast<double>(kFull);
        EXPECT_NEAR(left / loudest, c.left, 0.02) << c.pan;
        EXPECT_NEAR(right / loudest, c.right, 0.02) << c.pan;
        // Ends the endless voice, or it would be heard together with the next one.
        Snd_Reset();
    }
}

TEST_F(Mixer, APausedBankGoesOnWhereItStopped)
{
    play(0);
    const std::vector<Stereo> whole = hear(1000);
    Snd_Reset();

    play(0);
    // The pause comes at an uneven place, and its 500 silent frames must not move the voice on:
    // 333 and 667 frames have to equal the 1000 played in one go.
    std::vector<Stereo> parts = hear(333);
    Snd_SetPause(1, 1);
    EXPECT_EQ(countSounding(500), 0);
    Snd_SetPause(1, 0);
    const std::vector<Stereo> rest = hear(667);
    parts.insert(parts.end(), rest.begin(), rest.end());
    EXPECT_EQ(parts, whole);
}

TEST_F(Mixer, StopsABankSlowlyAndAnUnloadedOneAtOnce)
{
    play(1);
    Snd_StopBank(2 | 4);
    // Longer than a fade, so a voice stopped by mistake would be gone by the count.
    hear(400);
    EXPECT_EQ(countVoices(), 1) << "other banks were meant";
    Snd_StopBank(1);
    EXPECT_GT(countSounding(1000), 300);

    play(1);
    // No frame is mixed before the count, so the voice has to end here and not by a fade.
    Snd_UnloadBank(1);
    EXPECT_EQ(countVoices(), 0);
}

TEST_F(Mixer, ALoopDoesNotOutliveTheStateThatKnowsIt)
{
    play(1);
    // A loop has no end of its own, so one left over from an earlier state would sound for ever.
    Port_AdxResync();
    EXPECT_EQ(countVoices(), 0);
}

TEST_F(Mixer, StopsAllVoicesOfAnEffect)
{
    play(1);
    play(1);
    play(0);
    Snd_StopSe(1, 1);
    Snd_Update();
    // Long enough for both loops to fade out, but short of the 2800 frames of effect 0, whose
    // voice is the one left.
    hear(500);
    EXPECT_EQ(countVoices(), 1);
}

TEST_F(Mixer, ACommandForTwoBanksStartsTwoVoices)
{
    load(2, SoundBank().add(0, {sound}).write());
    // The mask 3 names banks 0 and 1, and each has an effect 0.
    Snd_PlaySe(3, 0);
    Snd_Update();
    EXPECT_EQ(countVoices(), 2);
    EXPECT_EQ(sVoices[1].bank, 1);
}

TEST_F(Mixer, TakesOverAFadingVoiceWhenAllSound)
{
    // As many endless voices as there are places, so that later requests have to take one over.
    for (i32 i = 0; i < 48; i++)
        play(1);
    const i32 released = sVoices[20].handle;
    Snd_StopHandle(released);
    const i32 next = play(1), last = play(1);
    // The fading voice goes first, since it is missed least. With none fading any more, the next
    // request takes the first place.
    EXPECT_EQ(sVoices[20].handle, next);
    EXPECT_EQ(sVoices[0].handle, last);
    EXPECT_EQ(countVoices(), 48);
}

// Effects that the bank leads out of itself are skipped, whatever their numbers say.
TEST_F(Mixer, SkipsEffectsOfADamagedBank)
{
    const Bytes good = SoundBank().add(3, {sound}).write();
    const u32 header = *reinterpret_cast<const u32 *>(good.data() + 8);
    const u32 sequence = *reinterpret_cast<const u32 *>(good.data() + 12);
    // Effect 3 is the last of four, so four offsets of 4 bytes come before the entries. Those have
    // 8 bytes each, with the rate in the second half.
    const u32 entries = header + 64 + 16 + 4 * 4;
    // 0xFFFFFFF0 and 16 more wrap round to 0 in 32 bits, so a range check made after the addition
    // would miss it.
    const struct {
        const char *name;
        u32 at, value;
    } cases[] = {
        {"entry", header + 64 + 16 + 3 * 4, 0xFFFFFFF0},
        {"sample", entries + 3 * 8, 0xFFFFFFF0},
        {"sample behind the memory", entries + 3 * 8, kSoundMemorySize},
        {"rate", entries + 3 * 8 + 4, 0},
        {"record", sequence + 52 + 3 * 4, 0xFFFFFFF0},
        {"no samples", header + 64, 0},
    };
    for (const auto &c : cases) {
        Snd_UnloadBank(1);
        load(1, Bytes(good).set(c.at, c.value));
        // The bank as a whole must still load, so that the silence below comes from skipping the
        // effect.
        ASSERT_TRUE(Snd_IsBankLoaded(1)) << c.name;
        play(3);
        EXPECT_EQ(countVoices(), 0) << c.name;
    }
    play(4);
    EXPECT_EQ(countVoices(), 0) << "beyond the last effect";
}

TEST_F(Mixer, FollowsTheNotesOfABank)
{
    constexpr u8 noteEvent = 0x90;
    // Three different rates tell the samples apart, as a voice's step is its sample's rate divided
    // by that of the mix.
    Bytes bank = SoundBank().add(0, {{}, 1000}).add(1, {sound, 2000}).add(2, {sound, 3000}).write();
    const u32 sequence = *reinterpret_cast<const u32 *>(bank.data() + 12);
    const u32 setb = std::string_view(reinterpret_cast<const char *>(bank.data()), bank.size()).find("IECSbteS");
    // Points the record of effect 0 at byte 1000 of the sequence and writes a note event for note
    // 1 there, so that effect 0 plays the second sample.
    bank.set<u32>(sequence + 52, 1000).set<u8>(sequence + 1000 + 17, noteEvent).set<u8>(sequence + 1000 + 19, 1);
    Snd_UnloadBank(1);
    load(1, bank);
    play(0);
    EXPECT_DOUBLE_EQ(sVoices[0].step, 2000.0 / kMixRate);

    // Note 1 in its turn means the third sample.
    bank.set<u8>(setb + 32, 2).set<u8>(setb + 34, 1).set<u16>(setb + 38, 2);
    Snd_UnloadBank(1);
    load(1, bank);
    play(0);
    EXPECT_DOUBLE_EQ(sVoices[0].step, 3000.0 / kMixRate);
}

TEST_F(Mixer, TheTagCueLeansToItsSide)
{
    Port_SeTagCue(1);
    hear(100);
    Port_SeTagCue(-1); // begins again
    double left = 0, right = 0;
    // These frames take in the whole cue, as the silence after them shows, so nothing of the first
    // call may be left over.
    for (const Stereo &frame : hear(4320)) {
        left += std::abs(frame.left);
        right += std::abs(frame.right);
    }
    EXPECT_NEAR(right / left, 0.78 / 1.22, 0.01);
    EXPECT_EQ(countSounding(1000), 0);
}

// Without a device the game must find its banks as it left them.
TEST(SilentDriver, KeepsTheStateOfBanks)
{
    setenv("KLW_NOSOUND", "1", 1);
    Heap_Init();
    gSaveData = Heap_New<SaveData>();
    Snd_Init();
    const Bytes bank = SoundBank().write();
    SndBankImage *image = static_cast<SndBankImage *>(Heap_Alloc(static_cast<i32>(bank.size()), 64, 0, kHeapAnyRegion));
    std::memcpy(image, bank.data(), bank.size());
    Snd_LoadBank(4, image, 1);
    Snd_SetPause(4, 1);
    // A request still gets a handle that isn't negative, though no voice starts.
    EXPECT_GE(Snd_PlaySe(4, 0), 0);
    Snd_Update();
    // The mask 4 is the third bit, hence index 2.
    EXPECT_TRUE(sBanks[2].active);
    EXPECT_TRUE(sBanks[2].paused);
    EXPECT_TRUE(std::ranges::none_of(sVoices, [](const PortSeVoice &v) { return v.active; }));
}

} // namespace
