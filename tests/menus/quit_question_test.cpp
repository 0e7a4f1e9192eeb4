#include "menus/quit_question.h"

#include "battle/tag/state.h"
#include "core/game_thread.h"
#include "gs/placement/aspect.h"
#include "main/game_main.h"
#include "main/progress.h"
#include "net/match/match.h"
#include "net/state/snapshot.h"
#include "peer/tag/client.h"
#include "sys/dma.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/screen/dialog.h"
#include "ui/overlay/quit.h"

#include <SDL3/SDL_events.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

namespace {

class QuitQuestion : public testing::Test {
protected:
    QuitQuestion()
    {
        setenv("KLW_GS", "none", 1);
        Game_Init();
        blocks = Heap_CountUsedBlocks(0);
    }

    static void draw(i32 blanks = 1)
    {
        Dma_ResetBuffers();
        PortQuit_Draw(blanks);
    }

    static void drawUntil(i32 (*condition)())
    {
        for (i32 i = 0; i < 200 && !condition(); i++)
            draw();
        EXPECT_TRUE(condition());
    }

    static void act(i32 action)
    {
        PortQuit_Action(action);
        draw();
    }

    static void press(SDL_Scancode key)
    {
        SDL_Event event{};
        event.type = SDL_EVENT_KEY_DOWN;
        event.key.scancode = key;
        event.key.key = SDL_GetKeyFromScancode(key, SDL_KMOD_NONE, false);
        Quit_Event(&event);
        draw();
    }

    static i32 isOver() { return !PortQuit_Active(); }

    i32 blocks;
};

TEST_F(QuitQuestion, NoLeavesNothingBehind)
{
    Dialog other{};
    gDialog = &other;
    for (const i32 refusal : {kQuitConfirm, kQuitCancel}) {
        PortQuit_Request();
        EXPECT_TRUE(PortQuit_Active());
        EXPECT_EQ(PortQuit_Cursor(), 1);
        drawUntil(PortQuit_Ready);
        act(kQuitMove);
        EXPECT_EQ(PortQuit_Cursor(), 0);
        act(kQuitMove);
        act(refusal);
        EXPECT_FALSE(PortQuit_Ready());
        drawUntil(isOver);
        EXPECT_FALSE(PortQuit_Failed());
        EXPECT_EQ(Heap_CountUsedBlocks(0), blocks);
        EXPECT_EQ(gDialog, &other);
    }
}

TEST_F(QuitQuestion, YesEndsTheProgram)
{
    const auto quit = [] {
        PortQuit_Request();
        draw();
        PortQuit_Action(kQuitMove); // waits until the window is open
        drawUntil(PortQuit_Ready);
        draw();
        PortQuit_Action(kQuitConfirm);
        draw();
    };
    EXPECT_EXIT((quit(), drawUntil(isOver)), testing::ExitedWithCode(0), "");
    EXPECT_EXIT((quit(), PortQuit_Close()), testing::ExitedWithCode(0), "") << "also when an online battle begins";
}

TEST_F(QuitQuestion, TakesTheKeysOfTheGame)
{
    PortQuit_Request();
    drawUntil(PortQuit_Ready);
    press(SDL_SCANCODE_A);
    EXPECT_EQ(PortQuit_Cursor(), 0);
    const auto confirm = [] {
        press(SDL_SCANCODE_K);
        drawUntil(isOver);
    };
    EXPECT_EXIT(confirm(), testing::ExitedWithCode(0), "");
    press(SDL_SCANCODE_I);
    drawUntil(isOver);
}

TEST_F(QuitQuestion, TakesTheMouse)
{
    const auto click = [](i32 x, i32 y) {
        PortQuit_Click(x, y);
        draw();
    };
    PortQuit_Request();
    drawUntil(PortQuit_Ready);
    click(256, 200); // the question itself
    EXPECT_TRUE(PortQuit_Ready());
    const auto accept = [&] {
        click(150, 320);
        drawUntil(isOver);
    };
    EXPECT_EXIT(accept(), testing::ExitedWithCode(0), "");
    click(350, 320);
    EXPECT_FALSE(PortQuit_Ready());
    drawUntil(isOver);
}

// At 16:9, where the right button's outer end is on the screen.
TEST_F(QuitQuestion, TakesTheMouseWhereTheButtonsAreDrawn)
{
    const struct {
        const char *name;
        i32 isMenu, menus43, menusWide, end;
    } cases[] = {
        {"battle, menus at 4:3", 0, 1, 1, 379}, {"battle, stretched menus", 0, 0, 0, 379}, {"battle", 0, 0, 1, 379},
        {"menu at 4:3", 1, 1, 1, 420},          {"stretched menu", 1, 0, 0, 420},          {"menu", 1, 0, 1, 379},
    };
    Port_SetAspectMilli(1778);
    for (const auto &c : cases) {
        gPortMenuMode = c.isMenu;
        Port_Menus43Set(c.menus43);
        Port_MenusWideSet(c.menusWide);
        PortQuit_Request();
        drawUntil(PortQuit_Ready);
        PortQuit_Click(c.end + 2, 320);
        draw();
        EXPECT_TRUE(PortQuit_Ready()) << c.name;
        PortQuit_Click(c.end - 2, 320);
        draw();
        EXPECT_FALSE(PortQuit_Ready()) << c.name;
        drawUntil(isOver);
    }
}

TEST_F(QuitQuestion, AFullHeapLeavesItToTheOverlay)
{
    while (Heap_GetLargestFree() > 0x30000)
        Heap_Alloc(0x10000, 16, 0, 0);
    const i32 used = Heap_CountUsedBlocks(0);
    PortQuit_Request();
    draw();
    EXPECT_TRUE(PortQuit_Failed());
    EXPECT_FALSE(PortQuit_Active());
    EXPECT_EQ(Heap_CountUsedBlocks(0), used);
    PortQuit_Dismiss();
    EXPECT_FALSE(PortQuit_Failed());
}

// Only one of the copies would have the window in its heap.
TEST_F(QuitQuestion, AnOnlineBattleLeavesItToTheOverlay)
{
    sTagActors = 4;
    sTagClient.isNetwork = true;
    TagClient_Show();
    PortQuit_Request();
    draw();
    EXPECT_TRUE(PortQuit_Failed());
}

// The game starts over for a match of two, and goes on afterwards where it was.
TEST_F(QuitQuestion, AMatchThatBeginsMeanwhileClosesIt)
{
    static StateSnapshot start, own;
    if (state_save(&start)) {
        draw();
        EXPECT_FALSE(PortQuit_Active());
        state_load(&own);
    }
    PortQuit_Request();
    drawUntil(PortQuit_Ready);
    if (!state_save(&own))
        state_load(&start);
    draw();
    EXPECT_EQ(Heap_CountUsedBlocks(0), blocks);
}

// Its last picture stays until the players have met.
TEST_F(QuitQuestion, AMatchConnectsOnlyWhenItHasLeftThePicture)
{
    constexpr i32 kMost = 10;
    UdpSocket other;
    other.open(0);
    Port_SessionPoll(); // keeps the game's start
    PortQuit_Request();
    drawUntil(PortQuit_Ready);
    Port_SessionRequest(kHost, "", other.port()); // which ends at once, since the port is taken
    i32 frames = 0;
    for (Port_SessionPoll(); !Port_NetSessionsEnded() && frames < kMost; Port_SessionPoll()) {
        draw();
        frames++;
    }
    EXPECT_EQ(frames, 2);
    EXPECT_TRUE(PortQuit_Failed()) << "the overlay asks on";
    EXPECT_EQ(Heap_CountUsedBlocks(0), blocks);
}

// The window is still closing when it begins.
TEST_F(QuitQuestion, AMatchThatBeginsMeanwhileDoesntAskAgain)
{
    PortQuit_Request();
    drawUntil(PortQuit_Ready);
    const auto accept = [] {
        act(kQuitMove);
        act(kQuitConfirm);
        PortQuit_Fail();
        GameThread_Work();
    };
    EXPECT_EXIT(accept(), testing::ExitedWithCode(0), "");
    act(kQuitCancel);
    PortQuit_Fail();
    EXPECT_FALSE(PortQuit_Failed());
    draw();
    EXPECT_EQ(Heap_CountUsedBlocks(0), blocks);
}

TEST_F(QuitQuestion, TakesOnlyWholeTextsThatFit)
{
    std::string text;
    for (i32 i = 0; i < 255; i++)
        text += "é";
    EXPECT_TRUE(quit_copy_text(text.c_str()));
    EXPECT_FALSE(quit_copy_text((text + "x").c_str()));
    EXPECT_FALSE(quit_copy_text("\xC3"));
}

} // namespace
