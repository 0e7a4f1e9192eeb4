/*
 * Keeps the voice thread's beat of 20 ms. When a tick is due, run() takes the next packet from
 * talking_, sends it to each peer directly or else through the relay, mixes the peers' voices for
 * the loudspeaker, and copies the outcome to gVoice.state. Voices come in between ticks through
 * receiveAudio, which hands them to the peer's VoiceListening, where listen() fetches them. The
 * lock is taken just for counters and that copy, never while sending or playing.
 */
#include "voice/sound.h"

#include "audio/device.h"
#include "core/environment.h"
#include "text/cut.h"
#include "voice/frame.h"
#include "voice/proximity.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr u64 kTick = 20, kMostToCatchUp = 80; // milliseconds
constexpr u32 kRtpTick = 960;                  // its clock counts 48 in each

std::FILE *openReceived()
{
    const char *path = Port_GetTestEnv("KLX_VOICE_TEST_RECEIVE_PCM");
    return path ? std::fopen(path, "wb") : nullptr;
}

const char *statusOf(const VoiceState &state, bool isHeard)
{
    // The first thing that is lacking decides, so a missing loudspeaker hides a missing
    // microphone.
    if (!isHeard)
        return "Voice output unavailable; check your audio device.";
    if (!state.hasMicrophone)
        return "Listening; microphone unavailable.";
    if (!state.peerCount)
        return "Voice connected; waiting for another player.";
    // One peer without a direct connection is enough for the relay to be named.
    const bool isDirect = std::all_of(state.peers, state.peers + state.peerCount,
                                      [](const VoicePeerState &peer) { return peer.isConnected; });
    return isDirect ? "Voice connected directly." : "Voice connected; relay available.";
}

VoicePeerState describe(const VoicePeer &peer, u64 now)
{
    VoicePeerState shown = {.id = static_cast<i32>(peer.id),
                            .seat = peer.seat,
                            .team = peer.team,
                            .isMuted = peer.isMuted,
                            .isSpeaking = peer.listening.isSpeaking(now),
                            .isConnected = peer.isConnected,
                            .gain = peer.listening.gain(),
                            .name = {}};
    Text_Copy(shown.name, sizeof(shown.name), peer.name);
    return shown;
}

} // namespace

void receiveAudio(VoicePeer &peer, u16 number, std::string_view packet, u64 arrivedAt, bool isDirect)
{
    // The flag is the one that listen() set in its last tick, so a new mute counts from the next
    // tick on. Packets that the listening refuses are not counted either.
    if (peer.isMuted || !peer.listening.receive(number, packet, arrivedAt))
        return;
    const auto held = Voice_Lock();
    gVoice.state.received++;
    (isDirect ? gVoice.state.receivedDirect : gVoice.state.receivedByRelay)++;
}

// SDL reports all devices when it starts, and each report makes a new session: so it starts before there is one.
VoiceSound::VoiceSound() : received_(openReceived())
{
    Port_StartAudio();
}

VoiceSound::~VoiceSound()
{
    if (received_)
        std::fclose(received_);
}

// Number and time are left alone and go on in the next session.
void VoiceSound::close()
{
    talking_.close();
    loudspeaker_.close();
}

bool VoiceSound::open(const VoiceWishes &wishes)
{
    // Only a missing encoder fails. Without a microphone or loudspeaker the session still runs,
    // and the status tells of it.
    if (!talking_.open(wishes.input))
        return false;
    loudspeaker_.open(wishes.output);
    if (Port_GetEnv("KLX_RENDER_TEST"))
        std::fprintf(stderr, "klx voice devices: backend=host-audio capture=%d playback=%d\n", talking_.hasMicrophone(),
                     loudspeaker_.isOpen());
    dueAt_ = Clock_Ms();
    return true;
}

void VoiceSound::run(VoiceRoom &room, const VoiceWishes &wishes)
{
    // After a failure, talking_ stays closed, so the next pass tries again, half a second later.
    if (!talking_.isOpen() && !open(wishes)) {
        Voice_SetStatus("Voice encoder could not start.");
        return Clock_Sleep(500);
    }
    const u64 now = Clock_Ms();
    if (now < dueAt_)
        return Clock_Sleep(2);
    // Counted from when the tick was due, so small delays don't add up. Due at 1000 and run at
    // 1050, the next is due at 1020 and follows at once; run at 1100, it is more than 80 late, so
    // the missed ticks are dropped and the next is due at 1120.
    dueAt_ = (now - dueAt_ <= kMostToCatchUp ? dueAt_ : now) + kTick;

    const VoiceSpoken spoken = talking_.talk(wishes, now);
    if (!spoken.packet.empty())
        send(room, spoken.packet);
    // Time goes on in silence too, while the number grows only with packets sent. A receiver can
    // thus tell a pause from a loss.
    time_ += kRtpTick;
    listen(room, wishes, now);
    tell(room, spoken, now);
}

void VoiceSound::send(VoiceRoom &room, std::string_view packet)
{
    // The number wraps from 65535 to 0.
    const VoiceFrame frame = {.self = room.self, .number = number_++, .time = time_, .packet = packet};
    u16 seats = 0; // that only the relay reaches
    for (VoicePeer &peer : room.peers) {
        // If the direct way is missing or refuses the packet, the relay takes over for this peer.
        // Each seat is a bit: seats 1 and 3 make 2 + 8 = 10.
        if (peer.id && !(peer.isConnected && peer.link->sendVoice(VoiceFrame_ForPeer(frame))))
            seats |= 1 << peer.seat;
    }
    if (room.relay && seats)
        room.relay->send(VoiceFrame_ForRelay(frame, seats), true);
    const auto held = Voice_Lock();
    // Counts a packet once, however many peers it goes to.
    gVoice.state.sent++;
}

void VoiceSound::listen(VoiceRoom &room, const VoiceWishes &wishes, u64 now)
{
    // Wider than a sample, so that ten loud voices can be added up; they are cut to 16 bits only
    // after the volume is applied.
    std::array<i32, kVoiceSamples> mix = {};
    for (VoicePeer &peer : room.peers) {
        // Kept in the peer for receiveAudio, which has no wishes at hand.
        peer.isMuted = std::ranges::count(wishes.muted, peer.id) > 0;
        if (peer.isMuted)
            peer.listening.forget();
        const float before = peer.listening.gain();
        // Who has just left still fades away.
        const float gain = peer.id ? peer.listening.follow(Voice_GainOf(peer, wishes, now)) : before;
        const std::span<const i16> samples = peer.listening.play(now);
        if (!peer.id && samples.empty())
            peer.listening = {}; // for whoever takes his place
        // Gathered without the lock until tell() adds it to the shared state.
        decoded_ += !samples.empty();
        // The gain glides from the last block's to the new one, as a sudden step would click: from
        // 1 to 0.5, it is 0.75 halfway through.
        for (std::size_t i = 0; i < samples.size(); i++)
            mix[i] += static_cast<i32>(static_cast<float>(samples[i]) *
                                       std::lerp(before, gain, static_cast<float>(i) / kVoiceSamples));
    }

    VoiceSamples heard;
    std::ranges::transform(mix, heard.begin(), [&](i32 sample) {
        return static_cast<i16>(std::clamp(sample * wishes.options.volume / 100, -32768, 32767));
    });
    // Silent blocks are written too, so the recording keeps the true timing.
    if (received_)
        std::fwrite(heard.data(), sizeof(heard), 1, received_);
    if (loudspeaker_.isOpen())
        loudspeaker_.write(heard);
}

void VoiceSound::tell(const VoiceRoom &room, const VoiceSpoken &spoken, u64 now)
{
    auto held = Voice_Lock();
    VoiceState &state = gVoice.state;
    state.hasMicrophone = talking_.hasMicrophone();
    state.isTransmitting = spoken.isSent;
    state.isSpeaking = spoken.isSpeaking;
    state.level = spoken.level;
    state.decoded += std::exchange(decoded_, 0);
    state.peerCount = 0;
    // Cleared first, since free places are skipped below and the peers move up: with places 0 and
    // 2 taken, entries 0 and 1 are filled.
    std::ranges::fill(state.peers, VoicePeerState{});
    for (const VoicePeer &peer : room.peers) {
        if (peer.id)
            state.peers[state.peerCount++] = describe(peer, now);
    }
    // While the relay is away, the status tells of that.
    if (state.isConnected)
        Text_Copy(state.status, sizeof(state.status),
                  statusOf(state, loudspeaker_.isOpen() || loudspeaker_.isSimulated()));
    // A copy, so that the report is written without holding up the overlay.
    const VoiceState told = state;
    held.unlock();
    report(told);
}

void VoiceSound::report(const VoiceState &state)
{
    if (!Port_GetEnv("KLX_RENDER_TEST") || !reporting_.isDue(2000))
        return;
    std::fprintf(stderr, "klx voice stats: peers=%d sent=%u received=%u direct=%u relay=%u capture=%d played=%u\n",
                 state.peerCount, state.sent, state.received, state.receivedDirect, state.receivedByRelay,
                 state.hasMicrophone, loudspeaker_.played());
}
