// Two fixed pictures over battles that run by themselves and over replays.
#pragma once

#include "core/ref.h"

struct HudNode;
struct TexSet;

void HudCaption_Init(Ref<HudNode> *root, TexSet *set);
void HudCaption_Term();
void HudCaption_Reset();
