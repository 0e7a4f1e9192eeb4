// Fighters who exchange their bodies: character, look and health change sides, ki and blast stay with their owners.
//
// A technique queues the two. When it is over, each loads the other's model in an action of its own; both wait until
// the other is done, too.
#pragma once

#include "actions/handlers.h"

void KlxBodyChange_Reset();
i32 KlxBodyChange_Active(i32 actor);
i32 KlxBodyChange_HasBegun(i32 actor); // and isn't over for him
void KlxBodyChange_Queue(i32 a, i32 b);
void KlxBodyChange_Update();                                    // at a frame's end, after all fighters
void KlxBodyChange_Action(BtlChar *fighter, BtlActPhase phase); // of kActionChangeBody
i32 KlxBodyChange_OnModelLoaded(BtlChar *fighter);              // 1 when the new model was its doing
