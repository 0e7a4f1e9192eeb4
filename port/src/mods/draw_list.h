// What mods draw over a battle, and what else they ask of its picture. They fill it in a tick; its end publishes it.
//
// Places are in units of which the picture is 448 high. Colours are red, green, blue and alpha from the top byte.
#pragma once

#include "ui/mods.h"

constexpr float kHudHeight = 448;

struct HudPoint {
    float x, y;
};

struct HudItem {
    enum Kind : u8 {
        kRect,
        kFill,
        kLine,
        kCircle,
        kDisc,
        kText,
        kPoly,
        kPath,
        kGradient,
        kImage,
        kPortrait,
        kBand,
        kGlow,
        kClip,
        kUnclip,
        kActorAnchor,
        kUnanchor,
    };
    enum Align : u8 { kLeft, kCentre, kRight };
    enum Font : u8 { kGameFont, kUiFont };
    enum Flag : u8 {
        kClosed = 1,
        kFlip = 2,
        kHead = 4,
        kAfter = 8,
        kBefore = 16,
        kBaseline = 32,
        kBottomColour = 64,
        kFace = 128,
    };

    Kind kind;
    Align align;
    Font font;
    u8 flags;
    u32 colour, colour2, colour3, colour4;
    float x, y;
    float a, b;    // usually width and height
    float p[4];    // by kind
    float fade[4]; // of a face: the centre, and the radii where it begins and ends
    i32 ref;       // a picture, whose portrait, a band's first colour, an anchor's view
    i32 index;     // a portrait's member, an anchor's actor
    i32 band;      // of the portrait's texture, an ArtBand
    u32 start, count;
};

struct HudDrawList {
    static constexpr i32 kItems = 4096, kText = 32768, kPoints = 16384;

    float width;
    i32 itemCount, textUsed, pointsUsed, coloursUsed;
    HudItem items[kItems];
    char text[kText];
    HudPoint points[kPoints];
    u32 colours[kPoints];
};

// On the game's thread, in a tick.
void hud_begin();
void hud_publish();
HudDrawList &DrawList_Build();          // the one that is being filled
bool DrawList_Add(const HudItem &item); // false when the list is full, or a number is none that can be drawn
bool DrawList_Draws(const float *value, u64 count);

struct ModRequests {
    ModsLook look;
    u32 hidden; // pieces of the game's display
    i32 split;
};
ModRequests &DrawList_Requests();

// Any thread. 0 when there is nothing, or nothing consistent, to draw.
i32 Mods_HudRead(HudDrawList *list);
