// The online services on this machine, with TLS: the worker service and both projects of the database service.
//
//     OnlineService service; // this process and those that it starts find it
//     service.answerWith("join", {{{"error", "ROOM_FULL"}}});
//     KlxSignal_Command(kSignalRooms, 1, "join", R"({"code":"ABC234"})");
//     ...
//     service.asked("join").at(0).arguments["code"]
//
// What it answers by itself stands in answers.cpp. People start it with program.cpp.
#pragma once

#include "tests/online/world.h"
#include "tests/platform/web_server.h"

#include <future>
#include <set>

struct OnlineQuestion {
    std::string name; // a command; for signing in the path, such as "/v5/auth/start"
    nlohmann::json arguments;
    std::string player;       // his id
    bool isLive;              // it came over a lasting connection
    std::string project = {}; // of the database service, "primary" or "secondary"; empty: the worker service
};

struct OnlineReply {
    static constexpr i32 kCut = 0; // the connection ends instead

    nlohmann::json body;
    i32 status = 200;                   // of a single request
    std::shared_future<void> when = {}; // that one is answered then
};

inline constexpr char kPolicyName[] = "policy.json"; // the route policy; there is none until a test gives one

class OnlineService {
public:
    OnlineService();
    OnlineService(const std::string &address, u16 port); // for others, too, who find it there

    std::string url() const { return server_.url(); }
    std::string certificate() const { return certificate_.file(); }
    const TestFolder &accounts() const { return accounts_; } // of the players who find it

    std::vector<OnlineQuestion> asked(const std::string &name = ""); // so far, in their order; empty: all

    // From now on, for a command, a path or the policy.
    void answerWith(const std::string &name, OnlineReply reply);
    void ignore(const std::string &name);
    void answerAsUsual(const std::string &name);

    void tellAll(const std::string &event, const nlohmann::json &body); // who has a live connection
    void sendAll(const nlohmann::json &message);                        // as it is
    void cutConnections();
    void refuseTokens(); // access tokens given so far

private:
    using Reply = std::optional<OnlineReply>; // nothing: silence

    OnlineService(const std::string &address, u16 port, bool isPublic);
    void serve(WebClient &client);
    void serveSocket(WebClient &client);
    void serveChannel(WebClient &client);
    Reply reply(const WebRequest &request, const std::string &path);
    Reply signIn(const OnlineQuestion &question);
    Reply answer(OnlinePlayer &player, const OnlineQuestion &question);
    OnlineReply session(const std::string &id, const std::string &project);
    OnlinePlayer *playerOf(const std::string &token);
    void connect(OnlinePlayer &player, WebClient &client, bool isChannel);
    void disconnect(const WebClient &client);

    std::recursive_mutex lock_;                 // guards what follows
    std::map<std::string, OnlineWorld> worlds_; // by the project
    std::vector<OnlineQuestion> questions_;
    std::map<std::string, Reply> replies_;
    std::map<std::string, OnlinePlayer *> accessTokens_;
    std::set<std::string> usedTokens_; // that have renewed a session
    std::map<OnlinePlayer *, WebClient *> connections_;

    const TestFolder accounts_;
    const TestCertificate certificate_;
    WebServer server_;
};
