#include "tests/peer/four_copies.h"
#include "tests/net/players.h"
#include "tests/platform/threads.h"

#include "platform/clock.h"

#include <algorithm>
#include <cstdio>
#include <sstream>

using namespace std::chrono_literals;

namespace {

using Frames = std::map<std::pair<i32, u32>, std::string>; // by battle and frame

// Of the lines of KLW_TRACE, the last one of a frame counts. A battle's last frame goes on until the next one begins,
// and what is there before its first one is left from the battle before.
Frames readFrames(const std::string &output)
{
    Frames frames;
    i32 battle = 0;
    u32 last = 0;
    std::istringstream lines(output);
    for (std::string line; std::getline(lines, line) && !lines.eof();) {
        u32 frame;
        i32 length = 0;
        if (std::sscanf(line.c_str(), "vb %*d frame %u menu %*d | %n", &frame, &length) != 1 || !length || !frame)
            continue;
        if (frame < last)
            frames.erase({battle++, last});
        last = frame;
        frames[{battle, frame}] = line.substr(static_cast<std::size_t>(length));
    }
    frames.erase({battle, last});
    return frames;
}

} // namespace

Copy::Environment FourCopies::member(const std::string &server, const std::string &code) const
{
    Copy::Environment own = environment_;
    own.insert({{"KLX_TAG_SERVER", server}, {"KLX_TAG_QUICK_TEST", "1"}, {"KLX_LINK_ADDRESS", "127.0.0.1"}});
    if (!code.empty())
        own["KLX_TAG_DRAFT_JOIN"] = code;
    return own;
}

Copy::Environment FourCopies::withOtherLips(Copy::Environment own) const
{
    own["KLW_DATA"] = linkOtherLips(otherEdition_);
    return own;
}

TtRoom FourCopies::room()
{
    const std::vector<TtRoom> rooms = service.rooms();
    return rooms.empty() ? TtRoom{} : rooms.front();
}

bool FourCopies::comes(const std::function<bool()> &event)
{
    return comesTrue(event);
}

bool FourCopies::reaches(i32 phase, u32 epoch)
{
    return comes([=, this] { return room().phase == phase && room().epoch == epoch; });
}

// The second fighter of each team waits for the first, and must be another one.
bool FourCopies::choose()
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

// The coordinator's clock hurries, and a copy that lags behind still presses in the menu after the battle. So nobody
// confirms, and the host's stick rests: they would leave there.
bool FourCopies::fight(const std::function<bool()> &event)
{
    constexpr PadButton kStrikes[] = {kPadSquare, kPadTriangle, kPadCircle, kPadSquare};
    constexpr u32 kFramesOfAPress = 2;
    return comes([&] {
        const u32 frame = service.frame();
        const bool isOn = room().phase == kRoomRunning && !room().seats[0].hasEnded;
        if (isOn && (frame >= pressedAt + kFramesOfAPress || frame < pressedAt)) {
            pressedAt = frame;
            presses++;
            for (u32 habit = 0; Copy * copy : {&host, guests[0], guests[1], guests[2]})
                copy->press(kStrikes[(presses / 8 + habit++) % std::size(kStrikes)],
                            copy != &host && presses % 50 < 30);
        }
        Clock_Forward(40'000'000);
        std::this_thread::sleep_for(20ms);
        return event();
    });
}

i32 FourCopies::expectSameFrames(const std::vector<ProgramRun> &copies)
{
    std::vector<Frames> games;
    for (const ProgramRun &copy : copies)
        games.push_back(readFrames(copy.output));
    i32 count = 0;
    for (const auto &[place, state] : games.front()) {
        bool isEverywhere = true;
        for (const Frames &other : games) {
            const auto theirs = other.find(place);
            isEverywhere &= theirs != other.end();
            if (theirs == other.end() || theirs->second == state)
                continue;
            ADD_FAILURE() << "the games differ from frame " << place.second << " of battle " << place.first << " on:\n"
                          << state << "\n"
                          << theirs->second;
            return count;
        }
        count += isEverywhere;
    }
    return count;
}
