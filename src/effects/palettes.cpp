/*
 * Works out palettes entry by entry, so that a texture is lit or blended without touching its
 * pixels. The two lighting functions decode a normal from each entry of one palette and add their
 * result to the entry of the same index in another. The blend overwrites its output instead.
 */
#include "effects/palettes.h"

#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

// A byte of 128 stands for zero: (255, 128, 128) gives (127, 0, 0), which is scaled to (1, 0, 0).
// Alpha plays no part.
static Vec4 getNormal(const TexColour &entry)
{
    const auto part = [](u8 value) { return Real(i32{value} - 128); };
    Vec4 normal = {part(entry.r), part(entry.g), part(entry.b), 0.0_r};
    Vec3_Normalize(&normal, &normal);
    return normal;
}

// Bytes run over, as they did on the console.
static void add(u8 *byte, i32 value)
{
    *byte = static_cast<u8>(*byte + value);
}

static void add(TexColour *entry, i32 r, i32 g, i32 b, i32 a)
{
    add(&entry->r, r);
    add(&entry->g, g);
    add(&entry->b, b);
    add(&entry->a, a);
}

void EftGfx_LightClutDiffuse(EftClut *out, const EftClut *normals, const Vec4 *light, u32 r, u32 g, u32 b)
{
    constexpr i32 kDark = 32, kMost = 192;

    for (u32 i = 0; i < std::size(out->entries); i++) {
        const Vec4 normal = getNormal(normals->entries[i]);
        // The normal changes only the alpha, as the colour is added in full. A dot product of 0.5
        // gives 64 and adds 32 + 32 = 64; entries turned away from the light still add 32.
        const i32 strength = std::clamp(static_cast<i32>(Vec3_Dot(light, &normal) * 128.0_r), 0, kMost);
        add(&out->entries[i], static_cast<i32>(r), static_cast<i32>(g), static_cast<i32>(b), kDark + strength / 2);
    }
}

void EftGfx_LightClutSpecular(EftClut *out, const EftClut *normals, const Mtx *camera, const Mtx *surface,
                              const Vec4 *eye, Real strength)
{
    Mtx turn;
    Mtx_InverseRT(&turn, camera);
    // Directions are turned with this matrix, so the camera's position must not shift them.
    Mtx_ClearTrans(&turn);
    Vec4 back;
    Vec3_Scale(&back, &turn.row[2], -1.0_r);
    // The normals are relative to the surface, so the view direction is brought into its axes too.
    const Vec4 look = {Vec3_Dot(&back, &surface->row[0]), Vec3_Dot(&back, &surface->row[1]),
                       Vec3_Dot(&back, &surface->row[2]), 0.0_r};
    for (u32 i = 0; i < std::size(out->entries); i++) {
        Vec4 reflected = getNormal(normals->entries[i]);
        // Mirrors the eye vector about the normal: 2(e·n)n - e.
        Vec3_Scale(&reflected, &reflected, 2.0_r * Vec3_Dot(eye, &reflected));
        Vec3_Sub(&reflected, &reflected, eye);
        reflected.w = 0.0_r;
        Mtx_MulVec4(&reflected, &turn, &reflected);
        const i32 shine = std::clamp(static_cast<i32>(strength * 255.0_r * Vec3_Dot(&look, &reflected)), 0, 255);
        // Bytes wrap, so adding -128 flips the top bit of alpha: 128 becomes 0 and 0 becomes 128.
        add(&out->entries[i], shine, shine, shine, -128);
    }
}

void EftGfx_LerpClut(EftClut *out, const EftClut *a, const EftClut *b, Real t)
{
    const Real part = std::clamp(t, 0.0_r, 1.0_r);
    const auto mix = [=](u8 from, u8 to) {
        // Fractions are cut off: from 10 to 20 at 0.25 gives 12. The clamp of t keeps the result
        // between the two bytes.
        return static_cast<u8>(static_cast<i32>(Real(i32{from}) + Real(to - from) * part));
    };
    for (u32 i = 0; i < std::size(out->entries); i++) {
        const TexColour &from = a->entries[i], &to = b->entries[i];
        out->entries[i] = {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
    }
}
