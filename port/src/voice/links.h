// The direct connections between the own voice and the others'.
//
// Of two players, the one with the lower id makes the offer. In a room of the services, where signals come late or
// never, each offer has a revision, and whoever hears nothing asks for a new one.
#pragma once

#include "voice/state.h"

#include <nlohmann/json.hpp>

#include <functional>
#include <map>

class VoiceLinks {
public:
    using json = nlohmann::json;
    using Tell = std::function<void(u32 peer, json signal)>; // sends it to him, or drops it

    VoiceLinks(VoiceRoom &room, Tell tell) : room_(room), tell_(std::move(tell)) {}

    // For a new session, in which nobody has a link yet. What was agreed on with somebody lasts as long as the key.
    void begin(const VoiceSession &session);
    void setServers(std::vector<LinkServer> servers) { servers_ = std::move(servers); } // for links from now on

    void open(VoicePeer &peer);
    void free(VoicePeer &peer); // his place, too
    void freeAll();

    void listen(); // to what the links have to say
    void mend();   // those that don't come about, in a room of the services

    void takeSignal(u32 from, const json &signal); // as a relay passes it on
    void takeServicesSignal(const json &message);  // of the services, "klx.signal"

private:
    struct Agreement {
        u32 offered = 0, accepted = 0; // the last revisions
        std::vector<json> early;       // candidates of the next one
    };
    struct News {
        VoicePeer *peer;
        LinkEvent event;
        u64 milliseconds;
    };

    VoicePeer *find(u32 id);
    bool makesOffer(const VoicePeer &peer) const { return room_.self < peer.id; }
    void close(VoicePeer &peer);
    void reopen(VoicePeer &peer, u32 revision);
    void take(VoicePeer &peer, News &news);
    void tell(const VoicePeer &peer, json signal);
    void takeOffer(VoicePeer &peer, const json &signal);
    void takeCandidate(VoicePeer &peer, const json &signal);
    void apply(VoicePeer &peer, const std::string &kind, const json &signal);

    VoiceRoom &room_;
    const Tell tell_;
    bool hasRevisions_ = false;
    std::string key_;
    std::vector<LinkServer> servers_;
    std::map<u32, Agreement> agreements_; // by the peers' ids

    std::mutex lock_; // guards what follows
    std::vector<News> news_;
};
