// Rules that are a list of stored values: the revival of allies, and cooperative fusion.
#include "menus/hub/hub.h"
#include "menus/hub/tag/options.h"

#include "sys/pads/pad.h"

#include <iterator>

namespace {

constexpr const char *kMethods[] = {"Stand still", "Charge ki"};
constexpr i32 kBeans = 8;

const StoredOption kRecovery[] = {
    makeSwitch("Team 1 revival", "tag_revive_team1", 0),
    makeSwitch("Team 2 revival", "tag_revive_team2", 0),
    {"Revival duration", "tag_revive_seconds", 10, 5, 20, 1, "%d s"},
    {"Revival method", "tag_revive_charge", 0, 0, 1, 1, nullptr, kMethods},
    {"Revived health", "tag_revive_health", 25, 1, 100, 1, "%d%%"},
    {"Revival radius", "tag_revive_radius", 40, 20, 100, 1, "%d"},
    {"Marker opacity", "tag_revive_opacity", 30, 10, 80, 1, "%d%%"},
    makeSwitch("CPU rescue", "tag_revive_cpu", 1),
    {"Qelvan Beans", "tag_off_qelvan", 0, 0, 5, 1, "%d"},
};
const StoredOption kFusion[] = {
    makeSwitch("Cooperative fusion", "tag_off_fusion", 1),
    {"Temporary fusion duration", "tag_fusion_seconds", 150, 10, 600, 10, "%d s"},
};

// True when the player stays on the screen.
bool updateList(const StoredOption *options, i32 count, i32 *cursor, bool isOpen)
{
    if (TagOptions_RoomHasGoneOn())
        return false;
    TagOptions_Prompt();
    if (!isOpen)
        return true;
    if (Qv_Pressed(kGameTriangle)) {
        TagOptions_Back(sTagDetailReturn);
        return false;
    }
    Ps_Move(cursor, count);
    StoredOption_Change(options[*cursor], TagOptions_GetStep());
    return true;
}

} // namespace

void HubRecovery_Input(bool isOpen)
{
    if (updateList(kRecovery, std::size(kRecovery), &sTagRecoveryRow, isOpen) && !sTagConfigRoom)
        sTagOfflineBeans = StoredOption_Get(kRecovery[kBeans]);
}

HubOption HubRecovery_GetOption(i32 row)
{
    return StoredOption_Describe(kRecovery[row], StoredOption_Get(kRecovery[row]));
}

void HubFusion_Input(bool isOpen)
{
    updateList(kFusion, std::size(kFusion), &sTagFusionRow, isOpen);
}

HubOption HubFusion_GetOption(i32 row)
{
    return StoredOption_Describe(kFusion[row], StoredOption_Get(kFusion[row]));
}
