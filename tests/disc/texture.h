// Writes pictures as the game's textures.
//
//     TextureSet set;
//     set.add(canvas);
//     const Bytes bytes = set.write();
#pragma once

#include "sys/gfx/texture_set.h"
#include "tests/disc/bytes.h"
#include "tests/disc/canvas.h"

#include <functional>

// A record with its two transfers, whose offsets are still open.
struct Texture {
    TexRecord record;
    Bytes image;
    Bytes clut;
};

// In 32 bits a pixel. Sizes are powers of two and at least 64 wide; a picture takes at most 512 KB.
Texture writeTexture(const Canvas &canvas);

// One byte a pixel: how much of a colour it shows. That is enough for lettering. What is drawn with a colour shows that
// colour itself when `white` is 128, and one twice as bright when it is 255.
Texture writeAlphaTexture(const Canvas &canvas, u8 white = 255);

// In the most frequent colours: 256 in one byte a pixel, or 16 in half a byte.
Texture writePaletteTexture(const Canvas &canvas);
Texture writeSmallTexture(const Canvas &canvas);

// Only the palette of such a small picture, in other colours.
Texture writeSmallPalette(const Canvas &canvas, const std::function<Colour(Colour)> &recolour);

// A palette as a picture of its own.
Texture writePalette(const std::vector<Colour> &colours);

// The 256 most frequent colours, sent in the order in which graphics memory holds them, as the disc keeps its menus'
// pictures. Sizes are powers of two, at least 128 x 64.
Texture writeMenuTexture(const Canvas &canvas);

class TextureSet {
public:
    TextureSet &add(const Texture &texture);
    TextureSet &add(const Canvas &canvas);
    TextureSet &addPalette(const Canvas &canvas);
    TextureSet &addSmall(const Canvas &canvas);

    // A record that draws nothing.
    TextureSet &addEmpty();

    // Gives all pictures and palettes places behind one another, for sets that stay in graphics memory as a whole.
    TextureSet &place();

    // Eight records that fill the screen.
    TextureSet &addScreen(const Canvas &canvas);
    Bytes write(u32 firstRecord = 64) const; // in bytes from the set's start

private:
    std::vector<Texture> textures_;
};
