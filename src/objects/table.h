// The battle objects by their ids, from their creation to their end.
#pragma once

#include "core/real.h"
#include "platform/types.h"
#include "sys/containers/list.h"

struct BtlCharWork;
struct BtlObj;
struct BtlResFiles;

constexpr i32 kBtlObjects = 12;

// For one battle, one visit of the character viewer, one scene.
void BtlObj_Init(i32 fixedSlots);
void BtlObj_Term();

// Returns the object's id, or -1. Fighters come first, so fighter n is object n.
i32 BtlObj_Create(i32 type, const BtlResFiles *files, i32 active);
i32 BtlObj_CreateChara(i32 key);

// From the files that the slot has now.
void BtlObj_Rebind(i32 id, i32 key);
i32 BtlObj_Destroy(i32 id);

// Null for an id that is not in use. A destroyed object stays in the table until the next frame, but isn't live.
BtlObj *BtlObj_Get(i32 id);
i32 BtlObj_GetCount();
List *BtlObj_GetUsedList();
void BtlObj_RebuildTable();

// Null for objects that are no fighters.
BtlCharWork *BtlObj_GetCharaWork(i32 id);

// How many frames an object's animation advances in each update, from its creation on.
void BtlObj_SetDefaultStep(Real step);
Real BtlObj_GetDefaultStep();

// Once a frame for all: animation, bounds, faces, shadows.
void BtlObj_UpdateAll();
void BtlObj_UpdateBounds(BtlObj *object);
void BtlObj_UpdateAlpha(BtlObj *object);
