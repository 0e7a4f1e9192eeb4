/*
 * Checks how received voice is queued, played and faded, first with VoiceListening alone, then
 * with VoiceSound and a room around it. The packets carry a steady tone, so a gap shows as silence
 * and a click as a sample that does not continue the wave. Time is counted in ticks of 20 ms,
 * which the tests advance themselves. The tests of VoiceSound steer it by environment variables
 * and read back the file into which it writes what it plays.
 */
#include "voice/listening.h"

#include "tests/run/folder.h"
#include "tests/voice/recording.h"
#include "voice/links.h"
#include "voice/sound.h"

#include <gtest/gtest.h>
#include <opus.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <map>
#include <numbers>
#include <vector>

namespace {

constexpr u64 kStart = 1'000;
constexpr i32 kTick = 20;
constexpr double kStep = 2 * std::numbers::pi * 150 / kVoiceRate;

// Packets of a tone that never pauses.
const std::vector<std::string> &tone()
{
    // Encoded once and shared by the tests: 100 packets, so a number used as an index must stay
    // below that.
    static const std::vector<std::string> packets = [] {
        OpusEncoder *encoder = opus_encoder_create(kVoiceRate, 1, OPUS_APPLICATION_VOIP, nullptr);
        opus_encoder_ctl(encoder, OPUS_SET_BITRATE(24'000));
        std::vector<std::string> made;
        // The sample count runs on from packet to packet, so the wave has no seam between them.
        for (i32 first = 0; made.size() < 100; first += kVoiceSamples) {
            VoiceSamples samples;
            for (i32 i = 0; i < kVoiceSamples; i++)
                samples[i] = static_cast<i16>(16'384 * std::sin(kStep * (first + i)));
            std::string packet(kLongestVoicePacket, 0);
            // The buffer is made as long as a packet may be and then cut to the bytes the encoder
            // used.
            packet.resize(opus_encode(encoder, samples.data(), kVoiceSamples, reinterpret_cast<u8 *>(packet.data()),
                                      kLongestVoicePacket));
            made.push_back(packet);
        }
        opus_encoder_destroy(encoder);
        return made;
    }();
    return packets;
}

class VoiceListens : public testing::Test {
protected:
    bool receive(i32 number)
    {
        // The cast wraps the number: with first at 65'530, packet 6 is sent as 0. Any longer run
        // thus crosses the wrap.
        return voice.receive(static_cast<u16>(first + number), tone()[number], kStart + tick * kTick);
    }

    bool isHeard()
    {
        // Plays the current tick and then moves on, so each call, even in a loop's condition,
        // costs 20 ms.
        const std::span<const i16> samples = voice.play(kStart + tick++ * kTick);
        heard.insert(heard.end(), samples.begin(), samples.end());
        return !samples.empty();
    }

    VoiceListening voice;
    u16 first = 65'530; // numbers wrap
    i32 tick = 0;
    std::vector<i16> heard;
};

TEST_F(VoiceListens, PlaysAfterAShortWaitAndConcealsAShortGap)
{
    // Packet 0 is held back for two ticks and sounds in the third, when 1 and 2 are already
    // waiting behind it.
    for (const bool expected : {false, false, true}) {
        receive(tick);
        EXPECT_EQ(isHeard(), expected) << tick;
    }
    EXPECT_TRUE(voice.isSpeaking(kStart + tick * kTick));
    // Two packets still wait, two are made up.
    for (const bool expected : {true, true, true, true, false, false})
        EXPECT_EQ(isHeard(), expected) << tick;
    // After the silence the wait of two ticks starts over.
    receive(3);
    for (const bool expected : {false, false, true})
        EXPECT_EQ(isHeard(), expected) << tick;
    // This makes it tick 25, which is 320 ms after the last packet came in tick 9.
    tick += 13;
    EXPECT_FALSE(voice.isSpeaking(kStart + tick * kTick));
}

TEST_F(VoiceListens, TakesEachPacketOnceAndNoneThatIsOlderThanWhatWasPlayed)
{
    // Order of arrival does not matter as long as nothing has been played.
    for (const i32 number : {3, 1, 2})
        EXPECT_TRUE(receive(number));
    EXPECT_FALSE(receive(2));
    isHeard();
    isHeard();
    isHeard();
    // The third call above has played packet 1, so 0 is too old and 1 is over.
    EXPECT_FALSE(receive(0));
    EXPECT_FALSE(receive(1));
    EXPECT_FALSE(receive(2)); // still waits
    isHeard();
    EXPECT_FALSE(receive(2));
}

// The line stood still for a moment, and he goes on talking. What has piled up becomes less without a gap.
TEST_F(VoiceListens, CatchesUpWhileHeTalks)
{
    constexpr i32 kHitch = 6, kTwoSeconds = 100;

    i32 next = 0;
    const auto talk = [&](i32 packets) {
        // The numbers go on beyond 100 while the tone starts again from its first packet.
        for (; packets; packets--, next++)
            voice.receive(static_cast<u16>(first + next), tone()[next % tone().size()], kStart + tick * kTick);
    };
    talk(kHitch);
    for (i32 i = 0; i < kTwoSeconds; i++) {
        talk(1);
        // Sound starts after the usual wait and then may not pause once, even while the pile
        // shrinks.
        EXPECT_EQ(isHeard(), i >= 2) << i;
    }
    i32 left = 0;
    while (isHeard())
        left++;
    // At one packet a tick, 98 of the 106 would have been played and 8 would be left. No more than
    // three may still wait.
    EXPECT_LE(left, 2 + 3); // two are made up
}

// His program has started anew, and the relay still knows him by the same number.
TEST_F(VoiceListens, HearsWhoeverCountsFromTheBeginningAfterAPause)
{
    receive(20);
    while (!isHeard()) {
    }
    EXPECT_FALSE(receive(0));
    // After 60 ticks, or 1.2 seconds, the same low number counts as a new beginning instead of an
    // old packet.
    tick += 60;
    EXPECT_TRUE(receive(0));
    isHeard();
    isHeard();
    EXPECT_TRUE(isHeard());
}

TEST_F(VoiceListens, KeepsLittleAndNothingOld)
{
    for (i32 number = 0; number < 20; number++)
        receive(number);
    i32 played = 0;
    // These two calls are the wait, so the loop counts only what sounds.
    isHeard();
    isHeard();
    while (isHeard())
        played++;
    // Of the 20 packets 8 are kept, and two more are made up at the end.
    EXPECT_EQ(played, 8 + 2);

    receive(30);
    // The packet has lain for 200 ms when it could first be played, and is too old by then. Three
    // calls outlast the wait, so it is not merely late.
    tick += 10;
    EXPECT_FALSE(isHeard());
    EXPECT_FALSE(isHeard());
    EXPECT_FALSE(isHeard());
}

TEST_F(VoiceListens, MutedHeForgets)
{
    receive(0);
    voice.forget();
    // Four ticks are more than the wait of two, so packet 0 would have been heard.
    for (i32 i = 0; i < 4; i++)
        EXPECT_FALSE(isHeard());
}

struct Line {
    const char *name;
    std::function<i32(i32 tick)> arrival; // of the packet from that tick; before it: never
};

// How far a sample is at most from continuing the tone. A cut through it makes some 0.3.
float longestLeap(std::span<const float> heard)
{
    float longest = 0;
    for (std::size_t i = 2; i < heard.size(); i++) {
        // Two samples of a sine determine the next at any loudness, so a slow fade hardly counts
        // while a cut does.
        const double expected = 2 * std::cos(kStep) * heard[i - 1] - heard[i - 2];
        longest = std::max(longest, static_cast<float>(std::abs(heard[i] - expected)));
    }
    return longest;
}

TEST_F(VoiceListens, NeverClicks)
{
    // Some examples: "lost in pairs" drops 10 and 11 of each twenty, "out of order" brings 1 in
    // tick 3 after 2, and "a stall" delivers 50 to 55 together with 56.
    const Line lines[] = {
        {"lost", [](i32 tick) { return tick % 10 == 5 ? -1 : tick; }},
        {"lost in pairs", [](i32 tick) { return tick % 20 / 2 == 5 ? -1 : tick; }},
        {"out of order", [](i32 tick) { return tick % 4 == 1 ? tick + 2 : tick; }},
        {"late", [](i32 tick) { return tick % 20 == 7 ? tick + 4 : tick; }},
        {"a pause", [](i32 tick) { return tick >= 50 && tick < 60 ? -1 : tick; }},
        {"a stall", [](i32 tick) { return tick >= 50 && tick < 56 ? 56 : tick; }},
    };
    for (const Line &line : lines) {
        // Sorted by tick of arrival, with several packets allowed in one tick. Lost ones lie under
        // -1, which the loop below never asks for.
        std::multimap<i32, i32> arrivals;
        for (i32 number = 0; number < 100; number++)
            arrivals.emplace(line.arrival(number), number);
        VoiceListening fresh;
        std::vector<float> heard;
        for (i32 now = 0; now < 100; now++) {
            for (auto [one, end] = arrivals.equal_range(now); one != end; ++one)
                fresh.receive(static_cast<u16>(one->second), tone()[one->second], kStart + now * kTick);
            const std::span<const i16> samples = fresh.play(kStart + now * kTick);
            // Silence is written as zeros, so the edges of a pause are measured as well.
            for (i32 i = 0; i < kVoiceSamples; i++)
                heard.push_back(samples.empty() ? 0 : static_cast<float>(samples[i]) / 32'768);
        }
        // The first 8 ticks, with the start of the sound in them, are left out.
        EXPECT_LT(longestLeap(std::span(heard).subspan(8 * kVoiceSamples)), 0.02F) << line.name;
    }
}

// After a stall all places are taken, and packets still come in bunches.
TEST_F(VoiceListens, LosesLittleWhenMoreComesThanItKeeps)
{
    constexpr i32 kStall = 20, kEnd = 30;
    // Packets 20 to 29 come together in tick 30. Later ones wait for the next multiple of three:
    // 31 and 32 come with 33. The result never falls, so the loop below may stop at the first
    // packet that is not due.
    const auto arrival = [](i32 number) {
        return number < kStall ? number : number < kEnd ? kEnd : number + (3 - number % 3) % 3;
    };
    i32 sent = 0, quiet = 0;
    while (tick < 90) {
        for (; arrival(sent) <= tick; sent++)
            receive(sent);
        // Emptied each tick, so that loudest speaks of this tick alone.
        heard.clear();
        isHeard();
        const i16 loudest = heard.empty() ? 0 : std::ranges::max(heard);
        // The tone reaches about 16'384, so less than 12'000 means a faded or missing packet.
        // Counting starts after tick 40, when the stall is over.
        quiet += tick > kEnd + 10 && loudest < 12'000;
    }
    EXPECT_EQ(quiet, 0);
}

class VoiceSounds : public testing::Test {
protected:
    // The variables must be set before the first VoiceSound is made. The room holds the player as
    // 1 and one other as 2.
    VoiceSounds()
    {
        setenv("KLX_RENDER_TEST", "1", 1);
        setenv("KLX_VOICE_TEST_RECEIVE_PCM", (folder() / "heard").c_str(), 1);
        setenv("KLX_VOICE_TEST_FILE", folder().write("voice.wav", recording(440)).c_str(), 1);
        setenv("SDL_AUDIO_DRIVER", "dummy", 1);
        wishes.options.volume = 100;
        room.self = 1;
        room.peers[0].id = 2;
    }

    // What is heard of a tone when this happens in the midst of it.
    std::vector<float> hear(const std::function<void()> &event)
    {
        {
            // The braces end the sound's life before its file is read, so the end of the recording
            // is complete.
            VoiceSound sound;
            for (i32 number = 0; number < 100; number++) {
                if (number == 50)
                    event();
                // The event may have freed the peer, whose ID is then 0; from there on nothing
                // more comes from him.
                if (room.peers[0].id)
                    receiveAudio(room.peers[0], static_cast<u16>(number), tone()[number], Clock_Ms(), false);
                sound.run(room, wishes);
                Clock_Forward(kTick * kNsPerMs);
            }
        }
        std::vector<float> heard;
        const std::string bytes = folder().read("heard");
        // The first ten ticks are skipped, as they hold the wait and the start.
        for (std::size_t at = 10 * sizeof(VoiceSamples); at < bytes.size(); at += sizeof(i16)) {
            i16 sample;
            std::memcpy(&sample, &bytes[at], sizeof sample);
            heard.push_back(static_cast<float>(sample) / 32'768);
        }
        // The tone's peak is about 0.5, so this shows that it was heard at all. The next check
        // wants the recording to run out near zero instead of being cut off.
        EXPECT_GT(std::ranges::max(heard), 0.4F);
        EXPECT_LT(std::abs(heard.back()), 0.01F);
        return heard;
    }

    static TestFolder &folder() // the program asks for the file's name once
    {
        static TestFolder one;
        return one;
    }

    VoiceWishes wishes;
    VoiceRoom room;
    // Declared after room, to which it refers, and so destroyed before it. Signals are dropped, as
    // no link is made here.
    VoiceLinks links{room, [](u32, const nlohmann::json &) {}};
};

TEST_F(VoiceSounds, FadeAwayWithWhoeverLeaves)
{
    EXPECT_LT(longestLeap(hear([this] { links.free(room.peers[0]); })), 0.02F);
}

TEST_F(VoiceSounds, LeaveNothingToWhoeverTakesTheirPlace)
{
    hear([this] {
        // Turns his gain down before he goes; freeing the place must bring it back to 1 for the
        // next one.
        room.peers[0].listening.follow(0);
        links.free(room.peers[0]);
    });
    EXPECT_EQ(room.peers[0].listening.gain(), 1);
}

TEST_F(VoiceSounds, EndWhenThePlayerWantsNone)
{
    const std::pair<const char *, std::function<void()>> wants[] = {
        {"him muted", [this] { wishes.muted = {room.peers[0].id}; }},
        {"no volume", [this] { wishes.options.volume = 0; }},
    };
    for (const auto &[name, want] : wants) {
        const std::vector<float> heard = hear(want);
        // The wish comes at packet 50 of 100. Ten ticks are granted for fading, and the last 40
        // must be exactly zero.
        EXPECT_EQ(std::ranges::max(std::span(heard).last(40 * kVoiceSamples)), 0) << name;
        // Otherwise the second case would be silent from the start because of the first.
        wishes.muted.clear();
    }
}

// What stands in for the microphone begins to speak after two seconds.
TEST_F(VoiceSounds, GoOutUnlessTheMicrophoneIsMuted)
{
    const struct {
        i32 isMuted, gain;
        bool isSent;
    } cases[] = {{0, 100, true}, {1, 100, false}, {0, 0, false}};
    for (const auto &c : cases) {
        wishes.options.isMuted = c.isMuted;
        wishes.options.gain = c.gain;
        VoiceSound sound;
        // The counter goes on from case to case, so only its growth counts.
        const u32 before = gVoice.state.sent;
        for (i32 i = 0; i < 150; i++) {
            sound.run(room, wishes);
            Clock_Forward(kTick * kNsPerMs);
        }
        EXPECT_EQ(gVoice.state.sent > before, c.isSent) << c.isMuted << " " << c.gain;
    }
}

TEST_F(VoiceSounds, FollowFightersWithoutSteps)
{
    EXPECT_LT(longestLeap(hear([this] {
                  // The fighters' world appears in the midst of the tone, so a change of loudness
                  // must glide, or it would show as a leap.
                  wishes.session.kind = kTagVoice;
                  wishes.world = {.kind = kTagVoice, .count = 1}; // in which he has no place
              })),
              0.02F);
}

} // namespace
