#include "tests/disc/model.h"

#include "gs/registers.h"
#include "objects/model.h"
#include "tests/disc/texture.h"

#include <cmath>
#include <numbers>

namespace {

constexpr u32 kUnpack = 0x6C008000, kMscnt = 0x17000000;

constexpr i32 kRings = 8;
constexpr i32 kSides = 16;
constexpr u32 kPictureSize = 64;
constexpr u32 kLightWidth = 128, kLightHeight = 64;

// The numbers of a model's textures.
enum TextureNumber : u8 { kPicture, kLightPalette, kGlow };

Real real(double value)
{
    return Real(static_cast<float>(value));
}

// Both registers are completed when the game binds the model.
u64 texture(u32 width, u32 log2Width, u32 log2Height, u32 format)
{
    GsTex0 tex0{};
    tex0.width = width;
    tex0.psm = format;
    tex0.log2Width = log2Width;
    tex0.log2Height = log2Height;
    tex0.hasAlpha = 1;
    tex0.clutLoad = 1;
    return std::bit_cast<u64>(tex0);
}

void putGifTag(Bytes *mesh, u32 vertices, u64 prim)
{
    constexpr u64 kThreeRegisters = 3ull << 60, kPrimInTag = 1ull << 46, kEop = 1 << 15;
    mesh->put(kThreeRegisters | prim << 47 | kPrimInTag | kEop | vertices);
    mesh->put(u64{kGsXyzf2 << 8 | kGsRgbaq << 4 | kGsSt});
}

// Ends the unit's program for one batch, so the strip is drawn then.
void putStrip(Bytes *mesh, const Bytes &vertices, u32 count)
{
    constexpr u32 kT8 = 0x13, kT4 = 0x14;
    constexpr u64 kStrip = 0x5C, kSecondContext = 0x200;
    constexpr u64 kOneRegister = 1ull << 60, kEop = 1 << 15;
    mesh->put(kUnpack | 5 << 16);
    mesh->put(kOneRegister | kEop | 1).put(u64{kGsAd});
    mesh->put(texture(1, 6, 6, kT4)).put(u64{kGsTex0_1});
    mesh->put(texture(2, 7, 6, kT8)).put(u64{kGsTex0_2});
    putGifTag(mesh, count, kStrip);
    putGifTag(mesh, count, kStrip | kSecondContext);
    mesh->put(kUnpack | count * 3 << 16 | 5);
    mesh->add(vertices);
    mesh->put(kMscnt);
}

struct Surface {
    ModelPoint center;
    float radius;
    bool glows;

    // Heights grow downwards.
    void put(Bytes *vertices, i32 ring, i32 side) const
    {
        const double down = std::numbers::pi * ring / kRings, round = 2 * std::numbers::pi * side / kSides;
        const double x = std::sin(down) * std::sin(round), y = -std::cos(down), z = -std::sin(down) * std::cos(round);
        vertices->put(
            Vec4{real(center.x + x * radius), real(center.y + y * radius), real(center.z + z * radius), real(1)});
        vertices->put(Vec4{real(x), real(y), real(z), Real::fromBits(glows)});
        vertices->put(
            Vec4{real(static_cast<double>(side) / kSides), real(static_cast<double>(ring) / kRings), real(1), real(0)});
    }
};

// A chain that the game calls: a tag that returns, with VIF data whose first code lies in the tag.
Bytes beginChain()
{
    constexpr u32 kTagRet = 0x60000000;
    return Bytes().u32s({kTagRet, 0, 0});
}

Bytes endChain(Bytes mesh)
{
    constexpr u32 kTagRet = 0x60000000, kTagEnd = 0x70000000;
    mesh.align(16);
    mesh.set(0, kTagRet | (mesh.size() / 16 - 1));
    return mesh.u32s({kTagEnd, 0, 0, 0});
}

Bytes writeMesh(const Surface &surface)
{
    Bytes mesh = beginChain();
    for (i32 ring = 0; ring < kRings; ring++) {
        Bytes vertices;
        for (i32 side = 0; side <= kSides; side++) {
            surface.put(&vertices, ring, side);
            surface.put(&vertices, ring + 1, side);
        }
        putStrip(&mesh, vertices, 2 * (kSides + 1));
    }
    return endChain(mesh);
}

} // namespace

Bytes writeStageMesh(const std::vector<ModelPoint> &strip, Colour colour, bool beginsEmpty)
{
    constexpr u64 kGouraudStrip = 0xC, kOneRegister = 1ull << 60, kEop = 1 << 15;
    const u32 count = static_cast<u32>(strip.size());
    Bytes mesh = beginChain();
    if (beginsEmpty)
        mesh.put(kMscnt);
    mesh.put(kUnpack | 3 << 16);
    mesh.put(kOneRegister | kEop | 1).put(u64{kGsAd}).put(u64{0}).put(u64{kGsTexflush});
    putGifTag(&mesh, count, kGouraudStrip);
    mesh.put(kUnpack | count * 3 << 16 | 3);
    for (const ModelPoint &point : strip) {
        mesh.put(Vec4{real(point.x), real(point.y), real(point.z), real(0)});
        mesh.put(Vec4{real(colour.r), real(colour.g), real(colour.b), real(128)});
        mesh.put(Vec4{});
    }
    mesh.put(kMscnt);
    return endChain(mesh);
}

ModelWriter &ModelWriter::ball(i32 node, ModelPoint center, float radius, bool glows)
{
    balls_.push_back({node, center, radius, glows});
    return *this;
}

Bytes ModelWriter::write() const
{
    ModelHeader header{};
    header.faceTexture = kPicture;
    header.glowTexture = kGlow;
    header.firstTexture = header.firstGlow = kPicture;
    header.firstPalette = kLightPalette;
    header.textureCount = header.paletteCount = header.glowCount = 1;
    header.height = real(18);
    header.parts = sizeof header + 8;
    Bytes bytes;
    bytes.put(header).align(16);

    for (const Ball &ball : balls_) {
        const Bytes mesh = writeMesh({ball.center, ball.radius, ball.glows});
        ModelPart part{};
        part.next = static_cast<i32>(sizeof part + mesh.size());
        part.isLast = &ball == &balls_.back();
        part.hasMesh = 1;
        part.node = static_cast<u16>(ball.node);
        part.flags = ball.glows ? ModelPart::kGlows : 0;
        const Vec4 center = {real(ball.center.x), real(ball.center.y), real(ball.center.z), real(1)};
        part.pivots[0] = part.pivots[1] = center;
        part.boxCenter = center;
        part.boxHalf = {real(ball.radius), real(ball.radius), real(ball.radius)};
        part.scale = real(1);
        bytes.put(part).add(mesh);
    }
    return bytes;
}

Bytes writeModelTextures(const Canvas &picture, Colour shade)
{
    // Surfaces turned away from the light are darker by the shade's colour.
    std::vector<Colour> light(256, Colour{0, 0, 0, 255});
    std::fill_n(light.begin(), 120, shade);
    Canvas glow(kLightWidth, kLightHeight);
    glow.disc(kLightWidth / 2.f, kLightHeight / 2.f, kLightHeight / 4.f, {255, 255, 255, 255});
    return TextureSet()
        .addSmall(picture.stretched(0, 0, picture.width(), picture.height(), kPictureSize, kPictureSize))
        .add(writePalette(light))
        .add(writeAlphaTexture(glow))
        .write();
}

Bytes writeLightTextures()
{
    Canvas ramp(kLightWidth, kLightHeight);
    for (i32 x = 0; x < static_cast<i32>(kLightWidth); x++)
        ramp.fill(x, 0, x + 1, kLightHeight, {0, 0, 0, static_cast<u8>(x * 2)});
    const Texture texture = writeAlphaTexture(ramp);
    return TextureSet().add(texture).add(texture).add(texture).write();
}
