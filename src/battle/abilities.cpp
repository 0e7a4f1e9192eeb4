/*
 * Picks a number by what a member's abilities are, the active member's unless another is named;
 * list order is priority, so the stronger ability must come first.
 */
#include "battle/abilities.h"

#include "battle/member.h"

i32 BtlAbility_Choose(const BtlChar *fighter, std::initializer_list<BtlAbilityValue> list, i32 otherwise)
{
    return BtlAbility_ChooseOf(fighter, BtlMember_GetActiveIndex(fighter), list, otherwise);
}

i32 BtlAbility_ChooseOf(const BtlChar *fighter, i32 member, std::initializer_list<BtlAbilityValue> list, i32 otherwise)
{
    for (const BtlAbilityValue &entry : list) {
        if (BtlMember_HasAbilityOf(fighter, member, entry.ability))
            return entry.value;
    }
    return otherwise;
}
