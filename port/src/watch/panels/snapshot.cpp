// The snapshots that the panels and mods have of the battle.
#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "battle/sequence.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "core/pace.h"
#include "gs/frame.h"
#include "hud/hud.h"
#include "hud/prompts.h"
#include "objects/object.h"
#include "ui/accessibility.h"
#include "ui/mods.h"
#include "watch/panels/feeds.h"
#include "watch/panels/fill.h"
#include "watch/panels/published.h"

// PortPanels_GameTick is the one place that publishes to these two. Readers get copies through
// PortPanels_Read and PortPanels_TagRead and never a pointer into them.
static Published<PortPanelsState> sState;
static Published<PortPanelsTagState> sTagState;
// Each cache remembers one character and costume, so every member of both sides has its own; with
// a shared one, the lookup would be repeated as the members take turns.
static PanelPortrait sPortraits[2][kPanelMembers];
static i32 sBattleActive;

void PortPanels_SetBattleActive(i32 isActive)
{
    sBattleActive = isActive;
}

i32 PortPanels_BattleActive()
{
    return sBattleActive && gBtlChars && gBtlSeq;
}

// Gives 0 before the first publication, and also when all attempts collided with the writer. In
// the second case *state may hold a mixed copy, so look at the result before using it.
i32 PortPanels_Read(PortPanelsState *state)
{
    return sState.wasPublished() && sState.read(state);
}

i32 PortPanels_TagRead(PortPanelsTagState *state)
{
    // A failed read may have left parts of two records behind, so they are replaced by an empty
    // state before `valid` is looked at.
    if (!sTagState.read(state))
        *state = {};
    return state->valid;
}

i32 Port_TagActorName(i32 actor, char *name, i32 size)
{
    if (!PortPanels_BattleActive() || actor < 0 || actor >= TagBattle_Count())
        return 0;
    const BtlChar *fighter = BtlChar_FindBySide(actor);
    const BtlObj *object = fighter ? BtlChar_GetObj(fighter) : nullptr;
    return object && Port_CachedFighterName(static_cast<u32>(object->character), name, size);
}

// Gives -1 unless the target is another member who is present and has health left. With three
// members and member 1 active, targets 1 and 3 give -1, while 2 is accepted if he still stands.
// The range is tested before the index is used.
static i32 findSwitchTarget(const BtlChar *fighter)
{
    const i32 target = fighter->switchTarget;
    const bool isAnother = target >= 0 && target < fighter->memberCount && target != fighter->activeMember;
    return isAnother && fighter->members[target].present && fighter->members[target].gauge.health > 0 ? target : -1;
}

static void fillCombo(PortPanelsSide *out, const BtlCombo &combo)
{
    out->comboHits = combo.hits;
    out->comboDamage = combo.damage;
    out->comboFrames = combo.showFrames;
}

static void fillSide(PortPanelsSide *out, i32 side)
{
    // Set ahead of the early returns, because a zero left there would name the first member as the
    // target.
    out->switchTarget = -1;
    const BtlChar *fighter = BtlChar_FindBySide(PortMods_ViewActor(side));
    if (!fighter)
        return;
    out->member = fighter->activeMember;
    out->memberCount = fighter->memberCount;
    out->present = Panels_HasMember(fighter);
    if (!out->present)
        return;
    for (i32 member = 0; member < fighter->memberCount; member++)
        Panels_FillMember(&out->members[member], fighter, member, &sPortraits[side][member]);
    Panels_FillGauges(&out->gauges, fighter);
    Panels_FillSkills(out->skills, fighter);
    out->switchTarget = findSwitchTarget(fighter);
    out->action = BtlAct_GetCurrent(fighter);
    out->switchGauge = fighter->switchGauge;
    out->hasPrompt = Port_HudPromptVisible(static_cast<u32>(side));
    out->holdsCharge = (fighter->input.held & button(kButtonCharge)) != 0;
    out->isCpu = BattleSide_IsCpu(TagFusion_Controller(fighter->actor));
    // The combo shown for this side is kept in the opponent's record. Without an opponent the
    // numbers stay as the caller left them.
    if (const BtlChar *opponent = BtlChar_FindBySide(PortMods_ViewActor(1 - side)))
        fillCombo(out, opponent->combo);
}

static void fill(PortPanelsState *state)
{
    if (PortPanels_BattleActive()) {
        for (i32 side = 0; side < 2; side++)
            fillSide(&state->sides[side], side);
        state->valid = state->sides[0].present && state->sides[1].present;
    }
    if (state->valid) {
        state->showsGauges = gHud && Hud_ShowsGauges();
        state->timer = gPanelFeeds.timer;
        for (i32 side = 0; side < 2; side++)
            state->sides[side].shown = gPanelFeeds.sides[side];
        return;
    }
    // Reached on every published tick without two present sides, so the next battle looks its
    // portraits up afresh and starts with reset feeds.
    for (auto &side : sPortraits)
        for (PanelPortrait &portrait : side)
            portrait.forget();
    PanelFeeds_Reset();
}

void PortPanels_GameTick()
{
    // Skipped and resimulated frames publish nothing; readers keep getting the previous snapshot.
    if (gsSkipFrame || gPortResim)
        return;
    PortPanelsTagState tag{};
    if (PortPanels_BattleActive() && TagBattle_Active())
        PanelsTag_Fill(&tag);
    else
        PanelsTag_ForgetPortraits();
    // Published outside tag battles too, as a fresh state that was never filled, so that readers
    // don't go on seeing the last battle.
    sTagState.publish(tag);

    PortPanelsState state{};
    fill(&state);
    sState.publish(state);
}
