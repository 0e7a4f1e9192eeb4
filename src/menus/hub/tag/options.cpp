/*
 * Gives the tag-team screens their common handling of option rows: changing a value, turning it
 * into text, prompts and leaving. A HubChoice works on a field of the hub's record, a StoredOption
 * on a value found by its key. While sTagConfigRoom is set the screens edit a room's rules, so
 * they first check that the room is still open and then whether this player may change anything.
 */
#include "menus/hub/tag/options.h"

#include "core/settings.h"
#include "menus/hub/hub.h"
#include "menus/screen.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"

#include <cstdio>

const char *const kSwitchNames[2] = {"Disabled", "Enabled"};

// Needs a choice with a field; rows that have just a label must be kept away from it.
void HubChoice_Change(const HubChoice &choice, i32 step)
{
    i32 &value = sQv->*choice.field;
    value = Ps_Wrap(value + step, choice.low, choice.high);
}

HubOption HubChoice_Describe(const HubChoice &choice, const char *format)
{
    HubOption option = {choice.label};
    if (choice.names)
        Ps_Copy(option.value, choice.names[sQv->*choice.field], sizeof option.value);
    else if (choice.field)
        std::snprintf(option.value, sizeof option.value, format, sQv->*choice.field);
    return option;
}

// A stored value out of range is replaced by the fallback, not clamped: a referee of 9 in a range
// of 0 to 6 gives the usual 4. Callers rely on this when they index names with the result.
i32 StoredOption_Get(const StoredOption &option)
{
    const i32 value = Qv_TagOptionValue(option.key, option.fallback);
    return value < option.low || value > option.high ? option.fallback : value;
}

void StoredOption_Change(const StoredOption &option, i32 step)
{
    if (!step || !TagOptions_MayChange())
        return;
    Qv_TagOptionSave(option.key, Ps_Wrap(StoredOption_Get(option) + step * option.step, option.low, option.high));
    Screen_PlaySound(kScreenMove);
}

// The value is passed in and not read here, because the battle rules may take it from a room's
// word.
HubOption StoredOption_Describe(const StoredOption &option, i32 value)
{
    HubOption row = {option.label};
    if (option.names)
        Ps_Copy(row.value, option.names[value], sizeof row.value);
    else
        std::snprintf(row.value, sizeof row.value, option.format, value);
    return row;
}

void HubOption_Say(const HubOption &option, char *out, i32 size)
{
    const i32 used = Ps_Copy(out, option.label, size);
    if (*option.value)
        std::snprintf(out + used, static_cast<size_t>(size - used), ": %s", option.value);
}

// Polls the room, then gives up editing once its phase is no longer open. The screen has already
// been switched when this returns true, so the caller must stop at once.
bool TagOptions_RoomHasGoneOn()
{
    if (!sTagConfigRoom)
        return false;
    Port_TagPoll();
    if (Port_TagPhase() == kRoomOpen)
        return false;
    sTagConfigRoom = 0;
    Qv_SetMode(kHubTagRoom);
    return true;
}

bool TagOptions_MayChange()
{
    return !sTagConfigRoom || Port_TagHost();
}

void TagOptions_Prompt()
{
    Ps_Prompt(kHubSides, "Change");
    Ps_Prompt(kHubCross, "Confirm");
    Ps_Prompt(kHubTriangle, "Back");
}

i32 TagOptions_GetStep()
{
    return Qv_Pressed(kGameCross) ? 1 : Ps_Side();
}

void TagOptions_Back(i32 screen)
{
    Port_SettingsWrite();
    Screen_PlaySound(kScreenCancel);
    Qv_SetMode(screen);
}
