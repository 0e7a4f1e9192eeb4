// Writes pictures as the game's textures.
//
//     TextureSet set;
//     set.add(canvas);
//     const Bytes bytes = set.write();
#pragma once

#include "sys/gfx/texture_set.h"
#include "tests/disc/bytes.h"
#include "tests/disc/canvas.h"

// A record with its two transfers, whose offsets are still open.
struct Texture {
    TexRecord record;
    Bytes image;
    Bytes clut;
};

// In 32 bits a pixel. Sizes are powers of two and at least 64 wide; a picture takes at most 512 KB.
Texture writeTexture(const Canvas &canvas);

// One byte a pixel: how much of a colour it shows. That is enough for lettering.
Texture writeAlphaTexture(const Canvas &canvas);

// The sixteen most frequent colours, half a byte a pixel.
Texture writeSmallTexture(const Canvas &canvas);

class TextureSet {
public:
    TextureSet &add(const Canvas &canvas);
    TextureSet &addSmall(const Canvas &canvas);

    // A record that draws nothing.
    TextureSet &addEmpty();

    // Eight records that fill the screen.
    TextureSet &addScreen(const Canvas &canvas);
    Bytes write() const;

private:
    std::vector<Texture> textures_;
};
