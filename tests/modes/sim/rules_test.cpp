// The Sim's rules, on its board without pictures.
#include "battle/setup.h"
#include "main/game_main.h"
#include "main/progress.h"
#include "modes/save/save_data.h"
#include "modes/sim/battle.h"
#include "modes/sim/board/commands.h"
#include "modes/sim/day.h"
#include "modes/sim/events/event.h"
#include "sys/pads/pad.h"
#include "tests/menus/played_sounds.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

namespace {

// Runs the board on a fresh progress record with full health and nothing carried, and closes it
// after each test. The record is filled before SimDay_Init, and 30 frames pass before a test
// begins.
class SimBoard : public testing::Test {
protected:
    SimBoard()
    {
        setenv("KLW_GS", "none", 1);
        setenv("KLW_NOSOUND", "1", 1);
        Game_Init();
        sim() = {};
        sim().simHealth = 100;
        // -1 marks an empty place, since 0 is an item's number.
        std::ranges::fill(sim().simItems, -1);
        SimDay_Init();
        run(30);
    }
    ~SimBoard() override { SimDay_Term(); }

    static void run(i32 frames)
    {
        for (i32 i = 0; i < frames; i++)
            SimDay_Update();
    }

    // Until all that is queued is applied.
    static void show()
    {
        // Queued changes take effect over many frames in the state kSimChange. The board must come
        // back to kSimEvent by itself; the limit only keeps a stuck board from hanging the test.
        SimDay_Cmd(kSimShowChange);
        for (i32 frame = 0; frame < 3000 && gSimDay->state == kSimChange; frame++)
            SimDay_Update();
        ASSERT_EQ(gSimDay->state, kSimEvent);
        run(100);
    }

    static SimProgress &sim() { return gProgress->sim; }
};

TEST_F(SimBoard, ChangesEndAtTheirLimits)
{
    SimDay_AddChange(kSimAttack, 25);
    SimDay_AddChange(kSimDefence, 3);
    SimDay_AddChange(kSimDefence, -7); // replaces the other
    SimDay_AddChange(kSimHealth, 0);
    show();
    EXPECT_EQ(sim().simAttack, 10);
    EXPECT_EQ(sim().simDefence, 0);
    EXPECT_EQ(sim().simHealth, 100);

    sim().simScore = 10;
    // Score changes are in hundredths: -350 takes 3 whole points from 10 and leaves 7. The -5000
    // below would take 50 and stops at 0.
    SimDay_AddChange(kSimScore, -350);
    show();
    EXPECT_EQ(sim().simScore, 7);
    SimDay_AddChange(kSimScore, -5000);
    show();
    EXPECT_EQ(sim().simScore, 0);
}

TEST_F(SimBoard, WhoIsWeakHasToRest)
{
    sim().simHealth = 25;
    // 25 - 10 would be 15, but health stops at 20. At that floor only resting is left, and the
    // cursor is moved there; a single point more gives the buttons back.
    SimDay_AddChange(kSimHealth, -10);
    show();
    EXPECT_EQ(sim().simHealth, 20);
    EXPECT_TRUE(SimDay_IsButtonOff(kSimTrain) && SimDay_IsButtonOff(kSimGoOut));
    EXPECT_EQ(gSimDay->cursors[kSimAction], kSimRest);

    SimDay_AddChange(kSimHealth, 1);
    show();
    EXPECT_EQ(sim().simHealth, 21);
    EXPECT_EQ(sim().simButtonsOff, 0u);
}

TEST_F(SimBoard, TheScoreRaisesTheLevel)
{
    constexpr struct {
        i32 score, level;
    } kCases[] = {{50, 0}, {51, 1}, {201, 3}, {60000, 6}};
    for (const auto &[score, level] : kCases) {
        // Queues the difference to the present score, in hundredths, so the cases must stay in
        // rising order: from 0 to 50 is 5000.
        SimDay_AddChange(kSimScore, 100 * (score - sim().simScore));
        gSimDay->state = kSimEvent;
        SimDay_Cmd(kSimShowChange);
        // The score needs more frames the further it has to go, so the last case gets many more.
        run(score > 1000 ? 9000 : 400);
        EXPECT_EQ(sim().simScore, score);
        EXPECT_EQ(sim().simLevel, level) << score;
        EXPECT_EQ(gSimDay->state, kSimEvent);
    }
}

TEST_F(SimBoard, ANewItemTakesTheOldestPlace)
{
    // Nothing is owned yet that an event could give, so the gift has no effect.
    SimDay_GiveItem();
    EXPECT_EQ(SimDay_CountItems(), 0) << "without items that events can give";

    for (const i32 item : {34, 110})
        Save_AddItem(static_cast<u32>(item));
    Save_AddItem(0); // no event gives it
    SimDay_ListItems();
    EXPECT_EQ(gSimDay->itemCount, 2);
    EXPECT_EQ(gSimDay->weightColumn, 1);
    // Four gifts go to places 0, 1, 2 and again 0, so place 1 now holds the oldest item and comes
    // next.
    for (i32 i = 0; i < 4; i++)
        SimDay_GiveItem();
    EXPECT_EQ(SimDay_CountItems(), 3);
    EXPECT_EQ(sim().simItemNext, 1);

    SimDay_TakeItem();
    EXPECT_EQ(sim().simItems[1], -1);
    // Place 0 is still filled, so carried item 0 isn't place 0 but the emptied place 1.
    EXPECT_EQ(SimDay_GetCarriedItem(0), -1);
    EXPECT_GE(SimDay_GetCarriedItem(1), 0);
}

TEST_F(SimBoard, DaysPassAsTheEventSays)
{
    constexpr struct {
        i32 day;
        u32 flag;
        i32 next;
    } kCases[] = {{0, 0, 1}, {16, SimDayWork::kLeap, 19}, {21, SimDayWork::kLeap, 26}, {33, SimDayWork::kSameDay, 33}};
    for (const auto &[day, flag, next] : kCases) {
        sim().simDay = day;
        gSimDay->state = kSimAction;
        gSimDay->screen.flags |= flag;
        SimDay_Cmd(kSimMonitorOff);
        run(60);
        EXPECT_EQ(sim().simDay, next);
        EXPECT_EQ(gSimDay->lamps, next % kSimBlock);
        // The day's flags must be used up, or they would act on the next day too.
        EXPECT_FALSE(gSimDay->screen.flags & (flag | SimDayWork::kMonitorOff));
    }
}

TEST_F(SimBoard, CharmsDecideEveryTraining)
{
    for (const auto &[flag, outcome] : {std::pair{SimDayWork::kBestTraining, 5}, {SimDayWork::kWorstTraining, 0}}) {
        gSimDay->screen.flags = flag;
        // Repeated, because a single roll could give the expected outcome by chance.
        for (i32 i = 0; i < 20; i++) {
            SimEv_RollSecondTraining(gSimDay);
            ASSERT_EQ(gSimTrainOutcome1, outcome);
        }
    }
}

TEST_F(SimBoard, TheBattleGetsWhatHeHasLearned)
{
    gProgress->teams[0][0].fighter = 0;
    sim().simAttack = 7;
    sim().simDefence = 9;
    sim().simHealth = 42;
    sim().simItems[2] = 34;
    SimDay_SetupBattle();
    const BattleSetupMember &player = *BattleSide_GetMember(0, 0);
    // Attack 7 and defence 9 become the items 203 and 281. The three carried places follow, each
    // as its number plus one: the two empty ones give 0, and item 34 in the last gives 35.
    const u16 items[] = {196 + 7, 272 + 9, 0, 0, 35, 0, 0, 0};
    EXPECT_TRUE(std::ranges::equal(player.items.items, items));
    EXPECT_EQ(i32(player.startHealth), 42);
    EXPECT_EQ(BattleSide_GetMemberChara(1, 0), gSimDay->rival);
    EXPECT_EQ(Battle_GetMode(), kModeRanking);
}

// Every event comes to its end when the player confirms whatever comes, with each answer.
TEST_F(SimBoard, EveryEventEnds)
{
    for (i32 event = 0; event < kSimEvents; event++) {
        if (event == 28 || event == 32 || event == 34)
            continue; // games
        for (const i32 answer : {0, 1}) {
            sim().simScore = 500;
            SimDay_PickEvent();
            // SimDay_PickEvent prepares the day with an event of its own choice, which is then
            // replaced by the one under test.
            gSimDay->event = event;
            gSimDay->state = kSimEvent;
            bool over = false;
            for (i32 frame = 0; frame < 20000 && !over; frame++) {
                SimDay_Update();
                if (gSimDay->state == kSimQuestion) {
                    // Answers directly instead of moving the cursor, so both branches are reached
                    // in each event that asks.
                    gSimDay->answer = answer;
                    SimDay_Cmd(kSimQuestionOut);
                }
                constexpr u32 kWaits = SimDayWork::kMonitorOff;
                // The event goes on only while the board is in its own state and the monitor isn't
                // being switched off. Until then only the board is updated.
                if (gSimDay->state != kSimEvent || gSimDay->screen.flags & kWaits)
                    continue;
                // Clearing this each frame takes the place of the player who confirms the text.
                gSimDay->screen.flags &= ~SimDayWork::kTextWaits;
                over = SimEvent_Run(gSimDay, event, 0);
            }
            EXPECT_TRUE(over) << event << ", answer " << answer;
        }
    }
}

// Goes right until the cursor is on the place, then confirms. It is asked anew each frame, so it
// needs no memory of its own.
u32 moveTo(i32 place)
{
    return gSimDay->cursors[kSimEvent] == place ? kGameCross : kGameRight;
}

// Impatient: he presses the button until the next card is his.
u32 pickLowestCard()
{
    // The cursor is still on a card that is already taken. Pressing on must do no harm.
    if (gSimCardPicked >> gSimDay->cursors[kSimEvent] & 1)
        return kGameCross;
    // Looks up where the card that is due next lies. The index is kept at 0 or above because
    // gSimCardNext can be negative.
    const i32 *lowest = std::ranges::find(gSimCardShown, gSimCardOrder[std::max(gSimCardNext, 0)]);
    return moveTo(static_cast<i32>(lowest - gSimCardShown));
}

TEST_F(SimBoard, TheGamesCanBeWon)
{
    constexpr struct {
        const char *name;
        SimGameTurn (*play)(SimDayWork *work);
        u32 (*press)();
    } kGames[] = {
        {"cards", SimCards_Play, pickLowestCard},
        {"rocks", SimRocks_Play, [] { return u32(kGameCross); }},
        {"shuffle", SimTibo_Play, [] { return moveTo(gSimTiboTarget); }},
    };
    for (const auto &[name, play, press] : kGames) {
        SimDay_PickEvent();
        SimGameTurn turn = kSimPlaying;
        for (i32 frame = 0; frame < 6000 && turn == kSimPlaying; frame++) {
            SimDay_Update();
            // Chosen after the update and before the game's turn, so that the button fits the
            // cursor as the game will see it.
            gPad[0].gamePressed = gPad[0].gameRepeat = press();
            turn = play(gSimDay);
        }
        EXPECT_EQ(turn, kSimWon) << name;
    }
}

TEST_F(SimBoard, OnlyTheAnswersCursorMovesSilently)
{
    const struct {
        i32 state;
        // The sounds expected from one step of the cursor. The question expects none, though its
        // cursor has to move like the others.
        PlayedSounds sounds;
    } cases[] = {{kSimAction, {{1, 0}}}, {kSimTraining, {{1, 0}}}, {kSimQuestion, {}}};
    for (const auto &c : cases) {
        gSimDay->state = c.state;
        SimDay_GetPlayer(kSimBoard)->flags |= FlashPlayer::kPad;
        gPad[0].gameRepeat = kGameDown;
        const i32 cursor = gSimDay->cursors[c.state];
        EXPECT_EQ(soundsOf([] { SimDay_Input(nullptr); }), c.sounds) << c.state;
        EXPECT_NE(gSimDay->cursors[c.state], cursor) << c.state;
    }
    // The pad is global, and a button left here would carry over into the next test.
    gPad[0].gameRepeat = 0;
}

} // namespace
