// Tests that go through the stages of the team select on their own.
#include "core/environment.h"
#include "core/start/exit.h"
#include "menus/select/team_select.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr i32 kFirstPress = 169, kPressEvery = 40, kLastFrame = 2568;

u32 buttonAt(i32 frame)
{
    constexpr i32 kRightUntil = 568, kLeftUntil = 968, kDownUntil = 1768;
    if (frame < kFirstPress || (frame - kFirstPress) % kPressEvery != 0)
        return 0;
    if (frame <= kRightUntil)
        return kGameRight;
    if (frame <= kLeftUntil)
        return kGameLeft;
    return frame <= kDownUntil ? kGameDown : kGameUp;
}

void openOnFirstStage()
{
    StagePicker &picker = gTeamSel->stage;
    const i32 *stages = picker.stages, *end = stages + picker.stageCount;
    const i32 *first = std::find(stages, end, 0);
    const i32 index = first == end ? 0 : static_cast<i32>(first - stages);
    StagePicker_GoTo(&picker, index);
    TeamSel_OpenMap();
    std::fprintf(stderr, "team map selector fixture: stage=0 index=%d count=%d\n", index, picker.stageCount);
}

} // namespace

void TeamSel_PlayTest()
{
    static i32 frame;
    if (!Port_GetTestEnv("KLX_TEAM_MAP_BROWSE_TEST"))
        return;
    gPad[0].gameHeld = gPad[0].gamePressed = gPad[0].gameRepeat = 0;
    if (!(gTeamSel->player.flags & FlashPlayer::kPad))
        return;
    if (frame++ == 0)
        openOnFirstStage();
    gPad[0].gameRepeat = buttonAt(frame);
    if (frame <= kLastFrame)
        return;
    std::fputs("team map browse fixture: complete\n", stderr);
    Port_Exit(0);
}

void TeamSel_ReportStage()
{
    const StagePicker &picker = gTeamSel->stage;
    if (Port_GetTestEnv("KLX_MAP_BROWSE_TEST"))
        std::fprintf(stderr, "team map browse request: stage=%d row=%d col=%d\n", picker.stage, picker.row,
                     picker.column);
}
