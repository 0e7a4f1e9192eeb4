/*
 * Runs the hub's tests and gives them shared tools. HubTest_Prepare and HubTest_Play pass each
 * call on to the groups of tests in a fixed order. The tests steer through sQv and the scripted
 * pad: settings are written straight into sQv, while HubTest_Walk reads the screen and cursor from
 * it and answers with one button at a time.
 */
#include "menus/hub/test/test.h"

#include "core/environment.h"
#include "menus/hub/parts.h"
#include "menus/scripted_pad.h"

#include <algorithm>
#include <cstdlib>

void HubTest_Prepare()
{
    HubPreviews_Prepare();
    HubTagTest_Prepare();
    HubJoinTest_Prepare();
    HubRoomTest_Prepare();
}

void HubTest_Play()
{
    HubPreviews_Play();
    HubTagTest_Play();
    HubJoinTest_Play();
    HubRoomTest_Play();
}

// Text that is no number gives 0, not the fallback, so callers clamp the result.
i32 HubTest_GetNumber(const char *variable, i32 fallback)
{
    const char *value = Port_GetEnv(variable);
    return value ? std::atoi(value) : fallback;
}

// KLX_TAG_TEST_SIZE replaces the caller's size, and each side may then override it. With size 4
// and a left of 9, the teams are 5 and 4.
void HubTest_SetTeams(i32 size)
{
    constexpr i32 kLargest = 5, kOwnTeams = 3;
    size = HubTest_GetNumber("KLX_TAG_TEST_SIZE", size);
    sQv->teamLeft = std::clamp(HubTest_GetNumber("KLX_TAG_TEST_LEFT", size), 1, kLargest);
    sQv->teamRight = std::clamp(HubTest_GetNumber("KLX_TAG_TEST_RIGHT", size), 1, kLargest);
    sQv->tagFormat = kOwnTeams;
    sQv->freeForAll = 0;
    sQv->cpuFill = 1;
    sQv->cpuDifficulty = std::clamp(HubTest_GetNumber("KLX_TAG_TEST_DIFFICULTY", 2), 0, 4);
}

bool HubTest_IsPressFrame()
{
    constexpr i32 kPeriod = 18;
    // True at screen frames 17, 35, 53 and so on, so never on the frame a screen opens.
    return sQv->screenFrames % kPeriod == kPeriod - 1;
}

void HubTest_Walk(std::span<const HubStop> way)
{
    // The first stop for the current screen wins, so a table can hold only one useful stop per
    // screen. On a screen without a stop nothing is pressed.
    const auto stop = std::ranges::find(way, sQv->screen, &HubStop::screen);
    if (stop == way.end() || !HubTest_IsPressFrame())
        return;
    const bool isThere = !stop->cursor || (*sQv).*stop->cursor == stop->row;
    ScriptedPad_Press(isThere ? stop->button : u32{kGameDown});
}
