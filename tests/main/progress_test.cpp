/*
 * Checks the step that the game's progress takes after a battle, the menu's music and what is
 * cleared between visits. Each test starts from a new progress record, sets the fields that matter
 * and calls one function on it. The reason for leaving, the step before and the sparring mark
 * together decide where the player goes.
 */
#include "main/progress.h"

#include "battle/battle.h"
#include "core/files/content.h"
#include "core/settings.h"
#include "menus/port_screen.h"
#include "sys/heap.h"

#include <gtest/gtest.h>

namespace {

class Progress : public testing::Test {
protected:
    Progress()
    {
        Heap_Init();
        Progress_Init();
    }
};

TEST_F(Progress, ALeftBattleLeadsBackToWhereItCameFrom)
{
    struct Case {
        i32 step, duelKind;
        u32 reason;
        i32 sparring;
        i32 next;
    };
    const Case cases[] = {
        {41, 0, 0x08, 0, 4}, {41, 0, 0x10, 0, 39},        {38, 1, 0x10, 0, 40}, {44, 0, 0x10, 0, 45},
        {7, 0, 0x10, 0, 7},  {39, 0, 0x80, 0, 38},        {9, 0, 0x800, 0, 6},  {53, 0, 0x1000, 0, 56},
        {7, 0, 0x04, 0, 7},  {39, 0, 0x08 | 0x10, 1, 80}, {39, 0, 0x10, 1, 80}, {39, 0, 0x08, 1, 4},
    };
    for (const Case &c : cases) {
        gProgress->step = c.step;
        gProgress->duelKind = c.duelKind;
        // All bits are set, so that it shows which ones a result takes away.
        gProgress->flags = 0xFF;
        gPortQvoSpar = c.sparring;
        gPortScreen = 0;
        Battle_GetResult()->flags = 0x08;
        Battle_GetResult()->reason = c.reason;
        Progress_ApplyResult();
        EXPECT_EQ(gProgress->step, c.next) << c.step << " " << c.reason;
        // The sparring mark holds for one battle and is used up whatever the reason was.
        EXPECT_EQ(gPortQvoSpar, 0);
        EXPECT_EQ(gPortScreen, c.next == 80);
        // Reason 0x08 clears the bits 0x30: 0xFF becomes 0xCF. This holds when it comes together
        // with 0x10, too.
        EXPECT_EQ(gProgress->flags, c.reason & 0x08 ? 0xCFu : 0xFFu);
        EXPECT_EQ(gProgress->replayFlags, c.reason == 0x1000);
        // The call only has to set this, so it is cleared for the next case.
        gProgress->replayFlags = 0;
    }

    // A battle that was fought to its end leaves the step to its mode.
    Battle_GetResult()->flags = 0x01;
    // The same reason led from step 41 to 4 above; with other result flags it is ignored.
    Battle_GetResult()->reason = 0x08;
    gProgress->step = 39;
    Progress_ApplyResult();
    EXPECT_EQ(gProgress->step, 39);
}

TEST_F(Progress, PlaysOnlyMusicThatExists)
{
    struct Case {
        i32 setting, songs, music;
    };
    // Songs of the player's own count from 204072, so with one song 204072 exists and 204073
    // doesn't. Whatever doesn't exist becomes 2070.
    for (const Case &c : {Case{2303, 0, 2303},
                          {2304, 0, 2070},
                          {0, 0, 2070},
                          {204072, 0, 2070},
                          {204072, 1, 204072},
                          {204073, 1, 2070}}) {
        Port_SettingSave("main_menu_bgm", c.setting);
        gPortSongCount = c.songs;
        EXPECT_EQ(Progress_GetMenuMusic(), c.music) << c.setting;
    }
}

TEST_F(Progress, AVisitEndsWithEmptyChoices)
{
    gProgress->duelKind = 2;
    gProgress->loadingScreen = 3;
    gProgress->teams[1][4].column = 7;
    Progress_ClearSession();
    EXPECT_EQ(gProgress->duelKind, 0);
    // Not a choice of this visit, so it survives the clearing.
    EXPECT_EQ(gProgress->loadingScreen, 3);
    EXPECT_EQ(gProgress->teams[0][4].column, 0);
    // The second team's empty column is 1 and the first team's is 0, so clearing can't just zero
    // the record.
    EXPECT_EQ(gProgress->teams[1][4].column, 1);
    Progress_ClearTeams();
    // An empty place among a replay's fighters holds 164, as 0 would not mean empty.
    EXPECT_EQ(gProgress->replays[6].fighters[1][4], 164);
}

} // namespace
