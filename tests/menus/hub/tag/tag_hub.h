// The hub's record and a pad, for the tag-team screens.
#pragma once

#include "core/settings.h"
#include "main/game_main.h"
#include "menus/hub/hub.h"
#include "peer/tag_lobby.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"

#include <gtest/gtest.h>

#include <cstdlib>

class TagHub : public testing::Test {
protected:
    TagHub()
    {
        setenv("KLW_GS", "none", 1);
        Game_Init(); // sounds
        sQv = Heap_New<QvHub>();
        sQv->roomMove = -1;
        setenv("KLX_RENDER_TEST", "1", 1);
        PortQvo_TagEntry(kSectionLocal);
        Qv_TagHealthSettings(0);
        sQv->teamLeft = 2;
        sQv->teamRight = 3;
        sQv->section = kSectionLocal;
        sQv->screen = kHubTag;
    }
    ~TagHub() override { Port_TagClose(); }

    static void press(HubInput *input, u32 buttons, i32 times = 1)
    {
        gPad[0].gamePressed = gPad[0].gameRepeat = buttons;
        for (i32 i = 0; i < times; i++)
            input(true);
    }
};
