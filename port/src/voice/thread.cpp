#include "voice/thread.h"

#include "core/start/exit.h"
#include "core/timing.h"
#include "platform/thread.h"
#include "voice/membership.h"
#include "voice/sound.h"

#include <atomic>

namespace {

constexpr char kName[] = "KLX voice audio";

std::atomic<bool> sIsRunning, sIsStopping;

void forgetSession()
{
    const auto guard = Voice_Lock();
    VoiceState &state = gVoice.state;
    state.isConnected = state.hasMicrophone = state.isTransmitting = state.isSpeaking = state.peerCount = 0;
    state.level = 0;
}

// Why there is nobody to talk to; null when there may be.
const char *reasonToRest(const VoiceWishes &wishes)
{
    if (!wishes.options.isEnabled)
        return "Voice chat is off.";
    return wishes.session.kind ? nullptr : "Voice ready; join an online room.";
}

void run()
{
    constexpr u64 kIdle = 20, kAlone = 3;

    VoiceWishes wishes;
    VoiceRoom room;
    VoiceMembership membership(room, wishes);
    VoiceSound sound;
    // PulseAudio's threads and this one wait for each other: voices stutter when one of them comes late.
    for (const char *thread : {kName, "PulseMainloop", "PulseHotplug"})
        Thread_Prefer(thread);
    std::optional<u32> changes;
    while (!sIsStopping) {
        {
            const auto guard = Voice_Lock();
            wishes = gVoice.wishes;
        }
        if (changes != wishes.changes) {
            changes = wishes.changes;
            membership.begin();
            sound.close();
            forgetSession();
        }
        if (const char *reason = reasonToRest(wishes)) {
            Voice_SetStatus(reason);
            Clock_Sleep(kIdle);
            continue;
        }
        membership.update();
        if (room.self || sound.isOpen()) // whoever was in the room fades away
            sound.run(room, wishes);
        else
            Clock_Sleep(kAlone);
    }
    membership.end();
    sound.close();
}

} // namespace

void VoiceThread_Need()
{
    if (!gVoice.wishes.options.isEnabled || sIsStopping || sIsRunning.exchange(true))
        return;
    const bool isStarted = Thread_Start(kName, [] {
        run();
        sIsRunning = false;
    });
    if (isStarted)
        Port_AtExit(VoiceThread_Stop);
    else
        sIsRunning = false;
}

void VoiceThread_Stop()
{
    constexpr u64 kPatience = 1'000; // it may be waiting for somebody else

    sIsStopping = true;
    for (const Stopwatch waited; sIsRunning && !waited.reached(kPatience);)
        Clock_Sleep(1);
}
