// The online hub: one full-screen menu of many screens, from quick matches and lobbies to tag-team rooms, training and
// the player's profile. It runs a loop of its own until the player leaves.
//
// Every screen has two functions, which the table in screens.cpp lists: its input, once a frame, and what the narration
// says of its cursor. An input names its button prompts first and acts only while `isOpen`. What is drawn is in view.h.
#pragma once

#include "battle/tag.h"
#include "core/real.h"
#include "core/ref.h"
#include "menus/port_screen.h"
#include "net/lobby.h"
#include "platform/types.h"

#include "sys/gfx/port_kit.h"
#include <string>

enum HubScreenId : i32 {
    kHubHome,
    kHubNewLobby,
    kHubJoin, // the keypad for a room's code
    kHubSearching,
    kHubProfile,
    kHubName,
    kHubQuickMatch,
    kHubWaiting, // training goes on while a search runs
    kHubDataCheck,
    kHubTag,
    kHubTagRoom,
    kHubLobby,
    kHubAddress,
    kHubTournament,
    kHubRanked,
    kHubTagCamera,
    kHubFighterRules,
    kHubRecovery,
    kHubFusion,
    kHubBattleRules,
    kHubTagSettings,
    kHubTraining,
    kHubTutorial,
    kHubRoomList,
    kHubAccess, // who may find the new room
    kHubRoomMenu,
    kHubScreens,
};

enum HubExit : i32 {
    kHubToMenu,
    kHubToSparring,
    kHubToTagSelect, // the room stays open
    kHubToTagScreens = 4,
    kHubToTraining,
};

// How the hub was entered, and its sections for tag-team battles.
enum HubSection : i32 {
    kSectionHub, // the plain hub
    kSectionLocal,
    kSectionOnline,
    kSectionSpectator, // only to enter: the local section, with the computer alone
    kSectionCamera,
};

// The positions of the prompts' buttons.
enum HubButton : i32 {
    kHubCross,
    kHubSquare,
    kHubTriangle,
    kHubSides,
    kHubCircle,
    kHubStart = 7,
};

// The lobby's rules, and below them what a member can do.
enum HubLobbyRow : i32 {
    kLobbyModeRow,
    kLobbyBattleRow,
    kLobbyTimeRow,
    kLobbySpeedRow,
    kLobbyRollbackRow,
    kLobbyDelayRow,
    kLobbyClashRow,
    kLobbyFirstAction,
};

enum HubLobbyPopup : i32 { kNoPopup, kPlaceMenu, kLeaveQuestion, kCallOffQuestion };

enum HubSearchKind : i32 { kSearchLobbyCode, kSearchOwnRoom, kSearchQuick };

// What a section keeps while the player is in another one.
struct HubSectionSetup {
    i32 teamLeft, teamRight;
    i32 timeLimit;
    i32 cpuFill, cpuDifficulty;
    i32 tagFormat;
};

// What the player looks for, or has chosen to look for.
struct HubSearch {
    i32 kind;  // HubSearchKind
    i32 queue; // one on one or teams; of tag teams 1 to 3
    i32 back;  // the HubScreenId to return to
    i32 frames;
    char code[8];
};

struct QvHub {
    i32 connection; // of a new lobby: 0 through the online service, 1 direct
    i32 freeForAll;
    i32 quickHumans; // whom a quick match's room waits for; 0 in other rooms
    i32 quickStartSent;
    i32 quickTeams;  // the quick match is one of tag teams
    i32 tagListOpen; // online section: 0 the short menu, 1 the new room's options
    i32 tagFormat;   // 0 "2 vs 2", 1 "5 vs 5", 2 free for all, 3 the player's own teams
    i32 teamLeft, teamRight;
    i32 roomSlot;
    i32 roomStartBar; // the room's cursor is below the seats
    i32 tagRow;
    i32 teamSize;
    i32 tagJoin; // the code keypad joins a tag-team room
    i32 cpuFill;
    i32 cpuDifficulty;
    i32 jointAttacks;
    i32 chatOpen; // the room's chat line is being typed
    i32 chatLen;
    i32 roomMove; // the seat whose player moves, or -1
    char chatText[152];
    i32 section;                    // HubSection
    HubSectionSetup sectionSave[2]; // of the local section, and of the others
    i32 frame;
    i32 screen; // HubScreenId
    i32 screenFrames;
    i32 leaving;
    i32 exitCode; // HubExit
    i32 noticeFrames;
    char notice[96];
    i32 updateFrames, updateShown;
    char updateText[256];
    i32 homeRow;
    i32 rankedRow, rankedPage; // page 0 the menu, 1 the global top, 2 the rules
    i32 nickState;             // NicknameState
    i32 nickRequired;
    i32 nickPending;
    Real homeGlow; // where the home's highlight is on its way
    i32 battle;
    i32 speed;
    i32 port;
    i32 timeLimit;
    i32 inputDelay; // -1 automatic
    i32 rollback;
    i32 lobbyRow;
    i32 profileRow;
    i32 codeLen; // of the search's code
    i32 keyCol, keyRow;
    char address[48];
    i32 addressLen;
    HubSearch search;
    i32 rivalFound;
    i32 launchCountdown;
    i32 sessionsEnded;
    i32 region;
    i32 quickRow;
    i32 queueAskFrame;
    i32 sparMe, sparFoe;
    i32 waitRow;
    i32 messageBack;
    i32 typing;
    i32 keyPage; // capitals or small letters
    char name[20];
    i32 nameLen;
    i32 lobbyArea; // 0 the places, 1 rules and actions
    i32 lobbyPlace;
    i32 lobbyRule;     // HubLobbyRow
    i32 lobbyMoveFrom; // or -1
    i32 lobbyPopup;    // HubLobbyPopup
    i32 lobbyPopupRow, lobbyPopupPlace;
    i32 lobbyChat;
    i32 lobbyPopupFrames, lobbyPopupCountdown;
    i32 hostsOut; // the presenters of the screen before, who leave; or -1
    Real hostsOutX, hostsOutHeight;
    i32 lobbyFrames;
    i32 lobbyState;
    i32 lobbyBracketCount;
    i32 newsSeen, newsUntil; // the lobby's lines so far, and the frame until which the last ones are shown
    i32 newTournament;
    i32 bracketRow, bracketPage; // page -1 follows the matches
    char lobbyChatText[64];
    i32 lobbyChatLen;
};
static_assert(sizeof(QvHub) % 4 == 0);

extern Ref<QvHub> sQv;
extern LobbyView sQvLv; // this frame's

// What outlives a visit: cursors, the search that goes on during training, and the local battle's rules.
extern HubSearch sBackgroundSearch;
extern i32 sRoomMenuRow, sPracticeRow;
extern i32 sPrivacyRow, sPrivacyBack, sPrivacyTournament;
extern i32 sTutorialRow, sTutorialBack;
extern i32 sDirectoryTop, sDirectoryRow;
extern RoomDirectory sRooms;
extern i32 sTagOfflinePresets, sTagOfflineBeans;
extern i32 sTagSettingsRow, sTagSharedCur, sTagRecoveryRow, sTagFusionRow, sTagBattleRuleRow;
extern i32 sTagHealthRow, sTagHealthSlot, sTagHealthStep, sTagFighterPage;
extern u8 sTagConfigRoom; // the settings screens edit the open room's shared rules
extern i32 sTagDetailReturn, sTagBattleRuleReturn;
extern TagHealthRule sTagHealth[2][5];

// How the port's screens are entered (entry.cpp).
extern i32 sTagHomeEntry;   // HubSection
extern i32 sTagOfflineMode; // of TagPlay
i32 PortQvo_TagOfflineMode(i32 mode);
void PortQvo_TagEntry(i32 entry);

// Runs the hub until the player leaves; a HubExit.
i32 PortQvo_Run();

using HubInput = void(bool isOpen);
using HubFocus = void(char *out, i32 size);
using HubPainter = void();

// What the player can do: one line for the whole screen, or one that follows his cursor.
struct HubHelp {
    constexpr HubHelp(const char *line) : fixed(line) {}
    constexpr HubHelp(const char *(*line)()) : get(line) {}

    const char *fixed = nullptr;
    const char *(*get)() = nullptr;
};

struct HubScreen {
    const char *title;
    HubInput *input;
    HubFocus *focus;
    HubPainter *draw; // null for one without a layer of its own
    HubPainter *drawTexts;
    HubHelp help; // English
};
extern const HubScreen kHubScreenTable[kHubScreens];

HubInput HubHome_Input, HubNewLobby_Input, HubProfile_Input, HubName_Input, HubQuickMatch_Input, HubWaiting_Input,
    HubDataCheck_Input, HubRanked_Input, HubTraining_Input, HubTutorial_Input, HubAccess_Input;
HubFocus HubHome_Focus, HubNewLobby_Focus, HubProfile_Focus, HubName_Focus, HubQuickMatch_Focus, HubWaiting_Focus,
    HubDataCheck_Focus, HubRanked_Focus;

// Tag teams.
HubInput HubTag_Input, HubTagRoom_Input, HubTagCamera_Input, HubFighterRules_Input, HubRecovery_Input, HubFusion_Input,
    HubBattleRules_Input, HubTagSettings_Input;
HubFocus HubTag_Focus, HubTagRoom_Focus;
HubFocus HubList_Focus; // of all screens that are a list of options

// Searches, rooms and lobbies.
HubInput HubJoin_Input, HubSearching_Input, HubAddress_Input, HubRoomList_Input, HubRoomMenu_Input, HubLobby_Input,
    HubTournament_Input;
HubFocus HubJoin_Focus, HubSearching_Focus, HubAddress_Focus, HubRoomList_Focus, HubLobby_Focus, HubTournament_Focus;

// What all screens share (actions.cpp).
bool Qv_IsPlain();     // not entered for tag teams
bool Qv_IsTesting();   // no services, no nickname
bool Qv_UsesService(); // the plain hub and the online section, outside tests
bool Qv_Pressed(u32 gameButtons);
void Qv_Notice(const char *text); // translated
void Qv_Refuse(const char *why);  // the same, with its sound
void Qv_Leave(i32 exitCode);      // with a fade
void Qv_SetTyping(i32 on);
void Qv_SetMode(i32 screen); // the only way to another screen
void Qv_OpenName(i32 isRequired);
void Qv_Say(const char *text);
i32 Qv_NicknameCanPlay();
void Qv_OpenPrivacy(i32 back, i32 isTournament);
i32 Qv_Vanilla(i32 needsOriginal); // 1 when the game's data may go online
void Qv_RankedStart();
void Qv_QuickStart();
void Qv_OpenCode(i32 isTagRoom);
void Qv_JoinTry();
void Qv_AddrJoin();
void Qv_LobbyCreate(i32 byCode, i32 isOpenRoom);
void Qv_LobbyOpen();
i32 Qv_SearchNews();
void Qv_SearchLeave(); // to where it was begun
void Qv_SearchOn();    // during training, after a ranked match that was found there
i32 Qv_LobbyNews();
const char *Qv_HostAddr(i32 port);      // "" without a local network
const char *Qv_LobbyWayIn();            // what others join with: its code, or the owner's address; "" without either
std::string Qv_Spell(const char *code); // for players who hear it
void Qv_SaveLobbySettings();            // what the next lobby begins with

// The option, or the fallback when a value outside of the range is stored.
i32 Qv_ReadSetting(const char *name, i32 fallback, i32 low, i32 high);

// Rows and values that both texts and narration name, in English.
extern const char *const kHomeLabels[8];
extern const char *const kRankedLabels[3];
extern const char *const kAccessLabels[2];
extern const char *const kTrainingLabels[3];
extern const char *const kTutorialLabels[5];
extern const char *const kRegionNames[9];
extern const char *const kTimeLabels[5];
void Qv_FighterName(char *out, i32 size, i32 character); // his number if he has no name

// A format in the player's language, filled in: %d, the first %s and the others.
void Qv_Subst(char *out, i32 size, const char *format, const char *first, const char *others, i32 number);

// What a member can do in the lobby: up to four actions, by his role.
enum LobbyActionCode : i32 {
    kLobbyActNone,
    kLobbyActStart,
    kLobbyActReady,
    kLobbyActChat,
    kLobbyActLeave,
    kLobbyActBracket,
};
i32 Qv_LobbyActionAt(i32 index);
const char *Qv_LobbyActName(i32 action);       // English
i32 Qv_LobbyNext(i32 position, i32 direction); // of the cursor in rules and actions: 1 down, -1 up
i32 Qv_LobbyCanStart();
void Qv_LobbyStart(); // or says why not
void Qv_LobbyAction(i32 action);
void Qv_LobbyAsk(i32 popup);
void Qv_LobbyPopUpdate();
i32 Qv_LobbyPopCount();
const char *Qv_LobbyPopName(i32 row); // English
void Qv_LobbyCloseChat();

// What stands below the bracket.
enum BracketActionCode : i32 { kBracketStart = 1, kBracketBack, kBracketFirstWins, kBracketSecondWins };
i32 Qv_BracketActCount();
i32 Qv_BracketAct(i32 item);
const char *Qv_BracketActName(i32 action); // English, or an entrant's name
void Qv_BracketOpen();

// The keypad on the screen (keypad.cpp).
struct HubKeyButton {
    const char *label;
    i32 first, last; // columns
    i32 action;      // HubKeyAction
    i32 row;
};
enum HubKeyAction : i32 {
    kKeyDelete = 1,
    kKeyDone = 2,
    kKeyPage = 3,
    kKeySpace = 4,
    kKeyPaste = 5,
    kKeyAddress = 7,
};
struct HubKeypad {
    i32 rows;
    const char (*keys)[10]; // nine to a row; blank ones are skipped
    const HubKeyButton *buttons;
    i32 buttonCount;
};
extern const HubKeypad kCodeKeypad, kTagCodeKeypad, kAddressKeypad, kNameKeypads[2];

i32 Qv_PadUpdate(const HubKeypad &keypad); // the key's character, minus a HubKeyAction, or 0
void Qv_PadFocus(const HubKeypad &keypad, char *out, i32 size);

// A text that the player types, with a keyboard or with the keypad.
struct HubTyping {
    const HubKeypad *keypad;
    void (*add)(i32 character);
    void (*removeLast)();
    void (*submit)();
    void (*cancel)();
    void (*press)(i32 action) = nullptr; // what else the keypad has
};
void Qv_Type(const HubTyping &typing);
bool Qv_AddLetter(char *text, i32 *length, i32 most, i32 letter); // false when it is full
void Qv_RemoveLetter(char *text, i32 *length);

i32 Qv_NameCharAllowed(i32 character);
void Qv_NameAdd(i32 character);
void Qv_NameBack();
void Qv_CodeBack();
void Qv_AddrBack();

// Tag-team rules: the open room's while sTagConfigRoom is set, else the player's settings.
i32 Qv_TagOptionValue(const char *key, i32 fallback);
void Qv_TagOptionSave(const char *key, i32 value);
i32 Qv_TagFighterCombat(i32 team, i32 slot, i32 value, i32 write); // TagCombat
void Qv_TagHealthSettings(i32 write);
void Qv_TagSection(i32 section);
void Qv_TagOnlineBack(i32 row); // from the room to the screen that opened it
