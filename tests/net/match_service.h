// A matchmaking service on this machine. Games find it by KLW_MATCH_URL.
#pragma once

#include "tests/platform/web_server.h"

#include <condition_variable>
#include <nlohmann/json.hpp>

class MatchService {
public:
    MatchService();

    std::string url() const { return server_.url(); }

    // What it knows of relays: host:port, or "" for none.
    void setRelay(const std::string &place);

    // Answers an operation with this text from now on; "" as it should.
    void answerWith(const std::string &operation, const std::string &text);

    std::vector<nlohmann::json> asked(const std::string &operation); // the questions so far
    std::size_t rooms();

private:
    struct Player {
        std::string name;
        nlohmann::json addresses;
    };
    struct Room {
        std::string queue, who; // of a quick search
        bool isLobby = false;
        Player host;
        std::optional<Player> guest;
        nlohmann::json watchers = nlohmann::json::array();
    };

    void serve(WebClient &client);
    nlohmann::json answer(const std::string &operation, const nlohmann::json &question);
    nlohmann::json open(const nlohmann::json &question);
    nlohmann::json quick(const nlohmann::json &question);
    nlohmann::json enter(const std::string &code, const nlohmann::json &question, bool watches);
    nlohmann::json poll(Room &room, const nlohmann::json &question) const;
    nlohmann::json relay() const;

    std::condition_variable hasOpened_;
    std::mutex lock_; // guards what follows
    std::map<std::string, Room> rooms_;
    std::map<std::string, std::string> texts_;
    std::map<std::string, std::vector<nlohmann::json>> asked_;
    std::string relay_;
    i32 opened_ = 0;

    WebServer server_;
};
