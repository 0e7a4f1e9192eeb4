/*
 * Gives a fighter a random form in three steps, and serves as the entry to two other changes that
 * share its action. The step is kept in the first of the action's locals, which has to be 0 when
 * the action begins. Requesting, loading and finishing fall into separate updates, and the change
 * flags are set in each of them.
 */
#include "actions/action.h"
#include "actions/body_change.h"
#include "actions/change/change.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/tag/fusion.h"

enum Stage : i32 { kRequests, kAwaitsData, kTakesForm };

static void takeRandomForm(BtlChar *fighter)
{
    i32 *stage = fighter->actionLocals;
    switch (*stage) {
    case kRequests:
        // Saved before anything changes; the last step sends him back to this placement.
        BtlChar_SavePlacement(fighter);
        BtlAct_SetFormRandom(fighter);
        BtlChange_RequestForm(fighter->actor, fighter->formRequest);
        *stage = kAwaitsData;
        break;
    case kAwaitsData:
        // Stays in this step until the data is there, however many frames that takes.
        if (!BtlChange_IsLoadedFor(fighter->actor))
            break;
        BtlChange_SetReady(fighter->actor);
        BtlAnim_Request(fighter, 0, 0.0_r);
        *stage = kTakesForm;
        break;
    default:
        BtlChange_SetDone(fighter->actor);
        BtlChar_SetFlags(fighter, {kFlagPlaceAtSaved, kFlagWarps});
        BtlAct_Request(fighter, kActionNeutral);
        break;
    }
    BtlActChange_SetFlags(fighter);
}

// Also the action in which fused fighters part, and others exchange their bodies.
void BtlAct_ChangeRandomCharaHandler(BtlChar *fighter, BtlActPhase phase)
{
    // The order decides: a parting of fused fighters goes before an exchange of bodies, and the
    // random form is what remains. It uses the update phase alone.
    if (TagFusion_Separating(fighter->actor))
        TagFusion_Action(fighter, phase);
    else if (KlxBodyChange_Active(fighter->actor))
        KlxBodyChange_Action(fighter, phase);
    else if (phase == kActUpdate)
        takeRandomForm(fighter);
}
