// The spectator's camera and what a player sees: a section of the tag-team screens, or opened from their settings.
#include "menus/hub/hub.h"
#include "menus/hub/tag/options.h"

#include "core/input/mapping.h"
#include "core/settings.h"
#include "menus/screen.h"
#include "net/spectator_camera.h"
#include "sys/pads/pad.h"
#include "ui/mods.h"

#include <cstdio>

namespace {

enum CameraRow : i32 {
    kSpecialMoves,
    kMode,
    kFighter,
    kSpeed,
    kZoom,
    kReset,
    kTargets,
    kJointAttacks,
    kFusion,
    kRows,
};
constexpr const char *kLabels[kRows] = {
    "Special-move cinematic cameras",
    "Camera mode",
    "Fighter",
    "Camera speed",
    "Camera zoom",
    "Reset camera",
    "Target selection",
    "Joint attacks",
    "Cooperative fusion",
};
constexpr const char *kModes[] = {"Game camera", "Free camera", "Follow fighter", "Fight overview"};
constexpr const char *kTargetMethods[] = {"L3", "Right stick", "D-pad"};
const StoredOption kJoint = makeRule(kLabels[kJointAttacks], kTagJointAttacks);

// The screen has two hosts. From the settings list it is shorter and handles Triangle itself.
bool isFromList()
{
    return sTagDetailReturn == kHubTagSettings;
}

void resetCamera()
{
    PortSpectator_SetMode(0);
    PortSpectator_SetTarget(0);
    PortSpectator_SetSpeed(100);
    PortSpectator_ResetCamera();
}

// Here -1 asks for the method in use, while choose passes 0 to 2 to set one.
// Port_SpecialMoveCameras is read with -1 in the same way.
i32 getTargetMethod()
{
    return PortInput_TagTargetMethod(0, -1);
}

// Triangle on the fusion screen leads back here through sTagDetailReturn. Overwriting it loses
// nothing, because the fusion row can't be reached when the screen was opened from the settings
// list.
void openFusion()
{
    sTagFusionRow = 0;
    sTagDetailReturn = kHubTagCamera;
    Qv_SetMode(kHubFusion);
}

// Numbers go on with left and right only.
void change(i32 row, i32 step)
{
    // Two full teams of five. Targets count from 0 to 9 and are shown as 1 to 10.
    constexpr i32 kMostFighters = 10;
    switch (row) {
    case kFighter:
        return PortSpectator_SetTarget(Ps_Wrap(PortSpectator_Target() + step, 0, kMostFighters - 1));
    case kSpeed:
        return PortSpectator_SetSpeed(PortSpectator_Speed() + 25 * step);
    case kZoom:
        return PortSpectator_SetZoom(PortSpectator_Zoom() + 10 * step);
    }
}

// Handles the rows that Cross can change as well as left and right. The two switches ignore the
// direction: a step either way flips them.
void choose(i32 row, i32 step)
{
    switch (row) {
    case kSpecialMoves:
        Port_SpecialMoveCameras(!Port_SpecialMoveCameras(-1));
        return;
    case kMode:
        return PortSpectator_SetMode(Ps_Wrap(PortSpectator_Mode() + step, 0, 3));
    case kTargets:
        PortInput_TagTargetMethod(0, Ps_Wrap(getTargetMethod() + step, 0, 2));
        return;
    case kJointAttacks:
        // Written at once, because this screen calls TagOptions_Back just when it comes from the
        // settings list, and that list doesn't have this row.
        Qv_TagOptionSave(kJoint.key, !StoredOption_Get(kJoint));
        return Port_SettingsWrite();
    }
}

// On the fighter, speed and zoom rows Cross only makes the sound, since choose has no case for
// them.
void confirm(i32 row)
{
    Screen_PlaySound(kScreenConfirm);
    if (row == kReset)
        resetCamera();
    else if (row == kFusion)
        openFusion();
    else
        choose(row, 1);
}

// Leaves the text alone for rows without a value, such as the reset. The caller's HubOption starts
// out empty, so these show their label only.
void describe(i32 row, char *out, i32 size)
{
    const auto fill = [=](const char *format, i32 value) {
        std::snprintf(out, static_cast<size_t>(size), format, value);
    };
    switch (row) {
    case kSpecialMoves:
        Ps_Copy(out, kSwitchNames[Port_SpecialMoveCameras(-1) != 0], size);
        break;
    case kMode:
        // The mask keeps the index within the four names whatever mode comes back.
        Ps_Copy(out, kModes[PortSpectator_Mode() & 3], size);
        break;
    case kFighter:
        return fill("%d", PortSpectator_Target() + 1);
    case kSpeed:
        return fill("%d%%", PortSpectator_Speed());
    case kZoom:
        return fill("%d%%", PortSpectator_Zoom());
    case kTargets:
        Ps_Copy(out, kTargetMethods[getTargetMethod()], size);
        break;
    }
}

} // namespace

void HubTagCamera_Input(bool isOpen)
{
    if (TagOptions_RoomHasGoneOn())
        return;
    TagOptions_Prompt();
    if (!isOpen)
        return;
    if (isFromList() && Qv_Pressed(kGameTriangle))
        return TagOptions_Back(kHubTagSettings);
    // From the settings list the rows end with target selection. Joint attacks and fusion must
    // stay last in CameraRow for this count to cut them off.
    Ps_Move(&sTagSettingsRow, isFromList() ? kJointAttacks : kRows);
    if (Qv_Pressed(kGameCross))
        return confirm(sTagSettingsRow);
    // Resetting and opening the fusion screen need Cross, which has returned above; a sideways
    // press on them does nothing and stays silent.
    const bool isAction = sTagSettingsRow == kReset || sTagSettingsRow == kFusion;
    if (const i32 step = Ps_Side(); step && !isAction) {
        // No row has a case in both functions, so one of the two calls does the work and the other
        // falls through.
        change(sTagSettingsRow, step);
        choose(sTagSettingsRow, step);
        Screen_PlaySound(kScreenMove);
    }
}

HubOption HubTagCamera_GetOption(i32 row)
{
    if (row == kJointAttacks)
        return StoredOption_Describe(kJoint, StoredOption_Get(kJoint));
    HubOption option = {kLabels[row]};
    describe(row, option.value, sizeof option.value);
    return option;
}
