// Plays on discs that are drawn at random, within what the game allows: a few of them, or as many as time allows.
//
//     KLX_RANDOM_SECONDS=600 build/tests/klexane_tests --gtest_filter=RandomDiscs.*
//     KLX_RANDOM_SEED=17         only this disc
//     KLX_RANDOM_THEMES=stages   draws only this theme, or several with blanks between them
//     KLX_RANDOM_PLAYS=Menus     plays only this on it (kPlays), or several
//     KLX_RANDOM_ROLLBACKS=1     goes back after each vertical blank: fights must come out the same
//     KLX_RANDOM_PICTURES=1      plays them with and without pictures: they must come out the same, too
//     KLX_RANDOM_REDUCE=1        finds the change of a field that a fault needs
#include "tests/random/random_disc.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <future>
#include <iostream>
#include <sstream>

namespace {

constexpr char kPlays[] = "OfComputers OfPlayers OfTeams OfBlows OfShots OfChanges OfTeamsWhoChange OfTravellers "
                          "OfTeamsWhoTravel OfStories OfScenes OfReplays OfPrizes OfPreparedBattles OfPractice "
                          "Menus";

const char *wish(const char *name, const char *otherwise)
{
    const char *value = std::getenv(name);
    return value ? value : otherwise;
}

u32 number(const char *text)
{
    return static_cast<u32>(std::strtoul(text, nullptr, 10));
}

// Faults need only a part of what was drawn: a short range of one theme's changes that still shows it.
class Reduction {
public:
    Reduction(u32 seed, std::string play) : seed_(seed), play_(std::move(play)) {}

    std::string find(const std::vector<RandomDisc::Theme> &themes) const
    {
        for (const RandomDisc::Theme &theme : themes) {
            if (shows(theme.name, 0, theme.changes))
                return find(theme);
        }
        return "no theme shows it alone";
    }

private:
    // Each change turns a fight into another one, which may miss the fault. So several are played.
    bool shows(const std::string &theme, i32 first, i32 last) const
    {
        constexpr u32 kTries = 4;
        const RandomDisc disc(seed_, range(theme, first, last));
        std::vector<std::future<std::string>> faults;
        for (u32 luck = 0; luck < kTries; luck++)
            faults.push_back(std::async(std::launch::async, [&, luck] { return disc.play(play_, luck); }));
        return std::ranges::any_of(faults, [](auto &fault) { return !fault.get().empty(); });
    }

    static std::string range(const std::string &theme, i32 first, i32 last)
    {
        return theme + ":" + std::to_string(first) + "-" + std::to_string(last);
    }

    // Halves them for as long as one half is enough.
    std::string find(const RandomDisc::Theme &theme) const
    {
        i32 first = 0, last = theme.changes - 1;
        while (first < last) {
            const i32 middle = first + (last - first) / 2;
            if (shows(theme.name, first, middle))
                last = middle;
            else if (shows(theme.name, middle + 1, last))
                first = middle + 1;
            else
                break;
        }
        const std::string result = range(theme.name, first, last);
        return result + "\n" + RandomDisc(seed_, result).description();
    }

    u32 seed_;
    std::string play_;
};

void playDisc(u32 seed)
{
    const RandomDisc disc(seed, wish("KLX_RANDOM_THEMES", ""));
    std::istringstream plays(wish("KLX_RANDOM_PLAYS", kPlays));
    for (std::string play; plays >> play;) {
        const std::string fault = disc.play(play);
        if (fault.empty())
            continue;
        ADD_FAILURE() << "KLX_RANDOM_SEED=" << seed << ", " << play << ": " << fault;
        if (std::getenv("KLX_RANDOM_REDUCE"))
            std::cout << "It needs " << Reduction(seed, play).find(disc.themes()) << std::endl;
    }
}

TEST(RandomDiscs, ArePlayed)
{
    constexpr u32 kDiscs = 2;
    if (const char *seed = std::getenv("KLX_RANDOM_SEED"))
        return playDisc(number(seed));
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(number(wish("KLX_RANDOM_SECONDS", "0")));
    for (u32 seed = 1; seed <= kDiscs || std::chrono::steady_clock::now() < end; seed++)
        playDisc(seed);
}

} // namespace
