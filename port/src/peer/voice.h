// Voice chat.
#pragma once

#include "platform/types.h"

struct Vec4;
union SDL_Event;

enum VoiceDevice : i32 { kNoMicrophone = -1, kSystemDevice = -2 }; // others are SDL's ids of audio devices

struct VoiceOptions {
    i32 isEnabled;
    i32 isByVoice; // or by the key
    i32 key, button;
    i32 input, output; // VoiceDevice, as the overlay last chose
    i32 gain, volume;  // percent
    i32 threshold;
    i32 showsIcon;
    i32 isMuted;
};
static_assert(sizeof(VoiceOptions) == 44);

struct VoicePeerState {
    i32 id, seat, team;
    i32 isMuted, isSpeaking, isConnected;
    float gain;
    char name[64];
};

struct VoiceState {
    i32 isEnabled;
    i32 kind; // 0 no session, 1 a duel's, 2 a tag-team room's
    i32 isConnected;
    i32 hasMicrophone;
    i32 isTransmitting;
    i32 isSpeaking;
    i32 isHost;
    i32 allowsRoom;
    i32 isAuthorized;
    i32 peerCount;
    float level; // 0 to 1
    u32 sent, received, receivedDirect, receivedByRelay, decoded;
    char status[160];
    VoicePeerState peers[10];
};

// What is stored as the name of the input device when the player wants none.
inline constexpr char kNoMicrophoneName[] = "@none";

void PortVoice_Event(const SDL_Event *event); // sees every window event first
void PortVoice_Options(VoiceOptions *out);
void PortVoice_OptionsSet(const VoiceOptions *options); // saves them, too
void PortVoice_State(VoiceState *out);
void PortVoice_Mute(i32 peer, i32 isMuted);
void PortVoice_DeviceName(i32 isInput, char *out, i32 size);

// The fighters' positions, by which nearby voices are louder.
void PortVoice_World(i32 mode, i32 view, i32 count, const Vec4 *positions);

// A duel's voice room. Whoever has its key is in it.
inline constexpr i32 kDuelVoice = 1; // VoiceState::kind
inline constexpr i32 kTagVoice = 2;
struct VoiceMember {
    u32 peer;
    i32 seat, team;
    char name[20];
};
// A room as the service tells of it. Without members, those stand in it, too.
void PortVoice_P2PSession(i32 kind, const char *room, const VoiceMember *members, i32 count);
void PortVoice_NewKey(u8 key[32]);
void PortVoice_DuelKey(const u8 key[32], i32 seat, const char *name);
void PortVoice_Rival(u32 peer); // who of the members of the room in which players have met; 0 nobody

// What is over. Voices that began with a match end with it, and those of a room in which players have met end with the
// room, which a lobby's matches don't. Whoever leaves that room tells the services.
enum class VoiceEnd { kOfBoth, kOfMatch, kOfRoom };
void PortVoice_Leave(i32 kind, VoiceEnd end = VoiceEnd::kOfBoth);

// The voice room of a tag-team room, at its service. The ticket is its key.
void PortVoice_Session(i32 kind, const char *service, const char *room, const char *ticket, i32 seat, const char *name);

// Runs the self-test; its result becomes the exit code.
i32 PortVoice_TestRun();
