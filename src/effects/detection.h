// Hit detection records of shots and blasts.
#pragma once

struct BtlTask;

// A reused task must not inherit the impacts of the one before it.
void EftDet_TagImpactForget(BtlTask *task);
