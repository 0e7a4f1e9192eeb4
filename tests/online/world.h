// What the stand-in for the online services knows: players, who waits for whom, and rooms.
//
// A command's answer is a row of kOnlineAnswers in answers.cpp; what it has to remember goes into the records here.
#pragma once

#include "platform/types.h"

#include <array>
#include <functional>
#include <list>
#include <map>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <vector>

struct OnlineRoom;

struct OnlinePlayer {
    std::string id;
    std::string nickname; // reserved
    std::string name;     // under which he last played
    bool isHere = false;  // as he last said himself
    i32 rating = 1000, wins = 0, losses = 0, stars = 0;
    OnlineRoom *room = nullptr;
    std::optional<nlohmann::json> search; // what he asked the queue for

    // The player's live connection; none: he hears nothing.
    std::function<void(const std::string &event, const nlohmann::json &body)> tell;
};

struct OnlineMember {
    OnlinePlayer *player;
    u32 peer;
    std::string role, name;
    nlohmann::json addresses = {}; // where the others reach him, once he has told somebody
};

struct OnlineRoom {
    std::string code, generation;
    nlohmann::json request; // what it was opened with
    std::vector<OnlineMember> members;
    u32 nextPeer = 1;

    nlohmann::json shownTo(const OnlinePlayer &player) const;
};

// Between two who met in a queue.
struct OnlineMatch {
    std::array<OnlinePlayer *, 2> players;
    bool isSettled = false, isRockFound = false;
    std::array<i32, 2> change = {}; // of their ratings
};

struct OnlineWorld {
    std::map<std::string, OnlinePlayer> players; // by their ids
    std::list<OnlineRoom> rooms;
    std::map<std::string, OnlineMatch> matches; // by the generations of their rooms
    i32 opened = 0;
    std::string codes = "ABC"; // how those of its rooms begin

    OnlineRoom &open(const nlohmann::json &request);
    void enter(OnlineRoom &room, OnlinePlayer &player, const nlohmann::json &request); // tells the others
    void leave(OnlinePlayer &player);                                                  // room and queue
};

using OnlineAnswer = nlohmann::json (*)(OnlineWorld &world, OnlinePlayer &player, const nlohmann::json &arguments);
extern const std::map<std::string, OnlineAnswer> kOnlineAnswers;
