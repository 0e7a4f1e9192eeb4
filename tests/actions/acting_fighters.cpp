/*
 * Builds one motion clip in memory and sets up both fighters so that their actions can run on it.
 * The constructor gives them a known resting state, and enter then puts the first fighter into an
 * action.
 */
#include "tests/actions/acting_fighters.h"

#include "actions/utilities.h"
#include "battle/fighter/movement.h"
#include "objects/object.h"
#include "objects/table.h"
#include "tests/disc/byte_pairs.h"
#include "tests/sys/game_data.h"

#include <algorithm>

static Bytes writeClip()
{
    constexpr u32 kHand = 8;

    Bytes clip;
    clip.zeros(sizeof(BtlMotion)).set(1, u8{3}).set(2, u16{40});
    // The blast at 8 comes before the hit, which is open from 16 to 24, around the middle of the
    // length of 40.
    clip.put(u64{BtlMotionEvent::kFiresBlast}).put(u16{8}).put(u16{0}).put(kHand);
    clip.put(u64{BtlMotionEvent::kOpensHit}).put(u16{16}).put(u16{0}).put(u32{0});
    return clip.put(u64{BtlMotionEvent::kClosesHit}).put(u16{24}).put(u16{0}).put(u32{0}).zeros(64);
}

ActingFighters::ActingFighters()
{
    auto *clip = static_cast<BtlMotion *>(loadSample(packAsItIs(writeClip())));
    for (BtlChar *each : {fighter, other}) {
        BtlObj *object = BtlObj_Get(each->objectId);
        std::ranges::fill(object->files.motions, clip);
        object->body.sphere = &object->body.spheres[0];
        BtlAct_ClearQueue(each);
        BtlAct_ResetAttack(each);
        each->requestedAction = kNoAction;
        each->requestedAnimation = each->subAnimation = -1;
        each->reactCode = kReactNone;
        each->action = kActionEntrance; // stays until somebody asks for another
        std::ranges::fill(each->input.buttons.notHeld, i8{100});
        std::ranges::fill(each->input.commands.notHeld, i8{100});
    }
    // Points into the fixture, so a test can fill in rows after construction.
    gBtlChars->attackRows = rows;
    BtlChar_SetHeldFlag(fighter, kFlagGrounded);
}

void ActingFighters::enter(i32 action)
{
    BtlAct_Request(fighter, action);
    // The request alone changes nothing yet; this update takes it up.
    BtlMove_UpdateAction(fighter);
}
