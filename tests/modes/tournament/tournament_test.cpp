// Tournaments from the draw to the prize. The player confirms whatever comes, and the battles end as a test says.
#include "modes/tournament/bracket/bracket.h"

#include "battle/result.h"
#include "battle/setup.h"
#include "battle/work.h"
#include "core/files/host_files.h"
#include "main/game_main.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "modes/modes.h"
#include "modes/save/save_data.h"
#include "modes/tournament/entry/entry_select.h"
#include "modes/tournament/menu/menu.h"
#include "sys/dma.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/memory.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"
#include "tests/speech/heard.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <set>
#include <string>

namespace {

using testing::ContainsRegex;

// Starts the real game for each test, with a folder of its own for saves and a tape that keeps
// pressing left and cross, so menus and screens move on by themselves. A test seats the players
// with enter, lets Bracket_Run go on to the next battle, and supplies the outcome with endBattle
// instead of fighting.
class Tournament : public testing::Test {
protected:
    Tournament()
    {
        PadTape pads;
        for (i32 i = 0; i < 1500; i++)
            pads.press(kPadLeft).press(kPadCross).wait(12);
        // The variables have to be set before Game_Init, which starts the game with them. The
        // final 1 replaces values that the surrounding shell may have set.
        setenv("KLW_GS", "none", 1);
        setenv("KLW_NOSOUND", "1", 1);
        setenv("KLW_SAVES", folder.path().c_str(), 1);
        setenv("KLW_PAD_PLAY", pads.write(folder / "pads").c_str(), 1);
        Game_Init();
        gProgress->step = kStepTourBracket;
    }

    // Seats the players in the first places in the order given and numbers them from 0. Each of
    // these places is emptied first, so no flag such as kBeaten survives from an earlier
    // tournament. The places behind them are not touched.
    static void enter(std::initializer_list<i32> fighters)
    {
        gProgress->tournament.humans = static_cast<i32>(fighters.size());
        for (i32 i = 0; const i32 fighter : fighters) {
            BracketEntrant &entrant = gProgress->tournament.entrants[i];
            entrant = {};
            entrant.flags = BracketEntrant::kHuman;
            entrant.fighter = fighter;
            entrant.player = i++;
        }
    }

    // Stands in for a battle between two calls of Bracket_Run. A result of 0 names no winner. The
    // health is what side 0 has left, and it is written last so that Clear cannot wipe it.
    static void endBattle(u32 result, Real health = 100.0_r)
    {
        BattleResult_Clear();
        BattleResult_Set(result, BattleResult::kKo);
        BattleResult_GetPtr()->teamHealth[0] = health;
    }

    TestFolder folder;
};

constexpr i32 kMe = 5;
constexpr char kSaveFile[] = "card1/BASLUS-58203QXRA5/BASLUS-58203QXRA5";

struct Course {
    const char *name;
    i32 entry;
    const char *results; // a letter for each battle: W won, L lost, - left without a winner
    i32 money;           // that the sample's first tournament brings
    i32 items;
};

bool isBeaten(const BracketEntrant &entrant)
{
    return entrant.flags & BracketEntrant::kBeaten;
}

class TournamentCourses : public Tournament, public testing::WithParamInterface<Course> {};

TEST_P(TournamentCourses, LeadToThePrize)
{
    const Course &course = GetParam();
    gProgress->tournament.entry = course.entry;
    enter({kMe});
    const i32 before = gSaveData->money;
    // Sixteen start and each round halves them to 8, 4, 2 and 1, so 0, 8, 12, 14 and finally 15
    // are out. The fifth battle is the one against the champion.
    constexpr i32 kOut[] = {0, 8, 12, 14, 15}; // before the battle of each round
    for (i32 round = 0; const char result : std::string_view(course.results)) {
        ASSERT_EQ(Bracket_Run(), 1) << "round " << round;
        EXPECT_EQ(gProgress->tournament.round, round);
        // The index moves on inside this check, so the comparison with the tournament's round has
        // to stand before it. The macro evaluates its argument once, so the step is safe to take
        // here.
        EXPECT_EQ(std::ranges::count_if(gProgress->tournament.entrants, isBeaten), kOut[round++]);
        EXPECT_EQ(BattleSide_GetMemberChara(0, 0), kMe);
        EXPECT_TRUE(BattleSide_IsCpu(1));
        // The dash becomes 0, a battle left without a winner, which ends the tournament just as a
        // loss does.
        endBattle(result == 'W' ? BattleResult::kSide0Won : result == 'L' ? BattleResult::kSide1Won : 0);
    }
    // The last letter of each course is a loss, a battle left, or the win over the champion, so
    // the next call has no battle to offer and returns 0.
    EXPECT_EQ(Bracket_Run(), 0);
    EXPECT_EQ(gSaveData->money - before, course.money);
    EXPECT_EQ(gSaveData->itemFlags[4] & 1, course.items);
    EXPECT_FALSE(gProgress->flags & ProgressRecord::kTournamentRuns);

    // Only prizes are worth a save.
    ASSERT_EQ(folder.has(kSaveFile), course.money > 0);
    if (folder.has(kSaveFile)) {
        const std::string saved = folder.read(kSaveFile);
        // The number is read from the raw bytes of the file at the offset it has in SaveData, so
        // this also checks that the record starts at the first byte.
        EXPECT_EQ(Mem_ReadS32(saved.data() + offsetof(SaveData, money)), gSaveData->money);
    }
}

// The name of each course becomes part of the test's name, so names have to differ and may hold
// only letters, digits and underscores. The same five wins appear with both kinds of entry: by
// invitation they bring 2000 and the item, with free entry nothing.
INSTANTIATE_TEST_SUITE_P(, TournamentCourses,
                         testing::Values(Course{"Champion", kByInvitation, "WWWWW", 2000, 1},
                                         Course{"RunnerUp", kByInvitation, "WWWWL", 1000, 0},
                                         Course{"LostAtOnce", kByInvitation, "L", 0, 0},
                                         Course{"LeftTheBattle", kByInvitation, "W-", 0, 0},
                                         Course{"FreeEntry", kFreeEntry, "WWWWW", 0, 0}),
                         [](const auto &info) { return std::string(info.param.name); });

// Bases are built in the order they are listed, so SpeechLog is ready before the constructor of
// Tournament starts the game, and it goes away after it.
class HeardTournament : protected SpeechLog, public Tournament {};

TEST_F(HeardTournament, SaysWhatWaitsAndWhatIsWon)
{
    enter({kMe});
    while (Bracket_Run())
        endBattle(BattleResult::kSide0Won);
    // The groups of whole lines let other speech come in between, so only the order is fixed:
    // result, victory, money, item.
    EXPECT_THAT(hear(), ContainsRegex("\\+ Result[.] X goes on\n.* wins\n(.*\n)+"
                                      "\\+ Victory[.] X goes on\n(.*\n)+"
                                      "\\+ 2000 vusk[.] X goes on\n(.*\n)*.*Iron Gloves\n"));
}

TEST_F(Tournament, TwoPlayersFightUntilBothAreOut)
{
    gProgress->tournament.entry = kFreeEntry;
    enter({0, 5});
    i32 battles = 0, between = 0;
    while (Bracket_Run()) {
        // A bracket that never ends would keep the loop going, so the twelfth battle fails the
        // test.
        ASSERT_LT(++battles, 12);
        const bool bothHuman = !BattleSide_IsCpu(1);
        EXPECT_EQ(Battle_IsSplitScreen(), bothHuman);
        between += bothHuman;
        endBattle(BattleResult::kSide0Won);
    }
    // Both win whatever they can, so they meet once, and one of them beats the champion.
    EXPECT_EQ(between, 1);
    // Whoever goes all the way needs five battles, and those the other player fights come on top.
    EXPECT_GE(battles, 5);
}

// In the third one only by a fifth.
TEST_F(Tournament, WoundsHealBeforeTheNextMatch)
{
    // In tournament 2 a fifth of the full health, 20, comes back: 30 becomes 50, while 90 would
    // become 110 and stops at 100. In tournament 0 even 30 becomes 100.
    const struct {
        i32 tournament;
        Real left, next;
    } cases[] = {{0, 30.0_r, 100.0_r}, {2, 30.0_r, 50.0_r}, {2, 90.0_r, 100.0_r}};
    for (const auto &[tournament, left, next] : cases) {
        gProgress->tournament = {};
        gProgress->tournament.tournament = tournament;
        enter({kMe});
        // The first battle starts unhurt at 100, and the second shows what the wound became. Both
        // end with the same health left.
        for (const Real health : {100.0_r, next}) {
            ASSERT_EQ(Bracket_Run(), 1);
            EXPECT_EQ(BattleSide_GetMember(0, 0)->startHealth, health) << tournament;
            endBattle(BattleResult::kSide0Won, left);
        }
        // Replaces the second win before Bracket_Run has looked at it, so the tournament ends here
        // and the next case can start afresh.
        endBattle(BattleResult::kSide1Won);
        EXPECT_EQ(Bracket_Run(), 0);
    }
}

// Each number in the tables stands for its place.
TEST_F(Tournament, TheDifficultyDecidesAboutOpponentsAndPrizes)
{
    constexpr u32 kAllBalls = 0x7F; // none is left to win
    gSaveData->ballFlags = kAllBalls;
    enter({kMe});
    Bracket_Init();
    // The const is cast away to write into the tables the bracket itself points to, so the
    // functions under test find the numbers in their usual way. Both pointers are there only after
    // Bracket_Init.
    auto &battles = const_cast<BracketBattles &>(*gBracket->battles);
    auto &prizes = const_cast<TourPrizeTable &>(*gBracket->prizeTable);
    TournamentProgress &played = gProgress->tournament;
    // The loop counts in the progress record itself, because the functions called below take the
    // difficulty from there.
    for (played.difficulty = 0; played.difficulty < 3; played.difficulty++) {
        for (i32 &round = gBracket->round = 0; round <= kChampionRound; round++) {
            // Five rounds for each difficulty give the levels 1 to 15 without a repeat. Difficulty
            // 1 in round 2, for example, is 1 + 5 + 2 = 8, so a mixed-up row or column shows.
            const i32 level = 1 + 5 * played.difficulty + round;
            battles.battles[played.difficulty][round].level = level;
            Bracket_SetupBattle(gBracket);
            EXPECT_EQ(BattleSide_GetMember(1, 0)->cpuLevel, level);
        }
        for (const TourPrize kind : {kPrizeWinnerMoney, kPrizeRunnerUpMoney}) {
            const i32 money = 100 + 10 * played.difficulty + kind;
            prizes.tournaments[played.tournament].prizes[kind][played.difficulty] = money;
            // Emptying the purse first makes the sum afterwards equal to this one prize.
            gSaveData->money = 0;
            Bracket_GivePrizes(gBracket, kind == kPrizeRunnerUpMoney);
            EXPECT_EQ(gSaveData->money, money);
        }
    }
    Bracket_Term();
}

TEST_F(Tournament, BeginsInTheMenu)
{
    gProgress->step = kStepTourMenu;
    ASSERT_EQ(Tour_Main(), 1);
    const TournamentProgress &begun = gProgress->tournament;
    EXPECT_EQ(gProgress->step, kStepTourBracket);
    EXPECT_EQ(begun.entry, kByInvitation);
    EXPECT_EQ(begun.humans, 1);
    // The draw may have put the player in any place, so he is found by his flag and not by index
    // 0.
    const auto *player = std::ranges::find_if(
        begun.entrants, [](const BracketEntrant &entrant) { return entrant.flags & BracketEntrant::kHuman; });
    EXPECT_EQ(BattleSide_GetMemberChara(0, 0), player->fighter);
}

// Opening the file is the whole test. The handle is closed at once, and the return only asks
// whether there was one.
bool isOnDisc(i32 file)
{
    AdxFile *handle = File_OpenById(file);
    if (handle)
        ADXF_Close(handle);
    return handle;
}

// Their numbers stand in the game, so the sample has to have them all.
TEST_F(Tournament, AllHaveTheirChampionsAndStages)
{
    constexpr i32 kFirstModel = 5650, kFirstStage = 1523;
    enter({kMe});
    // The loop variable is the tournament in the progress record, so Bracket_Init prepares a
    // different one each time.
    for (i32 &tournament = gProgress->tournament.tournament; tournament < kTournaments; tournament++) {
        Bracket_Init();
        // Choosing the last match and seating entrant 0 there gives Bracket_SetupBattle a complete
        // battle without playing the rounds before it.
        gBracket->match = kBracketMatches - 1;
        gBracket->matches[gBracket->match].entrants[1] = 0;
        // Champion and stage can differ from draw to draw, so one look is not enough. Forty turns
        // go through the five rounds eight times.
        for (i32 time = 0; time < 40; time++) {
            gBracket->round = time % (kChampionRound + 1);
            Bracket_FillEntrants(gBracket);
            Bracket_SetupBattle(gBracket);
            const i32 champion = BattleSide_GetMemberChara(1, 0);
            // Model files are two numbers apart: fighter 3 is looked up as 5650 + 2 * 3 = 5656.
            // Stages follow one another without a gap.
            EXPECT_TRUE(isOnDisc(kFirstModel + 2 * champion)) << champion;
            EXPECT_TRUE(isOnDisc(kFirstStage + Battle_GetStage())) << Battle_GetStage();
        }
        Bracket_Term();
        Dma_ResetBuffers();
    }
}

TEST_F(Tournament, ScreensLeaveNothingBehind)
{
    // The archive is loaded before the heap is measured, so that it does not count as something a
    // screen left behind.
    Screen_LoadArchive(kSlotTournament, kTourArchive);
    const i32 free = Heap_GetFreeSize();
    for (i32 &tournament = gProgress->tournament.tournament; tournament < kTournaments; tournament++) {
        TourMenu_Init(1);
        TourMenu_Term();
        EntrySel_Init(2);
        EntrySel_Term();
        enter({kMe, kMe});
        Bracket_Init();
        Bracket_Term();
        Dma_ResetBuffers();
        // The comparison is with the size before the first round, not the previous one, so even a
        // small loss stays visible in later tournaments.
        EXPECT_EQ(Heap_GetFreeSize(), free) << tournament;
    }
}

TEST_F(Tournament, TheClockSaysWhoSendsAnInvitation)
{
    gTourMenu = Heap_New<TourMenuWork>();
    // One entry for each value of the clock from 0 to 23. At 5 and 6 tournament 4 invites, so the
    // flags have to be 1 << 4 = 16.
    const i32 tournaments[24] = {3, 3, 3, 3, 3, 4, 4, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 1, 2, 2, 2, 2, 2};
    for (gSaveData->tourClock = 0; const i32 tournament : tournaments) {
        TourMenu_CheckInvite();
        // The whole word is compared, so the invitation of the tournament before has to be gone
        // when the next one comes.
        EXPECT_EQ(gSaveData->tourFlags, 1u << tournament) << gSaveData->tourClock;
        gSaveData->tourClock++;
    }
}

// Tests the draw alone, on a bracket made by hand without Bracket_Init. Its cells offer fighters 0
// to 59, once each, and a test may shorten the list or change the fighters' costs before it draws.
class TournamentDraw : public Tournament {
protected:
    TournamentDraw()
    {
        bracket = Heap_New<BracketWork>();
        for (i32 fighter = 0; fighter < 60; fighter++)
            bracket->cells[bracket->cellCount++] = {fighter, 0, {}};
    }

    // The places have to be filled before they can be shuffled. Both steps are run afresh each
    // time, so one bracket serves for many draws.
    void draw()
    {
        Bracket_FillEntrants(bracket);
        Bracket_ShuffleEntrants(bracket);
    }

    std::set<i32> fighters() const
    {
        std::set<i32> all;
        for (const BracketEntrant &entrant : bracket->entrants)
            all.insert(entrant.fighter);
        return all;
    }

    Ref<BracketWork> bracket;
};

TEST_F(TournamentDraw, NobodyComesTwiceAndPlayersStandBeforeTheComputer)
{
    enter({1, 2, 3});
    for (i32 time = 0; time < 50; time++) {
        draw();
        // Sixteen places and the champion make 17, so the set reaches that size only if all
        // fighters differ.
        EXPECT_EQ(fighters().size(), 17u);
        for (i32 place = 0; place < kBracketPlaces; place += 2) {
            const u16 first = bracket->entrants[place].flags, second = bracket->entrants[place + 1].flags;
            // Neighbouring places form a pair. The check fails only when the computer stands first
            // and a player second; two of a kind may meet.
            EXPECT_TRUE(first & BracketEntrant::kHuman || !(second & BracketEntrant::kHuman)) << place;
            EXPECT_EQ(bracket->entrants[place].position, place);
        }
        EXPECT_EQ(bracket->entrants[kBracketPlaces].flags, BracketEntrant::kChampion);
    }
}

TEST_F(TournamentDraw, TooFewFightersComeAgain)
{
    bracket->cellCount = 3;
    enter({1});
    draw();
    // The cells hold fighters 0 to 2, and the player's 1 is among them, so only the champion can
    // add a fourth.
    EXPECT_LE(fighters().size(), 4u);
}

TEST_F(TournamentDraw, TheDifficultySaysWhoIsTooStrong)
{
    constexpr i32 kFirstStrong = 50;
    for (i32 fighter = 0; fighter < 60; fighter++)
        const_cast<ChrTblEntry *>(ChrTbl_Get(fighter))->cost = fighter < kFirstStrong ? 2 : 8;
    enter({1});
    for (i32 time = 0; time < 20; time++) {
        draw();
        // The champion stands behind these places and is left out of the check, so he may be one
        // of the strong.
        for (i32 place = 0; place < kBracketPlaces; place++)
            EXPECT_LT(bracket->entrants[place].fighter, kFirstStrong);
    }
}

} // namespace
