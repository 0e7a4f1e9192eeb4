/*
 * Holds the state that the hub's screens share: cursor rows, the page and slot being edited, and
 * where the detail screens go back to.
 */
#include "menus/hub/hub.h"

Ref<QvHub> sQv;
LobbyView sQvLv;

HubSearch sBackgroundSearch;
i32 sRoomMenuRow, sPracticeRow;
i32 sPrivacyRow, sPrivacyBack, sPrivacyTournament;
i32 sTutorialRow, sTutorialBack;
i32 sDirectoryTop, sDirectoryRow;
RoomDirectory sRooms;
i32 sTagOfflinePresets, sTagOfflineBeans;
i32 sTagSettingsRow, sTagSharedCur, sTagRecoveryRow, sTagFusionRow, sTagBattleRuleRow;
i32 sTagHealthRow, sTagHealthSlot, sTagHealthStep, sTagFighterPage;
u8 sTagConfigRoom;
i32 sTagDetailReturn = kHubTag, sTagBattleRuleReturn = kHubTag;
TagHealthRule sTagHealth[2][5];
