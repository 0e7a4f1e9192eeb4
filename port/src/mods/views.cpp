/*
 * Takes a snapshot of the fighters in both views at each game tick, then runs the mods, so they
 * see the state of the same tick. It also decides which actor each view shows, in plain battles,
 * tag battles and split screens. The snapshot and the two split actors are plain statics without a
 * lock.
 */
#include "mods/views.h"

#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "core/pace.h"
#include "mods/camera.h"
#include "mods/tick.h"
#include "net/session.h"
#include "ui/mods.h"
#include "ui/panels.h"

static constexpr i32 kSplitWithAlly = 2;

static ModsGameState sGame;
static i32 sSplitDrawing;
static i32 sSplitActors[2];

static ModsGameState::View look(i32 view)
{
    const BtlChar *fighter = BtlChar_FindBySide(PortMods_ViewActor(view));
    if (!fighter)
        return {};
    const Vec4 &position = fighter->pose.position;
    return {1, static_cast<float>(position.x), static_cast<float>(position.y), static_cast<float>(position.z),
            static_cast<float>(fighter->pose.rotation.y)};
}

void PortMods_GameTick()
{
    // In this state the snapshot stays as it was and the mods don't tick.
    if (gPortResim)
        return;
    // Cleared first, so outside a battle both views read as not present.
    sGame = {};
    if (PortPanels_BattleActive()) {
        sGame.views[0] = look(0);
        sGame.views[1] = look(1);
        sGame.inBattle = sGame.views[0].present && sGame.views[1].present;
        sGame.isSplit = sGame.inBattle && (Battle_IsSplitScreen() || Mods_SplitScreen());
    } else {
        ModsCamera_Reset();
        NaturalCamera_Reset();
    }
    Mods_Tick();
}

i32 PortMods_Read(ModsGameState *state)
{
    *state = sGame;
    return sGame.inBattle;
}

i32 PortMods_InBattle()
{
    return sGame.inBattle;
}

static bool isActor(i32 actor)
{
    return actor >= 0 && actor < TagBattle_Count();
}

static i32 viewedActor()
{
    const i32 actor = TagBattle_ViewActor();
    return isActor(actor) ? actor : 0;
}

static i32 targetOf(i32 actor)
{
    // Without a valid target the actor stands in for his own, so callers needn't check for a
    // missing one.
    const i32 target = TagBattle_Target(actor);
    return isActor(target) ? target : actor;
}

i32 PortMods_ViewActor(i32 view)
{
    // The mods' split comes before the game's own. Without either, view 1 of a tag battle is the
    // target of the viewed actor, and in a plain battle the view's number is the actor.
    if (Mods_SplitScreen())
        return Port_PresentationSplitActor(view);
    if (!TagBattle_Active())
        return view;
    if (Battle_IsSplitScreen())
        return TagFusion_ViewActor(view);
    return view == 1 ? targetOf(viewedActor()) : viewedActor();
}

i32 Port_PresentationSplitDrawing(i32 value)
{
    // A negative value only asks and changes nothing.
    if (value >= 0)
        sSplitDrawing = value != 0;
    return sSplitDrawing;
}

static i32 localSide()
{
    const auto isSide = [](i32 side) { return side == 0 || side == 1; };
    // The network's view comes first, then the human's side, and 0 if neither is a side. The
    // result is 0 or 1, which makes 1 - localSide() the opponent.
    if (isSide(Port_NetView()))
        return Port_NetView();
    const i32 human = Battle_IsSplitScreen() ? 0 : Battle_GetHumanSide();
    return isSide(human) ? human : 0;
}

// Of the viewed one; -1 when he is alone.
static i32 findAlly(i32 viewed)
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        const BtlChar *fighter = BtlChar_FindBySide(actor);
        if (actor != viewed && fighter && TagBattle_Allied(actor, viewed) && !TagFusion_Absent(actor) &&
            BtlCharApi_GetHp(fighter->objectId) > 0)
            return actor;
    }
    return -1;
}

static i32 secondTagActor(i32 viewed)
{
    // When the local actor is absent, both halves show the same fighter. An ally is looked for
    // only in the split mode that asks for one, and the target stands in if there is none.
    if (TagFusion_Absent(TagBattle_LocalActor()))
        return viewed;
    const i32 ally = Mods_SplitScreen() == kSplitWithAlly ? findAlly(viewed) : -1;
    return ally >= 0 ? ally : targetOf(viewed);
}

static i32 findSplitActor(i32 view)
{
    if (!TagBattle_Active())
        return view == 0 ? localSide() : 1 - localSide();
    if (Battle_IsSplitScreen())
        return TagBattle_SplitViewActor(view);
    return view == 0 ? viewedActor() : secondTagActor(viewedActor());
}

i32 Port_PresentationSplitActor(i32 view)
{
    i32 *actor = &sSplitActors[view & 1];
    // While the split is being drawn, the stored actors are returned, so a change of target can't
    // swap a fighter halfway through. They are refreshed by calls outside the drawing.
    if (!sSplitDrawing)
        *actor = findSplitActor(view & 1);
    return *actor;
}
