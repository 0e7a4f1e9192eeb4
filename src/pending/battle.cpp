// Until battles are built.
#include "battle/fighter.h"
#include "battle/script/story.h"
#include "battle/tag.h"

// A weak definition gives way at link time to an ordinary one of the same function, so both can
// stand in one program without a duplicate symbol.
#define PENDING __attribute__((weak))

PENDING void BtlChar_SetAiDriven(BtlChar *, i32) {}

PENDING i32 Klx_RunRulesRegression()
{
    return 1;
}

PENDING i32 ChrCam_TagRegression()
{
    return 1;
}

PENDING i32 TagClash_SceneStep(i32)
{
    return 1;
}

PENDING i32 TagClash_RunRegression()
{
    return 1;
}

PENDING i32 ClashAnswers_RunRegression()
{
    return 1;
}

PENDING i32 TagBattle_RunTargetAudit()
{
    return 1;
}

PENDING i32 TagBattle_RunCombatAudit()
{
    return 1;
}

