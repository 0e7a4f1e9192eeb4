// The driver of sound effects. The game reaches it through its remote calls (sceSifCallRpc, sound/commands.h).
#pragma once

#include "audio/bank.h"

struct PortSeBankSlot {
    i32 active;
    BankParts parts;
    i32 paused;
    float volume;
};
extern PortSeBankSlot sBanks[8];

// The slots of the two fighters' voices.
inline bool isVoiceBank(i32 bank)
{
    return bank == 4 || bank == 5;
}
