/*
 * Plays the worker service and both projects of the database service on one port, and keeps a
 * record of what it was asked. A plain request goes from serve to reply, which either signs a
 * player in or finds him by his token and lets answer look for a reply; a socket stays in its own
 * loop and is entered in connections_ once its player is known. What a test has set in replies_
 * goes before the usual answers. The server calls in from outside the test's own flow, so the
 * shared maps are used under lock_, which is let go before any wait for a client.
 */
#include "tests/online/online_service.h"

#include <algorithm>
#include <cstdlib>
#include <random>

using nlohmann::json;

namespace {

// Gives an id in the form of a random UUID, version 4: groups of 8, 4, 4, 4 and 12 digits. With
// four dashes that is 36 characters, and one more for the terminator. The last group is made of
// two numbers, as one gives only 8 digits.
std::string newId()
{
    std::random_device random;
    char id[37];
    std::snprintf(id, sizeof(id), "%08x-%04x-4%03x-8%03x-%08x%04x", random(), random() & 0xFFFF, random() & 0xFFF,
                  random() & 0xFFF, random(), random() & 0xFFFF);
    return id;
}

std::string bearerOf(const WebRequest &request)
{
    constexpr std::string_view kBearer = "Bearer ";
    const auto header = request.headers.find("authorization");
    return header == request.headers.end() ? "" : header->second.substr(kBearer.size());
}

u16 sPort;

// The key that comes with each request to a project of the database service names it.
std::string projectOf(const WebRequest &request)
{
    // A socket's handshake may come without the header, so then the whole path is searched, with
    // its query. A request that names neither project belongs to the worker service and gives an
    // empty name.
    const auto header = request.headers.find("apikey");
    const std::string key = header == request.headers.end() ? request.path : header->second;
    for (const char *const project : {"primary", "secondary"}) {
        if (key.find(project) != key.npos)
            return project;
    }
    return "";
}

const OnlineReply kSignInFirst = {{{"error", "AUTH_REQUIRED"}}, 401};

// Each way to ask names the command and its arguments in its own words.
OnlineQuestion questionOf(const std::string &path, const json &body)
{
    if (path == "/v5/api")
        return {body.at("op"), body.at("args"), "", false};
    if (path.ends_with("/klx_turn_credentials"))
        return {"turn_credentials", {{"generation", body.at("p_generation")}}, "", false};
    // The ranked function has short commands of its own; the prefix keeps them apart, so "status"
    // there is recorded and answered as "ranked_status".
    const std::string prefix = path.ends_with("/klx_ranked_api") ? "ranked_" : "";
    return {prefix + body.at("p_op").get<std::string>(), body.at("p_args"), "", false};
}

} // namespace

// The program keeps the address that it read first, so the next service of the same process takes over its port.
OnlineService::OnlineService() : OnlineService("127.0.0.1", sPort, false)
{
    sPort = server_.port();
}

OnlineService::OnlineService(const std::string &address, u16 port) : OnlineService(address, port, true) {}

OnlineService::OnlineService(const std::string &address, u16 port, bool isPublic)
    : certificate_(address), server_([this](WebClient &client) { serve(client); }, &certificate_, port, isPublic)
{
    certificate_.trust();
    setenv("KLX_SIGNAL_SESSION_DIR", (accounts_ / "network").c_str(), 1);
    // All the addresses share one port, so a request is told apart by its path and key, not by
    // where it arrived. The variables reach this process and those it starts afterwards.
    const std::string place = ":" + std::to_string(server_.port());
    setenv("KLW_ONLINE_WORKER", ("https://127.0.0.1" + place).c_str(), 1);
    setenv("KLW_ONLINE_PRIMARY", ("https://localhost" + place).c_str(), 1);
    setenv("KLW_ONLINE_SECONDARY", ("https://127.0.0.1" + place).c_str(), 1);
    setenv("KLW_UPDATE_FILES", ("https://127.0.0.1" + place).c_str(), 1);
    worlds_["secondary"].codes = "0BC"; // the game knows by the first letter where a room is
}

std::vector<OnlineQuestion> OnlineService::asked(const std::string &name)
{
    // The caller gets a copy, so he can go through it while further questions come in.
    const std::lock_guard guard(lock_);
    std::vector<OnlineQuestion> found = questions_;
    std::erase_if(found, [&](const OnlineQuestion &question) { return !name.empty() && question.name != name; });
    return found;
}

void OnlineService::answerWith(const std::string &name, OnlineReply reply)
{
    const std::lock_guard guard(lock_);
    // An entry has three states: a reply is sent, an empty optional means silence, and no entry at
    // all means the usual answer. The question is recorded in each case.
    replies_[name] = std::move(reply);
}

void OnlineService::ignore(const std::string &name)
{
    const std::lock_guard guard(lock_);
    replies_[name] = std::nullopt;
}

void OnlineService::answerAsUsual(const std::string &name)
{
    const std::lock_guard guard(lock_);
    replies_.erase(name);
}

void OnlineService::tellAll(const std::string &event, const json &body)
{
    // The lock keeps a connection from being removed while it is written to, as disconnect needs
    // it too. Each player's tell wraps the event as his kind of connection expects.
    const std::lock_guard guard(lock_);
    for (const auto &[player, client] : connections_)
        player->tell(event, body);
}

void OnlineService::sendAll(const json &message)
{
    const std::lock_guard guard(lock_);
    for (const auto &[player, client] : connections_)
        client->send(message.dump());
}

void OnlineService::cutConnections()
{
    const std::lock_guard guard(lock_);
    // The entries stay here; the loop that serves a client takes out its own by disconnect when it
    // ends.
    for (const auto &[player, client] : connections_)
        client->end();
}

void OnlineService::refuseTokens()
{
    const std::lock_guard guard(lock_);
    // Requests with these tokens now get 401. The players and their refresh tokens remain, so a
    // client can renew its session and go on as the same player.
    accessTokens_.clear();
}

void OnlineService::serve(WebClient &client)
{
    // Only the route is compared without the query; projectOf still gets the full path, where the
    // key may stand.
    const std::string path = client.request().path.substr(0, client.request().path.find('?'));
    if (path == "/v5/socket" || path == "/realtime/v1/websocket") {
        if (client.acceptSocket())
            path == "/v5/socket" ? serveSocket(client) : serveChannel(client);
        disconnect(client);
        return;
    }
    const Reply found = reply(client.request(), path);
    // The wait comes after reply has released the lock, so other requests are answered meanwhile.
    // A future that nobody set isn't valid and mustn't be waited for.
    if (found && found->when.valid())
        found->when.wait();
    if (!found)
        client.read(); // until he gives up
    else if (found->status != OnlineReply::kCut)
        client.answer(found->status, found->body.dump());
}

OnlineService::Reply OnlineService::reply(const WebRequest &request, const std::string &path)
{
    const std::lock_guard guard(lock_);
    // This comes before the body is parsed and the token is looked up: a policy is fetched without
    // either, and parsing an empty body would throw.
    if (path.ends_with(kPolicyName)) {
        questions_.push_back({kPolicyName, json::object(), "", false});
        const auto policy = replies_.find(kPolicyName);
        return policy == replies_.end() ? OnlineReply{json::object(), 404} : policy->second;
    }
    const json body = json::parse(request.body);
    const std::string project = projectOf(request);
    if (path.starts_with("/v5/auth/") || path.starts_with("/auth/v1/"))
        return signIn({path, body, "", false, project});
    OnlineQuestion question = questionOf(path, body);
    question.project = project;
    OnlinePlayer *const player = playerOf(bearerOf(request));
    return player ? answer(*player, question) : kSignInFirst;
}

OnlineService::Reply OnlineService::signIn(const OnlineQuestion &question)
{
    questions_.push_back(question);
    const auto &[path, body, id, isLive, project] = question;
    // A reply set for the path goes before any look at the tokens, so a test can refuse even a
    // good sign-in.
    if (const auto other = replies_.find(path); other != replies_.end())
        return other->second;
    if (path == "/v5/auth/exchange") {
        // The token may be from another project's world. The session is made for the same id in
        // the project that asks, so the player keeps his id across services.
        const OnlinePlayer *const player = playerOf(body.at("access_token"));
        return player ? session(player->id, project) : kSignInFirst;
    }
    if (!body.contains("refresh_token"))
        return session(newId(), project);
    // Whoever comes from an earlier run of this service keeps his account.
    const std::string token = body.at("refresh_token");
    // A refresh token works once; insert tells whether it is new. From "r77-1b2c-3d4e" the id is
    // all that follows the first dash, "1b2c-3d4e", so ids may have dashes themselves. Tokens that
    // this service didn't give out are accepted too.
    if (usedTokens_.insert(token).second)
        return session(token.substr(token.find('-') + 1), project);
    return OnlineReply{{{"error", "AUTH_REQUIRED"}, {"error_code", "refresh_token_already_used"}}, 401};
}

OnlineReply OnlineService::session(const std::string &id, const std::string &project)
{
    const std::string number = std::to_string(std::random_device()());
    // Finds the player or makes him. The token table keeps a pointer to him, so players must stay
    // where they are when others are added. Earlier access tokens go on working beside the new
    // one.
    OnlinePlayer &player = worlds_[project].players[id];
    player.id = id;
    accessTokens_["a" + number] = &player;
    return {{{"access_token", "a" + number},
             {"refresh_token", "r" + number + "-" + id},
             {"expires_in", 3600},
             {"user", {{"id", id}}}}};
}

OnlinePlayer *OnlineService::playerOf(const std::string &token)
{
    const auto player = accessTokens_.find(token);
    return player == accessTokens_.end() ? nullptr : player->second;
}

OnlineService::Reply OnlineService::answer(OnlinePlayer &player, const OnlineQuestion &question)
{
    // Recorded before a reply is chosen, so asked shows commands that were ignored or refused,
    // too. A command that neither a test nor the usual answers know gets 400.
    questions_.push_back(question);
    questions_.back().player = player.id;
    if (const auto other = replies_.find(question.name); other != replies_.end())
        return other->second;
    const auto usual = kOnlineAnswers.find(question.name);
    if (usual == kOnlineAnswers.end())
        return OnlineReply{{{"error", "BAD_REQUEST"}}, 400};
    return OnlineReply{usual->second(worlds_[question.project], player, question.arguments)};
}

void OnlineService::connect(OnlinePlayer &player, WebClient &client, bool isChannel)
{
    // A player has one live connection, the newest. The function holds a reference to the client,
    // so it may be kept only until disconnect clears it.
    connections_[&player] = &client;
    player.tell = [&client, isChannel](const std::string &event, const json &body) {
        const json message = isChannel
                                 ? json{{"event", "broadcast"}, {"payload", {{"event", event}, {"payload", body}}}}
                                 : json{{"event", event}, {"body", body}};
        client.send(message.dump());
    };
}

void OnlineService::disconnect(const WebClient &client)
{
    const std::lock_guard guard(lock_);
    // Looks for the client, not the player: when a newer connection has taken the player's place,
    // the end of the old one finds nothing and leaves the new one alone.
    const auto connection = std::ranges::find(connections_, &client, &decltype(connections_)::value_type::second);
    if (connection == connections_.end())
        return;
    connection->first->tell = nullptr;
    connections_.erase(connection);
}

// The worker service's connection, which carries commands, too.
void OnlineService::serveSocket(WebClient &client)
{
    OnlinePlayer *player = nullptr;
    // The lock is taken anew for each message and not held while waiting for one, or a quiet
    // socket would stop the whole service.
    while (const std::optional<WebClient::Message> message = client.receive()) {
        if (message->bytes == "ping") {
            client.send("pong");
            continue;
        }
        const std::lock_guard guard(lock_);
        const json question = json::parse(message->bytes);
        const std::string name = question.at("op");
        if (name == "authenticate") {
            questions_.push_back({name, json::object(), "", true});
            player = playerOf(question.at("access_token"));
            if (!player)
                return;
            // Whatever is set for "authenticate", even a reply with a body, means silence here: no
            // klx.ready, and no entry among the connections.
            if (replies_.contains(name))
                continue;
            connect(*player, client, false);
            player->tell("klx.ready", json::object());
            continue;
        }
        if (!player)
            return;
        // The consumer and serial go back as they came, so that the client can match the reply to
        // its question. Only the body is sent; status and when are for single requests. If the
        // command is to be ignored, nothing is sent.
        if (const Reply found = answer(*player, {name, question.at("args"), "", true})) {
            const json reply = {{"event", "reply"},
                                {"consumer", question.at("consumer")},
                                {"serial", question.at("serial")},
                                {"body", found->body}};
            client.send(reply.dump());
        }
    }
}

// The database service's, which only tells.
void OnlineService::serveChannel(WebClient &client)
{
    const std::string project = projectOf(client.request());
    while (const std::optional<WebClient::Message> message = client.receive()) {
        const std::lock_guard guard(lock_);
        const json question = json::parse(message->bytes), payload = question.at("payload");
        const std::string name = question.at("event");
        questions_.push_back({name, payload, "", true, project});
        if (name == "access_token")
            continue;
        OnlinePlayer *const player = playerOf(payload.value("access_token", ""));
        // A player may listen only to the inbox that bears his own id. A heartbeat needs no token
        // and is still answered with "ok".
        const bool mayJoin = player && question.at("topic") == "realtime:klx:inbox:" + player->id;
        json result = {{"status", mayJoin || name == "heartbeat" ? "ok" : "error"}};
        if (const auto other = replies_.find(name); other != replies_.end()) {
            if (!other->second)
                continue;
            result = other->second->body;
        }
        const json reply = {{"event", "phx_reply"}, {"ref", question.at("ref")}, {"payload", result}};
        // The reply goes out before the player is connected, and both happen under one lock, so no
        // broadcast can overtake the answer to his joining.
        client.send(reply.dump());
        if (mayJoin)
            connect(*player, client, true);
    }
}
