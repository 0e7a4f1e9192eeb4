// Who takes the whole picture in a frame.
#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/record.h"
#include "battle/game.h"
#include "battle/sequence.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "cameras/battle_camera.h"
#include "cameras/demo_camera.h"
#include "cameras/joint_frame.h"
#include "cameras/port_camera.h"
#include "core/environment.h"
#include "net/session.h"
#include "net/spectator_camera.h"
#include "sys/math/angles.h"
#include "ui/mods.h"

#include <cstdio>

// A half view shows in the whole picture.
static void widen(BtlCamView *view)
{
    // Changes the layout only, so callers build the view afterwards.
    if (view->isHalf)
        BtlCam_SetViewLayout(view, kViewWhole);
}

static void updateDemo()
{
    // The question itself matters, as it also carries out a pending stop.
    if (DemoCam_IsActive())
        DemoCam_Update();
}

// In a battle of two teams on a split screen.
static i32 overrideHalves()
{
    // A shared cut comes before the film: view 0 takes its owner's pose and fills the picture. The
    // result is 1 when the whole picture is taken and 0 when the halves stay.
    const i32 owner = TagBattle_SharedCutOwner();
    if (owner >= 0) {
        BtlCam_SelectView(0);
        widen(gBtlCam->current);
        BtlCam_TakePose(gBtlCam->current, BattleSide_GetObjId(owner));
        BtlCam_BuildView(gBtlCam->current, 1);
        updateDemo();
        return 1;
    }
    if (!DemoCam_IsActive())
        return 0;
    DemoCam_Update();
    if (!BtlSeq_IsFighting())
        return 1;
    if (!TagBattle_SplitSpectating(0) && !TagBattle_SplitSpectating(1))
        return Port_SpecialMoveCameras(-1);
    // With somebody spectating, view 0 is applied again after the film's update, and the halves
    // stay.
    BtlCam_SelectView(0);
    BtlCam_ApplyView(1);
    return 0;
}

static i32 chooseView()
{
    const i32 priority = BtlCam_GetPriorityView();
    if (!Battle_IsSplitScreen() || BtlGame_IsReplay())
        return priority >= 0 ? priority : BtlCam_GetDefaultView();
    const i32 own = Port_NetView();
    const bool modWins = own >= 0 && Mods_WantCamera() && !PortSpectator_Mode() && BtlSeq_IsFighting();
    // A priority view normally beats the player's own: own 1 and priority 0 give 0, but 1 when the
    // mod camera wins. Without either the result is -1, and no view is widened.
    return modWins || priority < 0 ? own : priority;
}

// The player doesn't want to see special moves by their own cameras.
static bool hidesSpecialMoves()
{
    if (Port_SpecialMoveCameras(-1))
        return false;
    for (i32 actor = 0; actor < 2; actor++) {
        const i32 action = BtlAct_GetCurrent(BtlChar_Get(actor));
        if (action >= kActionSkill && action < kActions)
            return true;
    }
    return false;
}

// Later steps win over earlier ones: the chosen view, then the film, then the player's own view if
// special moves are hidden, and last the free camera.
static i32 overrideTwo()
{
    i32 isWhole = 0;
    const i32 view = chooseView();
    if (view >= 0) {
        BtlCam_SelectView(view);
        if (gBtlCam->current->isHalf) {
            widen(gBtlCam->current);
            BtlCam_BuildView(gBtlCam->current, 0);
        }
        BtlCam_ApplyView(1);
        isWhole = 1;
    }
    if (DemoCam_IsActive()) {
        DemoCam_Update();
        isWhole = 1;
    }
    if (hidesSpecialMoves()) {
        const i32 own = Port_NetView() >= 0 ? Port_NetView() : Battle_GetHumanSide();
        // Anything but side 1, even -1, shows view 0.
        const i32 shown = own == 1;
        BtlCam_SelectView(shown);
        BtlCam_UpdateView(shown);
        if (gBtlCam->current->isHalf) {
            widen(gBtlCam->current);
            BtlCam_BuildView(gBtlCam->current, 1);
        }
        isWhole = 1;
    }
    // The free camera is asked first so that it is updated even when the picture is already taken;
    // the other order would skip it.
    return PortCam_UpdateFree(isWhole) || isWhole;
}

// Whom the filmed scene shows, or -1.
static i32 findFilmed()
{
    i32 filmed = -1;
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        const BtlObj *object = BtlChar_GetObj(BtlChar_Get(actor));
        // Without the null test, a fighter with no object would match when nothing is filmed.
        if (object && DemoCam_GetFilmed() == object)
            filmed = actor;
    }
    return filmed;
}

static void traceRush(i32 viewer, i32 focus, i32 filmed)
{
    static i32 last = -1;

    const i32 action = BtlAct_GetCurrent(BtlChar_Get(0));
    // For test runs only: prints once for each change of fighter 0's action.
    if (!Port_GetTestEnv("KLX_TAG_RUSH_SCENE") || action == last)
        return;
    last = action;
    std::printf("tag rush camera: viewer=%d action=%x focus=%d pair=%d global=%d demo=%d active=%d visible=%d\n",
                viewer, action, focus, TagBattle_Pair(0), TagBattle_DefaultCutOwner(), filmed, DemoCam_IsActive(),
                filmed >= 0 ? TagBattle_CutVisible(filmed, viewer) : 0);
}

static void turnForTest(BtlCamView *view)
{
    constexpr i32 kTurn = 240, kStep = 60;

    if (!Port_GetTestEnv("KLX_TAG_HUD_VIEW_TEST"))
        return;
    // Steps through four quarter turns, 60 frames apiece: frame 130 gives 130 / 60 = 2, half a
    // turn.
    view->rotation.y += Real(gBtlChars->frame % kTurn / kStep) * kHalfPi;
    BtlCam_BuildView(view, 1);
}

static i32 overrideTeams()
{
    // `viewer` is whose screen this is, `focus` whom his camera follows, and `filmed` whom the
    // film shows; the three can differ.
    const i32 viewer = TagBattle_ViewActor(), focus = TagBattle_CameraActor(viewer), filmed = findFilmed();
    traceRush(viewer, focus, filmed);
    const i32 objectId = BattleSide_GetObjId(focus);
    BtlCam_SelectView(0);
    BtlCamView *view = gBtlCam->current;
    widen(view);
    BtlCam_TakePose(view, objectId);
    PortCam_ApplyMods(view, 0, objectId);
    BtlCam_BuildView(view, 1);
    if (DemoCam_IsActive()) {
        DemoCam_Update();
        // The film has just taken the picture. It keeps it only if it shows the fighter in focus
        // and special move cameras are on; otherwise the team view is put back.
        if (filmed != focus || !Port_SpecialMoveCameras(-1))
            BtlCam_ApplyView(1);
    }
    turnForTest(view);
    // Comes after the pose is taken and the view built, since the joint frame starts from that
    // eye, rotation and distance.
    const i32 partner = TagAssist_CameraPartner(viewer);
    if (partner >= 0 && !PortSpectator_Mode())
        BtlCam_TagJointFrame(view, viewer, partner);
    PortCam_UpdateFree(1);
    return 1;
}

// Returns 1 when one view has the whole picture and 0 when the usual views stay.
i32 BtlCam_UpdateOverride()
{
    if (!TagBattle_Active())
        return overrideTwo();
    return Battle_IsSplitScreen() ? overrideHalves() : overrideTeams();
}
