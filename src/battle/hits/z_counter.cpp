/*
 * Lets a counter hold against a blow that would have met the defender had he not stepped away in
 * that frame. When he presses it, KlwZCounter2_Capture copies him with his object, nodes and body
 * parts, and poses the copy as if he had stayed neutral. Later in the same frame
 * KlwZCounter2_BeforeHit tests the attacker's volumes against that copy, before the ordinary test
 * of the blow. If they meet and no other defence comes first, it runs the guard check on the real
 * fighters. The copy is good for one frame only.
 */
#include "actions/action.h"
#include "actions/attack_records.h"
#include "actions/handlers.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/hits/hits.h"
#include "battle/hits/techniques.h"
#include "core/host_state.h"
#include "objects/object.h"
#include "sys/math/vu0.h"

#include <algorithm>

constexpr i32 kFighters = 2;
// Both have to be newly pressed in the same frame, since the tests compare with the whole mask.
constexpr u32 kCounterButtons = kUp | button(kButtonStrike);

// A defender as he stood when he pressed the counter. The copies refer to one another, never to the fighter himself.
struct Capture {
    static constexpr i32 kParts = 64;

    // Set last, after everything else is complete, so it also says whether the capture can be
    // used.
    Ref<const BtlChar> defender; // null for none
    Ref<const BtlObj> shown;     // his object then
    i32 frame;
    BtlChar fighter;
    BtlObj object;
    BtlBodyPart parts[kParts];
    BtlObjNode nodes[BtlObj::kNodes];
    // Runs parallel to `nodes`: the copy of originals[3] is nodes[3].
    Ref<const BtlObjNode> originals[BtlObj::kNodes];
    i32 nodeCount;
};

// Only offline, where nothing corrects the past.
PORT_HOST_STATE static Capture sCaptures[kFighters];
PORT_HOST_STATE static Capture *sPosing; // while the copy's pose is computed

void KlwZCounter2_Reset()
{
    // Clearing the defender is enough, because the other fields aren't read before he has been
    // compared.
    for (Capture &capture : sCaptures)
        capture.defender = nullptr;
    sPosing = nullptr;
}

BtlObj *KlwZCounter2_ModelOverride(const BtlChar *fighter)
{
    // Recognizes the copied fighter by his address, so the real one is still shown with his own
    // object while the copy is posed.
    return sPosing && fighter == &sPosing->fighter ? &sPosing->object : nullptr;
}

static BtlObjNode *copyOf(Capture *capture, const BtlObjNode *original)
{
    const auto end = capture->originals + capture->nodeCount;
    const auto found = std::find(capture->originals, end, original);
    return found == end ? nullptr : &capture->nodes[found - capture->originals];
}

// Works in two passes, first the copies and then the links. A node may refer to one that is copied
// later, so links can't be redirected on the way.
static void copyNodes(Capture *capture)
{
    BtlObj *object = &capture->object;
    capture->nodeCount = 0;
    // A node may stand in several places; it is copied once, and all of them then lead to that
    // copy.
    for (Ref<BtlObjNode> &node : object->nodes)
        if (node && !copyOf(capture, node)) {
            capture->nodes[capture->nodeCount] = *node;
            capture->originals[capture->nodeCount++] = node.get();
        }
    // A link to a node that wasn't copied becomes null, which ends the list there rather than
    // leading back into the real object.
    const auto redirect = [=](Ref<SListNode> *link) {
        *link = *link ? copyOf(capture, static_cast<BtlObjNode *>(link->get())) : nullptr;
    };
    for (Ref<BtlObjNode> &node : object->nodes)
        if (node)
            node = copyOf(capture, node);
    for (i32 i = 0; i < capture->nodeCount; i++)
        redirect(&capture->nodes[i].next);
    redirect(&object->nodeList.head);
    redirect(&object->nodeList.tail);
}

// Returns false for a body with too many parts, or one that hangs on a node of another.
static bool copyParts(Capture *capture)
{
    BtlObjBody *body = &capture->object.body;
    for (i32 i = 0; i < Capture::kParts; i++) {
        // The body still points at the original parts during the loop. It is switched to the
        // copies once the part marked kLast has been reached.
        BtlBodyPart *part = &capture->parts[i];
        *part = body->parts[i];
        part->instance = copyOf(capture, part->instance);
        if (!part->instance)
            return false;
        if (part->flags & BtlBodyPart::kLast) {
            body->parts = capture->parts;
            return true;
        }
    }
    return false;
}

static bool copyDefender(Capture *capture, const BtlChar *defender)
{
    const BtlObj *shown = BtlChar_GetObj(defender);
    if (!shown || !shown->body.parts)
        return false;
    capture->fighter = *defender;
    capture->object = *shown;
    capture->shown = shown;
    BtlObjBody *body = &capture->object.body;
    // The plain copy still points into the original's spheres. Taking the index there and applying
    // it here makes spheres[1] of the original spheres[1] of the copy.
    body->sphere = &body->spheres[shown->body.sphere.get() - shown->body.spheres];
    body->previousSphere = &body->spheres[shown->body.previousSphere.get() - shown->body.spheres];
    // Nodes come before parts, since each part looks up the copy of the node it hangs on.
    copyNodes(capture);
    return copyParts(capture);
}

// He takes the step that he would take without the counter.
static void pose(Capture *capture, bool isBlocked)
{
    constexpr i32 kPushed[] = {94, 95};

    BtlChar *fighter = &capture->fighter;
    BtlObj *object = &capture->object;
    // Posing works with the shared vector unit state, which is put back at the end so that the
    // extra calculation leaves no trace in the frame.
    const Vu0State vectorUnit = gRefVu0;
    sPosing = capture;
    for (const i32 flag : kPushed) {
        // The copied flags may be stale, so both are cleared and then set again by the result for
        // this frame.
        BtlChar_ClearFlag(fighter, flag);
        if (isBlocked)
            BtlChar_SetHeldFlag(fighter, flag);
    }
    // Each step feeds the next: the action moves the fighter, his pose goes to the object, the
    // sampled motion gives the matrices, and these place the body's boxes. In another order the
    // boxes would lag behind.
    BtlAct_NeutralHandler(fighter, kActUpdate);
    BtlMove_UpdateHoverOffset(fighter);
    BtlChar_PoseToObj(fighter, 1);
    BtlObjAnim_SamplePose(object);
    BtlObjPose_CalcMatrices(object);
    BtlObjBody_Update(object, 1);
    sPosing = nullptr;
    gRefVu0 = vectorUnit;
}

static bool canCapture(const BtlChar *defender)
{
    const i32 motion = defender->animation;
    // `sPosing` keeps the neutral handler, which runs inside pose, from starting a second capture
    // over the first.
    return KlwGameplay_ZCounter2Enabled() && !sPosing && gBtlChars->count == kFighters &&
           BtlAct_GetCurrent(defender) == kActionNeutral &&
           (defender->input.pressed & kCounterButtons) == kCounterButtons &&
           (motion == 0 || motion == 1 || motion == 38 || motion == 39);
}

void KlwZCounter2_Capture(BtlChar *defender)
{
    if (!canCapture(defender))
        return;
    Capture *capture = &sCaptures[defender->actor];
    // The old capture is dropped before it is overwritten. If copying fails halfway, no defender
    // matches the remains.
    capture->defender = nullptr;
    if (!copyDefender(capture, defender))
        return;
    // Whether he is blocked is asked of the real fighter, before the copy is posed.
    pose(capture, BtlMove_IsBlockedByOpponent(defender));
    capture->frame = BtlChar_GetFrame();
    capture->defender = defender;
}

// Whether a dodge would settle the blow first.
static bool dodgeWins(const BtlChar *attacker, const BtlChar *victim)
{
    // Asks the questions without effects instead of BtlHit_CheckDodge, because the blow may still
    // go on to the ordinary test.
    return !BtlChar_TestFlag(victim, kFlagNoDodge) &&
           (BtlHit_IsDodgeInTime(attacker, victim) || BtlHit_DodgesByHimself(victim) || BtlHit_Sways(attacker, victim));
}

static bool pressesCounter(const BtlChar *victim)
{
    const i32 action = BtlAct_GetCurrent(victim);
    return (victim->input.pressed & kCounterButtons) == kCounterButtons &&
           (action == kActionMove || action == kActionCloseMove);
}

static bool strikes(const BtlChar *attacker)
{
    constexpr u32 kTouches = 0xF << 24;

    // If the attacker already touches someone or has him in reach, the ordinary test handles the
    // blow, and the copy isn't needed.
    const BtlObj *object = BtlChar_GetObj(attacker);
    return object && object->work && !(object->work->contact & kTouches) &&
           !BtlChar_TestFlag(attacker, kFlagWindowHit) && !BtlChar_TestFlag(attacker, kFlagInReach) &&
           BtlAtk_GetId(attacker) >= 0;
}

static bool canCounter(const BtlChar *attacker, const BtlChar *victim, const Capture &capture)
{
    if (!pressesCounter(victim) || !strikes(attacker) || !BtlChar_IsFree(victim))
        return false;
    // Defences that come before the guard in the ordinary test have to fail here as well, or the
    // counter would take precedence over them.
    if (!BtlHit_IsCounterOpen(attacker, victim) || !BtlHit_IsAimed(attacker) || BtlHit_IsVoid(attacker, victim) ||
        dodgeWins(attacker, victim) || BtlHit_CheckArmor(attacker, victim) || BtlHit_Repels(victim))
        return false;
    const BtlCharWork *work = BtlChar_GetObj(attacker)->work;
    // The same two stages as in testBodies, the bounding box and then the single volumes, but
    // against the captured body.
    return ColBox_Overlaps(&work->attack.bounds, &capture.object.body.partsBox) &&
           BtlBodyHit_TestVolumes(work, capture.parts);
}

void KlwZCounter2_BeforeHit(BtlChar *attacker)
{
    if (!KlwGameplay_ZCounter2Enabled() || sPosing || gBtlChars->count != kFighters)
        return;
    BtlChar *victim = BtlOpp_Get(attacker);
    const Capture &capture = sCaptures[victim->actor];
    // Refuses a capture from an earlier frame, and one taken before the fighter's object was
    // exchanged.
    if (victim == attacker || capture.defender != victim || capture.frame != BtlChar_GetFrame() ||
        capture.shown != BtlChar_GetObj(victim))
        return;
    const Vu0State vectorUnit = gRefVu0;
    if (canCounter(attacker, victim, capture)) {
        i32 takesChip;
        // Uses up the window, so BtlHit_TestHit leaves this blow alone afterwards. The guard check
        // is called for its effects; its result and the chip answer aren't used.
        BtlChar_SetHeldFlag(attacker, kFlagWindowHit);
        BtlHit_CheckGuard(attacker, victim, &takesChip);
    }
    // Restored whether or not the counter held, so the ordinary test goes on with the state it
    // would have had.
    gRefVu0 = vectorUnit;
}
