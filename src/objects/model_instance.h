// A model that an object moves and draws: its textures and meshes made ready, and a record for each of its nodes.
#pragma once

#include "platform/types.h"

struct BtlObj;
struct BtlResFiles;

// Returns 0, with a cleared record, when the files hold no model that can be used or too few nodes are free.
i32 BtlObjMdl_Create(i32 type, BtlObj *object, const BtlResFiles *files);
void BtlObjMdl_Destroy(BtlObj *object);
