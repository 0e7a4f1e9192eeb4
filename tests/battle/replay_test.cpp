/*
 * Hands recordings of battles back to the game and checks that they are refused or play as they
 * were made. The first tests work on an image copied out of the game's replay buffer, which they
 * load whole, damaged or filled with random values. The others fight a battle frame by frame, note
 * its course, restart it as a replay and compare the two courses number by number. The replay
 * state belongs to the game and not to the tests, so the order of clearing, loading, starting and
 * ending a battle matters.
 */
#include "battle/replay.h"

#include "battle/battle.h"
#include "battle/frame.h"
#include "battle/result.h"
#include "battle/sequence.h"
#include "battle/work.h"
#include "main/game_main.h"
#include "sys/tasks/job.h"
#include "tests/battle/played_fight.h"
#include "tests/hostile/outside.h"

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <vector>

namespace {

class Replay : public testing::Test {
protected:
    Replay() : image(std::make_unique<BattleReplayData>())
    {
        setenv("KLW_GS", "none", 1);
        Game_Init();
        Battle_ClearWork();
        BattleSetup_SetRule(0, kModeFree, 7, 2, 4, 1, 0);
        for (i32 side = 0; side < 2; side++)
            setUpTeam(side, BattleSide::kHuman, {kFighters[side]});
        BattleSetup_Finish();
        // The tests get a copy of their own, so they can damage it without touching the buffer
        // that the game itself works on.
        std::memcpy(static_cast<void *>(image.get()), BattleReplay_GetBuffer(nullptr), sizeof *image);
        // Two frames make index 1 the last one, and its button is the mark by which a test knows
        // this input again.
        image->sides[0].frameCount = 2;
        image->sides[0].buttons[1] = 0x800;
    }

    static constexpr i32 kFighters[] = {5, 37};

    i32 load() const { return BattleReplay_Load(image.get(), sizeof *image); }

    std::unique_ptr<BattleReplayData> image;
};

TEST_F(Replay, TakesOverSetupAndInput)
{
    // With the work cleared, fighter 37 on side 1 can come from nowhere but the image.
    Battle_ClearWork();
    ASSERT_EQ(load(), 1);
    EXPECT_EQ(BattleSide_GetMemberChara(1, 0), kFighters[1]);
    EXPECT_EQ(BattleReplay_GetData()->buttons[1], 0x800u);
    EXPECT_TRUE(BattleReplay_IsActive() && BattleReplay_IsLoaded());

    // Called for its side effect: asking for the buffer gives up the loaded recording, yet leaves
    // the replay active.
    BattleReplay_GetBuffer(nullptr);
    EXPECT_FALSE(BattleReplay_IsLoaded());
    EXPECT_TRUE(BattleReplay_IsActive());
}

// Each entry spoils one field of an image that is otherwise intact, so a refusal can be put down
// to that field.
TEST_F(Replay, RefusesWhatCannotBePlayed)
{
    constexpr void (*kDamages[])(BattleReplayData &) = {
        [](auto &data) { data.setup.version = 6; },
        [](auto &data) { data.setup.timeLimit = 8; },
        [](auto &data) { data.setup.startStage = -1; },
        [](auto &data) { data.setup.startStage = 1000; },
        [](auto &data) { data.setup.storyScript = 1; },
        [](auto &data) { data.setup.sides[1].memberCount = 6; },
        [](auto &data) { data.setup.sides[1].activeMember = 1; },
        [](auto &data) { data.setup.sides[1].pad = 2; },
        [](auto &data) { data.setup.sides[1].startCharacter = -1; },
        [](auto &data) { data.setup.sides[0].startCostume = 100; },
        [](auto &data) { data.setup.sides[0].members[0].character = 250; },
        [](auto &data) { data.setup.sides[0].members[0].costume = -100; },
        [](auto &data) { data.sides[1].frameCount = 9001; },
    };
    const BattleReplayData intact = *image;
    for (std::size_t i = 0; i < std::size(kDamages); i++) {
        kDamages[i](*image);
        // A mark that a refused load must leave alone. Had the setup been copied before it was
        // checked, the music would be 7, as the constructor chose it, and not 99.
        Battle_GetSetup()->music = 99;
        EXPECT_EQ(load(), 0) << i;
        EXPECT_EQ(Battle_GetBgm(), 99) << i;
        *image = intact;
    }
    EXPECT_EQ(BattleReplay_Load(image.get(), sizeof *image - 1), 0);
    EXPECT_EQ(BattleReplay_Load(nullptr, sizeof *image), 0);
    // The restored image still loads, so the refusals above were due to the damage, the missing
    // byte and the null pointer.
    EXPECT_EQ(load(), 1);
}

TEST_F(Replay, ARecordingNeverRunsOut)
{
    // True although nothing here has set kInputEnded, for no replay is active yet. From
    // SetActive(1) on the answer follows the flag.
    EXPECT_TRUE(BattleReplay_TestDataFlag());
    BattleReplay_SetActive(1);
    EXPECT_FALSE(BattleReplay_TestDataFlag());
    gBattleReplay.dataFlags |= BattleReplayData::kInputEnded;
    EXPECT_TRUE(BattleReplay_TestDataFlag());
    BattleReplay_ClearDataFlag();
    EXPECT_FALSE(BattleReplay_TestDataFlag());
}

// Players pass replays on. Whatever is taken can also be played.
TEST_F(Replay, SurvivesWhateverPlayersPassOn)
{
    constexpr i32 kValues[] = {-1, 0, 1, 2, 3, 5, 9, 37, 250, 100'000, INT32_MAX, INT32_MIN};
    // The setup is taken as a row of 32-bit words, so a change can hit whichever field lies there,
    // and several at once where they are narrower than a word.
    constexpr u32 kWords = sizeof(BattleSetup) / sizeof(i32);
    const BattleReplayData intact = *image;
    Outside outside;
    i32 played = 0;
    tryHostile(2, [&] {
        *image = intact;
        // Up to seven words change. The count can also be 0, and then the intact setup is played
        // with random input.
        for (u32 changes = outside.below(8); changes; changes--)
            reinterpret_cast<i32 *>(&image->setup)[outside.below(kWords)] = outside.any(kValues);
        // A new button is drawn every eighth frame and held in between. Frame 0 draws one too, so
        // the frame before it is never read.
        for (BattleReplaySide &side : image->sides) {
            side.frameCount = BattleReplaySide::kFrames;
            for (i32 frame = 0; frame < side.frameCount; frame++)
                side.buttons[frame] = frame % 8 ? side.buttons[frame - 1] : 1 << outside.below(32);
        }
        Battle_ClearWork();
        // Refusing is a good answer. What was accepted has to last 600 frames.
        if (!load())
            return;
        Battle_Init();
        for (i32 frame = 0; frame < 600; frame++) {
            Job_Run();
            Battle_RunFrame();
        }
        Battle_Term();
        played++;
    });
    // Otherwise the test would also pass if every image were refused.
    EXPECT_GT(played, 0);
}

class RecordedFight : public PlayedFight {
protected:
    // They run at each other with sticks that sway, and press buttons for odd numbers of frames.
    static Pad padAt(i32 frame, i32 player)
    {
        constexpr u32 kButtons[] = {kPadSquare, kPadTriangle, kPadCross,  kPadSquare,
                                    kPadR1,     kPadCircle,   kPadSquare, kPadL2 | kPadCross};
        const float turn = std::sin(static_cast<float>(frame) * (player ? 0.03F : 0.05F));
        // Buttons are down in 3 of 13 frames, and the players are one entry apart. In frame 27, 27
        // % 13 is 1 and 27 / 13 is 2, so player 0 presses entry 2, the cross, and player 1 entry
        // 3, the square.
        const u32 buttons = frame % 13 < 3 ? kButtons[(frame / 13 + player) % std::size(kButtons)] : 0;
        return {buttons, turn, std::abs(turn) - 1};
    }

    using Moment = std::vector<float>;
    static Moment look()
    {
        // The flags and five numbers for each fighter make eleven in all. They are compared
        // exactly, without tolerance, since a replay that drifts a little has already left its
        // course.
        Moment moment = {float(BattleResult_GetFlags())};
        for (i32 actor = 0; actor < 2; actor++) {
            const Vec4 &place = fighter(actor)->pose.position;
            for (const Real number : {Real(gauge(actor).health), Real(gauge(actor).ki), place.x, place.y, place.z})
                moment.push_back(float(number));
        }
        return moment;
    }

    // Ends early when the fight is decided, so the course can be shorter than asked for.
    std::vector<Moment> fight(i32 most, Pad (*getPad)(i32 frame, i32 player))
    {
        std::vector<Moment> course;
        for (i32 frame = 0; frame < most && BtlSeq_IsFighting(); frame++) {
            play(1, getPad(frame, 0), getPad(frame, 1));
            course.push_back(look());
        }
        return course;
    }

    void watch(const std::vector<Moment> &course)
    {
        // The reason makes the replay active, so it must be set before the restart.
        BattleResult_Set(BattleResult::kAborted, BattleResult::kWatchAgain);
        Battle_Restart();
        // The course began with the first frame of the fight, so the replay has to be brought to
        // the same point before the two are compared.
        skipToFight();
        for (const Moment &moment : course) {
            // No pads are given: the input has to come from the recording.
            play(1);
            ASSERT_EQ(look(), moment) << &moment - course.data();
        }
    }
};

TEST_F(RecordedFight, TakesTheSameCourseInItsReplay)
{
    begin();
    // Heavy blows, so that somebody wins within the 3000 frames and the replay has to reach the
    // same end.
    for (i32 side = 0; side < 2; side++)
        for (BtlAtkRecord &attack : parameters(side).attacks)
            attack.damage = 5000;
    const std::vector<Moment> course = fight(3000, padAt);
    ASSERT_TRUE(BattleResult_HasWinner());
    watch(course);
}

// They scatter, and whoever stands in their way is hurt.
TEST_F(RecordedFight, BombsFlyTheSameWayInItsReplay)
{
    constexpr i32 kCabinBoy = 147;
    begin({.first = {kCabinBoy}});
    const std::vector<Moment> course =
        fight(900, [](i32 frame, i32 player) -> Pad { return frame % 60 < 30 && !player ? kPadTriangle : 0; });
    // If no bomb had hit, the replay would say little about where they fly.
    EXPECT_LT(gauge(1).health, gauge(1).maxHealth);
    watch(course);
}

} // namespace
