// What each fighter's camera looks at: his enemy, an ally, or whatever the player turns it to.
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/tag/checks.h"
#include "battle/tag/directions.h"
#include "battle/tag/fusion.h"
#include "battle/tag/revive.h"
#include "battle/tag/state.h"

enum CameraMode : i32 { kEnemy, kAlly, kFree, kModes };

static i32 sTagCameraMode[kTagActors];
static i32 sTagFocus[kTagActors] = {-1, -1, -1, -1, -1, -1, -1, -1, -1, -1};

void TagBattle_ResetFocus()
{
    for (i32 actor = 0; actor < kTagActors; actor++) {
        sTagCameraMode[actor] = kEnemy;
        sTagFocus[actor] = -1;
    }
}

static bool mayFocus(i32 actor)
{
    // The camera may be turned only while he is in no pair and has no counter target. The stored
    // mode outlasts such a time and applies again afterwards.
    return TagBattle_DevCombatActive() && TagBattle_IsUnpaired(actor) && !TagBattle_HasCounterTarget(actor);
}

static bool waitsForRescue(i32 actor)
{
    i32 progress, ticks, helpers;
    return TagRevive_Hud(actor, &progress, &ticks, &helpers);
}

i32 TagBattle_AllyFocusAvailable(i32 actor, i32 ally)
{
    // The number is checked before anything looks the ally up. One without health can still be
    // shown as long as he waits for a rescue.
    return ally != actor && TagCheck_IsActor(ally) && !TagBattle_FreeForAll() && TagBattle_Allied(actor, ally) &&
           !TagFusion_Absent(ally) && !TagBattle_IsActorLoading(ally) &&
           (BtlCharApi_GetHp(ally) > 0 || waitsForRescue(ally));
}

i32 TagBattle_CameraMode(i32 actor)
{
    return TagBattle_DevCombatActive() && TagCheck_IsActor(actor) ? sTagCameraMode[actor] : i32{kEnemy};
}

// Returns an ally's number, -1 for the enemy or -2 for nobody. An ally who can't be shown for the
// moment gives -2 but stays stored, so the camera finds him again later.
i32 TagBattle_Focus(i32 actor)
{
    constexpr i32 kTheEnemy = -1, kNobody = -2;

    if (!mayFocus(actor) || sTagCameraMode[actor] == kEnemy)
        return kTheEnemy;
    const bool showsAlly = sTagCameraMode[actor] == kAlly && TagBattle_AllyFocusAvailable(actor, sTagFocus[actor]);
    return showsAlly ? sTagFocus[actor] : kNobody;
}

// The nearest one who waits for a rescue, else the nearest.
static i32 chooseAlly(i32 actor)
{
    // Added to whoever doesn't wait for a rescue, so that one who does wins from much further
    // away: at 300 units he scores 90000, while another at 10 units scores about 100000100. This
    // holds up to 10000 units, whose square is this number.
    constexpr Real kNoRescue = 100000000.0_r;

    Vec4 from, to;
    BtlCharApi_GetBasePos(actor, &from);
    i32 best = -1;
    Real least = 0.0_r;
    for (i32 ally = 0; ally < sTagActors; ally++) {
        if (!TagBattle_AllyFocusAvailable(actor, ally))
            continue;
        BtlCharApi_GetBasePos(ally, &to);
        const Real distance = TagCheck_DistanceSq(&from, &to);
        const Real score = waitsForRescue(ally) ? distance : distance + kNoRescue;
        // On equal scores the lower number stays.
        if (best < 0 || score < least) {
            least = score;
            best = ally;
        }
    }
    return best;
}

void TagBattle_SelectCamera(i32 actor, i32 mode)
{
    if (!mayFocus(actor))
        return;
    sTagCameraMode[actor] = mode;
    // With no ally to show this stores -1 and the mode is still kAlly; TagBattle_Focus() then
    // answers with nobody.
    sTagFocus[actor] = mode == kAlly ? chooseAlly(actor) : -1;
}

void TagBattle_StepCamera(i32 actor)
{
    // Goes from enemy to ally to free and back to the enemy.
    TagBattle_SelectCamera(actor, (TagBattle_CameraMode(actor) + 1) % kModes);
}

void TagBattle_ChangeFocus(i32 actor, i32 ally)
{
    const i32 wanted = ally ? kAlly : kFree;
    // Asking for the mode that is already on turns the camera back to the enemy.
    TagBattle_SelectCamera(actor, TagBattle_CameraMode(actor) == wanted ? i32{kEnemy} : wanted);
}

// Unlike TagBattle_SelectCamera() this doesn't ask mayFocus(), so it also works for a fighter in a
// pair.
void TagBattle_FocusEnemy(i32 actor)
{
    if (!TagCheck_IsActor(actor))
        return;
    sTagCameraMode[actor] = kEnemy;
    sTagFocus[actor] = -1;
}

static i32 nextAlly(i32 actor, i32 reference)
{
    // Begins after the reference and wraps around, leaving out the reference itself: with six
    // actors and reference 4 it tries 5, 0, 1, 2, 3.
    for (i32 step = 1; step < sTagActors; step++) {
        const i32 ally = (reference + step) % sTagActors;
        if (TagBattle_AllyFocusAvailable(actor, ally))
            return ally;
    }
    return -1;
}

void TagBattle_NavigateCamera(i32 actor, i32 direction)
{
    if (!mayFocus(actor))
        return;
    if (sTagCameraMode[actor] == kEnemy) {
        if (direction)
            TagBattle_TargetDirection(actor, direction);
        else
            TagBattle_CycleTarget(actor);
    }
    if (sTagCameraMode[actor] != kAlly)
        return;
    const i32 focus = sTagFocus[actor];
    // If the ally in view is no longer available, the search starts from the actor himself.
    const i32 reference = TagBattle_AllyFocusAvailable(actor, focus) ? focus : actor;
    const i32 ally =
        direction ? TagBattle_DirectionalTarget(actor, direction, true, reference) : nextAlly(actor, reference);
    // When nobody stands in that direction, the focus stays where it was.
    if (ally >= 0)
        sTagFocus[actor] = ally;
}
