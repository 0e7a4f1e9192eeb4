// The movements of a mouth.
#pragma once

struct BtlObj;
struct BtlObjFace;

void BtlObjFace_ResetMouth(BtlObjFace *face);
void BObjFace_UpdateMouth(BtlObj *object, BtlObjFace *face);
