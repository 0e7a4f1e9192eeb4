// A test run enters a room's code on the keypad.
#include "menus/hub/test/test.h"

#include "main/game_main.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"

#include <gtest/gtest.h>

#include <cstdlib>

// Lets the hub's scripted join run against the real keypad. In a frame HubJoinTest_Play may press
// buttons, Qv_PadUpdate turns them into a key, and the test stores the letter itself. The code to
// enter comes from KLX_TAG_DRAFT_JOIN.
TEST(HubJoinTest, TypesTheCodeAndJoins)
{
    for (const auto &[name, value] : {std::pair{"KLW_GS", "none"},
                                      {"KLX_RENDER_TEST", "1"},
                                      {"KLX_TAG_JOIN_UI_TEST", "1"},
                                      {"KLX_TAG_DRAFT_JOIN", "Z9A0KB"}})
        setenv(name, value, 1);
    Game_Init();
    sQv = Heap_New<QvHub>();
    sQv->screen = kHubJoin;
    i32 key = 0;
    // A positive key is a character and -kKeyDone ends the entry. The limit of 5000 frames stops a
    // script that never gets there.
    for (; key != -kKeyDone && sQv->screenFrames < 5000; sQv->screenFrames++) {
        // Cleared each frame, or a button would count as pressed again in the next one.
        gPad[0].gamePressed = gPad[0].gameRepeat = 0;
        HubJoinTest_Play();
        key = Qv_PadUpdate(kTagCodeKeypad);
        if (key > 0)
            sQv->search.code[sQv->codeLen++] = static_cast<char>(key);
    }
    EXPECT_STREQ(sQv->search.code, "Z9A0KB");
    EXPECT_EQ(key, -kKeyDone);
}
