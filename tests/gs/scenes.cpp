/*
 * Holds the pictures that renderers are compared on, each a function that fills a display list and
 * exercises one part of the graphics chip. Apart from the last, they write registers and memory
 * through the helpers for shapes and textures; that one uploads a small vector unit program and
 * lets it produce the drawing packet. Every scene starts with beginPicture(), which puts the
 * registers back to known values, so scenes don't depend on each other's order. A table pairs the
 * functions with the names by which tests find them.
 */
#include "tests/gs/scenes.h"

#include "tests/gs/scene_parts.h"
#include "tests/gs/vu1_code.h"

#include <bit>
#include <cstdio>
#include <cstdlib>

namespace {

// Cells of 128 pixels, four in a row.
Rectangle cell(u32 index)
{
    // Index 5 is the second cell of the second row, at (128, 128).
    return {static_cast<i32>(index % 4) * 128, static_cast<i32>(index / 4) * 128, 128, 128};
}

Rectangle inner(const Rectangle &r, i32 margin)
{
    return {r.x + margin, r.y + margin, r.width - 2 * margin, r.height - 2 * margin};
}

void shapes(DisplayList &list)
{
    beginPicture(list, 0x80402010);
    sprite(list, {32, 32, 96, 64}, kRed);
    sprite(list, {80, 64, 96, 64}, kGreen);
    sprite(list, {224, 160, -96, -64}, kBlue); // corners may come in any order
    // Reaches 32 pixels past the right and bottom edges, where the scissor has to cut it.
    sprite(list, {kScreenWidth - 32, kScreenHeight - 32, 64, 64}, kWhite);
    for (i32 i = 0; i < 64; i++)
        polygon(list, kGsPoint, {{256 + i * 3, 32 + i, kWhite}});
    polygon(list, kGsLine, {{256, 128, kRed}, {448, 128, kRed}, {256, 136, kGreen}, {448, 192, kGreen}});
    polygon(list, kGsLine, {{256, 208, kWhite}, {305, 208, kWhite}});
    polygon(list, kGsLineStrip, {{32, 224, kWhite}, {128, 416, kWhite}, {224, 224, kWhite}, {224, 416, kWhite}});
}

void triangles(DisplayList &list)
{
    beginPicture(list);
    polygon(list, kGsTriangle | kGouraud, {{128, 16, kRed}, {240, 208, kGreen}, {16, 208, kBlue}});
    // Without Gouraud shading the last corner's colour holds for the whole triangle, so this one
    // is blue.
    polygon(list, kGsTriangle, {{384, 16, kRed}, {496, 208, kGreen}, {272, 208, kBlue}});
    polygon(list, kGsTriangleStrip | kGouraud,
            {{16, 240, kRed},
             {16, 432, kWhite},
             {96, 240, kGreen},
             {96, 432, kWhite},
             {240, 240, kBlue},
             {240, 432, kGrey}});
    // The first corner is the centre. The last repeats the place of the second to close the ring,
    // but in another colour, so there is a seam on the right.
    polygon(list, kGsTriangleFan | kGouraud,
            {{384, 336, kWhite},
             {480, 336, kRed},
             {384, 432, kGreen},
             {288, 336, kBlue},
             {384, 240, kRed},
             {480, 336, kGreen}});
}

// Each format at its own size, and twice as large below.
void textures(DisplayList &list)
{
    beginPicture(list);
    constexpr u32 kFormats[] = {kGsCt32, kGsCt24, kGsCt16, kGsCt16S};
    for (u32 i = 0; i < std::size(kFormats); i++) {
        // The index doubles as the slot, which gives each format its own address.
        const Texture texture{i, kFormats[i]};
        uploadPicture(list, texture, testPicture());
        texturedSprite(list, inner(cell(i), 32), kWholeTexture, texture.tex0());
        texturedSprite(list, cell(i + 4), kWholeTexture, texture.tex0());
    }
}

void palettes(DisplayList &list)
{
    beginPicture(list);
    u32 slot = 0;
    for (const u32 psm : {kGsT8, kGsT4}) {
        for (const u32 clutPsm : {kGsCt32, kGsCt16, kGsCt16S}) {
            const Texture texture{slot, psm, clutPsm};
            uploadPalette(list, texture);
            // Three palettes to a row of four cells: slot 4 goes to 4 + 1 = 5, below slot 1.
            const Rectangle r = cell(slot / 3 * 4 + slot % 3);
            texturedSprite(list, r, kWholeTexture, texture.tex0());
            slot++;
        }
    }
}

// Three textures share the same words of memory, above the colours of a fourth.
void highByteTextures(DisplayList &list)
{
    beginPicture(list);
    // This has to come first, because a 32-bit upload replaces whole words. The palette formats
    // after it write only bits 24 to 31, or half of them, so the colours below must survive.
    uploadPicture(list, {0, kGsCt32}, testPicture());
    u32 index = 0;
    for (const u32 psm : {kGsT8H, kGsT4HL, kGsT4HH}) {
        const Texture texture{0, psm};
        uploadPalette(list, texture);
        texturedSprite(list, cell(index), kWholeTexture, texture.tex0());
        // Reads the same words as 24-bit colours, to show that the upload of the indices left the
        // picture alone.
        texturedSprite(list, cell(index + 4), kWholeTexture, Texture{0, kGsCt24}.tex0());
        index++;
    }
}

// Applies the same mode and limits to both directions. The limits count only in modes 2 and 3; in
// mode 3 they are not a range but a mask and the bits to set.
void clampRegister(DisplayList &list, u64 mode, u64 low, u64 high)
{
    list.registers({{kGsClamp_1, mode | mode << 2 | low << 4 | high << 14 | low << 24 | high << 34}});
}

void wrapping(DisplayList &list)
{
    beginPicture(list);
    const Texture texture{0, kGsCt32};
    uploadPicture(list, texture, testPicture());
    // Mode 0 repeats the texture and mode 1 holds its edge. The sprites show 120 texels on 120
    // pixels, so 56 of them lie beyond the texture's 64.
    for (u32 mode = 0; mode < 2; mode++) {
        clampRegister(list, mode, 0, 0);
        texturedSprite(list, inner(cell(mode), 4), {0, 0, 120, 120}, texture.tex0());
    }
}

void wrappingRegions(DisplayList &list)
{
    beginPicture(list);
    const Texture texture{0, kGsCt32};
    uploadPicture(list, texture, testPicture());
    // Holds coordinates between 16 and 47: texel 5 is read at 16 and texel 60 at 47.
    clampRegister(list, 2, 16, 47);
    texturedSprite(list, inner(cell(0), 4), {0, 0, 120, 120}, texture.tex0());
    // Computes (u & 15) | 32, which repeats the 16 texels from 32 on: 70 is read at 38.
    clampRegister(list, 3, 15, 32);
    texturedSprite(list, inner(cell(1), 4), {0, 0, 120, 120}, texture.tex0());
}

// A floor that runs to the horizon. Texture coordinates are divided by Q at each pixel.
void perspective(DisplayList &list)
{
    beginPicture(list);
    const Texture texture{0, kGsCt32};
    uploadPicture(list, texture, testPicture());
    list.registers({{kGsTex0_1, texture.tex0()}});

    struct Corner3d {
        i32 x, y;
        float s, t, q;
    };
    // Q is 0.25 at the horizon and 1 in front. The far right corner stores S as 4 * 0.25 = 1, and
    // dividing by Q gives 4 again, so the texture repeats four times along both edges.
    constexpr Corner3d kCorners[] = {
        {192, 96, 0, 0, 0.25f}, {320, 96, 4, 0, 0.25f}, {0, 416, 0, 4, 1}, {512, 416, 4, 4, 1}};
    std::vector<u64> data;
    for (const Corner3d &c : kCorners) {
        const auto bits = [](float value) { return u64{std::bit_cast<u32>(value)}; };
        data.insert(data.end(), {bits(c.s * c.q) | bits(c.t * c.q) << 32, bits(c.q)});
        data.insert(data.end(), {0x80 | u64{0x80} << 32, 0x80 | u64{0x80} << 32});
        data.insert(data.end(),
                    {static_cast<u64>(kScreenX + c.x * 16) | static_cast<u64>(kScreenY + c.y * 16) << 32, 0});
    }
    // ST must precede RGBAQ, since a packed ST also carries the Q that the next RGBAQ takes up.
    list.packed(kGsTriangleStrip | kTextured, {kGsSt, kGsRgbaq, kGsXyz2}, data);
}

// How a texture and the vertex colour come together: modulate, decal, highlight.
void textureFunctions(DisplayList &list)
{
    beginPicture(list);
    const Texture texture{0, kGsCt32};
    uploadPicture(list, texture, testPicture());
    for (u32 function = 0; function < 3; function++) {
        // A colour of 0x80 leaves a texel as it is when modulating and 0x40 halves it: the red
        // corner's 0xC0 becomes 0x60. The row below uses a lower alpha and a stronger red.
        texturedSprite(list, cell(function), kWholeTexture, texture.tex0(function), 0x80408040);
        texturedSprite(list, cell(function + 4), kWholeTexture, texture.tex0(function), 0x20FF8040);
    }
    list.registers({{kGsAlpha_1, 0x48}}); // adds a quarter of what is left in a byte
    // White of 0xFF nearly doubles the texels, which are limited to a byte before blending. The
    // alpha of 0x20 is a quarter of 0x80, which stands for one.
    texturedSprite(list, cell(8), kWholeTexture, texture.tex0(), 0x20FFFFFF, kBlended);
}

void blending(DisplayList &list)
{
    beginPicture(list, 0x80C08040);
    polygon(list, kGsTriangleStrip | kGouraud,
            {{0, 128, kBlack}, {512, 128, kWhite}, {0, 448, kRed}, {512, 448, kBlue}});
    struct Equation {
        u64 a, b, c, d, fix;
    };
    enum { kSource, kDestination, kZero };
    // The result is (a - b) * c / 0x80 + d, where c is 0 for the source's alpha and 2 for the
    // fixed value. The first line, on the background's green of 0x80 with the sprite's 0xC0 and
    // alpha 0x40, gives 0x40 / 2 + 0x80 = 0xA0.
    constexpr Equation kEquations[] = {
        {kSource, kDestination, 0, kDestination, 0},    // cross-fade by the source's alpha
        {kSource, kZero, 0, kDestination, 0},           // light
        {kZero, kSource, 0, kDestination, 0},           // shadow
        {kSource, kZero, 2, kDestination, 0x80},        // light of a fixed strength
        {kDestination, kZero, 2, kZero, 0x40},          // darkens what is there
        {kSource, kDestination, 2, kDestination, 0x60}, // cross-fade of a fixed strength
    };
    i32 x = 16;
    for (const Equation &e : kEquations) {
        list.registers({{kGsAlpha_1, e.a | e.b << 2 | e.c << 4 | e.d << 6 | e.fix << 32}});
        // Starts above the shaded strip at 128, so that each equation meets the plain background
        // as well as changing colours.
        sprite(list, {x, 32, 64, 384}, 0x4000C0FF, kBlended);
        x += 80;
    }
}

// Each sprite has a copy below it that is made of two triangles.
void translucent(DisplayList &list)
{
    constexpr u64 kCrossFade = 0x44;
    constexpr u32 kColour = 0x4000C0FF;
    beginPicture(list, kGrey);
    list.registers({{kGsAlpha_1, kCrossFade}});
    for (const Rectangle &r : {Rectangle{8, 8, 200, 100}, {216, 8, 96, 96}, {320, 8, 45, 180}, {400, 8, 100, 7}}) {
        sprite(list, r, kColour, kBlended);
        // The copy lies 224 lines lower, half the picture. Blending shows errors at the shared
        // diagonal: a pixel drawn twice would be stronger, and one left out would stay grey.
        const i32 right = r.x + r.width, top = r.y + 224, bottom = top + r.height;
        polygon(list, kGsTriangleStrip | kBlended,
                {{r.x, top, kColour}, {right, top, kColour}, {r.x, bottom, kColour}, {right, bottom, kColour}});
    }
}

// A disc whose alpha falls towards its edge, cut off at different heights.
void alphaTest(DisplayList &list)
{
    beginPicture(list, kGrey);
    Canvas canvas(64, 64);
    // The larger discs come first so that the smaller ones land on top. Alpha runs from 31 at
    // radius 32 to 248 at radius 1, and the upload halves it to the console's scale.
    for (i32 radius = 32; radius > 0; radius--)
        canvas.disc(32, 32, static_cast<float>(radius), {0xFF, 0xFF, 0xFF, static_cast<u8>(255 - radius * 7)});
    const Texture texture{0, kGsCt32};
    uploadPicture(list, texture, canvas);

    constexpr u64 kLess = 2;
    constexpr u64 kGreaterOrEqualAlpha = 5;
    u32 index = 0;
    for (const u64 method : {kGreaterOrEqualAlpha, kLess}) {
        for (const u64 reference : {0x20, 0x40, 0x60, 0x80}) {
            // The register holds the alpha and depth tests together, so the depth part has to be
            // repeated. The bits for what a failed pixel still writes are left at 0: nothing.
            // Method 5 with reference 0x40 makes 0x3040B.
            list.registers({{kGsTest_1, 1 | method << 1 | reference << 4 | kDepthAlways}});
            texturedSprite(list, inner(cell(index++), 4), kWholeTexture, texture.tex0());
        }
    }
}

// Two triangles run through one another, then a sprite passes only where nothing was drawn.
void depth(DisplayList &list)
{
    beginPicture(list);
    list.registers({{kGsTest_1, kDepthGreaterOrEqual}});
    // Red rises from 0x1000 at the left to 0xF000 at the right and blue the other way round, so
    // each is in front on its own side.
    polygon(list, kGsTriangle, {{32, 32, kRed, 0x1000}, {480, 224, kRed, 0xF000}, {32, 416, kRed, 0x1000}});
    polygon(list, kGsTriangle, {{480, 32, kBlue, 0x1000}, {480, 416, kBlue, 0x1000}, {32, 224, kBlue, 0xF000}});
    // Lies behind both triangles but in front of the cleared depth of 0, so it fills the gaps
    // between them and leaves 0x800 there.
    sprite(list, {192, 0, 128, 448}, kGreen, 0, 0x800);
    // With equality no longer enough, the white sprite fails on the green one's 0x800 as well as
    // on the triangles, so no white may appear.
    list.registers({{kGsTest_1, kDepthGreater}});
    sprite(list, {224, 0, 64, 448}, kWhite, 0, 0x800);
}

void scissor(DisplayList &list)
{
    beginPicture(list, kGrey);
    // Both shapes cover more than this, so only x 96 to 415 and y 64 to 319 may change.
    list.registers({{kGsScissor_1, scissorRegister({96, 64, 320, 256})}});
    sprite(list, {0, 0, 512, 448}, kBlue);
    polygon(list, kGsTriangle | kGouraud, {{256, 0, kRed}, {512, 448, kGreen}, {0, 448, kWhite}});
}

// Only some of the frame buffer's bits may be written.
void writeMasks(DisplayList &list)
{
    beginPicture(list, 0x80804020);
    u32 index = 0;
    for (const u32 mask : {0xFFu, 0xFF00u, 0xFF0000u, 0xFF000000u}) {
        // A set bit protects the bit in memory. With 0xFF the red of 0x20 stays, and white turns
        // 0x80804020 into 0x80FFFF20.
        list.registers({{kGsFrame_1, frameRegister(kFirstFrame, 8, mask)}});
        sprite(list, inner(cell(index++), 8), kWhite);
    }
}

// The picture shrunk into a work buffer, and added to itself at its full size.
void glow(DisplayList &list)
{
    beginPicture(list, 0x80201000);
    sprite(list, {192, 160, 128, 96}, 0x80A0C0E0);
    polygon(list, kGsTriangle, {{64, 64, kRed}, {128, 128, kRed}, {64, 128, kRed}});

    constexpr u64 kColours = 1ull << 34;
    // Textures are addressed in blocks but frame buffers in pages, hence the multiplication. The
    // size is 2^9 = 512 both ways, as 448 is not a power of two.
    const u64 frame = u64{kFirstFrame} * kGsBlocksPerPage | 8 << 14 | 9ull << 26 | 9ull << 30 | kColours;
    const u64 work = u64{kWorkBuffer} * kGsBlocksPerPage | 2 << 14 | 7ull << 26 | 7ull << 30 | kColours;
    list.registers({
        {kGsFrame_1, frameRegister(kWorkBuffer, 2)},
        {kGsScissor_1, scissorRegister({0, 0, 128, 112})},
        {kGsZbuf_1, 1ull << 32 | kDepthBuffer | u64{kGsZ24} << 24},
        {kGsClamp_1, 5},
    });
    texturedSprite(list, {0, 0, 128, 112}, {0, 0, 512, 448}, frame);
    // The target and scissor must go back to the full picture before the work buffer is read. The
    // blend adds the source times 0x40 / 0x80, which is half: a background blue of 0x20 becomes
    // 0x30 where the glow covers it.
    list.registers({
        {kGsFrame_1, frameRegister(kFirstFrame)},
        {kGsScissor_1, scissorRegister({0, 0, 512, 448})},
        {kGsAlpha_1, 0x68 | 0x40ull << 32},
    });
    // Moved by 16 pixels both ways, so the glow is offset from its source and the scissor cuts
    // what runs over the edge.
    texturedSprite(list, {16, 16, 512, 448}, {0, 0, 128, 112}, work, kPlain, kBlended);
}

// What was drawn into the other frame buffer, as a smaller picture.
void otherFrame(DisplayList &list)
{
    beginPicture(list, kGrey);
    // Only the target changes; offset and scissor stay, so both frames share the same coordinates.
    list.registers({{kGsFrame_1, frameRegister(kSecondFrame)}});
    sprite(list, {0, 0, 512, 448}, kBlue);
    polygon(list, kGsTriangle | kGouraud, {{256, 0, kRed}, {512, 448, kGreen}, {0, 448, kWhite}});
    list.registers({{kGsFrame_1, frameRegister(kFirstFrame)}});
    const u64 frame = u64{kSecondFrame} * kGsBlocksPerPage | 8 << 14 | 9ull << 26 | 9ull << 30 | 1ull << 34;
    texturedSprite(list, {128, 112, 256, 224}, {0, 0, 512, 448}, frame);
}

// A picture that the game puts into the frame buffer itself, as it does with movies.
void movie(DisplayList &list)
{
    beginPicture(list);
    // Replaces the whole background without a primitive, so a renderer has to notice the upload to
    // show it.
    list.image(0, 8, kGsCt32, 0, 0, 512, 448, std::vector<u32>(512 * 448, 0x80C0A040));
}

// Turns a batch's positions into fixed numbers around the point that the first quadword of memory names.
const std::vector<u32> &positionProgram()
{
    // XTOP gives the start of the batch and XITOP the number of corners, which must be at least 1
    // as the loop tests at its end. Adding 2 skips the tag and the first colour, and each round
    // moves on by a colour and a position. The branch counts from the instruction after it, so -5
    // leads from 9 back to 4; that next instruction, the step to the following position, still
    // runs before the jump. The same holds for the empty one after the end bit.
    static const std::vector<u32> program = vuProgram({
        {vuLowerSpecial(0x68, 0, 1, 0)},                               // XTOP vi1
        {vuLowerSpecial(0x69, 0, 3, 0)},                               // XITOP vi3
        {vuLower(0x08, 0, 2, 1, 2)},                                   // IADDIU vi2, vi1, 2
        {vuLower(0x00, kXyzw, 2, 0, 0)},                               // LQ vf2, 0(vi0)
        {vuLower(0x00, kXyzw, 1, 2, 0)},                               // next: LQ vf1, 0(vi2)
        {kVuLowerNop, vuUpper(0x28, kXyz, 1, 1, 2)},                   // ADD.xyz vf1, vf1, vf2
        {vuLower(0x09, 0, 3, 3, 1), vuUpperSpecial(0x15, kXyz, 1, 3)}, // ISUBIU vi3, vi3, 1; FTOI4.xyz vf3, vf1
        {vuLower(0x01, kXyzw, 2, 3, 0)},                               // SQ vf3, 0(vi2)
        {vuLower(0x29, 0, 0, 3, -5)},                                  // IBNE vi3, vi0, next
        {vuLower(0x08, 0, 2, 2, 2)},                                   // IADDIU vi2, vi2, 2
        {vuLowerSpecial(0x6C, 0, 0, 1), kVuUpperNop | kVuEnd},         // XGKICK vi1
        {},
    });
    return program;
}

void vectorUnit(DisplayList &list)
{
    beginPicture(list);
    constexpr u32 kCorners = 7;
    constexpr u32 kV4_32 = 0x6C;
    const auto vifCode = [](u32 command, u32 number, u32 immediate) {
        return command << 24 | number << 16 | immediate;
    };
    const auto bits = [](float value) { return std::bit_cast<u32>(value); };

    const std::vector<u32> &program = positionProgram();
    // The upload counts instructions of two words each, hence the division.
    std::vector<u32> words = {vifCode(0x4A, static_cast<u32>(program.size() / 2), 0)};
    words.insert(words.end(), program.begin(), program.end());
    words.insert(words.end(), {
                                  vifCode(0x01, 0, 0x0101),   // write every quadword
                                  vifCode(0x03, 0, 16),       // the first buffer begins here,
                                  vifCode(0x02, 0, 200),      // the second so much later
                                  vifCode(0x04, 0, kCorners), //
                                  vifCode(kV4_32, 1, 0),
                                  bits(1792 + 256),
                                  bits(1824 + 224),
                                  0,
                                  0,
                                  vifCode(kV4_32, 1 + kCorners * 2, 0x8000),
                              });

    // Two registers per loop, in packed form, with the primitive in the tag itself, for seven
    // loops. The tag is one quadword and each corner two, which makes the 1 + 7 * 2 = 15 of the
    // unpack command above.
    constexpr u64 kTag = 2ull << 60 | u64{kGsTriangleFan | kGouraud} << 47 | 1ull << 46 | 1 << 15 | kCorners;
    words.insert(words.end(), {static_cast<u32>(kTag), static_cast<u32>(kTag >> 32), kGsRgbaq | kGsXyz2 << 4, 0});
    // A centre and six points around it. The ring is not closed, so the fan has five triangles and
    // leaves a wedge open.
    constexpr i32 kRing[kCorners][2] = {{0, 0},    {200, 0},     {100, 173}, {-100, 173},
                                        {-200, 0}, {-100, -173}, {100, -173}};
    for (u32 i = 0; i < kCorners; i++) {
        // At most 6 * 42 = 252, so the value fits in a byte.
        const u32 strength = i ? i * 42 : 255;
        words.insert(words.end(), {strength, 255 - strength / 2, i % 2 * 255, 0x80});
        // Stored as floats relative to the centre, for the program to convert: 200 becomes (2048 +
        // 200) * 16 = 35968.
        words.insert(words.end(), {bits(static_cast<float>(kRing[i][0])), bits(static_cast<float>(kRing[i][1])), 0, 0});
    }
    words.push_back(vifCode(0x14, 0, 0)); // run
    list.vif(words);
}

// The names also select how far a renderer may differ, so a renamed scene falls back to the strict
// comparison. The third value leaves a scene to the software rasteriser alone.
constexpr Scene kScenes[] = {
    {"shapes", shapes},
    {"triangles", triangles},
    {"textures", textures},
    {"palettes", palettes},
    {"high byte textures", highByteTextures, true},
    {"wrapping", wrapping},
    {"wrapping regions", wrappingRegions, true},
    {"perspective", perspective},
    {"texture functions", textureFunctions},
    {"blending", blending},
    {"translucent", translucent},
    {"alpha test", alphaTest},
    {"depth", depth},
    {"scissor", scissor},
    {"write masks", writeMasks},
    {"glow", glow},
    {"other frame", otherFrame},
    {"movie", movie},
    {"vector unit", vectorUnit},
};

} // namespace

std::span<const Scene> scenes()
{
    return kScenes;
}

const Scene &scene(std::string_view name)
{
    // Names must match exactly. An unknown one ends the program, so callers always get a valid
    // reference, which lasts as the table is static.
    for (const Scene &scene : kScenes)
        if (scene.name == name)
            return scene;
    std::fprintf(stderr, "no scene \"%.*s\"\n", static_cast<int>(name.size()), name.data());
    std::abort();
}
