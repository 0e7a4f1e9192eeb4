/*
 * Drives voice chat without a player, on request of environment variables. PortVoice_TestRun
 * enters a room, keeps the chat going for a set time while it may change the microphone options or
 * the distance of the fighters, then judges the packet counts. VoiceTest_World works from inside a
 * battle instead: it flips voice chat on and off by the clock. Both only hand over wishes through
 * the PortVoice calls and gVoice; the work is done by the voice thread.
 */
#include "voice/test.h"

#include "core/environment.h"
#include "core/math/types.h"
#include "core/timing.h"
#include "online/services.h"
#include "peer/tag_lobby.h"
#include "voice/state.h"
#include "voice/thread.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

namespace {

// All tests talk in the same duel.
constexpr std::array<u8, 32> kTestKey = [] {
    // The cast keeps the low eight bits: byte 0 is 11, byte 1 is 48, and byte 7 is 14, from 270.
    std::array<u8, 32> key = {};
    for (u32 i = 0; i < key.size(); i++)
        key[i] = static_cast<u8>(i * 37 + 11);
    return key;
}();

// The usual value serves only when the variable is unset; text that does not start with a number
// reads as 0.
i32 numberOf(const char *variable, i32 usual)
{
    const char *const text = Port_GetTestEnv(variable);
    return text ? std::atoi(text) : usual;
}

void enterRoom(i32 seat)
{
    {
        // The voice thread copies the wishes under this same lock. The raised count makes it begin
        // its membership anew and close the sound, so it must change together with the options.
        const auto guard = Voice_Lock();
        gVoice.wishes.options.isEnabled = 1;
        gVoice.wishes.changes++;
    }
    const char *const name = seat == 0 ? "Voice A" : "Voice B";
    const char *const room = Port_GetTestEnv("KLX_VOICE_TEST_TAG"), *const key = Port_GetTestEnv("KLX_VOICE_TEST_CAP");
    const char *const relay = Service_Address(Service::kVoiceRelay);
    // The tag room needs both variables; with only one of them the test falls back to the duel.
    if (room && key)
        PortVoice_Session(kTagVoice, *relay ? relay : Port_TagEndpoint(), room, key, seat, name);
    else
        PortVoice_DuelKey(kTestKey.data(), seat, name);
}

VoiceState currentState()
{
    VoiceState state;
    PortVoice_State(&state);
    return state;
}

// Talks, is muted, talks, has no microphone, and talks again.
void playMicrophone(u64 elapsed)
{
    // At 6,000 ms phase 1 mutes, at 18,000 ms phase 3 takes the microphone away, and from 24,000
    // ms on it talks again. A run of the usual 20 seconds ends within phase 3.
    constexpr u64 kPhase = 6'000, kPause = 1'000;
    constexpr i32 kMuted = 1, kUnplugged = 3;
    enum Status { kSilent, kTalking, kUnable };

    static i32 sPhase = -1;
    static Repeat sReport;
    const i32 phase = static_cast<i32>(elapsed / kPhase);
    VoiceOptions options;
    PortVoice_Options(&options);
    // The options are set once a phase. Starting from -1 makes the first call count as a change
    // too.
    if (std::exchange(sPhase, phase) != phase) {
        options.isByVoice = options.threshold = 1;
        options.isMuted = phase == kMuted;
        options.input = phase == kUnplugged ? kNoMicrophone : kSystemDevice;
        PortVoice_OptionsSet(&options);
    }
    if (!sReport.isDue(kPause))
        return;
    const VoiceState state = currentState();
    // Being unable outranks the rest: a muted player is reported as unable even if the state still
    // says that he speaks.
    const bool isUnable = !options.isEnabled || options.isMuted || options.gain < 1 || !state.hasMicrophone;
    const Status status = isUnable ? kUnable : state.isConnected && state.isSpeaking ? kTalking : kSilent;
    std::fprintf(stderr, "klx mic audit: ms=%llu phase=%d status=%d sent=%u received=%u capture=%d\n",
                 static_cast<unsigned long long>(elapsed), phase, status, state.sent, state.received,
                 state.hasMicrophone);
}

// Near, far away, and not quite near.
void playFighters(i32 seat, u64 elapsed)
{
    constexpr Real kDistances[] = {8.0_r, 120.0_r, 64.0_r};
    constexpr u64 kPhase = 8'000;

    // The last distance stays: 30,000 ms would be phase 3 and is held at 2. Only x differs between
    // the two positions, so it is the whole distance.
    const u64 phase = std::min<u64>(elapsed / kPhase, std::size(kDistances) - 1);
    Vec4 positions[2] = {};
    positions[1].x = kDistances[phase];
    PortVoice_World(kDuelVoice, seat, 2, positions);
}

} // namespace

i32 PortVoice_TestRun()
{
    // -1 tells the caller that no test was asked for; the others are the outcome of one.
    constexpr i32 kNoTest = -1, kPassed = 0, kFailed = 4;
    constexpr u32 kFewest = 20;

    if (!Port_GetTestEnv("KLX_VOICE_SELFTEST"))
        return kNoTest;
    const i32 seat = numberOf("KLX_VOICE_TEST_SEAT", 0);
    const u64 length = static_cast<u64>(numberOf("KLX_VOICE_TEST_SECONDS", 20)) * 1'000;
    enterRoom(seat);
    for (const Stopwatch time; !time.reached(length);) {
        if (Port_GetTestEnv("KLX_VOICE_TEST_MUTE"))
            playMicrophone(time.ms());
        if (Port_GetTestEnv("KLX_VOICE_TEST_PROXIMITY"))
            playFighters(seat, time.ms());
        Clock_Sleep(20);
    }
    // Read before the thread stops, since stopping also ends the membership. The stop is for good,
    // so a process can run this test once.
    const VoiceState state = currentState();
    std::fprintf(stderr, "klx voice test: sent=%u received=%u direct=%u relay=%u peers=%d decoded=%u\n", state.sent,
                 state.received, state.receivedDirect, state.receivedByRelay, state.peerCount, state.decoded);
    VoiceThread_Stop();
    // The weakest of the three counts decides: 500 sent and 480 received still fail with 20
    // decoded, and pass with 21.
    return std::min({state.sent, state.received, state.decoded}) > kFewest ? kPassed : kFailed;
}

void VoiceTest_World(i32 kind)
{
    constexpr i32 kShortest = 500, kUsual = 4'000;

    if (kind != kTagVoice || !Port_GetTestEnv("KLX_VOICE_GAME_TEST"))
        return;
    // Starts at the first battle frame that gets here, not with the program.
    static const Stopwatch sTime;
    static i32 sPhase = -1;
    // The lower bound also keeps the division below from a period of 0.
    const i32 period = std::max(kShortest, numberOf("KLX_VOICE_GAME_PERIOD", kUsual));
    const i32 phase = static_cast<i32>(sTime.ms()) / period;
    // Called every frame, but acts only when the phase changes. With the usual period, 9,000 ms is
    // phase 2, which is even and switches voice on; phase 3 switches it off.
    if (std::exchange(sPhase, phase) == phase)
        return;
    VoiceOptions options;
    PortVoice_Options(&options);
    options.isMuted = 1;
    options.isEnabled = phase % 2 == 0;
    options.input = Port_GetTestEnv("KLX_VOICE_GAME_MIC") ? kSystemDevice : kNoMicrophone;
    PortVoice_OptionsSet(&options);
    PortVoice_DuelKey(kTestKey.data(), 0, "Voice gameplay regression");
    std::fprintf(stderr, "voice gameplay fixture: phase=%d enabled=%d\n", phase, options.isEnabled);
}
