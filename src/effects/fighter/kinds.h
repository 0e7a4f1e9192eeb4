// The effects that belong to a fighter: a task for each fighter and, under it, one for each kind that his files have.
// A kind's effects are its children.
#pragma once

#include "core/ref.h"
#include "effects/shots/emitters/set.h"
#include "sys/tasks/task.h"

enum EftCharKind : i32 {
    kKindCharge,
    kKindKiBlast,        // or objects that he throws
    kKindChargedKiBlast, // or bombs
    kKindBlastCharge,
    kKindShock,
    kKindRushBurst,
    kKindCharacter = 7,
    kKindAbsorb = 9,
    kCharKinds,
};

// Null for a kind that he lacks.
BtlTaskList *EftChar_GetList(i32 fighter, EftCharKind kind);
// Null, too, under any other manager: he may look like somebody else, who fires other things.
BtlTaskList *EftChar_GetListUnder(i32 fighter, EftCharKind kind, const BtlTaskClass &manager);

struct EftCharKindReq {
    i32 fighter;
    EftCharKind kind;
};

// Managers get such a request. The first class is for all kinds that are one emitter set.
extern const BtlTaskClass gEftCharSetMgrClass;
extern const BtlTaskClass gEftKiObjMgrClass;
extern const BtlTaskClass gEftKiBombMgrClass;
extern const BtlTaskClass gEftShockMgrClass;

const EftEmitBind *EftChar_GetBind(const BtlTask *effect); // of an effect under the first of them

Real EftChar_GetBodyScale(i32 fighter); // of what sits on his body
