#include "tests/net/players.h"

#include "core/input/pad_record.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <random>

namespace {

// The players choose somebody, or a whole team, and then fight without any sense.
class Players {
public:
    explicit Players(u32 seed) : random_(seed) {}

    void press(u32 blank, PadRecord *pad)
    {
        constexpr u32 kSelect = 1710, kFight = kSelect + 2000, kPressEvery = 20;
        if (blank >= kFight)
            fight(pad);
        else if (blank >= kSelect && blank % kPressEvery == 0)
            pad->buttons = static_cast<u16>(~choice(blank / kPressEvery));
        else if (blank % kPressEvery == 3)
            pad->buttons = 0xFFFF;
    }

private:
    PadButton choice(u32 press)
    {
        constexpr PadButton kDirections[] = {kPadRight, kPadDown, kPadLeft};
        if (press % 12 == 11)
            return kPadStart;
        return press % 2 ? kDirections[random_() % 3] : kPadCross;
    }

    void fight(PadRecord *pad)
    {
        if (random_() % 8)
            return;
        const u16 seldom = random_() % 100 ? kPadStart | kPadSelect : 0;
        pad->buttons = static_cast<u16>(random_() | random_() | seldom);
        pad->leftX = static_cast<u8>(random_());
        pad->leftY = static_cast<u8>(random_());
    }

    std::mt19937 random_;
};

} // namespace

std::string writeFight(const std::string &path, u32 seed)
{
    constexpr u32 kBlanks = 25000;
    Players players(seed);
    std::ofstream file(path, std::ios::binary);
    PadRecord pads[2] = {kNeutralPad, kNeutralPad};
    for (u32 blank = 0; blank < kBlanks; blank++) {
        for (PadRecord &pad : pads)
            players.press(blank, &pad);
        file.write(reinterpret_cast<const char *>(pads), sizeof pads);
    }
    return path;
}

i32 expectSameBattles(const NetCopy &one, const NetCopy &other)
{
    // The newest blanks may still have run with wrong guesses.
    constexpr i32 kGuessed = 40;
    i32 count = 0;
    if (one.blanks.empty() || other.blanks.empty())
        return 0;
    const i32 last = std::min(one.blanks.rbegin()->first, other.blanks.rbegin()->first) - kGuessed;
    for (const auto &[blank, state] : one.blanks) {
        const auto theirs = other.blanks.find(blank);
        if (blank > last)
            break;
        if (theirs == other.blanks.end() || theirs->second != state) {
            ADD_FAILURE() << "the games differ from blank " << blank << " on:\n"
                          << state << "\n"
                          << (theirs == other.blanks.end() ? "nothing" : theirs->second);
            break;
        }
        count++;
    }
    return count;
}
