// Four copies of the game in one tag-team room: they choose in turn, fight, and fight again.
#pragma once

#include "tests/peer/copy.h"
#include "tests/peer/room_service.h"

#include <gtest/gtest.h>

class FourCopies : public testing::Test {
protected:
    // The host comes to the service this way. All members have the environment.
    explicit FourCopies(std::string (RoomService::*address)() const = &RoomService::lineAddress,
                        Copy::Environment environment = {})
        : environment_(std::move(environment)), host(member((service.*address)()))
    {
    }

    // With the code of a room, a member who joins it.
    Copy::Environment member(const std::string &server, const std::string &code = "") const;

    // The same with another edition of the game.
    Copy::Environment withOtherLips(Copy::Environment own) const;

    TtRoom room();
    bool comes(const std::function<bool()> &event);
    bool reaches(i32 phase, u32 epoch);
    bool choose();
    bool fight(const std::function<bool()> &event); // everybody strikes until then, in all battles

    // Fails where a battle was not the same for two copies. Returns how many frames were the same for all.
    static i32 expectSameFrames(const std::vector<ProgramRun> &copies);

    const TestFolder otherEdition_;
    RoomService service;
    const Copy::Environment environment_;
    Copy host;
    Copy *guests[3] = {};
    u32 presses = 0, pressedAt = 0; // the frame of the last one
};
