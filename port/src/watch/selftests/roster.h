// Puts the fighters of the running tag-team battle into the situations that self-tests need.
#pragma once

#include "battle/fighter/record.h"

#include <initializer_list>

void Roster_Clear();         // nobody has flags or stands still; all fight on
void Roster_Act(i32 action); // everybody,
void Roster_Act(i32 actor, i32 action);
void Roster_StartTechnique(i32 actor, i32 action); // and its hit stop
void Roster_Face(i32 a, i32 b);                    // they are each other's target

bool Roster_IsStopped(i32 actor);
bool Roster_HasAny(i32 actor, std::initializer_list<i32> flags);
i32 &Roster_Health(i32 actor);
