/*
 * Tests the voice options on their way between the saved settings and the shared gVoice, and the
 * rules that decide who is sent and heard. Options are read and written as a whole, and
 * gVoice.wishes.changes is compared before and after to see whether a new session is wanted. The
 * gate, the fading by distance and the device search are called directly with made-up values. As
 * gVoice belongs to the whole process, counts are compared with an earlier reading and not with
 * fixed numbers.
 */
#include "core/math/types.h"
#include "core/settings.h"
#include "tests/platform/threads.h"
#include "voice/audio.h"
#include "voice/proximity.h"
#include "voice/talking.h"

#include <SDL3/SDL.h>
#include <gtest/gtest.h>

#include <cmath>
#include <future>
#include <sys/resource.h>

namespace {

VoiceOptions options()
{
    VoiceOptions now;
    PortVoice_Options(&now);
    return now;
}

// Takes a pointer to a member, so one helper serves every option. It reads all of them, alters one
// and writes the whole back, which leaves the others as they were.
void set(i32 VoiceOptions::*option, i32 value)
{
    VoiceOptions changed = options();
    changed.*option = value;
    PortVoice_OptionsSet(&changed);
}

std::string statusNow()
{
    VoiceState state;
    PortVoice_State(&state);
    return state.status;
}

TEST(VoiceOptions, ComeFromTheSettingsWithinTheirLimits)
{
    Port_SettingSave("voice_mode", 2);
    // Values outside the limits are pulled to the nearest one: a gain of 500 is read as 200, a
    // threshold of 0 as 1.
    Port_SettingSave("voice_gain", 500);
    Port_SettingSave("voice_threshold", 0);
    Port_SettingTextSave("voice_input", "Headset");
    EXPECT_EQ(options().isEnabled, 0);
    EXPECT_EQ(options().isByVoice, 0);
    EXPECT_EQ(options().gain, 200);
    EXPECT_EQ(options().threshold, 1);
    EXPECT_EQ(options().key, SDL_SCANCODE_F8);
    EXPECT_EQ(statusNow(), "Voice chat is off.");
    // Eight bytes just hold the seven letters of "Headset" and the closing null.
    char name[8];
    PortVoice_DeviceName(1, name, sizeof(name));
    EXPECT_STREQ(name, "Headset");
}

TEST(VoiceOptions, OnlyDevicesNeedANewSession)
{
    // The comma operator reads the options first, so whatever that first reading does to the count
    // is over before it is noted.
    const u32 before = (options(), gVoice.wishes.changes);
    set(&VoiceOptions::gain, 50);
    EXPECT_EQ(gVoice.wishes.changes, before);
    EXPECT_EQ(Port_Setting("voice_gain", 0), 50);

    set(&VoiceOptions::input, kNoMicrophone);
    EXPECT_EQ(gVoice.wishes.changes, before + 1);
    char name[64];
    Port_SettingText("voice_input", "", name, sizeof(name));
    EXPECT_STREQ(name, kNoMicrophoneName);
}

TEST(VoiceOptions, VoicesComeBeforeOtherWorkWhereThatIsAllowed)
{
    // On Linux, who 0 means the calling thread. The attempt is made in a thread of its own, so the
    // test's thread keeps its priority. The call returns 0 on success, hence the negation.
    const auto isAllowed = [] { return !setpriority(PRIO_PROCESS, 0, -10); };
    if (!std::async(std::launch::async, isAllowed).get())
        GTEST_SKIP() << "The system doesn't allow it to this user.";
    set(&VoiceOptions::isEnabled, 1);
    EXPECT_TRUE(comesTrue([] {
        // The thread must have been found before its priority is asked, because 0 would ask for
        // the caller's own. A value below 0 means more urgent than usual.
        const int thread = findThread("KLX voice audio");
        return thread && getpriority(PRIO_PROCESS, thread) < 0;
    }));
    set(&VoiceOptions::isEnabled, 0);
}

TEST(VoiceOptions, TheKeyIsHeldUntilItIsLetGo)
{
    const auto send = [](u32 type, SDL_Scancode key = SDL_SCANCODE_F8) {
        SDL_Event event = {.type = type};
        event.key.scancode = key;
        event.key.down = type == SDL_EVENT_KEY_DOWN;
        PortVoice_Event(&event);
        return gVoice.wishes.isKeyHeld;
    };
    EXPECT_FALSE(send(SDL_EVENT_KEY_DOWN)); // voice chat is off
    (void)Voice_Lock();
    gVoice.wishes.options.isEnabled = 1;
    EXPECT_TRUE(send(SDL_EVENT_KEY_DOWN));
    // Letting go of another key, F7, leaves F8 held.
    EXPECT_TRUE(send(SDL_EVENT_KEY_UP, SDL_SCANCODE_F7));
    EXPECT_FALSE(send(SDL_EVENT_KEY_UP));
    EXPECT_TRUE(send(SDL_EVENT_KEY_DOWN));
    // Losing the window counts as letting go, since the key's release may then reach another
    // window.
    EXPECT_FALSE(send(SDL_EVENT_WINDOW_FOCUS_LOST));

    const u32 before = gVoice.wishes.changes;
    SDL_Event headset = {.type = SDL_EVENT_AUDIO_DEVICE_ADDED};
    PortVoice_Event(&headset);
    EXPECT_EQ(gVoice.wishes.changes, before + 1);
}

TEST(VoiceGate, LetsThroughWhatIsLoudEnoughOrHeld)
{
    constexpr u64 kNow = 5'000;
    const struct {
        i32 isByVoice, threshold;
        bool isHeld;
        float level;
        u64 sinceLoud;
        bool isSent, isSpeaking;
    } kCases[] = {
        {1, 15, false, 0.02F, 1'000, true, true}, {1, 15, true, 0.01F, 10, false, false},
        {1, 5, false, 0.006F, 100, true, true},   {1, 5, false, 0.006F, 200, true, false},
        {0, 15, true, 0.0F, 1'000, true, false},  {0, 15, false, 0.5F, 10, false, false},
    };
    // Each case gets a fresh gate, which first hears a loud 0.5 at the time sinceLoud before kNow.
    // By voice, 0.006 passes a threshold of 5 both 100 and 200 later, but counts as speaking only
    // at 100. By key, silence is sent while it is held, and 0.5 is not sent without it.
    for (const auto &one : kCases) {
        VoiceGate gate;
        VoiceOptions options = {};
        gate.judge(options, true, 0.5F, kNow - one.sinceLoud);
        options.isByVoice = one.isByVoice;
        options.threshold = one.threshold;
        const VoiceSpoken spoken = gate.judge(options, one.isHeld, one.level, kNow);
        EXPECT_EQ(spoken.isSent, one.isSent) << one.level;
        EXPECT_EQ(spoken.isSpeaking, one.isSpeaking) << one.level;
    }
}

TEST(VoiceProximity, FadesWithTheDistance)
{
    // Full up to 12 and silent from 360, in a straight line between: at 186 it is (360 - 186) /
    // (360 - 12) = 0.5. A negative distance or NAN gives silence.
    const std::pair<float, float> kCases[] = {{0, 1}, {12, 1}, {186, 0.5F}, {360, 0}, {1e9F, 0}, {-1, 0}, {NAN, 0}};
    for (const auto &[distance, gain] : kCases)
        EXPECT_FLOAT_EQ(PortVoice_ProximityGain(distance), gain) << distance;

    VoiceWishes wishes;
    const auto gainOf = [&wishes](i32 seat, u64 now) {
        VoicePeer peer;
        peer.id = seat + 1;
        peer.seat = seat;
        return Voice_GainOf(peer, wishes, now);
    };
    wishes.session.kind = kTagVoice;
    EXPECT_EQ(gainOf(1, 100), 1); // nobody fights
    // What was told at 100 still counts at 500, but no longer at 600. Seat 2 lies beyond the count
    // of 2 and is silent.
    wishes.world = {.kind = kTagVoice, .self = 0, .count = 2, .toldAt = 100};
    wishes.world.positions[1] = {0, 0, 186};
    EXPECT_FLOAT_EQ(gainOf(1, 500), 0.5F);
    EXPECT_EQ(gainOf(2, 500), 0);
    EXPECT_EQ(gainOf(1, 600), 0); // the battle has stopped
    // Positions of another kind than the session's are ignored, so the voice keeps its full gain.
    wishes.world.kind = kDuelVoice;
    EXPECT_EQ(gainOf(1, 500), 1);
    wishes.session.kind = kDuelVoice; // the rival has come first, but fights on the other side
    EXPECT_FLOAT_EQ(gainOf(0, 500), 0.5F);

    // The rival is given by his id, which is the seat plus one: 4 is seat 3, and he is heard from
    // the other fighter's position.
    wishes.session.rival = 4; // others were in the room before him, and watch
    EXPECT_EQ(gainOf(0, 500), 0);
    EXPECT_EQ(gainOf(1, 500), 0);
    EXPECT_FLOAT_EQ(gainOf(3, 500), 0.5F);
}

TEST(VoiceDevices, AreFoundByWhatTheSettingsKeepOfTheirNames)
{
    const std::string longName(63, 'x');
    const std::pair<u32, std::string> kDevices[] = {
        {5, "Headset"}, {6, "Headset Pro"}, {7, "27\" Monitor"}, {8, "Twin"}, {9, "Twin"}, {10, longName + " (USB)"},
    };
    // The settings' form has ' where the device has ", and a long name is found both whole and cut
    // to 63 letters. Two devices of one name give 0, as neither can be preferred.
    const std::pair<std::string, u32> kCases[] = {
        {"Headset", 5}, {"27' Monitor", 7}, {"Twin", 0}, {"Gone", 0}, {longName, 10}, {longName + " (USB)", 10},
    };
    for (const auto &[name, device] : kCases)
        EXPECT_EQ(Voice_FindDevice(kDevices, name), device) << name;
}

} // namespace
