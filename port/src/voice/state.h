// What the parts of voice chat share.
//
// The game and the overlay leave what they want in gVoice, and take copies of what is. The voice thread does all the
// rest, and its room is nobody else's: so there is one lock.
#pragma once

#include "core/timing.h"
#include "peer/voice.h"
#include "platform/links/peer_link.h"
#include "platform/voice_ws.h"
#include "voice/listening.h"

#include <array>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

inline constexpr i32 kVoicePeers = 10;

// The room to talk in, as the game describes it.
struct VoiceSession {
    enum Meeting : i32 {
        kAtRelay, // which also carries their voices
        kByKey,   // the services bring together whoever has the same one, for one match
        kInRoom,  // the services have brought them together before, and tell who is there
    };

    i32 kind = 0;                   // VoiceState::kind
    i32 seat = 0;                   // the own one
    std::string url = {}, key = {}; // of the relay; without one, the services' address and the room's generation
    std::string name = {};          // the own one
    Meeting meeting = kAtRelay;     // how its members find each other
    std::string hello = {};         // what a relay would have said, for a room that is known without one
    std::string duelRoom = {};      // names a duel's room to the services
    u32 rival = 0;                  // who of a room's members fights against this player; 0: not known, or nobody

    // Control messages go through the services, and voices go directly.
    bool isSignalled() const { return meeting != kAtRelay; }
};

// Where the fighters are. The game tells it in every frame.
struct VoiceWorld {
    struct Point {
        float x, y, z;
    };

    i32 kind = 0; // of the session that it belongs to
    i32 self = 0;
    i32 count = 0;
    std::array<Point, kVoicePeers> positions = {};
    u64 toldAt = 0;
};

// The voice thread copies this once a pass.
struct VoiceWishes {
    VoiceOptions options = {};
    u32 changes = 0; // grows with each one that needs a new session
    VoiceSession session;
    std::string input, output; // names of devices
    VoiceWorld world;
    std::vector<u32> muted; // ids of peers. Whoever changes the session's key clears it
    bool isKeyHeld = false, isButtonHeld = false;
};

// All times are milliseconds of Clock_Now.
struct VoiceUnit {
    std::mutex lock; // the overlay takes it in every frame: wait for nothing while holding it
    VoiceWishes wishes;
    VoiceState state = {};
};

extern VoiceUnit &gVoice;

// Takes the lock. The first one reads the settings.
[[nodiscard]] std::unique_lock<std::mutex> Voice_Lock();

void Voice_SetStatus(const char *text); // takes the lock

// Starts the voice thread unless it runs or voice is off. The caller holds the lock.
void VoiceThread_Need();

struct VoicePeer {
    u32 id = 0; // in the room; 0: a free place
    i32 seat = 0, team = 0;
    std::string name;
    bool isMuted = false;
    VoiceListening listening; // what came of his voice

    // The direct connection to him.
    std::unique_ptr<PeerLink> link;
    bool isConnected = false; // his voice and the own one go through it
    u32 revision = 0;         // of the offer that holds
    u64 offeredAt = 0, restartAskedAt = 0;
    Repeat renewals = {}; // of the link, for offers that nobody has asked for
};

// The voice thread's own.
struct VoiceRoom {
    u32 self = 0; // own id; 0: not in it yet
    std::array<VoicePeer, kVoicePeers> peers;
    std::unique_ptr<VoiceWs> relay;
};
