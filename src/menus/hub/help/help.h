// The help lines that follow the player's cursor, for Qv_Help.
#pragma once

const char *HomeHelp_Get();
const char *NewLobbyHelp_Get();
const char *SearchingHelp_Get();
const char *QuickMatchHelp_Get();
const char *DataCheckHelp_Get();
const char *RankedHelp_Get();
const char *TrainingHelp_Get();
const char *TutorialHelp_Get();
const char *AccessHelp_Get();
const char *RoomMenuHelp_Get();
const char *LobbyHelp_Get();
const char *BracketHelp_Get(); // in the player's language, with names
const char *TagHelp_Get();
const char *TagRoomHelp_Get();
const char *TagRulesHelp_Get(); // the screens of their settings
