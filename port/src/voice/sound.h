// The sound of voice chat: microphone and loudspeaker, who is heard, and what goes out.
#pragma once

#include "core/timing.h"
#include "voice/talking.h"

#include <cstdio>

// Counts it, too. From a muted peer, nothing is taken.
void receiveAudio(VoicePeer &peer, u16 number, std::string_view packet, u64 arrivedAt, bool isDirect);

class VoiceSound {
public:
    VoiceSound();
    ~VoiceSound();
    VoiceSound(const VoiceSound &) = delete;

    bool isOpen() const { return talking_.isOpen(); }

    // For each pass in a room: talks and listens when the next 20 ms are due, else sleeps a little. Tells the overlay
    // of it.
    void run(VoiceRoom &room, const VoiceWishes &wishes);
    void close(); // for a new session

private:
    bool open(const VoiceWishes &wishes);
    void send(VoiceRoom &room, std::string_view packet);
    void listen(VoiceRoom &room, const VoiceWishes &wishes, u64 now);
    void tell(const VoiceRoom &room, const VoiceSpoken &spoken, u64 now);
    void report(const VoiceState &state);

    VoiceTalking talking_;
    VoiceAudio loudspeaker_{false};
    std::FILE *received_; // what is heard, for a test
    u64 dueAt_ = 0;
    u16 number_ = 0; // goes on in a new session: who stayed in the room would take smaller ones for old
    u32 time_ = 0;
    u32 decoded_ = 0;
    Repeat reporting_;
};
