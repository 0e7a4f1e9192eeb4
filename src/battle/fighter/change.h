// Changes of a fighter's model in the middle of a battle. One at a time is loaded; the others wait.
#pragma once

#include "battle/fighter/record.h"

// A fighter's own model. False when too many wait.
i32 BtlChange_TryRequestChara(i32 actor, i32 character, i32 costume, i32 formWord, i32 motions, i32 extras, i32 voice);
void BtlChange_RequestChara(i32 actor, i32 character, i32 costume, i32 formWord, i32 motions, i32 extras, i32 voice);
void BtlChange_RequestForm(i32 actor, const BtlFormRequest &form);
// Another object's. Null when too many wait.
BtlChangeEntry *BtlChange_RequestObject(i32 actor, i32 model, i32 costume, i32 value, i32 last);

// How far the current change has come.
void BtlChange_SetTaken();
void BtlChange_SetLoaded();
void BtlChange_SetReady(i32 actor);
void BtlChange_SetDone(i32 actor);
i32 BtlChange_IsLoaded();
i32 BtlChange_IsLoadedFor(i32 actor);
i32 BtlChange_GetPlayer(); // whose it is, or -1

// He has left the action that asked for changes: what is still open of them ends.
void BtlChange_Abandon(i32 actor);

// For the loader.
i32 BtlChange_IsFighterPending(i32 actor);                                      // his own model
i32 BtlChange_IsObjectPending(i32 actor);                                       // another object's
void BtlChange_GetArgs(i32 *a, i32 *b, i32 *c, i32 *d, i32 *e, i32 *f, i32 *g); // null for what isn't wanted
void BtlChange_NotifyTaken();
void BtlChange_NotifyLoaded();
i32 BtlChange_IsReady();
i32 BtlChange_IsAbandoned(); // then the loader ends it

// Battle time stands still, and with it the random numbers, while a change runs.
i32 BtlChars_IsTimeStopped();
i32 TagBattle_IsActorLoading(i32 actor); // outside tag battles: any

void BtlChange_Update();
void BtlChange_Reset();

// The next opponent in survival.
void BtlColl_NextPoolMember(BtlChar *fighter);
