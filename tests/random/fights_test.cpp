// Fights on a disc that was drawn at random: discs_test.cpp starts each of them in a process of its own.
#include "battle/sequence.h"
#include "battle/tag.h"
#include "core/input/pad_record.h"
#include "peer/tag_lobby.h"
#include "tests/battle/played_fight.h"
#include "tests/disc/containers.h"
#include "tests/disc/draw.h"
#include "tests/random/watch.h"

#include <cstdlib>
#include <filesystem>

namespace {

// Disabled, since they need such a disc in KLX_TEST_DATA.
class RandomFight : public PlayedFight {
protected:
    static constexpr i32 kFrames = 3600, kFramesOfTen = 1200;

    RandomFight()
    {
        const char *seed = std::getenv("KLX_RANDOM_SEED");
        draw_ = Draw(seed ? static_cast<u32>(std::strtoul(seed, nullptr, 10)) : 1);
        constexpr i32 kFirstPack = 4150, kCharacters = 250;
        for (i32 character = 0; character < kCharacters; character++) {
            if (std::filesystem::exists(std::getenv("KLW_DATA") + ("/" + containerPath(kFirstPack + character))))
                characters_.push_back(character);
        }
    }

    i32 drawStage()
    {
        constexpr i32 kStages[] = {1, 2, 4, 5, 6, 16, 25, 27, 29};
        return draw_.any(kStages);
    }

    std::vector<i32> drawTeam(i32 most)
    {
        std::vector<i32> team(1 + draw_.below(static_cast<u32>(most)));
        for (i32 &character : team)
            character = draw_.any(characters_);
        return team;
    }

    void beginTeams(TagPlay play, i32 left, i32 right)
    {
        constexpr i32 kNoLimit = 4, kMusic = 2;
        ASSERT_TRUE(Port_TagStartOffline(play, left, right, kNoLimit, 1, 0, 0));
        for (i32 seat = Port_TagDraftSeat(); seat >= 0; seat = Port_TagDraftSeat())
            Port_TagChoiceItems(drawTeam(1)[0], 0, nullptr);
        TagBattle_SetArena(drawStage(), kMusic);
        ASSERT_TRUE(TagBattle_ConfigureLocal());
        beginPrepared();
    }

    // Presses that follow one another, last and overlap as a player's do.
    Pad drawPad(const Pad &last)
    {
        constexpr u32 kButtons = 0xFFFF & ~u32{kPadStart | kPadSelect};
        if (draw_.chance(90))
            return last;
        Pad pad(draw_.chance(30) ? 0 : draw_.flags(draw_.flags(draw_.flags(kButtons))));
        if (draw_.chance(60)) {
            pad.x = draw_.between(-1.f, 1.f);
            pad.y = draw_.between(-1.f, 1.f);
        }
        return pad;
    }

    void watch(bool presses, i32 frames = kFrames)
    {
        FightCheck::forgetAll();
        Pad pads[2];
        for (i32 frame = 0; frame < frames && !HasFatalFailure(); frame++) {
            for (Pad &pad : pads)
                pad = presses ? drawPad(pad) : Pad();
            if (play(1, pads[0], pads[1]))
                return;
            if (BtlSeq_IsFighting())
                FightCheck::lookAtAll();
        }
    }

    Draw draw_{1};

private:
    std::vector<i32> characters_;
};

TEST_F(RandomFight, DISABLED_OfComputers)
{
    begin({.stage = drawStage(), .first = drawTeam(1), .second = drawTeam(1), .control = BattleSide::kCpu});
    watch(false);
}

TEST_F(RandomFight, DISABLED_OfPlayers)
{
    begin({.stage = drawStage(), .first = drawTeam(5), .second = drawTeam(5)});
    watch(true);
}

TEST_F(RandomFight, DISABLED_OfStories)
{
    constexpr u32 kScripts = 3;
    begin({.script = static_cast<i32>(draw_.below(kScripts))});
    watch(true);
}

// All at once.
TEST_F(RandomFight, DISABLED_OfTeams)
{
    const auto left = static_cast<i32>(drawTeam(5).size()), right = static_cast<i32>(drawTeam(5).size());
    beginTeams(kPlayComputers, left, right);
    watch(false);
}

TEST_F(RandomFight, DISABLED_OfTen)
{
    beginTeams(kPlayComputers, 5, 5);
    watch(false, kFramesOfTen);
}

TEST_F(RandomFight, DISABLED_OfTenInTwoViews)
{
    beginTeams(kPlayTwo, 5, 5);
    watch(true, kFramesOfTen);
}

} // namespace
