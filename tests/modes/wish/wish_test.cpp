// Plays the wish screen of the sample.
#include "modes/wish/wish.h"

#include "gs/placement/placement.h"
#include "main/game_main.h"
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "modes/wish/scene.h"
#include "sys/dma.h"
#include "sys/pads/pad.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

class Wishes : public testing::Test {
protected:
    Wishes()
    {
        setenv("KLW_GS", "none", 1);
        Game_Init();
        Screen_LoadArchive(12, 24);
        // Nine bits are set here. Opening the scene takes away the lower seven, which is why 0x180
        // is left in the first test.
        gSaveData->ballFlags = 0x1FF;
    }

    void open(i32 kind)
    {
        // Qorin_Init settles the kind by itself, so the scene is ended and begun anew until the
        // wanted kind comes up.
        Qorin_Init(2);
        while (gQorin->kind != kind) {
            Qorin_Term();
            Dma_ResetBuffers();
            Qorin_Init(2);
        }
    }

    // Drawing comes before the update, so what the buttons change shows in the next call's
    // picture. Both pad fields are overwritten on each call, so a press lasts for a single frame.
    void frame(u32 buttons = 0)
    {
        Screen_BeginFrame();
        Flash_Advance(&gQorin->player);
        Qorin_Draw();
        Screen_EndFrame();
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        Qorin_Update();
    }

    template <class Condition>
    void waitFor(Condition isMet)
    {
        // A condition that is met already costs no frame. The limit makes a scene that never gets
        // there fail instead of running on for ever.
        for (i32 i = 0; i < 1000 && !isMet(); i++)
            frame();
        ASSERT_TRUE(isMet());
    }

    void openList()
    {
        waitFor([] { return QorinScene_GetState() == kSceneReady; });
        frame();
        frame(kGameCross); // he needn't finish
        waitFor([] { return (gQorin->player.flags & FlashPlayer::kPad) != 0; });
        frame();
    }

    // Confirmation opens on the second answer.
    void wish()
    {
        frame(kGameCross);
        frame(kGameUp);
        frame(kGameCross);
    }
};

TEST_F(Wishes, AllAreGrantedBeforeHeLeaves)
{
    const struct {
        // The sums follow from 5 at the start: 5 + 1 * 100'000 = 100'005 for kind 0, and 5 + 3 *
        // 50'000 = 150'005 for kind 1.
        i32 kind, wishes, money;
    } cases[] = {{0, 1, 100'000}, {1, 3, 50'000}};
    for (const auto &c : cases) {
        gSaveData->money = 5;
        open(c.kind);
        EXPECT_EQ(gSaveData->ballFlags, 0x180u);
        openList();
        frame(kGameCross);
        frame(kGameCross); // on "not yet"
        EXPECT_EQ(gQorin->step, QorinWork::kList);
        for (i32 i = 0; i < c.wishes; i++) {
            EXPECT_EQ(gQorin->step, QorinWork::kList);
            wish();
            EXPECT_EQ(gQorin->step, QorinWork::kGet);
            // Leaves the step that hands the wish over: back to the list while wishes remain, on
            // to the farewell after the last.
            frame(kGameCross);
        }
        EXPECT_EQ(gSaveData->money, 5 + c.wishes * c.money);
        EXPECT_EQ(gQorin->step, QorinWork::kFarewell);
        frame(kGameCross);
        waitFor([] { return QorinScene_GetState() == kSceneOver; });
        Qorin_Term();
        Dma_ResetBuffers();
    }
}

TEST_F(Wishes, ThosePlayersHaveAreRefusedAndWithNothingLeftHeSaysGoodbye)
{
    constexpr QorinWishRow kLamp = {3, kWishItem};
    open(0);
    // The scene goes on using this array after the assignment, so it has to live until the last
    // frame.
    QorinWishRow rows[] = {kLamp, kLamp, kLamp, {33, kWishCharacter}};
    gQorin->wishes = rows;
    openList();
    Qorin_Grant(kLamp);
    gQorin->wishes = rows;
    frame();
    EXPECT_EQ(gQorin->step, QorinWork::kFarewell);
    EXPECT_EQ(gQorin->granted, 0);
}

TEST_F(Wishes, TheListTurnsRound)
{
    open(1);
    openList();
    const auto shown = [] { return std::pair(gQorin->first, gQorin->cursor); };
    frame(kGameUp);
    EXPECT_EQ(shown(), std::pair(6, 0));
    EXPECT_EQ(gQorin->outgoing, 3);
    // Taking first + cursor as the row, up led to row 6; four steps down pass rows 0, 1 and 2 and
    // end on 3.
    for (i32 i = 0; i < 4; i++)
        frame(kGameDown);
    EXPECT_EQ(shown(), std::pair(0, 3));
    EXPECT_EQ(gQorin->outgoing, 6);
}

TEST_F(Wishes, AreLaidOutForWidePictures)
{
    open(0);
    frame();
    EXPECT_NE(Port_UpdateMenuScreen(), 0);
}

TEST_F(Wishes, FriendsComeTogether)
{
    constexpr QorinWishRow kFirst = {160, kWishCharacter}, kSecond = {161, kWishCharacter};
    open(0);
    Qorin_Grant(kFirst);
    EXPECT_TRUE(Qorin_IsOwned(kFirst));
    EXPECT_TRUE(Qorin_GrantCompanion(kFirst));
    EXPECT_TRUE(Qorin_IsOwned(kSecond));
    // The second of the pair is owned by now, so there is nobody left to bring along.
    EXPECT_FALSE(Qorin_GrantCompanion(kFirst));
}

} // namespace
