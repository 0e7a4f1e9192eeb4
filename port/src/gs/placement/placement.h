// Where menus and HUD go in a wide picture: stretched, in the middle, or at an edge.
//
// The menus announce what they draw; the announcements travel as markers in the game's own packets, so the renderer
// meets each one exactly where it counts.
#pragma once

#include "core/real.h"
#include "platform/types.h"

enum GsMarkerCode : u32 {
    kMarkerOutline = 1,
    kMarkerAlphaKey = 2,
    kMarkerHudLeft = 16,
    kMarkerHudRight = 17,
    kMarkerHudMiddle = 18,
    kMarkerPartNone = 19,
    kMarkerHudByPlace = 20,
    kMarkerHudHealthLeft = 21,
    kMarkerHudHealthRight = 22,
    kMarkerLoadingScreen = 23,
    kMarkerHudNotice = 24,
    kMarkerHudFree = 25,
    kMarkerGlowBegin = 32,
    kMarkerGlowEnd = 33,
    kMarkerMiddle = 34, // from here on in the order of the parts
    kMarkerFullScreen = 35,
    kMarkerLeft = 36,
    kMarkerRight = 37,
    kMarkerPanel = 38,
    kMarkerLeftEdge = 39,
    kMarkerRightEdge = 40,
    kMarkerWholePage = 41,
    kMarkerTopBand = 42,
    kMarkerTopEdge = 43,
    kMarkerUnclipped = 44,
    kMarkerFreeOn = 45,
    kMarkerFreeOff = 46,
    kMarkerHalves = 47,
    kMarkerTopEdgeColumn = 48,
    kMarkerTopEdgeRight = 49,
    kMarkerDuelMenu = 50,
    kMarkerPanelShifted = 51,
    kMarkerLeftEdgeRaised = 52,
    kMarkerFooterOff = 53,
    kMarkerFooterOn = 54,
    kMarkerHudBegin = 112,
    kMarkerHudEnd = 113,
    kMarkerHudGauges = 114, // begins what belongs to this group; the next code ends it
    kMarkerHudTimer = 116,
    kMarkerHudCombo = 118,
    kMarkerHudPrompts = 120,
    kMarkerHudTeam = 122,
    kMarkerObject = 0x40000000,
    kMarkerTagAnchor = 0x50000000,
    kMarkerTagAnchorReset = 0x60000000,
};
void Port_GsMarker(u32 code);

// The menus' screens. A new one takes a free number from 10 to 63.
enum MenuPage : i32 {
    kPageNone = 0,
    kPageTitle = 1,
    kPageMainMenu = 2,
    kPageFighters = 3, // of one and of a team
    kPageStoryChapters = 10,
    kPageStoryBackground = 11,
    kPageStoryOutro = 12,
    kPageStorySagas = 13,
    kPageStoryResult = 14,
    kPageOtherFighters = 15, // no screen uses it; it counts as a selection
    kPageDuel = 16,
    kPageReferenceList = 17,
    kPageTraining = 18,
    kPageTournamentEntry = 19,
    kPageTournament = 20,
    kPageBracket = 21,
    kPageTournamentBackground = 22,
    kPageUltimateSolo = 23,
    kPageUltimateTeam = 24,
    kPageCourses = 25,
    kPageLadder = 26,
    kPageLadderResult = 27,
    kPageDiscFusion = 28,
    kPageMissions = 29,
    kPageMissionResult = 30,
    kPageUltimate = 31,
    kPageSimDay = 32,
    kPageSimResult = 33,
    kPageSimTop = 34,
    kPageSurvival = 35,
    kPageSurvivalResult = 36,
    kPageEquipment = 37,
    kPageShop = 38,
    kPageOptions = 39,
    kPagePasswordWindow = 40,
    kPageReplays = 41,
    kPageCustomise = 42,
    kPageDataCenter = 43,
    kPagePasswordEntry = 44,
    kPageStoredFighters = 45,
    kPageDialog = 50,
    kPageStill = 51,
    kPageHub = 52,
    kPageReferenceDetails = 53,
    kPageStoryReward = 54,
    kPageWishes = 55,
};

// Where a part of a menu stands in a wide picture. What is as wide as the page is stretched, if not said otherwise.
enum MenuPart : i32 {
    kPartNone = -1,
    kPartMiddle = 0,
    kPartFullScreen = 1,
    kPartLeft = 2,
    kPartRight = 3,
    kPartPanel = 4, // in the middle. Here and at the edges, wide pictures keep their shape
    kPartLeftEdge = 5,
    kPartRightEdge = 6,
    kPartWholePage = 7, // in the middle, with pieces in the upper corners
    kPartTopBand = 8,
    kPartTopEdge = 9,
    kPartUnclipped = 10,
    kPartFooterOff = 11,
    kPartFooterOn = 12,
    kPartHalves = 13,
    kPartTopEdgeColumn = 14, // a column at the right fills its half
    kPartTopEdgeRight = 15,
    kPartPanelShifted = 16,   // to the right
    kPartLeftEdgeRaised = 17, // upwards
};

// A menu's draw function names its MenuPage before it draws, and 0 after.
void Port_MenuPage(i32 screen);
i32 Port_UpdateMenuScreen();

// The MenuPart of what follows; returns the one before.
i32 Port_MenuPart(i32 part);
i32 Port_MenuPartNow();
void Port_MenuFill(i32 on);
i32 Port_MenuFooter(i32 on);
i32 Port_MenuFree(i32 on);
void Port_MenuMovie(i32 code);
void Port_MenuDuelSettings(i32 open);
i32 Port_MenuScene3D(i32 on);
i32 Port_MenuMessageX();

// For every clip of the 2D player: its part, or one of these.
constexpr i32 kClipKeepsPart = -1;
constexpr i32 kClipIsMeasured = -2;
i32 Port_MenuClipPart(const char *name, i32 x, i32 top, i32 hasFace);
i32 Port_MenuClipPlace(i32 minX, i32 maxX);
i32 Port_MenuClipMoving(const char *name, i32 x, i32 top);

// Larger lettering where a wide picture leaves room for it.
Real Port_MenuLabelScale(const char *name);
Real Port_MenuReadableScale();
