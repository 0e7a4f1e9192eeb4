// The kinds of emitters behind a set's records, under one set of calls.
#pragma once

#include "effects/shots/emitters/spawn.h"

// Where a record's emitter is.
struct EftEmitPlacement {
    Vec4 node;     // from which it starts
    Vec4 position; // offset from there
    Vec4 end;      // of links and ribbons
    Vec4 direction;
    Real size;
};

// Carries out a command; the emitter is null while there is none.
void EftEmitter_Apply(const EftEmitRun &run, i32 type, i32 record, u32 command, const EftEmitPlacement &placement,
                      Ref<BtlTask> *emitter);

void EftEmitter_Kill(i32 type, BtlTask *emitter);
i32 EftEmitter_IsAlive(i32 type, BtlTask *emitter);
