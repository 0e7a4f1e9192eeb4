// Films special moves as the fight was filmed before them, for players who switched those moves' own cameras off.
#include "actions/action.h"
#include "actions/ids.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "core/pace.h"
#include "core/settings.h"
#include "mods/camera.h"
#include "sys/math/vector.h"
#include "ui/mods.h"

#include <algorithm>
#include <iterator>

// A fighter's last ordinary picture.
struct NaturalCamSlot {
    bool isValid;
    i32 objectId;
    Vec4 eye, rotation;
    Vec4 fighter;
};

// The slot is the object id modulo ten. Ids 3 and 13 share one, so objectId is compared before a
// slot is used.
static NaturalCamSlot sNatural[10];

void NaturalCamera_Reset()
{
    std::ranges::fill(sNatural, NaturalCamSlot{});
}

// A negative value only asks; others are saved as 0 or 1 first. Without a saved setting the answer
// is on.
i32 Port_SpecialMoveCameras(i32 value)
{
    constexpr const char *kSetting = "special_move_cameras";

    if (value >= 0) {
        Port_SettingSave(kSetting, value != 0);
        Port_SettingsWrite();
    }
    return Port_Setting(kSetting, 1) != 0;
}

static bool isFilmedApart(const BtlChar *fighter)
{
    const i32 action = BtlAct_GetCurrent(fighter);
    return ChrCam_IsCutActive(fighter) || (action >= kActionSkill && action < kActions);
}

void Port_NaturalFightCamera(i32 objectId, Vec4 *eye, Vec4 *rotation)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (gPortResim || !fighter)
        return;
    NaturalCamSlot *slot = &sNatural[std::max(objectId, 0) % static_cast<i32>(std::size(sNatural))];
    const Vec4 &position = fighter->pose.position;
    // Remembered whatever the setting says, so that switching the cameras off works from the next
    // move on.
    if (!isFilmedApart(fighter)) {
        *slot = {true, objectId, *eye, *rotation, position};
    } else if (!Port_SpecialMoveCameras(-1) && slot->isValid && slot->objectId == objectId) {
        // The eye keeps its distance from the fighter: if he has moved by 3 since the last
        // ordinary picture, it moves by 3, too. The rotation stays as it was.
        Vec3_AddSub(eye, &slot->eye, &position, &slot->fighter);
        Vec3_Copy(rotation, &slot->rotation);
    }
}
