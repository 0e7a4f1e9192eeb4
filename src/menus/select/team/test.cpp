// Tests that go through the stages of the team select on their own.
#include "core/environment.h"
#include "menus/select/team_select.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <cstdio>

namespace {

void openOnFirstStage()
{
    StagePicker &picker = gTeamSel->stage;
    const i32 *stages = picker.stages, *end = stages + picker.stageCount;
    // Looks up the position of stage 0 in the picker's list; if the list were 4, 7, 0, the index
    // would be 2. Without stage 0 the first entry is taken.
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
    // Drops the real input of the first pad before the scripted browsing.
    gPad[0].gameHeld = gPad[0].gamePressed = gPad[0].gameRepeat = 0;
    if (!(gTeamSel->player.flags & FlashPlayer::kPad))
        return;
    if (frame++ == 0)
        openOnFirstStage();
    // Only calls that get past the flag check count, so the first one passes 2.
    DuelScreen_BrowseStages(frame + 1, "team map");
}
