// What the hit of a shot or blast says about its owner.
#pragma once

#include "actions/super/records.h"
#include "battle/fighter.h"
#include "effects/hits.h"
#include "effects/ki_request.h"
#include "effects/shots/slot.h"

// Of the technique or skill, or -1.
inline i32 BtlColl_GetSlot(const EftHitRec *hit)
{
    return hit->isTechnique && hit->technique ? hit->technique->request.slot : -1;
}

constexpr bool BtlColl_IsSkillSlot(i32 slot)
{
    return slot == 0 || slot == 1;
}

constexpr bool BtlColl_IsTechniqueSlot(i32 slot)
{
    return slot >= BtlSuperBlock::kFirstSlot && slot <= BtlSuperBlock::kUltimate;
}

inline BtlChar *BtlColl_GetOwner(const EftHitRec *hit)
{
    return BtlChar_FindByObjId(hit->owner);
}

// The last blow of a rush, which knocks away.
inline bool BtlColl_IsLastBlow(const EftHitRec *hit)
{
    return hit->flags & EftHitRec::kLast;
}
