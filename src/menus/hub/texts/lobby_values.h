#pragma once

#include "menus/hub/texts/text.h"

extern const char *const kLobbyRules[7];
HubLine Qv_RuleValue(i32 rule);          // in the player's language
const char *Qv_LobbyActName(i32 action); // English
