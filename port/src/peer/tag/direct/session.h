// A member's part in the direct links of his room: a star around the host, who runs the battles for all of them.
//
// A service introduces the members to each other, says when the links take over, and carries all that they carry, too.
// So nothing is lost when a link breaks.
#pragma once

#include "core/timing.h"
#include "online/json.h"
#include "peer/tag/direct/hosted_battle.h"
#include "peer/tag/direct/mail.h"
#include "peer/tag/links.h"
#include "peer/tag/ping.h"
#include "platform/voice_ws.h"

#include <map>
#include <thread>

namespace direct {

using online::json;

struct Entry {
    std::string service; // its address
    std::string code;    // of the room
    std::string ticket;
    u32 member;

    bool operator==(const Entry &) const = default;
};

// It has a thread of its own until it is destroyed.
class Session {
public:
    Session(Entry entry, std::function<void()> wakeGame);
    ~Session();
    bool isFor(const Entry &entry) const { return entry == entry_; }

    Mail mail;

private:
    struct Peer {
        bool isDirect = false; // his link has carried something
        i32 ping = -1;         // over the link
    };
    struct Ping {
        u32 number;
        u64 milliseconds;
    };

    void run();
    void step();
    void reset();
    bool isHost() const { return host_ == entry_.member; }

    // The service.
    void connect();
    void readService();
    void tell(const char *type, json content = json::object());
    void tellSignal(const TagLinkNews &news);
    void sendOverService(const TagCommandRecord &record);
    void take(const json &message);
    void greet(const json &hello);
    void meet(const json &hello);
    void takeSignal(const json &message);
    void prepare(const json &message);
    void commit(const json &message);
    void resume(const json &message);
    void giveUpLinks();

    // The links.
    void readLinks();
    void open(u32 member);
    void sendToHost(const TagCommandRecord &record);
    void takeRecord(u32 sender, const TagCommandRecord &record, u64 milliseconds, bool isDirect);
    void takePing(u32 sender, TagCommandRecord record, bool isDirect);
    void takeEcho(const TagCommandRecord &record, u64 milliseconds, bool isDirect);
    void sendPing();
    bool isReady(u32 member, const Peer &peer) const;
    void tellReady();

    // The battle.
    void follow(const TagCommandRecord &snapshot);
    void sendInputs();
    void sendFrame(const TagCommandRecord &frame);
    void log();

    const Entry entry_;
    std::unique_ptr<VoiceWs> service_;
    Repeat connects_, signs_, pings_, readies_, logs_;
    TagLinks links_;

    u32 host_ = 0, epoch_ = 0;
    std::string generation_; // of the links; empty until the service has said hello
    TagLinkMark mark_ = {};
    std::vector<LinkServer> servers_;
    std::map<u32, Peer> peers_; // the host's are all members, a member's is the host

    std::array<Ping, 32> sentPings_ = {}; // by their number's remainder
    u32 lastPing_ = 0;
    TagPing ping_ = {};

    std::unique_ptr<HostedBattle> battle_; // prepared; a member's doesn't run
    std::string digest_;                   // of what was prepared
    bool isCommitted_ = false, hasRun_ = false;
    TagSentFrames inputs_;

    std::thread thread_; // uses all of it
};

} // namespace direct
