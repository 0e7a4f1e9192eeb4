// Keeps the voice thread's room as its relay or the services say: who is in it, and how he is reached.
#pragma once

#include "core/timing.h"
#include "voice/links.h"

class VoiceMembership {
public:
    VoiceMembership(VoiceRoom &room, const VoiceWishes &wishes); // as they are in this pass

    void begin(); // a new session
    void end();
    void update(); // once a pass

private:
    using json = nlohmann::json;

    void tell(u32 peer, json signal);
    void take(const json &message);
    void takeHello(const json &hello);
    void meet(const json &other);

    void updateByRelay();
    void connect();
    void lose();
    void takeFrame(const WebSocketMessage &message);

    void updateByServices();
    void askForRoom();
    bool takeFromServices(const json &message);

    VoiceRoom &room_;
    VoiceLinks links_;
    const VoiceWishes &wishes_;
    VoiceSession session_; // as it began

    bool isRelayOpen_ = false;
    u64 connectAt_ = 0; // not before
    Repeat ping_;

    std::string hello_; // the last one that was made for the session
    Repeat request_, lease_;
};
