/*
 * Builds what a stage needs for a lake and hands it to a StageWriter. addLake is the entry: it
 * sets the water's height and colour, then adds members with ripple normals, surfaces and
 * splashes. The pictures are computed from sines and distances. The surfaces are two plain
 * triangle lists, a square sheet and a ring of foam, packed with their records and the foam's
 * picture in one block whose offsets must agree with the order of writing.
 */
#include "tests/disc/lake.h"

#include "stages/effects/surfaces/block.h"
#include "stages/stage.h"
#include "tests/disc/effects.h"
#include "tests/disc/stage_weather.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr float kPi = std::numbers::pi_v<float>;
constexpr i32 kSize = 64;
constexpr i32 kFrames = 8;

// Of waves that come back after all frames and at the picture's edges. Few enough directions for a palette.
Canvas drawNormals(i32 frame)
{
    constexpr float kSteep = 0.16f, kSteps = 7;

    struct Wave {
        float x, y; // how many there are across the picture
        float turns;
    };
    // Whole numbers, across and in time, make each wave fit the picture's edges and return after
    // kFrames. With turns of 1 a frame moves the wave by an eighth of its cycle, with 2 by a
    // quarter, and with -1 it runs the other way.
    constexpr Wave kWaves[] = {{1, 2, 1}, {-2, 1, 1}, {3, 1, -1}, {-1, -3, 2}};

    const float time = 2 * kPi * static_cast<float>(frame) / kFrames;
    std::vector<Colour> pixels;
    for (i32 i = 0; i < kSize * kSize; i++) {
        const float u = 2 * kPi * static_cast<float>(i % kSize) / kSize;
        const float v = 2 * kPi * static_cast<float>(i / kSize) / kSize;
        float x = 0, y = 0;
        for (const Wave &wave : kWaves) {
            const float slope = std::cos(wave.x * u + wave.y * v + wave.turns * time) * kSteep;
            x += slope * wave.x / std::hypot(wave.x, wave.y);
            y += slope * wave.y / std::hypot(wave.x, wave.y);
        }
        const auto part = [](float slope) {
            // Rounds to sevenths about 128, which stands for no slope: 0.16 * 7 = 1.12 becomes one
            // step, 146. The four waves together stay below 0.42 on either axis, so no more than
            // three steps each way occur.
            return static_cast<u8>(128 + 127 * std::round(std::clamp(slope, -1.f, 1.f) * kSteps) / kSteps);
        };
        const float up = std::sqrt(std::max(1 - x * x - y * y, 0.f));
        pixels.push_back({part(x), part(y), static_cast<u8>(128 + 127 * up)});
    }
    return {kSize, pixels};
}

Bytes writeNormals()
{
    constexpr i32 kPalettes = 4;
    TextureSet set;
    for (i32 frame = 0; frame < kFrames; frame++)
        set.add(writePaletteTexture(drawNormals(frame)));
    for (i32 i = 0; i < kPalettes; i++)
        set.add(writePaletteTexture(Canvas(kSize, kSize)));
    return set.write();
}

// Broken lines that run along the shore.
Texture drawFoam()
{
    std::vector<Colour> pixels;
    for (i32 i = 0; i < kSize * kSize; i++) {
        const float u = 2 * kPi * static_cast<float>(i % kSize) / kSize, v = static_cast<float>(i / kSize) / kSize;
        // Whole multiples of u, here and in the cover, let the line meet itself at the left and
        // right edges. It stays between 0.28 and 0.72 and fades out 0.2 away, so the upper and
        // lower edges are clear.
        const float line = 0.5f + 0.16f * std::sin(2 * u) + 0.06f * std::sin(5 * u);
        const float cover = std::max(0.f, 1 - 5 * std::abs(v - line)) * (0.7f + 0.3f * std::sin(7 * u));
        pixels.push_back({255, 255, 255, static_cast<u8>(200 * cover)});
    }
    return writePaletteTexture({kSize, pixels});
}

// Droplets, the finer the further they are from the middle.
float spatterAt(float x, float y, i32 count, float size)
{
    float cover = 0;
    for (i32 i = 0; i < count; i++) {
        // 2.4 radians is close to the golden angle, so the drops don't line up in spokes. As part
        // stays below 1, the divisor below never falls to zero; a drop shrinks from 1.2 to just
        // over 0.2 times size.
        const float part = static_cast<float>(i) / static_cast<float>(count), angle = 2.4f * static_cast<float>(i);
        const float away = std::hypot(x - 0.85f * part * std::cos(angle), y - 0.85f * part * std::sin(angle));
        // The strongest drop counts, not the sum, so overlaps don't grow brighter.
        cover = std::max(cover, 1.3f - away / (size * (1.2f - part)));
    }
    return cover;
}

// A frayed circle, loose drops, a wave, a sheet of spray and a thick splash.
Bytes writeSplashes()
{
    // The formulas are laid out for x from -1 to 1 and y from 0 to 1, hence 2 * y - 1. Whole
    // multiples of the angle keep the edge closed where atan2 jumps.
    const auto frayed = [](float x, float y) {
        const float angle = std::atan2(2 * y - 1, x), radius = std::hypot(x, 2 * y - 1);
        const float edge = 0.75f + 0.08f * std::sin(9 * angle) + 0.06f * std::sin(17 * angle + 1);
        return 1 - 5 * std::abs(radius - edge);
    };
    const auto drops = [](float x, float y) { return spatterAt(x, 2 * y - 1, 24, 0.09f); };
    const auto wave = [](float x, float y) { return 0.8f - 6 * std::abs(std::hypot(x, 2 * y - 1) - 0.8f); };
    const auto spray = [](float x, float y) { // it rises from the picture's lower edge
        // Both divisors stay positive for y up to 1: 1.5 - y is at least 0.5, and the half width
        // goes from 0.9 to 0.4.
        const float streaks = 0.7f + 0.3f * std::sin(15 * x / (1.5f - y)) * std::sin(9 * y + 4 * x);
        return 1.6f * streaks * (1 - std::abs(x) / (0.9f - 0.5f * y)) * std::min(1.f, 2.5f * y);
    };
    const auto splash = [](float x, float y) {
        return std::max(spatterAt(x, 2 * y - 1, 32, 0.12f), 0.9f - 2 * std::hypot(x, 2 * y - 1));
    };
    TextureSet set;
    set.add(paintLight(frayed)).add(paintLight(drops)).add(paintLight(wave)).add(paintLight(spray));
    set.add(paintLight(splash));
    addBubbles(&set);
    return set.write();
}

ClipVtx vertexAt(float x, float y, float z, float u, float v, float alpha)
{
    return {{Real(x), Real(y), Real(z), Real(1.f)},
            {Real(u), Real(v), Real(1.f), Real(1.f)},
            {Real(128.f), Real(128.f), Real(128.f), Real(alpha)}};
}

void addQuad(std::vector<ClipVtx> *triangles, const ClipVtx corners[4])
{
    // Both triangles share the edge from 1 to 2, so corners must come row by row, with bit 0 along
    // and bit 1 across.
    for (const i32 corner : {0, 1, 2, 2, 1, 3})
        triangles->push_back(corners[corner]);
}

std::vector<ClipVtx> laySheet(const Lake &lake)
{
    constexpr i32 kSquares = 16;
    constexpr float kPicture = 70;
    std::vector<ClipVtx> triangles;
    const float square = 2 * lake.reach / kSquares;
    for (i32 i = 0; i < kSquares * kSquares; i++) {
        ClipVtx corners[4];
        for (i32 corner = 0; corner < 4; corner++) {
            // With a reach of 160 a square measures 20, and i = 17 is column 1, row 1, whose first
            // corner lies at x = z = -140.
            const float x = static_cast<float>(i % kSquares + corner % 2) * square - lake.reach;
            const float z = static_cast<float>(i / kSquares + corner / 2) * square - lake.reach;
            corners[corner] = vertexAt(x, lake.height, z, x / kPicture, z / kPicture, 128);
        }
        addQuad(&triangles, corners);
    }
    return triangles;
}

std::vector<ClipVtx> layFoam(const Lake &lake)
{
    constexpr i32 kParts = 24;
    constexpr float kWidth = 16, kAbove = 0.3f;
    std::vector<ClipVtx> triangles;
    for (i32 part = 0; part < kParts; part++) {
        ClipVtx corners[4];
        for (i32 corner = 0; corner < 4; corner++) {
            const auto along = static_cast<float>(part + corner % 2);
            const float angle = 2 * kPi * along / kParts;
            const float radius = lake.shore + kWidth * static_cast<float>(corner / 2);
            // The 24 parts advance the picture by a quarter each, six whole repeats, so the ring
            // closes without a seam. The offset in height keeps foam and sheet out of one plane.
            corners[corner] = vertexAt(radius * std::sin(angle), lake.height - kAbove, radius * std::cos(angle),
                                       along / 4, static_cast<float>(corner / 2), 128);
        }
        addQuad(&triangles, corners);
    }
    return triangles;
}

// The place counts bytes from the start of the SurfSet. The list must not be empty, as the bounds
// start from its first vertex.
SurfMesh describe(const std::vector<ClipVtx> &triangles, u32 place, u32 flags)
{
    SurfMesh mesh{};
    mesh.count = static_cast<i32>(triangles.size() / 3);
    mesh.triangles = place;
    mesh.flags = flags;
    mesh.min = mesh.max = triangles[0].position;
    for (const ClipVtx &vertex : triangles) {
        for (Real Vec4::*axis : {&Vec4::x, &Vec4::y, &Vec4::z}) {
            mesh.min.*axis = std::min(mesh.min.*axis, vertex.position.*axis);
            mesh.max.*axis = std::max(mesh.max.*axis, vertex.position.*axis);
        }
    }
    return mesh;
}

Bytes writeSurfaces(const Lake &lake)
{
    SurfLook look{};
    look.colour = {Real(128.f), Real(128.f), Real(128.f), Real(128.f)};
    look.ambient = {Real(36.f), Real(104.f), Real(140.f), Real(0.f)};
    look.light = {Real(lake.sun.x), Real(lake.sun.y), Real(lake.sun.z), Real(1.f)};
    look.shine = Real(0.5f);
    look.speed = 2;

    const std::vector<ClipVtx> sheet = laySheet(lake), foam = layFoam(lake);
    Texture picture = drawFoam();
    // The block is SurfSet, two SurfMesh, TexRecord, sheet, foam, image and palette, and these
    // offsets count from the SurfSet, not from the SurfLook before it. Change them together with
    // the order of the put and add calls below.
    constexpr u32 kMeshes = sizeof(SurfSet), kMeshCount = 2, kImages = kMeshes + kMeshCount * sizeof(SurfMesh);
    constexpr u32 kSheet = kImages + sizeof(TexRecord);
    const u32 foamPlace = kSheet + static_cast<u32>(sheet.size() * sizeof(ClipVtx));
    const u32 imagePlace = foamPlace + static_cast<u32>(foam.size() * sizeof(ClipVtx));
    picture.record.imageOffset = imagePlace;
    picture.record.clutOffset = imagePlace + picture.image.size();

    SurfMesh washing = describe(foam, foamPlace, SurfMesh::kOnlyNear);
    washing.sSpeed = Real(0.002f);
    Bytes set;
    set.put(SurfSet{0, SurfSet::kVersion, {}, 1, kImages, kMeshCount, kMeshes});
    set.put(describe(sheet, kSheet, SurfMesh::kShines | SurfMesh::kUnsorted)).put(washing).put(picture.record);
    for (const std::vector<ClipVtx> *triangles : {&sheet, &foam})
        for (const ClipVtx &vertex : *triangles)
            set.put(vertex);
    return Bytes().put(look).add(set).add(picture.image).add(picture.clut);
}

} // namespace

void addLake(StageWriter *stage, const Lake &lake)
{
    stage->water(lake.height);
    stage->list(kInfoWaterColour, 1, Bytes().put(StgWaterBlock{StgWaterBlock::kEnabled, 0x80906040}));
    stage->member(10, writeNormals());
    stage->member(13, writeSurfaces(lake));
    stage->member(18, writeSplashes());
}
