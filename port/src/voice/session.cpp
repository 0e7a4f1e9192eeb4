/*
 * Decides which room the voice thread should be in. The game and the services bring a ticket for a
 * relay, a key that two players share, or the description of a room; each is made into a
 * VoiceSession. change() puts it in place, leaves the duel before it, and wakes the voice thread.
 * For rooms of the services, enter() also writes the hello that a relay would have sent, and may
 * refresh the running session without starting a new one.
 */
#include "voice/session.h"

#include "core/environment.h"
#include "online/digest.h"
#include "online/json.h"
#include "online/services.h"
#include "online/signalling/client.h"
#include "voice/state.h"

#include <atomic>
#include <cstdio>
#include <cstring>
#include <sodium/randombytes.h>
#include <span>

using nlohmann::json;
using online::number;
using online::text;

namespace {

// A ticket has as many characters as a key of 32 bytes has hex digits, which is what
// PortVoice_DuelKey passes as one.
constexpr std::size_t kKeyLength = 64, kGenerationLength = 36;

std::string nameOr(const char *name)
{
    return name && *name ? name : "Player";
}

// The caller holds the lock. A duel is left at once, since the program may end or start anew after it.
void change(VoiceSession session)
{
    // This refers to the session in place, so everything about the old one must be done before the
    // move below.
    const VoiceSession &last = gVoice.wishes.session;
    if (session.duelRoom != last.duelRoom) {
        // Without a key, the services have not yet put the player in a room by enter(), so there
        // is none to leave.
        if (last.meeting == VoiceSession::kByKey && !last.key.empty() && KlxSignal_Status() == 1)
            VoiceSession_Ask("leave", {{"generation", last.key}});
        KlxSignal_Listen(kSignalVoice, 0); // what still waits is about that duel
    }
    // The muted ids are those of peers in one room; in another they could mean someone else.
    if (session.key != last.key)
        gVoice.wishes.muted.clear();
    gVoice.wishes.session = std::move(session);
    gVoice.wishes.changes++;
    VoiceThread_Need();
}

// Who is in a room: the player himself, and for the hello the others.
struct Company {
    i32 seat = 0;
    std::string name = "Player";
    json others = json::array();

    Company(u32 self, std::span<const VoiceMember> members)
    {
        // Here the game has given seats and teams itself. A name that fills its whole field has no
        // final zero, hence strnlen.
        for (const VoiceMember &member : members)
            add(self, member.peer, member.seat, member.team,
                std::string(member.name, strnlen(member.name, sizeof member.name)));
    }

    Company(u32 self, const json &members)
    {
        // The services' list has no seats, so its order gives them, and teams take turns: places
        // 0, 1, 2, 3 get teams 0, 1, 0, 1. The order must therefore be the same for all members.
        i32 place = 0;
        for (const json &member : members) {
            add(self, number(member, "peer"), place, place % 2, text(member, "name"));
            place++;
        }
    }

private:
    void add(u32 self, u32 peer, i32 place, i32 team, const std::string &called)
    {
        // If the player himself isn't listed, seat 0 and the name "Player" remain.
        if (peer == self) {
            seat = place;
            name = called;
        } else {
            others.push_back({{"id", peer}, {"seat", place}, {"team", team}, {"name", called}});
        }
    }
};

// The caller holds the lock.
void enter(i32 kind, const json &room, std::span<const VoiceMember> members)
{
    // A room without a proper generation, an own id or a list of at most kVoicePeers members is
    // ignored, and the session stays as it was.
    const std::string generation = text(room, "generation");
    const u32 self = number(room, "self");
    const auto listed = room.find("members");
    if (generation.size() != kGenerationLength || !self || listed == room.end() || !listed->is_array() ||
        listed->size() > kVoicePeers)
        return;
    const Company company = members.empty() ? Company(self, *listed) : Company(self, members);
    const json hello = {{"type", "hello"},
                        {"self", self},
                        {"seat", company.seat},
                        {"host", self == 1},
                        {"allowRoom", true},
                        {"peers", company.others},
                        {"iceServers", json::array()}};

    VoiceSession &current = gVoice.wishes.session;
    const bool isByKey = text(room, "wire") == kVoiceDirectWire;
    // A room found by key keeps its duelRoom, or change() would take it for another duel and leave
    // the very room that was just entered. A room of the services has none, so a duel by key that
    // came before is left.
    VoiceSession session = {.kind = kind,
                            .seat = company.seat,
                            .url = KlxSignal_Project(),
                            .key = generation,
                            .name = company.name,
                            .meeting = isByKey ? VoiceSession::kByKey : VoiceSession::kInRoom,
                            .hello = online::compact(hello),
                            .duelRoom = isByKey ? current.duelRoom : ""};
    // The same room told again, perhaps with other members: the session is replaced without
    // raising the change count, so it goes on with a new hello. The rival isn't part of the
    // description and has to be carried over.
    if (current.isSignalled() && current.kind == kind && current.key == generation) {
        session.rival = current.rival;
        current = std::move(session);
    } else {
        change(std::move(session));
    }
    if (gVoice.wishes.options.isEnabled)
        KlxSignal_Listen(kSignalVoice, 1); // now, since the others may send their offers at once
}

} // namespace

// change() calls this with the lock held, so it must not take the lock. The atomic counter gives
// each command its own number, from 30001 on, whichever thread asks.
void VoiceSession_Ask(const char *command, const json &arguments)
{
    static std::atomic<u32> serial = 30'000;
    KlxSignal_Command(kSignalVoice, ++serial, command, online::compact(arguments).c_str());
}

void VoiceSession_Enter(const json &room, u32 changes)
{
    const auto guard = Voice_Lock();
    // Checked under the same lock as the entry: if he asked at count 5 and has left since, the
    // count is 6 and the answer is dropped.
    if (gVoice.wishes.changes == changes)
        enter(kDuelVoice, room, {});
}

void PortVoice_Session(i32 kind, const char *service, const char *room, const char *ticket, i32 seat, const char *name)
{
    if (!service || !room || !ticket || std::strlen(ticket) != kKeyLength || seat < 0 || seat >= kVoicePeers)
        return;
    const std::string url = std::string(service) + "/v3/voice/" + (kind == kTagVoice ? "tag/" : "duel/") + room;
    const auto guard = Voice_Lock();
    const VoiceSession &current = gVoice.wishes.session;
    // Telling the same room again doesn't start a new session. Seat and name are not compared, so
    // a call that differs in them alone has no effect.
    if (url != current.url || ticket != current.key || kind != current.kind)
        change({.kind = kind, .seat = seat, .url = url, .key = ticket, .name = nameOr(name)});
}

void PortVoice_NewKey(u8 key[32])
{
    randombytes_buf(key, 32);
}

// In a room of the services, players find each other without a key. Otherwise they ask the services for one, which only
// get to know its digest.
void PortVoice_DuelKey(const u8 key[32], i32 seat, const char *name)
{
    // The digest is made of the hex digits, not of the 32 bytes; both players must do it alike to
    // get the same room.
    const std::string digits = Upd_HexText(key, 32), room = UpdSha256_Hex(digits);
    auto guard = Voice_Lock();
    VoiceSession &current = gVoice.wishes.session;
    // He is already in a room of the services or in this very duel, so only his seat may have
    // changed.
    if (current.kind == kDuelVoice && (current.meeting == VoiceSession::kInRoom || current.duelRoom == room)) {
        current.seat = seat;
        return;
    }
    if (const char *const relay = Service_Address(Service::kVoiceRelay); *relay) {
        // PortVoice_Session takes the lock itself and would wait forever if it were still held
        // here.
        guard.unlock();
        return PortVoice_Session(kDuelVoice, relay, room.c_str(), digits.c_str(), seat, name);
    }
    // The key stays empty until the services answer and enter() fills in the room's generation.
    change({.kind = kDuelVoice,
            .seat = seat,
            .url = KlxSignal_Project(),
            .name = nameOr(name),
            .meeting = VoiceSession::kByKey,
            .duelRoom = room});
    if (Port_GetEnv("KLX_RENDER_TEST"))
        std::fprintf(stderr, "voice manual rendezvous: enabled=%d seat=%d\n", gVoice.wishes.options.isEnabled, seat);
}

void PortVoice_P2PSession(i32 kind, const char *room, const VoiceMember *members, i32 count)
{
    if (!room || count < 0 || count > kVoicePeers || (kind != kDuelVoice && kind != kTagVoice))
        return;
    // Parsed before the lock is taken, since the overlay needs the lock in every frame.
    const json parsed = online::parse(room);
    const auto guard = Voice_Lock();
    // Without members, the span is empty whatever the count says, and enter() falls back on the
    // list in the room.
    enter(kind, parsed, {members, members ? static_cast<std::size_t>(count) : 0});
}

void PortVoice_Leave(i32 kind, VoiceEnd end)
{
    const auto guard = Voice_Lock();
    const VoiceSession &current = gVoice.wishes.session;
    // A session in a room of the services ends with the room, any other with the match. An end of
    // the other sort is ignored, so a finished match doesn't silence a room that stays together.
    const VoiceEnd own = current.meeting == VoiceSession::kInRoom ? VoiceEnd::kOfRoom : VoiceEnd::kOfMatch;
    if (current.kind != kind || (end != VoiceEnd::kOfBoth && end != own))
        return;
    // The key has to be read before change() replaces the session that it belongs to.
    if (end != VoiceEnd::kOfRoom)
        KlxSignal_ReleaseRoom(current.key.c_str());
    // Kind, key and duelRoom become empty, which makes change() leave a duel by key. Seat and name
    // are kept.
    change({.seat = current.seat, .name = current.name});
    gVoice.wishes.isKeyHeld = gVoice.wishes.isButtonHeld = false;
}

void PortVoice_Rival(u32 peer)
{
    const auto guard = Voice_Lock();
    VoiceSession &current = gVoice.wishes.session;
    // Voice_GainOf silences everyone but the rival in a duel. This needs no new session, so the
    // change count stays.
    if (current.kind == kDuelVoice && current.meeting == VoiceSession::kInRoom)
        current.rival = peer;
}
