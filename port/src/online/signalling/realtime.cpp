// The channel through which the database service tells what happens in rooms.
#include "online/signalling/database.h"
#include "online/signalling/identity.h"
#include "online/signalling/requests.h"

namespace signalling {

namespace {

// Milliseconds: a sign of life each 20 seconds, 10 seconds for the answer to a join, and 30
// seconds of rest after one that failed.
constexpr u64 kHeartbeat = 20'000, kJoinLimit = 10'000, kPause = 30'000;

// Needs the user's id, so connect signs in before anything is sent.
std::string inbox()
{
    return "realtime:klx:inbox:" + identities[activeProject].userId;
}

void realtimeSend(RealtimeChannel &channel, const char *event, const json &payload, const std::string &topic)
{
    const std::string reference = std::to_string(++channel.reference);
    // The first message on a new socket is the join, and its number stays with all that follow:
    // after a count of 7 the join has ref and join_ref "8", and the next heartbeat ref "9" with
    // join_ref "8".
    if (channel.joinReference.empty())
        channel.joinReference = reference;
    const json message = {{"topic", topic},
                          {"event", event},
                          {"payload", payload},
                          {"ref", reference},
                          {"join_ref", channel.joinReference}};
    std::string text = online::compact(message);
    channel.socket->send(text, false);
    // The text may hold the access token.
    wipe(text);
}

// disconnect sets the status and the waiting time to 0, so both must be set after it. It leaves
// the count of failures alone.
void fail(RealtimeChannel &channel)
{
    disconnect(channel);
    state.status = -1;
    channel.connecting.fail();
}

// A fixed rest that counts no failure, for a join that got nowhere or a token that couldn't be
// renewed.
void pause(RealtimeChannel &channel)
{
    disconnect(channel);
    state.status = -1;
    channel.connecting.until = Clock_Ms() + kPause;
}

void connect(RealtimeChannel &channel)
{
    if (!authenticate()) {
        fail(channel);
        return;
    }
    const klxroute::Endpoint project = klxroute::endpoints(activeProject);
    const std::string url = std::string(project.base) + "/realtime/v1/websocket?apikey=" + project.key + "&vsn=1.0.0";
    channel.socket = std::make_unique<VoiceWs>(url, "", 0, "", true, wake);
    state.status = 0;
}

void join(RealtimeChannel &channel)
{
    const json config = {{"broadcast", {{"ack", false}, {"self", false}}},
                         {"presence", {{"enabled", false}}},
                         {"private", true},
                         {"postgres_changes", json::array()}};
    realtimeSend(channel, "phx_join", {{"config", config}, {"access_token", identities[activeProject].accessToken}},
                 inbox());
    channel.joinSentAt = Clock_Ms();
    channel.nextHeartbeat = channel.joinSentAt + kHeartbeat;
}

void takeJoinAnswer(Database &database, const json &payload)
{
    RealtimeChannel &channel = database.realtime;
    // After a refusal the socket stays open and unjoined, until realtimeStep finds the join limit
    // passed and calls pause.
    channel.isJoined = online::text(payload, "status") == "ok";
    channel.connecting = {};
    state.status = channel.isJoined ? 1 : -1;
    if (!channel.isJoined)
        return;
    emitEvent("klx.ready", json::object());
    findRooms(database); // what was said before doesn't come again
}

void takeBroadcast(Database &database, const json &payload)
{
    const auto body = payload.find("payload");
    if (body == payload.end() || !body->is_object())
        return;
    const std::string event = online::text(payload, "event");
    // The message doesn't say which consumer it is for, so the one who waits in a queue decides:
    // tag team if it does, otherwise rooms. With a room already held the event is only passed on.
    if (event == "klx.room" && heldGeneration().empty())
        noteRoom(database, database.queued[kSignalTagTeam] ? kSignalTagTeam : kSignalRooms, *body);
    emitEvent(event, *body);
}

void take(Database &database, const WebSocketMessage &received)
{
    RealtimeChannel &channel = database.realtime;
    if (received.isBinary) {
        state.status = -1;
        return;
    }
    if (channel.isJoined)
        state.status = 1; // also after an inbox was full
    const json message = online::parse(received.bytes);
    // For anything that is no object, find returns the end, so damaged messages stop here.
    const auto payload = message.find("payload");
    if (payload == message.end() || !payload->is_object())
        return;
    const std::string event = online::text(message, "event");
    // Replies to heartbeats have other references and are passed over.
    if (event == "phx_reply" && online::text(message, "ref") == channel.joinReference)
        takeJoinAnswer(database, *payload);
    else if (event == "broadcast" && channel.isJoined)
        takeBroadcast(database, *payload);
}

// The limit lets commands have their turn when the channel is busy. take must not disconnect,
// since the next round uses the socket again.
void read(Database &database)
{
    for (i32 i = 0; i < kMessagesInAPass; i++) {
        const std::optional<WebSocketMessage> message = database.realtime.socket->receive();
        if (!message)
            return;
        take(database, *message);
    }
}

void stayJoined(RealtimeChannel &channel)
{
    if (Clock_Ms() >= channel.nextHeartbeat) {
        realtimeSend(channel, "heartbeat", json::object(), "phoenix");
        channel.nextHeartbeat = Clock_Ms() + kHeartbeat;
    }
    // The new token goes over the same channel, so an expiry costs no new join and no events in
    // between.
    if (Clock_Ms() < identities[activeProject].expiresAt)
        return;
    if (authenticate())
        realtimeSend(channel, "access_token", {{"access_token", identities[activeProject].accessToken}}, inbox());
    else
        pause(channel);
}

} // namespace

// The count of failures and the last reference are kept, so the back-off goes on from where it was
// and numbers aren't used again.
void disconnect(RealtimeChannel &channel)
{
    channel.socket.reset();
    channel.isJoined = false;
    channel.joinReference.clear();
    channel.connecting.until = 0;
    state.status = 0;
}

void realtimeStep(Database &database, bool isNeeded)
{
    RealtimeChannel &channel = database.realtime;
    if (!isNeeded && channel.socket)
        disconnect(channel);
    if (!isNeeded)
        return;
    if (!channel.socket && Clock_Ms() >= channel.connecting.until)
        connect(channel);
    if (!channel.socket)
        return;
    // Read once, before the messages are taken: if the socket has ended, what it still holds is
    // handled first, and only then is it given up.
    const i32 socketState = channel.socket->state();
    if (socketState == WebSocket::kOpen && channel.joinReference.empty())
        join(channel);
    read(database); // also what came before the end
    if (socketState < 0) {
        fail(channel);
        checkRouteSoon(database);
        return;
    }
    // While it still connects there is no join to time, as joinSentAt is set by join.
    if (socketState != WebSocket::kOpen)
        return;
    if (channel.isJoined)
        stayJoined(channel);
    else if (Clock_Ms() > channel.joinSentAt + kJoinLimit)
        pause(channel);
}

} // namespace signalling
