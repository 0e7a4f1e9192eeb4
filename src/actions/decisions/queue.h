// The words in which decisions are written. Most return the number of actions that they queued.
#pragma once

#include "battle/fighter/input_ids.h"

#include <initializer_list>
#include <span>

struct BtlChar;

i32 BtlDecide_Queue(BtlChar *fighter, std::initializer_list<i32> actions); // instead of what was queued
void BtlDecide_Follow(BtlChar *fighter);                 // requests the head of the queue, if there is one
i32 BtlDecide_QueueFacing(BtlChar *fighter, i32 action); // after a turn, if his target is behind him

i32 BtlDecide_Asks(BtlChar *fighter, BtlAsk ask); // his input does

struct BtlChoice {
    BtlAsk ask;
    i32 action;
};

// The first that he asks for. An offered action shows in the prompts, and the computer sees it.
i32 BtlDecide_Choose(BtlChar *fighter, std::initializer_list<BtlChoice> choices);
i32 BtlDecide_Offer(BtlChar *fighter, i32 offered, std::initializer_list<BtlChoice> choices);

struct BtlSlotChoice {
    BtlAsk ask;
    i32 slot;
};

// The last that he asks for, or -1. All are asked, since asking takes up what others have demanded of him.
i32 BtlDecide_ChooseSlot(BtlChar *fighter, std::initializer_list<BtlSlotChoice> choices);

struct BtlDecision {
    u32 mask; // one of these bits allows it
    i32 (*decide)(BtlChar *fighter, u32 allowed);
};

// The first that is allowed and queues something.
i32 BtlDecide_First(BtlChar *fighter, u32 allowed, std::span<const BtlDecision> decisions);
