// The driver of sound effects. The game reaches it through its remote calls (sceSifCallRpc, sound/commands.h).
#pragma once

#include "audio/bank.h"

struct PortSeBankSlot {
    i32 active;
    i32 offset; // of the bank's body in sound memory
    BankPart header;
    BankPart sequence;
    i32 paused;
    float volume;
};
extern PortSeBankSlot sBanks[8];
