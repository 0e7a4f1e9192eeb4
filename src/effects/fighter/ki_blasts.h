// What fighters fire with a press of the ki blast's button.
#pragma once

struct BtlTask;
struct ColTri;
struct EftKiReq;

void EftKiBlast_Fire(const EftKiReq *request);
void EftKiObj_Create(const EftKiReq *request);
void EftKiBomb_Fire(const EftKiReq *request);
void EftDisc_Throw(const EftKiReq *request);
void EftDisc_SpawnFromNode(const EftKiReq *request);

// Where a bomb has met the stage. Tasks of other kinds are left alone.
void EftKiBomb_SetContact(BtlTask *task, const ColTri *contact);
