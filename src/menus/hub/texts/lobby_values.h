#pragma once

#include "menus/hub/texts/text.h"

const char *Qv_RuleName(i32 rule); // English
HubLine Qv_RuleValue(i32 rule);    // in the player's language
