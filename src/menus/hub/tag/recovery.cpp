// Rules that are a list of stored values: the revival of allies, and cooperative fusion.
#include "menus/hub/hub.h"
#include "menus/hub/tag/options.h"

#include "core/settings.h"
#include "sys/pads/pad.h"

#include <iterator>

namespace {

constexpr const char *kMethods[] = {"Stand still", "Charge ki"};
// The position of the beans in kRecovery; it has to move along if rows are added before them.
constexpr i32 kBeans = 8;

// Keys, ranges and usual values come from kTagRules, so only labels, steps and formats are set
// here.
const StoredOption kRecovery[] = {
    makeRule("Team 1 revival", kTagReviveLeft),
    makeRule("Team 2 revival", kTagReviveRight),
    makeRule("Revival duration", kTagReviveSeconds, 1, "%d s"),
    makeRule("Revival method", kTagReviveCharge, 1, nullptr, kMethods),
    makeRule("Revived health", kTagReviveHealth, 1, "%d%%"),
    makeRule("Revival radius", kTagReviveRadius, 1, "%d"),
    makeRule("Marker opacity", kTagReviveOpacity, 1, "%d%%"),
    makeRule("CPU rescue", kTagReviveCpu),
    makeRule("Qelvan Beans", kTagBeans, 1, "%d"),
};
const StoredOption kFusion[] = {
    makeRule("Cooperative fusion", kTagFusion),
    makeRule("Temporary fusion duration", kTagFusionSeconds, 10, "%d s"),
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
    // Can be called without a press: StoredOption_Change ignores a step of zero, and also any step
    // from a member of a room.
    StoredOption_Change(options[*cursor], TagOptions_GetStep());
    return true;
}

} // namespace

void HubRecovery_Input(bool isOpen)
{
    // The local battle screen starts with sTagOfflineBeans and stores it, so the new count has to
    // be copied there or the old one would be used. A room's count must not replace it.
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
    // Writes the settings in the same update as a press, where the recovery list leaves that to
    // TagOptions_Back.
    if (TagOptions_GetStep())
        Port_SettingsWrite();
}

HubOption HubFusion_GetOption(i32 row)
{
    return StoredOption_Describe(kFusion[row], StoredOption_Get(kFusion[row]));
}
