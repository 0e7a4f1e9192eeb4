// The section of the tag-team screens for battles on this machine.
#pragma once

#include "menus/hub/tag/options.h"

void LocalBattle_Input(bool isOpen);
HubOption LocalBattle_GetOption(i32 row);
