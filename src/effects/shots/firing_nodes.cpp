/*
 * Turns a fighter's technique events of this frame into nodes of the body. The event bits become a
 * mask of motion attributes, and what the fighter's motion holds under that mask names a node or
 * carries bits for left, right and head.
 */
#include "effects/shots/firing_nodes.h"

#include "battle/fighter.h"
#include "effects/shots/events.h"
#include "effects/shots/manager.h"
#include "objects/nodes.h"

// Of an event's argument.
static constexpr u32 kLeft = 1 << 16, kRight = 1 << 17, kHead = 1 << 18, kSides = kLeft | kRight | kHead;

i32 EftShot_TestBits(i32 actor, u32 events)
{
    return (EftTechEvt_GetEvents(actor) & events) != 0;
}

u64 EftShot_AttrMaskFromBits(u32 events)
{
    // Event bits 1 to 6 move to 9 to 14 and bits 7 to 9 to 21 to 23: kEventFire (0x4) gives 0x400,
    // kEventCue4 (0x80) gives 0x200000. kEventCancel lies outside both masks and gives 0.
    constexpr u32 kFirst = 0x7E, kLater = 0xE00000;

    return (events & kFirst) << 8 | (events << 14 & kLater);
}

static u32 getSides(i32 actor, u32 events)
{
    return BtlCharApi_ObjGetAttrValue(actor, EftShot_AttrMaskFromBits(events)) & kSides;
}

i32 EftShot_HasTwoAttrs(i32 actor, u32 events)
{
    const u32 sides = getSides(actor, events);
    // Taking away the lowest set bit leaves something only if two or more were set; zero stays
    // zero.
    return (sides & (sides - 1)) != 0;
}

i32 EftShot_GetAttrKind(i32 actor, u32 events)
{
    const i32 slot = EftShot_GetCurSlot(actor);
    if (slot < 0 || EftShot_HasTwoAttrs(actor, events))
        return kNodeChest;
    if (EftShot_GetSlot(actor, slot)->parameters->flags & EftShotParam::kFromMouth)
        return kNodeMouth;
    return BtlCharApi_ObjGetAttrKind(actor, EftShot_AttrMaskFromBits(events));
}

i32 EftShot_GetAttrPair(i32 actor, u32 events, i32 *first, i32 *second)
{
    *first = *second = kNodeChest;
    const u32 sides = getSides(actor, events);
    if (!sides)
        return 0;
    if (sides & kRight)
        *first = kNodeRightPalm;
    if (sides & kLeft)
        *second = kNodeLeftPalm;
    // The mouth stands in for the missing hand: right and head give right palm and mouth, left and
    // head give mouth and left palm.
    if (sides & kHead && sides & kRight)
        *second = kNodeMouth;
    if (sides & kHead && sides & kLeft)
        *first = kNodeMouth;
    return 1;
}
