/*
 * Builds the tag-team snapshot: the actors that the views follow, the places of allies for both
 * halves, and a record per actor. PanelsTag_Fill settles the views before the allies, whose places
 * are compared with them, and the actor count before the loop over actors. It wants a freshly
 * cleared state, since the helpers return early and leave their part untouched. The portrait
 * caches outlive a call, until PanelsTag_ForgetPortraits.
 */
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "ui/mods.h"
#include "watch/panels/feeds.h"
#include "watch/panels/fill.h"

#include <algorithm>

static PanelPortrait sPortraits[kPanelActors];

void PanelsTag_ForgetPortraits()
{
    for (PanelPortrait &portrait : sPortraits)
        portrait.forget();
}

static void fillViews(PortPanelsTagState *state)
{
    state->viewActors[1] = 1;
    state->isSplit = Battle_IsSplitScreen();
    if (state->isSplit)
        for (i32 half = 0; half < 2; half++) {
            state->viewActors[half] = TagBattle_SplitViewActor(half);
            state->spectates[half] = TagBattle_SplitSpectating(half);
        }
    // The presentation's own split comes last and replaces the actors chosen above, with the
    // second half marked as a spectator's.
    if (!Mods_SplitScreen())
        return;
    state->isSplit = 1;
    for (i32 half = 0; half < 2; half++)
        state->viewActors[half] = Port_PresentationSplitActor(half);
    state->spectates[1] = 1;
}

// Places from before a view went to another actor are of no use.
static void fillAllies(PortPanelsTagState *state, i32 half)
{
    const PanelAllies &allies = gPanelAllies[half];
    if (state->isSplit && allies.viewer != state->viewActors[half])
        return;
    state->allyCounts[half] = allies.count;
    std::ranges::copy(allies.places, state->allies[half]);
}

static void fillActor(PortPanelsActor *out, i32 actor, i32 viewActor)
{
    const BtlChar *fighter = BtlChar_FindBySide(actor);
    if (!Panels_HasMember(fighter))
        return;
    Panels_FillMember(&out->member, fighter, fighter->activeMember, &sPortraits[actor]);
    // Has to follow Panels_FillMember, which fills the same record.
    if (TagFusion_Absent(actor))
        out->member.present = 0;
    Panels_FillGauges(&out->gauges, fighter);
    out->isFilled = 1;
    out->isEnemy = !TagBattle_Allied(actor, viewActor);
    out->isCpu = BattleSide_IsCpu(TagFusion_Controller(actor));
}

void PanelsTag_Fill(PortPanelsTagState *state)
{
    const i32 count = TagBattle_Count();
    state->valid = 1;
    // A count above kPanelActors would run past the ends of `actors` and `sPortraits`. It becomes
    // 0 instead of being cut down, so no actor is filled at all.
    state->actorCount = count >= 1 && count <= kPanelActors ? count : 0;
    state->viewActor = TagBattle_ViewActor();
    state->target = TagBattle_Target(state->viewActor);
    fillViews(state);
    for (i32 half = 0; half < 2; half++)
        fillAllies(state, half);
    for (i32 actor = 0; actor < state->actorCount; actor++)
        fillActor(&state->actors[actor], actor, state->viewActor);
}
