// What changes the disc's values for single characters, so that the fight is fair. 0 keeps the disc's value.
#pragma once

#include "platform/types.h"

struct BtlChar;

struct KlxBalanceRow {
    i16 superDamage[2] = {}; // of the techniques in slots 2 and 3, at level 0
    i8 superKiBars[2] = {};
    i8 skillStocks[2] = {};
    i8 superPercent[3] = {};              // of the techniques' damage
    i8 kiBlasts = 0, chargedKiBlasts = 0; // in flight
    i8 unused13 = 0;
    i8 meleePercent = 0;      // more
    i8 protectionPercent = 0; // less damage taken
    i8 startKiBars = 0, kiRegenBars = 0;
    i8 blastStocks = 0;
    i8 health = 0; // x 10000 more
    i8 blastGainDamping = 0;
    i8 plainKiBlastDamage = 0; // without the bonus that all others have
    i8 recoversFaster = 0;     // from the technique in slot 3
    i8 dropsStrong = 0;        // of the parameters' flags
    i8 flies = 0;
    i8 unused25 = 0;
};
static_assert(sizeof(KlxBalanceRow) == 26);

const KlxBalanceRow *KlxBalance_Rule(i32 character);
const KlxBalanceRow *KlxBalance_RuleOf(const BtlChar *fighter);

i32 KlxBalance_FasterRecovery(const BtlChar *fighter);
