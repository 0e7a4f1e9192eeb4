// The help lines of the larger screens, for Qv_Help.
#pragma once

const char *LobbyHelp_Get();
const char *BracketHelp_Get(); // in the player's language, with names
const char *TagHelp_Get();
const char *TagRoomHelp_Get();
const char *TagRulesHelp_Get(); // the screens of their settings
