// Healing beans: each fighter of an offline room has some, and is whole again after eating one.
#pragma once

#include "platform/types.h"

extern u8 sTagBeans[10]; // left to each actor

void TagBeans_Reset();
void TagBeans_Update();
