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
    kMarkerPartNone = 19,
    kMarkerLoadingScreen = 23,
    kMarkerGlowBegin = 32,
    kMarkerGlowEnd = 33,
    kMarkerPart = 34,
    kMarkerFreeOn = 45,
    kMarkerFreeOff = 46,
    kMarkerDuelMenu = 50,
    kMarkerHudBegin = 112,
    kMarkerHudEnd = 113,
    kMarkerHudGroup = 114, // even codes begin a group's scope, odd ones end it
    kMarkerObject = 0x40000000,
    kMarkerTagAnchor = 0x50000000,
    kMarkerTagAnchorReset = 0x60000000,
};
void Port_GsMarker(u32 code);

// A menu's draw function names its screen before it draws, and 0 after.
void Port_MenuPage(i32 screen);
i32 Port_UpdateMenuScreen();

// The placement of what follows; returns the one before.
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
i32 Port_MenuClipPart(const char *name, i32 x, i32 top);
i32 Port_MenuClipPlace(i32 minX, i32 maxX);
i32 Port_MenuClipMoving(const char *name, i32 x, i32 top);

// Larger lettering where a wide picture leaves room for it.
Real Port_MenuLabelScale(const char *name);
Real Port_MenuReadableScale();
