// Passes voices on between copies of the game, as the service for players does. Whoever has a web server hands it the
// connections that are for it.
#pragma once

#include "tests/platform/web_server.h"

class VoiceRelay {
public:
    static bool isFor(const WebClient &client);
    void serve(WebClient &client);

    // Only who brings it is let into the room. Without having been asked for, it is what the first one brings.
    std::string keyOf(const std::string &room); // "tag/CODE"

    void loseEvery(u32 count) { lost_ = count; } // of this many frames one; 0: none
    void cut();                                  // all connections
    u32 passed() const { return passed_; }       // frames

private:
    struct Guest {
        WebClient *client;
        i32 seat; // he is called by the next number
        std::string name;
    };
    struct Room {
        std::string key;
        std::vector<Guest> guests;
    };

    void greetAll(Room &room);
    void take(Room &room, i32 seat, const WebClient::Message &message);

    std::atomic<u32> lost_ = 0, passed_ = 0;
    u32 frames_ = 0;
    std::mutex lock_; // guards the rooms
    std::map<std::string, Room> rooms_;
};
