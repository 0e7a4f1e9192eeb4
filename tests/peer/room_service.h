// Coordinates tag-team rooms for copies of the game on this machine. Tests start it, and the program tag_service by
// hand.
//
// Copies come through a WebSocket at webAddress() or straight to lineAddress(), as KLX_TAG_SERVER tells them. Both ways
// lead to the same rooms.
#pragma once

#include "tests/peer/direct_room.h"
#include "tests/platform/web_server.h"
#include "tests/voice/voice_relay.h"

#include <map>

class RoomService {
public:
    explicit RoomService(u16 webPort = 0, u16 linePort = 0); // 0: any
    ~RoomService();

    std::string webAddress() const { return web_.url(); }
    std::string lineAddress() const { return "127.0.0.1:" + std::to_string(lines_.port()); }

    std::vector<TtRoom> rooms(); // as they are now
    std::string firstCode();     // of the rooms; empty when there is none
    u32 frame();                 // that comes next in the first room's battle
    bool isDirect();             // whether a room's host runs its battle
    void giveUpLinks();          // in all rooms

    // How often the members of a room have reported the same state of their battle, and another one.
    struct Reports {
        u32 equal, different;
    };
    Reports reports();

    std::atomic<u32> battleRules = 0; // that hosts get besides their own

    // A frame goes out once it has everybody's input, and at once: battles run as fast as the copies can play them, and
    // on a busy machine nobody's input comes too late.
    std::atomic<bool> followsInputs = false;

    VoiceRelay &voices() { return voices_; } // also of duels, when KLX_VOICE_SERVER is webAddress()

private:
    using Send = std::function<void(const TagCommandRecord &)>;
    class Room;
    struct Member {
        u32 id;
        std::string code; // of his room; empty before he has one
        Send send;
    };

    void serveWeb(WebClient &client);
    void serveLinks(WebClient &client, const std::string &code);
    void serveLine(Line &line);
    Member enter(std::string code, Send send);
    void take(Member *member, const TagCommandRecord &record);
    void leave(const Member &member);
    void run();

    std::mutex lock_; // guards the rooms
    std::map<std::string, std::unique_ptr<Room>> rooms_;
    Reports reports_ = {};
    u32 lastMember_ = 0;
    std::atomic<bool> isEnding_ = false;
    std::thread clock_;
    VoiceRelay voices_;
    WebServer web_; // the threads of both use the rest
    LineServer lines_;
};
