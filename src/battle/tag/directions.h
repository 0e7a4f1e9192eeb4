// How the tag-team layer's targets, pairs and cameras depend on one another.
#pragma once

#include "platform/types.h"

enum TagDirection : i32 { kTagUp = 1, kTagDown, kTagLeft, kTagRight };

// Who stands in a direction of the actor's screen, seen from the reference; -1 for nobody.
i32 TagBattle_DirectionalTarget(i32 actor, i32 direction, bool ally, i32 reference);

i32 TagBattle_AllyFocusAvailable(i32 actor, i32 ally);
bool TagBattle_HasCounterTarget(i32 actor);
bool TagBattle_IsUnpaired(i32 actor);

void TagBattle_ResetTargets();
void TagBattle_ResetFocus();
void TagBattle_ResetViews();
