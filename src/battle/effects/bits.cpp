/*
 * Keeps a fighter's effect requests as bits, eight to a byte, and compares them with the previous
 * set to tell when a request begins or ends. A request held through both sets is neither new nor
 * ended.
 */
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"

static u8 maskOf(i32 bit)
{
    // Bit 11, for example, is mask 8 in byte 1.
    return static_cast<u8>(1 << bit % 8);
}

void BtlChar_SetFxBit(BtlChar *fighter, i32 bit)
{
    fighter->effectBits[bit / 8] |= maskOf(bit);
}

void BtlChar_ClearFxBit(BtlChar *fighter, i32 bit)
{
    fighter->effectBits[bit / 8] &= ~maskOf(bit);
}

i32 BtlChar_TestFxBit(const BtlChar *fighter, i32 bit)
{
    return (fighter->effectBits[bit / 8] & maskOf(bit)) != 0;
}

i32 BtlChar_TestPrevFxBit(const BtlChar *fighter, i32 bit)
{
    return (fighter->previousEffectBits[bit / 8] & maskOf(bit)) != 0;
}

i32 BtlChar_IsFxBitNew(const BtlChar *fighter, i32 bit)
{
    return BtlChar_TestFxBit(fighter, bit) && !BtlChar_TestPrevFxBit(fighter, bit);
}

i32 BtlChar_IsFxBitEnded(const BtlChar *fighter, i32 bit)
{
    return !BtlChar_TestFxBit(fighter, bit) && BtlChar_TestPrevFxBit(fighter, bit);
}
