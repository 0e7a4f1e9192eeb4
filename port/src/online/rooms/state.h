// The room in which two players meet, and what the online service is told of their match. One session at a time.
//
// Whoever calls anything here holds `lock`, and never `rankedLock` with it. The clients of voice chat and of the
// service have locks of their own, which are taken after these.
#pragma once

#include "core/timing.h"
#include "online/discovery.h"
#include "online/json.h"

#include <atomic>
#include <deque>
#include <map>
#include <mutex>
#include <optional>

namespace online {

// How this player gets into his room.
struct Admission {
    u32 serial = 0; // of the request whose answer is awaited; 0 none
    u64 retry = 0;  // 0 none
    u32 delays = 0;
    std::string command;
    json payload;
};

struct Refresh {
    u32 serial = 0;
    bool isWanted = false;
    u64 next = 0;
};

// Another member. Each is told this player's addresses, and tells his.
struct Peer {
    json addresses = {};
    bool isTold = false;
    u32 serial = 0; // of what he is being told; 0 nothing
    u64 retry = 0;
};

struct RelayStep {
    enum State : i32 { kNotAsked, kAsked, kReady, kTaken, kFinished };

    State state = kNotAsked;
    u32 serial = 0;
    Stopwatch asked = {};
    RelayCredentials credentials = {};
    std::string address = {}; // that it gave to this computer; empty: none
};

// What `Port_RankedResult` tells, and how the service learns of it.
struct RankedReport {
    bool watchRegistered = false;
    bool reportAccepted = false;
    u32 outcomeFrame = 0;
    u32 outcomeBits = 0;
    u32 reportSerial = 0;
    u64 nextReport = 0;
    json report;
    i32 resultState = 0; // RankedResult
    i32 resultRating = 0, resultDelta = 0;
};

struct RockSight {
    u32 rockEvent = 0;
    u32 rockEventFrame = 0;
    bool rockRecorded = false;
    bool battleOver = false; // later descriptions of the room bring no new rocks
};

struct DiscoveryState {
    u32 session = 0; // the caller's number
    bool isActive = false;
    bool isWaiting = false; // in a queue, and in no room yet
    bool isRanked = false;
    bool isQuick = false; // came by an unranked queue, whose matches may have rocks
    bool hasMet = false;  // the rival has answered, and their match begins
    Stopwatch age, sinceLease, sinceRoom;
    DiscoveryStatus status = {};

    std::string wire, content; // who can play together
    json request = {};         // the room that is wanted
    json room = {};            // as the service has last described it; null until then
    json own = {};             // this computer's addresses

    Admission admission = {};
    Refresh refresh = {};
    std::map<u32, Peer> peers = {}; // by their numbers in the room
    std::deque<json> signals = {};  // came before their sender, or before the room
    RelayStep relay = {};

    json duelRoster = {}; // both sides' fighters and names, for reports
    RankedReport report = {};
    RockSight rocks = {};
};

inline constexpr std::size_t kMostInDuel = 8, kMostInLobby = 34; // watchers among them

extern std::mutex lock;
extern DiscoveryState &state;

extern std::mutex rankedLock; // guards what is asked of the player's profile, the leaderboard and the list of rooms

// Anybody reads these without a lock.
extern std::atomic<bool> rankedActive;
extern std::atomic<u32> rankedRockSeed;        // 0: no rocks
extern std::atomic<bool> rankedRocksAvailable; // the service takes their proofs

extern bool rankedNext; // the next quick search is ranked

bool isCurrent(u32 session); // and active

extern u32 serial;                                                  // of the last request of this client
bool rpc(const char *command, const json &payload, u32 serial = 0); // 0: the next one. False when it wasn't taken
void pump();                                                        // works off what the service has sent
void metadata(const json &room);                                    // the service describes the room
void error(const std::string &code);                                // the search has failed, and the player is told why

// By which the service knows who can play together.
std::string wireName(i32 version);
std::string contentName(u64 identity);

// What ranked play does.
void takeReportReply(const json &body); // the answer to `reportSerial`
void finishRoomWatch();                 // the room is left

// Reports of matches to the service. The body names its match.
bool validCharacters(const json &value);
void queueCharacters(const json &body);
void finishCharacters(const std::string &match, i32 result);

} // namespace online
