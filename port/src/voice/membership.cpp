/*
 * Brings the player into a voice room and keeps track of who else is in it, either through a
 * relay's web socket or through messages of the services. begin() takes over the wished session,
 * and update() then does one pass: it connects or asks for a room, takes a limited number of
 * messages, and lets the links report. A hello by either way leads to takeHello(), which fills the
 * peers' places and opens their links. The shared state in gVoice is changed under Voice_Lock().
 */
#include "voice/membership.h"

#include "core/environment.h"
#include "online/json.h"
#include "online/signalling/client.h"
#include "peer/ice_servers.h"
#include "text/cut.h"
#include "voice/frame.h"
#include "voice/session.h"
#include "voice/sound.h"

#include <algorithm>
#include <cstdio>
#include <utility>

using online::compact;
using online::number;
using online::text;

namespace {

constexpr i32 kMostMessages = 64; // of a pass: whoever sends without end mustn't silence the others

std::vector<LinkServer> serversWith(const nlohmann::json &told)
{
    return Ice_Servers({Service::kStunFirst, Service::kStunSecond}, told);
}

} // namespace

VoiceMembership::VoiceMembership(VoiceRoom &room, const VoiceWishes &wishes)
    : room_(room), links_(room, [this](u32 peer, json signal) { tell(peer, std::move(signal)); }), wishes_(wishes)
{
    links_.setServers(serversWith({}));
}

void VoiceMembership::begin()
{
    // A copy, so that messages are judged by the session that was begun, even when the wishes have
    // moved on.
    session_ = wishes_.session;
    KlxSignal_Listen(kSignalVoice, session_.isSignalled() && wishes_.options.isEnabled);
    if (session_.isSignalled())
        Voice_SetStatus("Connecting voice...");
    room_.relay = nullptr;
    // 0 means that no hello has been accepted yet; askForRoom() goes by it. With connectAt_ at 0
    // the first connection needn't wait, and with hello_ empty the session's hello is taken even
    // if it is the same as before.
    room_.self = 0;
    links_.begin(session_);
    connectAt_ = 0;
    hello_.clear();
    request_ = lease_ = {};
}

void VoiceMembership::end()
{
    links_.freeAll();
    room_.relay = nullptr;
}

void VoiceMembership::update()
{
    if (session_.isSignalled())
        updateByServices();
    else
        updateByRelay();
    links_.listen();
}

void VoiceMembership::tell(u32 peer, json signal)
{
    // Through a relay the signal travels whole, with its type inside. Without a relay it is
    // dropped.
    if (!session_.isSignalled()) {
        if (room_.relay)
            room_.relay->send(compact({{"type", "signal"}, {"to", peer}, {"signal", signal}}), false);
        return;
    }
    // The services want the type beside the body, as "kind", where takeServicesSignal() looks for
    // it. It must be read before it is erased.
    const std::string kind = text(signal, "type");
    signal.erase("type");
    VoiceSession_Ask("signal", {{"generation", session_.key},
                                {"to", peer},
                                {"channel", "voice"},
                                {"kind", kind},
                                {"body", std::move(signal)}});
}

void VoiceMembership::take(const json &message)
{
    const std::string type = text(message, "type");
    if (type == "hello")
        takeHello(message);
    else if (type == "signal" && message.contains("signal"))
        links_.takeSignal(number(message, "from"), message["signal"]);
}

void VoiceMembership::takeHello(const json &hello)
{
    // Comes before the peers, since new servers only serve links that are opened afterwards.
    if (const auto servers = hello.find("iceServers"); servers != hello.end() && servers->is_array()) {
        const std::vector<LinkServer> all = serversWith(*servers);
        if (Port_GetEnv("KLX_RENDER_TEST"))
            std::fprintf(stderr, "klx voice ICE: TURN servers=%td\n",
                         std::ranges::count_if(all, [](const LinkServer &server) { return !server.user.empty(); }));
        links_.setServers(all);
    }
    const u32 self = number(hello, "self");
    const auto peers = hello.find("peers");
    if (!self || peers == hello.end() || !peers->is_array() || peers->size() >= kVoicePeers)
        return;
    // Must be set before meet(): links_.open() compares it with the peer's id to decide who
    // offers.
    room_.self = self;
    // Those who have left go first, so that their places are free for the new ones.
    for (VoicePeer &peer : room_.peers) {
        const auto isHe = [&](const json &other) { return number(other, "id") == peer.id; };
        if (peer.id && std::ranges::none_of(*peers, isHe))
            links_.free(peer);
    }
    for (const json &other : *peers)
        meet(other);

    // Locked only now, when the work with the links is done.
    const auto guard = Voice_Lock();
    gVoice.state.isConnected = gVoice.state.isAuthorized = 1;
    gVoice.state.isHost = online::jsonFlag(hello, "host");
    gVoice.state.allowsRoom = online::jsonFlag(hello, "allowRoom");
    const u32 seat = number(hello, "seat");
    // If the wishes have changed since this pass got its own, the seat belongs to an older wish
    // and must not overwrite the new one.
    if (hello.contains("seat") && seat < kVoicePeers && gVoice.wishes.changes == wishes_.changes)
        gVoice.wishes.session.seat = static_cast<i32>(seat);
    if (Port_GetEnv("KLX_RENDER_TEST"))
        std::fputs("klx voice: room authorized\n", stderr);
}

void VoiceMembership::meet(const json &other)
{
    constexpr std::size_t kLongestName = 63;

    const u32 id = number(other, "id"), seat = number(other, "seat");
    // Seat 0 is a seat like the others, so whether there is one at all is asked separately.
    if (!id || id == room_.self || !other.contains("seat") || seat >= kVoicePeers)
        return;
    auto peer = std::ranges::find(room_.peers, id, &VoicePeer::id);
    const bool isNew = peer == room_.peers.end();
    // An id of 0 marks a free place. When there is none, the newcomer is left out.
    if (isNew)
        peer = std::ranges::find(room_.peers, 0u, &VoicePeer::id);
    if (peer == room_.peers.end())
        return;
    peer->id = id;
    peer->seat = static_cast<i32>(seat);
    peer->team = static_cast<i32>(number(other, "team"));
    peer->name = Text_Fit(text(other, "name"), kLongestName);
    // For somebody known, a repeated hello only renews seat, team and name; his link and whether
    // he is muted stay.
    if (!isNew)
        return;
    peer->isMuted = std::ranges::count(wishes_.muted, id) != 0;
    links_.open(*peer);
}

void VoiceMembership::updateByRelay()
{
    constexpr u64 kPingPause = 2'000;

    if (!room_.relay)
        return connect();
    const i32 state = room_.relay->state();
    if (state == WebSocket::kFailed)
        return lose();
    if (state != WebSocket::kOpen)
        return;
    // The new connection tells who the others are now. Until it is open, their voices go on without it.
    if (!std::exchange(isRelayOpen_, true)) {
        // Done once for each connection and before its first message, because the hello among the
        // messages fills the places again.
        links_.freeAll();
        room_.self = 0;
        ping_ = {};
    }
    std::optional<WebSocketMessage> message;
    // The count is checked first, so that no message is taken out and then lost when the limit is
    // reached.
    for (i32 i = 0; i < kMostMessages && (message = room_.relay->receive()); i++) {
        if (message->isBinary)
            takeFrame(*message);
        else
            take(online::parse(message->bytes));
    }
    if (ping_.isDue(kPingPause))
        room_.relay->send(R"({"type":"ping"})", false);
}

void VoiceMembership::connect()
{
    // Passes at once after begin(), and 2 seconds after a loss.
    if (Clock_Ms() < connectAt_)
        return;
    Voice_SetStatus("Connecting voice...");
    const VoiceSession &session = wishes_.session;
    room_.relay = std::make_unique<VoiceWs>(session.url, session.key, session.seat, session.name);
    isRelayOpen_ = false;
}

void VoiceMembership::lose()
{
    constexpr u64 kPause = 2'000;

    Voice_SetStatus("Voice reconnecting; gameplay continues.");
    // Only the relay goes. The peers and their direct links stay, and the next pass finds no relay
    // and calls connect().
    room_.relay = nullptr;
    connectAt_ = Clock_Ms() + kPause;
    const auto guard = Voice_Lock();
    gVoice.state.isConnected = 0;
}

void VoiceMembership::takeFrame(const WebSocketMessage &message)
{
    constexpr u64 kOldest = 159;

    const std::optional<VoiceFrame> frame = VoiceFrame_FromRelay(message.bytes);
    // A speaker of 0 has to be refused here, since the search below would find a free place for
    // it.
    if (!frame || !frame->self || Clock_Ms() - message.milliseconds > kOldest)
        return;
    const auto peer = std::ranges::find(room_.peers, frame->self, &VoicePeer::id);
    if (peer != room_.peers.end())
        receiveAudio(*peer, frame->number, frame->packet, message.milliseconds, false);
}

void VoiceMembership::updateByServices()
{
    const VoiceSession &session = wishes_.session;
    // The hello comes with the session and is read in every pass, so it is taken only when its
    // text differs from the last one.
    if (session.hello != hello_) {
        hello_ = session.hello;
        take(online::parse(hello_));
    }
    if (session.meeting == VoiceSession::kByKey)
        askForRoom();
    std::optional<json> message;
    for (i32 i = 0; i < kMostMessages && (message = online::nextMessage(kSignalVoice)); i++) {
        // What still waits is left for the session that has just been entered, and mend() is
        // skipped, as it would work on the old links.
        if (!takeFromServices(*message))
            return;
    }
    links_.mend();
}

// Until there is one. Later its first member says that it is still in use.
void VoiceMembership::askForRoom()
{
    constexpr u64 kPause = 5'000, kLease = 60'000;

    const VoiceSession &session = wishes_.session;
    // Asks every 5 seconds until a hello has given the player a number.
    if (!room_.self && request_.isDue(kPause))
        VoiceSession_Ask("voice", {{"token", session.duelRoom}, {"seat", session.seat}, {"name", session.name}});
    if (room_.self == 1 && lease_.isDue(kLease))
        VoiceSession_Ask("lease", json::object());
}

// False when it has changed the session, to which the next messages belong.
bool VoiceMembership::takeFromServices(const json &message)
{
    const auto body = message.find("body");
    if (body == message.end() || !body->is_object())
        return true;
    // The answer to askForRoom() names the members. It counts only when it is for the wire that is
    // spoken here.
    if (session_.meeting == VoiceSession::kByKey && body->contains("members") &&
        text(*body, "wire") == kVoiceDirectWire) {
        VoiceSession_Enter(*body, wishes_.changes);
        return false;
    }
    // The generation is the session's key, as tell() sends it. Signals from an earlier room may
    // still arrive and are passed over.
    if (text(message, "event") == "klx.signal" && text(*body, "channel") == "voice" &&
        text(*body, "generation") == session_.key)
        links_.takeServicesSignal(*body);
    return true;
}
