// A room whose members can play without its coordinator. He introduces them to each other, passes on what their links
// carry, and hands the battle to the host when all have direct links that are quicker than the way through him. Once
// the host is gone, he goes on with it.
#pragma once

#include "peer/tag/coordinator.h"
#include "tests/platform/web_server.h"

#include <chrono>
#include <deque>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

class DirectRoom : public TagCoordinator {
public:
    using TagCoordinator::TagCoordinator;

    void take(u32 member, const TagCommandRecord &record);
    void leave(u32 member);
    void tick();

    // A member's second connection, for what concerns the links.
    using Tell = std::function<void(std::string_view bytes, bool isBinary)>;
    void connect(const std::string &ticket, Tell tell);
    void hear(const std::string &ticket, const WebClient::Message &message);
    void disconnect(const std::string &ticket);

    void giveUpLinks(); // the host goes on, but everything takes the way through here
    bool isDirect() const { return isDirect_; }
    u32 nextFrame() const { return kernel_.frames.next; }

protected:
    void tellTransport(u32 member);
    virtual void sendFrames() { TagCoordinator::tick(); }

private:
    using json = nlohmann::json;
    using Moment = std::chrono::steady_clock::time_point;

    void giveTicket(u32 member);
    void introduce();
    void greet(u32 member);
    void tell(u32 member, const char *type, json content = json::object());
    void tellLinked(const char *type, const json &content = json::object());
    void hearText(u32 member, const json &message);
    void passOn(u32 member, const std::string &frame);
    void follow(const TagInputsRecord &frame);
    void prepare();
    void start(bool isDirect);
    bool haveAll(const std::set<u32> &members) const;

    std::deque<std::pair<Moment, std::pair<u32, TagCommandRecord>>> keepAlives_; // are answered late
    std::map<u32, Tell> linked_;
    u32 epoch_ = 0; // of the links; 0 before the first ones
    std::set<u32> ready_, prepared_;
    std::string digest_;
    std::optional<TagCommandRecord> start_; // waits for the links
    Moment startsAt_;                       // without them
    bool isDirect_ = false;
    std::deque<TagCommandRecord> frames_; // the host's newest
};
