#include "battle/fighter.h"
#include "battle/tag.h"
#include "cameras/cut_camera.h"
#include "cameras/demo_camera.h"
#include "objects/visibility.h"
#include "tests/random/watch.h"

namespace {

const FightCheck stays("is shown in a cut that stays", 30,
                       [](const BtlChar &fighter) { return ChrCam_IsCutActive(&fighter) != 0; });

const FightCheck film("is shown in a film that stays", 30, [](const BtlChar &fighter) {
    return gDemoCam->animation && !(gDemoCam->flags & DemoCamWork::kShallStop) &&
           DemoCam_GetFilmed() == BtlChar_GetObj(&fighter);
});

// Stories may look elsewhere, and a motion may hide the one whom the picture follows.
const FightCheck nobody("stands on a stage where the picture shows nobody", 12, [](const BtlChar &) {
    return !BtlObjVis_GetList(0)->count && !DemoCam_IsFixed() && !BtlChar_TestFlag(BtlChar_Get(0), kFlagHidden);
});

} // namespace
