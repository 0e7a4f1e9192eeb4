// What can be wished for.
#pragma once

#include "menus/clips.h"
#include "platform/types.h"

struct ItemTblEntry;

enum QorinWishType : i32 { kWishItem, kWishStage, kWishCharacter, kWishMoney };

struct QorinWishRow {
    i32 id; // counted from 1; an amount of money
    i32 type;
};
static_assert(sizeof(QorinWishRow) == 8);

// Whether there is such a thing.
bool Qorin_IsSound(const QorinWishRow &wish);

bool Qorin_IsOwned(const QorinWishRow &wish);
void Qorin_Grant(const QorinWishRow &wish);

// Opens the get window for it.
void Qorin_ShowGranted(const QorinWishRow &wish);

// His picture in the sheet of icons.
ClipCell Qorin_GetIcon(const QorinWishRow &wish, const ItemTblEntry *items);

// Whoever gets the first of the two gets the second one, too. Returns 1 when he did.
i32 Qorin_GrantCompanion(const QorinWishRow &wish);
