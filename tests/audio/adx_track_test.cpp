/*
 * Decodes small ADX files and compares the samples with a reference: ffmpeg's output, an earlier
 * pass of the same loop, or a lossless copy. The files are handed over as strings of bytes, so a
 * test can cut them short or damage single header fields first. A helper opens a track with a
 * plain mix and another pulls blocks until the track ends or a limit is reached. The last test
 * sends a track through the time stretch and measures length, pitch and clicks.
 */
#include "audio/adx.h"
#include "audio/adx/time_stretch.h"
#include "core/fnv_hash.h"
#include "tests/audio/media.h"
#include "tests/disc/adx.h"

#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>

namespace {

std::string text(const Bytes &bytes)
{
    return {reinterpret_cast<const char *>(bytes.data()), bytes.size()};
}

// Left and right alternate in the result, so it has two entries for each frame, while atMost
// counts frames. The limit is looked at between blocks: more may come back, and it is what ends
// loops and songs.
std::vector<i16> decodeAll(AdxTrack &track, std::size_t atMost = 1 << 20)
{
    std::vector<i16> samples;
    StereoFrame frames[AdxTrack::kMaxFrames];
    while (samples.size() / 2 < atMost) {
        const u32 count = track.decode(frames);
        if (!count)
            break;
        for (u32 i = 0; i < count; i++)
            samples.insert(samples.end(), {frames[i].left, frames[i].right});
    }
    return samples;
}

// The left side takes channel 0 and the right one channel 1, both at full strength, so that bare
// samples come out. With one channel, the right side takes channel 0 as well. The result is null
// for a file that is refused.
std::unique_ptr<AdxTrack> openStereo(const std::string &file, bool isSong = false)
{
    auto track = AdxTrack::open(file, isSong);
    if (track)
        track->mix = {{1, 0}, {track->header().channels == 1 ? 1.0f : 0.0f, 1}};
    return track;
}

std::vector<i16> toSamples(const std::string &bytes)
{
    std::vector<i16> samples(bytes.size() / sizeof(i16));
    std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(i16));
    return samples;
}

// Its encoder stores each frame's scale itself, the game's files hold one less.
std::string withGameScales(std::string file)
{
    // After a header of 36 bytes, each frame of 18 begins with a big-endian scale of 16 bits.
    // 0x0123 becomes 0x0122, while 0 stays, since it would wrap round, and so do values from
    // 0x8000 up.
    for (std::size_t frame = 36; frame + 18 <= file.size(); frame += 18) {
        u32 scale = static_cast<u8>(file[frame]) << 8 | static_cast<u8>(file[frame + 1]);
        scale -= scale > 0 && scale < 0x8000;
        file[frame] = static_cast<char>(scale >> 8);
        file[frame + 1] = static_cast<char>(scale);
    }
    return file;
}

TEST(AdxTrack, DecodesTheSameBitsAsAnotherDecoder)
{
    const TestFolder folder;
    runTool("sox", "-n -r 44100 -c 2 noise.wav synth 0.2 pinknoise", folder.path());
    std::string encode = "-i noise.wav", decode, outputs;
    const std::string rates[] = {"22050", "32000", "44100"};
    for (const std::string &rate : rates) {
        encode += " -c:a adpcm_adx -ar " + rate + " " + rate + ".adx";
        decode += "-i " + rate + ".adx ";
        // The difference of addresses is the rate's index: 32000.adx is the second input, so it
        // gets -map 1.
        outputs += "-map " + std::to_string(&rate - rates) + " -f s16le " + rate + ".raw ";
    }
    ffmpeg(encode, folder);
    ffmpeg(decode + outputs.substr(0, outputs.size() - 1), folder);

    for (const std::string &rate : rates) {
        const auto track = openStereo(withGameScales(folder.read(rate + ".adx")));
        ASSERT_TRUE(track);
        std::vector<i16> expected = toSamples(folder.read(rate + ".raw"));
        const std::vector<i16> heard = decodeAll(*track);
        // Two channels of 0.2 seconds are 17640 values at 44100. Without this check an early end
        // would go unnoticed, as the expected samples are cut to the length heard.
        ASSERT_GE(heard.size(), static_cast<std::size_t>(std::stoi(rate)) * 2 / 5);
        expected.resize(heard.size()); // it goes on to the end of the last frame
        EXPECT_EQ(heard, expected) << rate;
    }
}

TEST(AdxTrack, RepeatsALoopFromWhatWasBeforeIt)
{
    // The noisy start makes the prediction differ between the loop's first pass and a start from nothing.
    Samples samples = playSine(1000, 0.02f, 32000);
    samples.resize(640);
    Bytes file = writeAdx(samples, 32000, true);
    file.set(31, u8{64}); // the loop's first sample
    const auto track = openStereo(text(file));
    const std::vector<i16> heard = decodeAll(*track, 3000);

    ASSERT_GE(heard.size(), 6000u);
    // The loop goes from sample 64 to 640, so it is 576 frames or 1152 entries long. The first
    // entry of the second pass, 1280, is compared with entry 128.
    for (std::size_t i = 2 * 640; i < 6000; i++)
        ASSERT_EQ(heard[i], heard[i - 2 * (640 - 64)]) << i;
}

TEST(AdxTrack, EndsWithTheFile)
{
    const std::string file = text(writeAdx(playSine(440, 0.1f, 32000), 32000, false));
    EXPECT_EQ(decodeAll(*openStereo(file)).size() / 2, (file.size() - 64) / 18 * 32);
    // Ten whole frames of 32 samples and 17 of the 18 bytes of another: the incomplete one is
    // dropped, which leaves 320.
    EXPECT_EQ(decodeAll(*openStereo(file.substr(0, 64 + 10 * 18 + 17))).size() / 2, 320u);
    EXPECT_GE(decodeAll(*openStereo(file, true), 10000).size() / 2, 10000u) << "songs go on";

    Bytes looped = writeAdx(playSine(440, 0.1f, 32000), 32000, true);
    // The loop's end now lies behind the end of the data, and the track must stop there instead of
    // waiting for it.
    const std::string cut = text(looped).substr(0, 64 + 10 * 18);
    EXPECT_EQ(decodeAll(*openStereo(cut)).size() / 2, 320u);
}

TEST(AdxTrack, RefusesOtherKindsOfFiles)
{
    const Bytes good = writeAdx(playSine(440, 0.1f, 32000), 32000, false);
    EXPECT_TRUE(openStereo(text(good)));
    EXPECT_FALSE(openStereo(text(good).substr(0, 63)));

    struct Damage {
        const char *name;
        i32 at;
        u8 value;
    };
    constexpr Damage damages[] = {{"magic", 0, 0x81},   {"encoding", 4, 2}, {"frame size", 5, 17}, {"bits", 6, 8},
                                  {"no channel", 7, 0}, {"channels", 7, 3}, {"encrypted", 19, 8}};
    for (const Damage &damage : damages)
        EXPECT_FALSE(openStereo(text(Bytes(good).set(damage.at, damage.value)))) << damage.name;
    // The rate is big-endian at byte 8, so the shift puts 24 into its lowest byte. The next rate,
    // 25, is accepted.
    EXPECT_FALSE(openStereo(text(Bytes(good).set(8, 24 << 24)))) << "24 Hz";
    EXPECT_TRUE(openStereo(text(Bytes(good).set(8, 25 << 24))));

    const Bytes looped = writeAdx(playSine(440, 0.1f, 32000), 32000, true);
    const AdxHeader whole = openStereo(text(looped))->header();
    EXPECT_TRUE(whole.loops);
    // Bad loop points don't make a file unusable: a start behind the end turns the loop off, and
    // an end behind the file's is moved back to its last sample.
    EXPECT_FALSE(openStereo(text(Bytes(looped).set(28, ~0u)))->header().loops) << "starts behind its end";
    EXPECT_EQ(openStereo(text(Bytes(looped).set(36, ~0u)))->header().loopEnd, whole.samples)
        << "ends behind the file's";
}

TEST(AdxTrack, PlaysALosslessCopyInstead)
{
    const TestFolder folder;
    // Copies are looked for below the current folder.
    std::filesystem::current_path(folder.path());
    const std::string file = text(writeAdx(playSine(440, 0.1f, 32000), 32000, true));
    char name[64];
    // A copy is named by the hash of the whole ADX file, in 16 hexadecimal digits.
    std::snprintf(name, sizeof(name), "qvo/music/v1/%016llx.flac", static_cast<unsigned long long>(FnvHash_Of(file)));

    // Another tone, so that it shows which of the two is heard.
    const u32 frames = openStereo(file)->header().samples;
    Samples copy = playSine(1000, 0.2f, 32000);
    copy.resize(frames);
    folder.write("copy.raw", {reinterpret_cast<const char *>(copy.data()), copy.size() * sizeof(i16)});
    std::filesystem::create_directories("qvo/music/v1");
    runTool("sox", std::string("-t s16 -r 32000 -c 1 copy.raw ") + name, folder.path());

    const auto track = openStereo(file);
    track->findLosslessCopy();
    const std::vector<i16> heard = decodeAll(*track, 3 * frames);
    ASSERT_GE(heard.size(), 6 * frames);
    // The copy has to loop as the original does, here over its full length, so three passes are
    // compared.
    for (u32 i = 0; i < 3 * frames; i++)
        ASSERT_EQ(heard[2 * i], copy[i % frames]) << i;

    // One of another length stands for another file.
    runTool("sox", std::string("-t s16 -r 32000 -c 1 copy.raw ") + name + " trim 0s -1s", folder.path());
    const auto original = openStereo(file);
    original->findLosslessCopy();
    // The copy is now one sample short and must be passed over. Frame 100, where the two tones
    // differ, shows which one is heard.
    EXPECT_NE(decodeAll(*original, frames)[2 * 100], copy[100]);
}

TEST(AdxTrack, MixesByThePans)
{
    struct Case {
        i32 channels;
        i32 pan[2];
        bool mono;
        ChannelMix mix;
    };
    constexpr i32 automatic = kAdxPanAutomatic;
    // For one channel, a pan takes a fifteenth per step from the far side: 15 leaves nothing of
    // the left. Nothing is clamped, so -16 gives (15 - 16) / 15 on the right. Mono halves two
    // channels, so that their sum stays within range.
    constexpr Case cases[] = {
        {1, {automatic, automatic}, false, {{1, 1}, {1, 1}}},
        {1, {15, 15}, false, {{0, 0}, {1, 1}}},
        {1, {-15, -15}, false, {{1, 1}, {0, 0}}},
        {1, {-16, -16}, false, {{1, 1}, {-1 / 15.0f, -1 / 15.0f}}},
        {1, {15, 15}, true, {{1, 1}, {1, 1}}},
        {2, {automatic, automatic}, false, {{1, 0}, {0, 1}}},
        {2, {5, 5}, false, {{10 / 15.0f, 0}, {0, 1}}},
        {2, {automatic, 5}, false, {{1, 10 / 15.0f}, {0, 1}}},
        {2, {-15, 15}, false, {{1, 0}, {0, 1}}},
        {2, {5, 5}, true, {{0.5f, 0.5f}, {0.5f, 0.5f}}},
    };
    for (const Case &c : cases) {
        const ChannelMix mix = mixChannels(c.channels, c.pan, c.mono);
        for (i32 i = 0; i < c.channels; i++) {
            EXPECT_FLOAT_EQ(mix.left[i], c.mix.left[i]) << &c - cases << ", channel " << i;
            EXPECT_FLOAT_EQ(mix.right[i], c.mix.right[i]) << &c - cases << ", channel " << i;
        }
    }
}

// How often a tone goes up through zero.
i32 countWaves(const std::vector<StereoFrame> &frames)
{
    i32 waves = 0;
    for (std::size_t i = 1; i < frames.size(); i++)
        waves += frames[i - 1].left < 0 && frames[i].left >= 0;
    return waves;
}

TEST(TimeStretch, ChangesTheLengthAndNotThePitch)
{
    constexpr i32 rate = 48000;
    constexpr float tone = 440;
    const std::string file = text(writeAdx(playSine(tone, 1, rate), rate, false));
    // Speeds are in thousandths: at 500 the one second of sound lasts two, at 2000 half of one.
    for (const i32 speed : {500, 1000, 1140, 2000}) {
        const auto track = openStereo(file);
        const auto stretch = std::make_unique<TimeStretch>();
        std::vector<StereoFrame> heard;
        for (;;) {
            const StereoFrames next = stretch->next(*track, speed);
            if (next.empty())
                break;
            heard.insert(heard.end(), next.begin(), next.end());
        }
        const double seconds = static_cast<double>(heard.size()) / rate;
        EXPECT_NEAR(seconds, 1000.0 / speed, 0.05) << speed;
        EXPECT_NEAR(countWaves(heard) / seconds, tone, 5) << speed;
        constexpr i32 last = rate * 55 / 1000; // played as it is, from where it begins
        i32 largestStep = 0;
        for (std::size_t i = 1; i + last < heard.size(); i++)
            largestStep = std::max(largestStep, std::abs(heard[i].left - heard[i - 1].left));
        // A 440 Hz sine at full scale moves by at most about 1890 between samples at this rate, so
        // a larger step means a badly joined seam.
        EXPECT_LT(largestStep, 2500) << "a click at speed " << speed;
    }
}

} // namespace
