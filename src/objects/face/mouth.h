// The movements of a mouth.
#pragma once

struct BtlObj;
struct BtlObjFace;

// Each language has its own lip files, and moving mouths draw random numbers. With players on other machines all mouths
// move in the same way.
bool BtlObjFace_UsesLips();

void BtlObjFace_ResetMouth(BtlObjFace *face);
void BObjFace_UpdateMouth(BtlObj *object, BtlObjFace *face);
