/*
 * Makes two kinds of flying disc, each as a set of textures and a mesh. A function of the place
 * says how much light a pixel gets, paint turns that into alpha on white, and writeColours stores
 * the result once for each ki colour. writeDiscs returns textures before mesh, for the disc first
 * and then for the edge.
 */
#include "tests/disc/discs.h"

#include "tests/disc/effect_mesh.h"
#include "tests/disc/model.h"
#include "tests/disc/texture.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace {

constexpr Colour kKiColours[] = {{255, 240, 170}, {150, 210, 255}, {255, 150, 130}, {190, 255, 170}};

Canvas paint(const std::function<float(float x, float y)> &cover)
{
    constexpr u32 kSize = 64;

    std::vector<Colour> pixels;
    for (u32 i = 0; i < kSize * kSize; i++) {
        const auto place = [](u32 pixel) { return (static_cast<float>(pixel) + 0.5f) * 2 / kSize - 1; };
        // The clamp keeps the cast to a byte in range, since the functions may give more than 1.
        const float light = std::clamp(cover(place(i % kSize), place(i / kSize)), 0.f, 1.f);
        pixels.push_back({255, 255, 255, static_cast<u8>(255 * light)});
    }
    return {kSize, pixels};
}

Bytes writeColours(const Canvas &picture)
{
    TextureSet textures;
    for (const Colour &ki : kKiColours) {
        // Only the palette differs between the copies; it is made from the same picture, so the
        // pixels' indices still fit.
        Texture texture = writeSmallTexture(picture);
        texture.clut = writeSmallPalette(picture, [=](Colour dot) { return Colour{ki.r, ki.g, ki.b, dot.a}; }).clut;
        textures.add(texture);
    }
    return textures.write();
}

// Level, and flies to -z. It bulges above and below, so that it can be seen from the side.
Bytes writeLens(float size)
{
    constexpr ModelPoint kCorners[] = {{-1, 0, -1}, {1, 0, -1}, {1, 0, 1}, {-1, 0, 1}, {0, 0.2f, 0}, {0, -0.2f, 0}};
    constexpr Vec4 kFull = {128.0_r, 128.0_r, 128.0_r, 128.0_r};

    std::vector<EftMeshModel::Vertex> vertices;
    for (const auto &[x, y, z] : kCorners)
        vertices.push_back({{Real(size * x), Real(size * y), Real(size * z), 1.0_r},
                            kFull,
                            {Real((x + 1) / 2), Real((z + 1) / 2), 1.0_r, 0.0_r}});
    std::vector<EftMeshModel::Triangle> triangles;
    // Each side of the square makes one triangle with the upper point and one with the lower,
    // eight in all.
    for (const i32 middle : {4, 5})
        for (i32 corner = 0; corner < 4; corner++)
            triangles.push_back({{corner, (corner + 1) % 4, middle}, 0});
    return writeEffectMesh(triangles, vertices);
}

} // namespace

std::vector<Bytes> writeDiscs()
{
    const Canvas disc = paint([](float x, float y) {
        const float distance = std::hypot(x, y), teeth = 0.04f * std::sin(12 * std::atan2(y, x));
        return distance > 0.92f + teeth ? 0 : 0.35f + 0.65f * std::pow(distance, 4.f);
    });
    const Canvas edge = paint([](float x, float y) {
        // What is left between the two circles is a crescent at negative y, which writeLens maps
        // to -z, the way it flies.
        const float outside = std::hypot(x, y + 0.05f), inside = std::hypot(x, y - 0.45f);
        return outside > 0.93f || inside < 0.9f ? 0 : 3 * (inside - 0.9f) + 0.3f;
    });
    return {writeColours(disc), writeLens(4), writeColours(edge), writeLens(6)};
}
