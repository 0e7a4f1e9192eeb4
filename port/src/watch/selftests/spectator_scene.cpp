// KLX_TAG_SPECTATOR_TEST: a beaten player looks at his allies, one after the other. Others watch what he sees.
#include "battle/tag.h"
#include "sys/pads/pad.h"
#include "watch/selftests/scene_tools.h"
#include "watch/selftests/tag_scenes.h"

static void setUp(i32, i32)
{
    constexpr i32 kNext = 60, kPrevious = 120;
    static i32 frame;

    if (!TagBattle_Spectating())
        return;
    frame++;
    if (frame == kNext)
        Scene_Press(0, 0, kPadR1);
    else if (frame == kPrevious)
        Scene_Press(0, 0, kPadL1);
}

const TagScene kSpectatorScene = {"KLX_TAG_SPECTATOR_TEST", false, setUp, [](i32, i32) {}};
