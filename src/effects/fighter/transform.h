// The light in which a fighter changes his form. One at a time.
#pragma once

#include "platform/types.h"

void EftTransform_Start(i32 fighter, i32 set);
i32 EftTransform_OwnedBy(i32 fighter);
void EftTransform_Flash();
void EftTransform_End();
