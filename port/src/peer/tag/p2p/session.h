// The way into a room without a server: the online service brings its members together.
//
// It lives as long as the thread of the room.
#pragma once

#include "peer/tag/p2p/room.h"

namespace p2p {

class Session {
public:
    explicit Session(Mailbox &mailbox) : mailbox_(mailbox) {}
    ~Session(); // says farewell
    Session(const Session &) = delete;

    void pass(); // some hundred times a second

private:
    void hearGame(const TagCommandRecord &record);
    void open(const TagCommandRecord &first);
    void enqueue();

    void hearService();
    void hearEvent(const std::string &event, const json &message, const json &body);
    void hearReply(u32 serial, const json &body);
    void refuse(const std::string &code);
    void describe(const json &room);
    void enter(const json &room);
    void wait();

    Mailbox &mailbox_;
    Signals signals_;
    std::unique_ptr<Room> room_; // none until the service has let the player in

    std::optional<TagCommandRecord> opening_; // the game's first command: a room to open, or one to join
    bool isQuick_ = false;                    // any players will do
    bool isWaiting_ = false;                  // for them
    json request_;
    u32 serial_ = 0, refreshSerial_ = 0;
    Stopwatch asked_;
};

} // namespace p2p
