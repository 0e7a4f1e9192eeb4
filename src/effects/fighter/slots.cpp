/*
 * Remembers for each slot and fighter the effect that was started last, so that other code can
 * reach it by these two numbers. All access goes through one lookup, which also covers the time
 * outside battles and fighters out of range.
 */
#include "effects/fighter/slots.h"

#include "effects/fighter/set_effect.h"
#include "effects/managers.h"

struct EftCharSlots {
    static constexpr i32 kFighters = 10;

    Ref<BtlTask> effects[kCharSlots][kFighters];
};

static Ref<EftCharSlots> gEftCharSlot; // null outside battles

static Ref<BtlTask> *find(EftCharSlot slot, i32 fighter)
{
    const bool exists = gEftCharSlot && fighter >= 0 && fighter < EftCharSlots::kFighters;
    return exists ? &gEftCharSlot->effects[slot][fighter] : nullptr;
}

BtlTask *EftCharSlot_Get(EftCharSlot slot, i32 fighter)
{
    const Ref<BtlTask> *place = find(slot, fighter);
    return place ? place->get() : nullptr;
}

void EftCharSlot_Set(EftCharSlot slot, i32 fighter, BtlTask *effect)
{
    Ref<BtlTask> *place = find(slot, fighter);
    // A null effect leaves the old entry in place; only EftCharSlot_Clear empties it.
    if (place && effect)
        *place = effect;
}

void EftCharSlot_Clear(EftCharSlot slot, i32 fighter, const BtlTask *effect)
{
    Ref<BtlTask> *place = find(slot, fighter);
    if (place && *place == effect)
        *place = nullptr;
}

void EftCharSlot_Tell(EftCharSlot slot, i32 fighter, u32 flag)
{
    const BtlTask *task = EftCharSlot_Get(slot, fighter);
    // The work is read as an EftSetEffect, so every effect put into a slot must have a record that
    // begins with one.
    EftSetEffect *effect = task ? static_cast<EftSetEffect *>(task->work.get()) : nullptr;
    if (effect && effect->flags & kEftAlive)
        effect->flags |= flag;
}

static void init(BtlTask *, void *)
{
    gEftCharSlot = EftKind_New<EftCharSlots>();
}

static void term(BtlTask *)
{
    gEftCharSlot = nullptr;
}

const BtlTaskClass gEftCharSlotMgrClass = {nullptr, init, term, nullptr, nullptr, nullptr};
