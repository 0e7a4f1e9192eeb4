// Four copies of the game in one tag-team room: they choose in turn, fight, and fight again.
#include "core/input/pad_record.h"
#include "platform/clock.h"
#include "tests/peer/held_line.h"
#include "tests/peer/room_service.h"
#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>
#include <future>

namespace {

using namespace std::chrono_literals;
using Environment = std::map<std::string, std::string>;
using testing::HasSubstr;

// It runs until it is killed. Its player presses buttons when the test says so, besides those that lead to a battle.
class Copy {
public:
    Copy(const std::string &server, Environment own)
    {
        folder_.write("pads", "");
        own.insert({{"KLX_RENDER_TEST", "1"},
                    {"KLX_TEST_MODE", "4"},
                    {"KLX_TAG_DRAFT_TEST", "1"},
                    {"KLX_TAG_QUICK_TEST", "1"},
                    {"KLX_TAG_LOCAL_TEST", "1"},
                    {"KLX_TAG_ONLINE_TEST", "1"},
                    {"KLX_TAG_ONLINE_RESULT_TEST", "1"},
                    {"KLX_TAG_RESULT_TEST", "0"},
                    {"KLX_TAG_TEST_MIN_HUMANS", "4"},
                    {"KLX_TAG_SERVER", server},
                    {"KLX_PAD_STREAM", "1"},
                    {"KLW_PAD_PLAY", folder_ / "pads"},
                    {"KLW_DATA", kSampleData},
                    {"KLW_SAVES", folder_ / "saves"},
                    {"KLW_GS", "none"},
                    {"KLW_NOSOUND", "1"}});
        run_ = std::async(std::launch::async, [this, own] {
            return runProgram({.program = kGame,
                               .environment = own,
                               .folder = folder_.path(),
                               .until = "klx: ",
                               .toGo = &life_,
                               .limit = 100s});
        });
    }

    ~Copy() { life_ = 0; }

    ProgramRun kill()
    {
        life_ = 0;
        return run_.get();
    }

    void press(PadButton button, bool runs = false)
    {
        PadRecord released = kNeutralPad;
        released.leftY = runs ? 0 : 0x80;
        PadRecord pressed = released;
        pressed.buttons &= static_cast<u16>(~button);
        std::ofstream pads(folder_ / "pads", std::ios::binary | std::ios::app);
        for (const PadRecord &pad : {pressed, kNeutralPad, released, kNeutralPad}) // each with the second player's
            pads.write(reinterpret_cast<const char *>(&pad), sizeof pad);
    }

private:
    TestFolder folder_;
    std::atomic<i32> life_ = 2;
    std::future<ProgramRun> run_;
};

class FourCopies : public testing::Test {
protected:
    TtRoom room()
    {
        const std::vector<TtRoom> rooms = service.rooms();
        return rooms.empty() ? TtRoom{} : rooms.front();
    }

    bool comes(const std::function<bool()> &event)
    {
        const auto deadline = std::chrono::steady_clock::now() + 60s;
        while (!event() && std::chrono::steady_clock::now() < deadline)
            std::this_thread::sleep_for(2ms);
        return event();
    }

    bool reaches(i32 phase, u32 epoch)
    {
        return comes([=, this] { return room().phase == phase && room().epoch == epoch; });
    }

    // The second fighter of each team waits for the first, and must be another one.
    bool choose()
    {
        return comes([this] {
            for (Copy *guest : guests)
                guest->press(kPadRight);
            std::this_thread::sleep_for(20ms);
            const TtRoom now = room();
            for (i32 seat = 0; seat < 2; seat++)
                EXPECT_LE(now.seats[seat + 2].isConfirmed, now.seats[seat].isConfirmed);
            return now.phase > kRoomSelect;
        });
    }

    // Everybody strikes, in all battles until then. The coordinator's clock hurries.
    bool fight(const std::function<bool()> &event)
    {
        constexpr PadButton kStrikes[] = {kPadSquare, kPadTriangle, kPadCross, kPadCircle, kPadSquare};
        return comes([&] {
            moment++;
            const bool isOn = room().phase == kRoomRunning && !room().seats[0].hasEnded;
            for (u32 habit = 0; Copy * copy : {&host, guests[0], guests[1], guests[2]})
                if (const u32 strike = moment / 8 + habit++; isOn)
                    copy->press(kStrikes[strike % std::size(kStrikes)], moment % 50 < 30);
            Clock_Forward(40'000'000);
            std::this_thread::sleep_for(20ms);
            return event();
        });
    }

    RoomService service;
    HeldLine slowLine{service.lineAddress()};
    Copy host{service.lineAddress(), {}};
    Copy *guests[3] = {};
    u32 moment = 0;
};

TEST_F(FourCopies, FightTwice)
{
    ASSERT_TRUE(reaches(kRoomOpen, 1));
    const Environment joins = {{"KLX_TAG_DRAFT_JOIN", "222223"}};
    Copy web(service.webAddress(), joins), slow(slowLine.address(), joins), gone(service.lineAddress(), joins);
    guests[0] = &web;
    guests[1] = &slow;
    guests[2] = &gone;
    ASSERT_TRUE(reaches(kRoomSelect, 1));
    ASSERT_TRUE(choose());
    ASSERT_TRUE(reaches(kRoomRunning, 1));

    const auto stall = std::async(std::launch::async, [&] { slowLine.hold(1s); });
    EXPECT_TRUE(fight([&] { return stall.wait_for(0s) == std::future_status::ready && service.reports().equal > 3; }));
    gone.kill();
    const u32 battle = room().epoch;
    ASSERT_TRUE(fight([&] { return room().phase == kRoomRunning && room().epoch > battle; }));
    const u32 reports = service.reports().equal;
    EXPECT_TRUE(fight([&] { return service.reports().equal > reports + 10; }));
    EXPECT_EQ(service.reports().different, 0u);

    EXPECT_THAT(host.kill().errors, HasSubstr(" ai=1 "));
    const std::string told = slow.kill().errors;
    EXPECT_THAT(told, HasSubstr("tag catchup: active=1"));
    EXPECT_THAT(told, HasSubstr("tag catchup: active=0"));
}

} // namespace
