// What scenes are put together from: shapes and textures in the game's coordinates and memory layout.
#pragma once

#include "gs/registers.h"
#include "tests/disc/canvas.h"
#include "tests/gs/display_list.h"

#include <initializer_list>

// Local memory as the game lays it out, in pages: two frame buffers, the depth buffer, then work buffers and textures.
constexpr u32 kFirstFrame = 0;
constexpr u32 kSecondFrame = 112;
constexpr u32 kDepthBuffer = 224;
constexpr u32 kWorkBuffer = 336;
constexpr u32 kTextures = 368;
constexpr u32 kPalettes = 500;

constexpr u64 kDepthAlways = 0x30000;
constexpr u64 kDepthGreaterOrEqual = 0x50000;
constexpr u64 kDepthGreater = 0x70000;

// Attributes of PRIM.
constexpr u64 kGouraud = 1 << 3;
constexpr u64 kTextured = 1 << 4;
constexpr u64 kBlended = 1 << 6;
constexpr u64 kUvCoordinates = 1 << 8;

constexpr u32 kBlack = 0x80000000;
constexpr u32 kRed = 0x800000FF;
constexpr u32 kGreen = 0x8000FF00;
constexpr u32 kBlue = 0x80FF0000;
constexpr u32 kWhite = 0x80FFFFFF;
constexpr u32 kGrey = 0x80606060;
constexpr u32 kPlain = 0x80808080; // leaves a texture's colours as they are

struct Rectangle {
    i32 x, y, width, height;
};

struct Corner {
    i32 x, y;
    u32 rgba;
    u32 z = 0;
};

u64 frameRegister(u32 page, u32 width = 8, u32 mask = 0);
u64 scissorRegister(Rectangle r);
u64 xyz(i32 x, i32 y, u32 z = 0);

// The game's default drawing environment, on a picture of one colour.
void beginPicture(DisplayList &list, u32 background = kBlack);

void sprite(DisplayList &list, Rectangle r, u32 rgba, u64 attributes = 0, u32 z = 0);
void polygon(DisplayList &list, u64 prim, std::initializer_list<Corner> corners);

// A texture of 64 x 64 texels, in one page of its own. So is its palette.
struct Texture {
    u32 slot;
    u32 psm;
    u32 clutPsm = kGsCt32;

    u32 base() const { return (kTextures + slot) * kGsBlocksPerPage; }
    u32 clutBase() const { return (kPalettes - slot) * kGsBlocksPerPage; }
    u64 tex0(u64 function = 0) const;
};
constexpr Rectangle kWholeTexture = {0, 0, 64, 64};

// Another picture in each corner, so that one sees which way up it is.
Canvas testPicture();
void uploadPicture(DisplayList &list, const Texture &texture, const Canvas &canvas);

// Shows all colours of the texture's palette in rows, the first at the top left.
void uploadPalette(DisplayList &list, const Texture &texture);
u32 paletteColour(u32 entry, u32 entries);

void texturedSprite(DisplayList &list, Rectangle r, Rectangle texels, u64 tex0, u32 rgba = kPlain, u64 attributes = 0);
