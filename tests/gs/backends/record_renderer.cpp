/*
 * Starts one backend without a game and fills the global draw and vertex lists by hand. record()
 * appends a record with plain defaults, and sprite(), clear() and showAlphaBytes() build on it.
 * The backend gets the list in frame(), which then reads the target back for at() and save(). The
 * lists, gsScale and sBackend are globals, so one renderer is in use at a time.
 */
#include "tests/gs/backends/record_renderer.h"

#include "core/files/ppm.h"
#include "gs/display.h"
#include "gs/draw/settings.h"
#include "tests/gs/screen.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

void require(bool works, const char *what)
{
    if (works)
        return;
    std::fprintf(stderr, "%s: %s\n", sBackend->name, what);
    std::abort();
}

} // namespace

RecordRenderer::RecordRenderer(const GsBackend &backend) : picture_(512 * 448)
{
    TestScreen_Open();
    // The 0 leaves a value that a test has set before; otherwise no keys are read from or kept in
    // a file.
    setenv("KLW_PIPELINES", "/dev/null", 0);
    gsScale = 1;
    gsZMax = 0xFFFFFF;
    gGsMainFbp = 0;
    sBackend = &backend;
    require(GsDraw_AllocateLists(), "no memory");
    require(backend.init(), "does not start");
    gsWhite = backend.white_tex();
    target_ = GsDraw_TargetGet(0, 1);
}

GsTexture RecordRenderer::texture(u32 width, u32 height, std::span<const Rgba> texels)
{
    const GsTexture texture = sBackend->tex_create(width, height, 0, 1);
    void *pixels = std::malloc(texels.size_bytes());
    std::memcpy(pixels, texels.data(), texels.size_bytes());
    require(sBackend->tex_upload(texture, 0, width, height, 0, pixels, static_cast<u32>(texels.size_bytes())),
            "takes no texture");
    return texture;
}

GsDraw &RecordRenderer::record(GsDrawKind kind)
{
    GsDraw &draw = gsDraws[gsDrawCount++];
    draw = {};
    draw.native = kind;
    draw.target = target_;
    draw.texture = gsWhite;
    draw.scissor[2] = static_cast<i32>(512 * gsScale);
    draw.scissor[3] = static_cast<i32>(448 * gsScale);
    return draw;
}

GsDraw &RecordRenderer::sprite(const Box &box, Rgba colour, u32 key, float z)
{
    GsDraw &draw = record(kDrawPlain);
    draw.first = gsVertCount;
    draw.count = 6;
    draw.pipeline = sBackend->pipe_get(key);
    // Bit 0 of a corner means right and bit 1 means lower, so these are two triangles that share
    // the edge from upper right to lower left.
    for (const i32 corner : {0, 1, 2, 1, 2, 3}) {
        GsDrawVertex &v = gsVerts[gsVertCount++];
        const float right = static_cast<float>(corner & 1);
        const float lower = static_cast<float>(corner >> 1);
        v = {box.x0 + right * (box.x1 - box.x0), box.y0 + lower * (box.y1 - box.y0), z, 0, 0, 0, 0, right, lower, 1};
        std::memcpy(&v.r, &colour, sizeof(colour));
    }
    return draw;
}

void RecordRenderer::clear()
{
    // kOpaque passes at any depth, so this sets colour, alpha and depth to 0 everywhere.
    sprite({0, 0, 512, 448}, 0, kOpaque, 0);
}

void RecordRenderer::showAlphaBytes()
{
    if (!byteColours_) {
        std::array<Rgba, 256> colours;
        for (u32 i = 0; i < colours.size(); i++)
            colours[i] = 0x80000000 | i;
        byteColours_ = texture(256, 1, colours);
    }
    record(kDrawAuxCopy);
    GsDraw &draw = record(kDrawDepthClut);
    // Looks up the alpha bytes just copied; with 0, as for fog, the index comes from depth.
    draw.nativeArg = 1;
    draw.texture = byteColours_;
    draw.pipeline = sBackend->pipe_get(kOpaque | kKeyProgramDepthClut << kKeyProgramShift);
}

void RecordRenderer::frame()
{
    sBackend->frame();
    require(sBackend->read_target(target_, reinterpret_cast<u8 *>(picture_.data())), "has no picture");
}

void RecordRenderer::save(const std::string &path) const
{
    Ppm_Write(path, 512, 448, reinterpret_cast<const u8 *>(picture_.data()));
}
