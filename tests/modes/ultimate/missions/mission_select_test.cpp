/*
 * Plays the mission selection with single presses and checks paging, what is remembered, the
 * guide's idle talk and the battle that is set up. open() loads the archive and waits until the
 * pad is accepted; after that press() sends a button and tells which mission the cursor is on. The
 * last test bypasses the menu and gives MisSel_SetupBattle a mission row of its own.
 */
#include "modes/ultimate/missions/select.h"

#include "battle/setup.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"

namespace {

constexpr i32 kMember = 2;

class MissionSelect : public WithClips {
protected:
    void open()
    {
        Screen_LoadArchive(kSlotUltimate, kUbArchive);
        MisSel_Init(kMember);
        while (!(gMisSel->menu.screen.player.flags & FlashPlayer::kPad))
            frame(0);
    }

    void frame(u32 buttons)
    {
        Dma_ResetBuffers();
        MisSel_Update();
        MisSel_UpdateVoice();
        MisSel_Draw();
        // The buttons are set after updating and drawing, so only the input below sees them in
        // this frame, and only if nobody is talking.
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        if (!gMisSel->menu.screen.talk.step)
            MisSel_Input(&result);
    }

    // The empty frame after the button lets the screen react and releases the button. The result
    // counts across pages: page 1 with cursor 4 is mission 9.
    i32 press(u32 button)
    {
        frame(button);
        frame(0);
        return gMisSel->page * kMissionsOnPage + gMisSel->menu.cursor;
    }

    bool isShown(const char *name)
    {
        FlashPlayer *player = &gMisSel->menu.screen.player;
        return FlashClipList_FindByName(player->clips, name)->state & FlashClip::kVisible;
    }

    i32 result = 1;
};

TEST_F(MissionSelect, TurnsPagesUpToTheLastOpenOne)
{
    // Two open pages hold the missions 0 to 9. Left does nothing on the first page and right
    // nothing on the last. Up from 0 wraps to 4, right keeps the row and gives 9, and down from 9
    // wraps to 5, all within the page.
    gSaveData->missionOpen = 2;
    open();
    EXPECT_FALSE(isShown("mc_yajirusi_l"));
    EXPECT_EQ(press(kGameLeft), 0);
    EXPECT_EQ(press(kGameUp), 4);
    EXPECT_EQ(press(kGameRight), 9);
    EXPECT_FALSE(isShown("mc_yajirusi_r"));
    EXPECT_EQ(press(kGameRight), 9);
    EXPECT_EQ(press(kGameDown), 5);
}

TEST_F(MissionSelect, RemembersOnlyAConfirmedMission)
{
    open();
    press(kGameRight);
    press(kGameDown);
    press(kGameCross);
    // Right leads from 0 to 5 and down to 6, which is page 1, row 1.
    EXPECT_EQ(gMisSel->chosen, 6);
    press(kGameTriangle);
    EXPECT_EQ(gMisSel->menu.view, kPlateList);
    // Going back with the triangle leaves the progress alone; only the second cross in a row
    // writes page and position.
    EXPECT_EQ(gProgress->ub.missionPage, 0);
    press(kGameCross);
    press(kGameCross);
    EXPECT_TRUE(gMisSel->menu.screen.flags & kScreenLeaving);
    EXPECT_EQ(gProgress->ub.missionPage, 1);
    EXPECT_EQ(gProgress->subMenuPosition, 1);
}

TEST_F(MissionSelect, TheGuideTalksToAPlayerWhoDoesNothing)
{
    constexpr i32 kHalfAMinute = 1800, kIdleLine = 53;
    open();
    for (i32 i = 0; i < kHalfAMinute - 10; i++)
        frame(0);
    press(kGameDown);
    // The press has started the waiting anew. Otherwise these 1790 frames on top of the first 1790
    // would be far past the limit.
    for (i32 i = 0; i < kHalfAMinute - 10; i++)
        frame(0);
    EXPECT_NE(gMisSel->menu.screen.talk.line, kIdleLine);
    // 1791 idle frames have passed since the button, and 20 more go beyond 1800.
    for (i32 i = 0; i < 20; i++)
        frame(0);
    EXPECT_EQ(gMisSel->menu.screen.talk.line, kIdleLine);
}

TEST_F(MissionSelect, SetsUpTheFoesAndWhoMayFightThem)
{
    struct Case {
        u16 kind;
        i32 foes, members;
    };
    // The number of members depends on the kind and not on the foes: kind 2 has five foes and 3
    // members, kind 10 three foes and 5 members. Kind 9 has no foes at all.
    constexpr Case kCases[] = {{0, 1, 1}, {1, 2, 2}, {2, 5, 3},  {3, 4, 4}, {4, 1, 0},
                               {6, 5, 5}, {9, 0, 0}, {10, 3, 5}, {13, 1, 0}};
    constexpr i32 kScript = 7;
    open();
    // A mission names its foes by their row in gMisSel->foes, so an empty place needs the index of
    // a row whose character is kNobody.
    const i32 nobody =
        static_cast<i32>(std::find_if(gMisSel->foes.get(), gMisSel->foes.get() + 1000,
                                      [](const UbFoeRow &foe) { return foe.character == UbFoeRow::kNobody; }) -
                         gMisSel->foes.get());
    // A copy of the first mission that the loop can change. gMisSel points at it from here on, so
    // it has to outlive the calls of MisSel_SetupBattle.
    MissionRow row = gMisSel->missions[0];
    row.rule.announcer = kAny;
    row.script = kScript;
    row.costLimit = 2;
    gMisSel->missions = &row;
    for (const Case &c : kCases) {
        row.kind = c.kind;
        for (i32 i = 0; i < kMissionFoes; i++)
            row.foes[i] = i < c.foes ? i : nobody;
        MisSel_SetupBattle();
        EXPECT_EQ(BattleSide_GetMemberCount(1), c.foes) << c.kind;
        EXPECT_EQ(gProgress->ub.members, c.members) << c.kind;
        EXPECT_EQ(gProgress->ub.costLimit, 2);
        // The row carries the script in all cases, but only the scripted kind may pass it on.
        EXPECT_EQ(Battle_GetScript(), c.kind == MissionRow::kScripted ? kScript : -1) << c.kind;
        EXPECT_EQ(Battle_GetMode(), kAny);
        EXPECT_LT(Battle_GetAnnouncer(), 8);
    }
}

} // namespace
