// What the hub draws: plates and pictures (Qv_Draw), then the texts on them (Qv_DrawText).
#pragma once

#include "core/real.h"
#include "menus/hub/hub.h"
#include "platform/types.h"

enum HubPicture : i32 {
    kPicBackground = 0,
    kPicHostsWave = 2,
    kPicHostsBinoculars = 3,
    kPicHostsArmsCrossed = 4,
    kPicHostsPuzzled = 5,
    kPicHostsCheer = 6,
    kPicHostsThumbsUp = 7,
    kPicSelected = 8,
    kPicBar = 9,
    kPicDialog = 10,
    kPicPanel = 11,
    kPicGold = 12,
    kPicSteel = 13,
    kPicRadar = 24,
    kPicTagLogo = 27,
    kPicCommunity = 32,
    kPicTagMovie = 58,
};

enum HubTextStyle : i32 { kTextPlain, kTextSelected, kTextHeading, kTextValue, kTextDim, kTextGood, kTextLit };

constexpr i32 kOpaque = 128, kDimmed = 88, kFaint = 64;

void Qv_Draw();
void Qv_DrawText();
const char *Qv_Help();                                                          // English
Real Qv_RankedRuleBlock(i32 slot, const char *title, const char *body, Real y); // the y below it
const char *Qv_GetCaption(); // in the player's language; null while the lobby's news are shown
void Qv_DrawHelpCaption();

void Qv_PageIn(); // most screens slide in when they are new
void Qv_Hosts(i32 picture, Real x, Real y, Real height);
void Qv_DrawRowsAt(i32 count, i32 selected, Real top, Real pitch);
void Qv_Keypad(Real x, Real y, const HubKeypad &keypad, Real rowPitch);

// Lists of options: their plates, and the texts of a row.
Real Qv_TagDetailRight();
void Qv_TagOptionsPlate(i32 selected, i32 count);

// Both are squeezed before one of them can't be read any more.
struct RowRoom {
    Real label, value;
};
RowRoom Qv_ShareRoom(const char *label, const char *value, Real size, Real room);
void Qv_TagOptionText(i32 row, i32 selected, const char *label, const char *value);

// The screens' layers.
HubPainter HubHome_Draw, HubNewLobby_Draw, HubJoin_Draw, HubSearching_Draw, HubProfile_Draw, HubQuickMatch_Draw,
    HubWaiting_Draw, HubTag_Draw, HubTagRoom_Draw, HubLobby_Draw, HubAddress_Draw, HubTournament_Draw, HubRanked_Draw,
    HubRoomList_Draw;
HubPainter HubList_Draw; // of all screens that are a list of options

Real Qv_GetWideLeft();   // where the tag-team screens begin in a wide picture
Real Qv_GetPlateShift(); // of the plate at the upper right
Real Qv_GetSlide();      // how far a new screen is from its place
PsBox Qv_LobbyActionBox(i32 index);
bool Qv_IsRuleFocused(i32 rule);     // of the lobby: its rules, then its actions
void Qv_BrPageView(LobbyView *view); // the lobby's view, reduced to the part of the bracket on show
void Qv_BrNode(const LobbyView *view, i32 match, Real *x, Real *y);
bool Qv_BrIsFocused(const LobbyView *view, i32 entrant); // his match is played now or next
Real Qv_BrSeatY(i32 entrants, i32 seat);
i32 Qv_BrPageCount();
i32 Qv_BrPage();
PsBox Qv_BrActionBox(i32 item);
