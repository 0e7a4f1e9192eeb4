// How a view's light falls on an object.
#pragma once

struct BtlObjViewState;
struct Mtx;

void ObjLight_MakeMtx(Mtx *out, const BtlObjViewState *view);
