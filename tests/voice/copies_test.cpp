// Two copies of the game whose players talk to each other: each one's voice is a tone. A team's voices go through a
// relay that loses some, those of a duel directly, once the online services have brought the two together.
#include "tests/online/online_service.h"
#include "tests/peer/room_service.h"
#include "tests/run/folder.h"
#include "tests/run/program.h"
#include "tests/voice/recording.h"
#include "voice/listening.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <cstring>
#include <future>
#include <numbers>

namespace {

using Environment = std::map<std::string, std::string>;
// Indexed by seat. Half a second holds 220 and 500 whole waves of these, so in loudness() the one
// tone adds nothing to the other.
constexpr double kTones[] = {440, 1000};

double loudness(std::span<const i16> samples, double tone)
{
    // Turns the samples against the tone's phase and adds them up, so that only this tone piles
    // up. A sine of amplitude A over n samples sums to A * n / 2, hence the factor 2 in the
    // result.
    std::complex<double> sum = 0;
    for (std::size_t i = 0; i < samples.size(); i++)
        sum += std::polar<double>(samples[i], 2 * std::numbers::pi * tone * static_cast<double>(i) / kVoiceRate);
    return 2 * std::abs(sum) / static_cast<double>(samples.size());
}

// How far a sample lies at most from where the tone leads after the two before it. Clicks are such leaps.
double longestLeap(std::span<const i16> samples, double tone)
{
    // A pure sine obeys s[i] = bend * s[i - 1] - s[i - 2] whatever its loudness and phase, so what
    // remains is noise, a leap or a change of the tone.
    const double bend = 2 * std::cos(2 * std::numbers::pi * tone / kVoiceRate);
    double longest = 0;
    for (std::size_t i = 2; i < samples.size(); i++)
        longest = std::max(longest, std::abs(samples[i] - bend * samples[i - 1] + samples[i - 2]));
    return longest;
}

enum Way { kTeamByRelay, kDuelDirectly };

class TalkingCopies : public testing::TestWithParam<Way> {
protected:
    ProgramRun run(i32 seat)
    {
        // Both copies keep to this machine and to a dummy audio device. What a copy plays goes to
        // "heard" in its own folder, where heardBy() finds it.
        Environment environment = {{"KLX_RENDER_TEST", "1"},
                                   {"KLX_VOICE_SELFTEST", "1"},
                                   {"KLX_VOICE_TEST_SECONDS", "7"},
                                   {"KLX_VOICE_TEST_SEAT", std::to_string(seat)},
                                   {"KLX_VOICE_TEST_FILE", folders[seat].write("voice.wav", recording(kTones[seat]))},
                                   {"KLX_VOICE_TEST_RECEIVE_PCM", folders[seat] / "heard"},
                                   {"KLX_LINK_ADDRESS", "127.0.0.1"},
                                   {"KLW_STUN_FIRST", "127.0.0.1:9"},
                                   {"KLW_STUN_SECOND", "127.0.0.1:9"},
                                   {"KLW_DATA", kSampleData},
                                   {"KLW_SAVES", folders[seat] / "saves"},
                                   {"KLW_GS", "none"},
                                   {"SDL_AUDIO_DRIVER", "dummy"}};
        // The team's copies share a tag and a key of 64 letters, which brings them into one room,
        // and are forced onto the relay. The duel's copies get no relay address, only the services
        // and an accounts folder each.
        if (GetParam() == kTeamByRelay)
            environment.insert({{"KLX_VOICE_SERVER", relay.webAddress()},
                                {"KLX_VOICE_FORCE_RELAY", "1"},
                                {"KLX_VOICE_TEST_TAG", "ABC234"},
                                {"KLX_VOICE_TEST_CAP", std::string(64, 'a')}});
        else
            environment.insert({{"KLW_ONLINE_WORKER", services.url()},
                                {"CURL_CA_BUNDLE", services.certificate()},
                                {"KLX_SIGNAL_SESSION_DIR", folders[seat] / "accounts"}});
        return runProgram({.program = kGame, .environment = environment, .folder = folders[seat].path()});
    }

    // From half a second after the other one has begun to speak.
    std::vector<i16> heardBy(i32 seat)
    {
        constexpr std::ptrdiff_t kHalf = kVoiceRate / 2;
        const std::string bytes = folders[seat].read("heard");
        // An odd last byte is left out by the division.
        std::vector<i16> samples(bytes.size() / sizeof(i16));
        std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(i16));
        // The first sample beyond 1'000 counts as the start of speech. A whole second must follow
        // it, of which the second half is returned; with less the result is empty and the test
        // fails.
        const auto start = std::ranges::find_if(samples, [](i16 sample) { return std::abs(sample) > 1'000; });
        if (samples.end() - start < 2 * kHalf)
            return {};
        return {start + kHalf, start + 2 * kHalf};
    }

    RoomService relay;
    OnlineService services;
    TestFolder folders[2];
};

TEST_P(TalkingCopies, HearEachOther)
{
    // Only the team notices this, since the duel never learns the relay's address.
    relay.voices().loseEvery(9);
    // The copies must run side by side to hear each other, so seat 1 gets a thread of its own. The
    // list below is evaluated in order: run(0) takes this thread, then get() waits for the other.
    auto other = std::async(std::launch::async, [this] { return run(1); });
    const ProgramRun runs[] = {run(0), other.get()};
    for (const i32 seat : {0, 1}) {
        EXPECT_EQ(runs[seat].exitCode, 0) << runs[seat].errors;
        const std::vector<i16> heard = heardBy(seat);
        ASSERT_FALSE(heard.empty());
        // 1 - seat is the other copy's tone. The copy's own tone must be nearly absent, or it
        // would be hearing itself.
        EXPECT_GT(loudness(heard, kTones[1 - seat]), 5'000);
        EXPECT_LT(loudness(heard, kTones[seat]), 500);
        EXPECT_LT(longestLeap(heard, kTones[1 - seat]), 1'000);
    }
}

// These names replace the index at the end of the test's name, so a failure tells which way it
// was.
INSTANTIATE_TEST_SUITE_P(Voice, TalkingCopies, testing::Values(kTeamByRelay, kDuelDirectly), [](const auto &test) {
    return std::string(test.param == kTeamByRelay ? "ATeamByRelay" : "ADuelDirectly");
});

} // namespace
